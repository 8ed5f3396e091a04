uniform highp sampler2DShadow shadowMap;

// uv.x is the height above the root and uv.y the tuft's rank: with distance, tufts sink into the ground in order of
// rank. Mirrors GrassShare in terrain_grass.cpp.
void Place(vec3 local) {
    world = vec4(local, 1.0) * worldRows;
    float nearness = Saturate(1.25 - 1.25 * distance(world, eye.xyz) / motion.w);
    float grown = Saturate((nearness * nearness - uv.y) * 12.0);
    world.y -= uv.x * (1.0 - grown);
    world.xz += vec2(0.12, 0.09) * (sin(eye.w * 1.9 + world.x * 0.5 + world.z * 0.35) * uv.x * grown);
}

void Dress() {
    // Where a lamp shines all round, and not in a beam, its light also lies on the ground: see AddPool in wear.cpp.
    vec3 first = Lamp(fromEye, worldNormal, localPosition[0], localColor[0], localAxis[0]);
    vec3 second = Lamp(fromEye, worldNormal, localPosition[1], localColor[1], localAxis[1]);
    vec3 third = Lamp(fromEye, worldNormal, localPosition[2], localColor[2], localAxis[2]);
    vec3 fourth = Lamp(fromEye, worldNormal, localPosition[3], localColor[3], localAxis[3]);
    vec4 isRound = step(0.0, vec4(localColor[0].w, localColor[1].w, localColor[2].w, localColor[3].w));
    lampLight = first + second + third + fourth;
    poolLight = dot(isRound, vec4(first.g, second.g, third.g, fourth.g));
    // Dim lamplight counts for more, and bright for less. Otherwise grass would be dark at the edge of a glowing pool,
    // and pale in its middle.
    lampLight *= max(1.7 - 1.3 * lampLight.g, 0.65);

    vertexColor *= baseColor;
    vertexColor.rgb *= 1.0 - 0.18 * toSun.w;
    vertexColor.rgb *= MoonlitGround();
    blade = uv.x > 0.0 ? vec2(1.0, color.a * 255.0) : vec2(0.0);
    sunlit = SunShare(textureLod(shadowMap, ShadowPlace(), 0.0), toLight.w, 1.0);

    // A lamp's light on the ground lies a little above it, and would lighten the roots of tufts once more. So these
    // move toward the eye, which leaves them in their place in the picture.
    float lift = blade.x > 0.0 ? 0.0 : 0.16 * Saturate(poolLight * 10.0 - 0.6);
    gl_Position = viewProjection * vec4(fromEye * (1.0 - min(lift / max(-fromEye.y, 0.1), 0.12)), 1.0);
}
