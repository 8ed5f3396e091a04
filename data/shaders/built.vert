void Dress() {
    vertexColor *= baseColor;
    vertexColor.a = roomLight > 0.5 ? min(vertexColor.a, 0.4) : vertexColor.a;   // things in a room are lit like it
    float outdoors = step(MostSheltered, vertexColor.a);
    // The sides of doors and windows are bright with the daylight that comes in, but not with the sun itself, which
    // would turn them white. Seen edge-on they are as dim as the wall: bright ones would look like a row of dashes.
    float inOpening = step(MostInRoom, vertexColor.a) - outdoors;
    float edgeOn = 1.0 - smoothstep(0.1, 0.35, -dot(worldNormal, normalize(fromEye)));
    vertexColor.a -= 0.5 * inOpening * edgeOn;
    worldNormal -= inOpening * max(dot(worldNormal, toLight.xyz), 0.0) * toLight.xyz;
    float wet = Wetness(worldNormal) * outdoors;
    vertexColor.rgb *= 1.0 - 0.36 * wet;
    // Light that sunlit ground reflects into the shade. Sides that face the sun or the sky get less of it, so that not
    // all sides look alike.
    float turned = Saturate(dot(worldNormal, toLight.xyz)) + max(worldNormal.y, 0.0);
    float bounce = shadowOffsets.w * (1.0 - 0.4 * turned);
    vertexColor.a = mix(vertexColor.a * (1.0 - 0.55 * lightColor.w), 1.0 + bounce, outdoors);
#ifdef SOFTWARE
    surface.x = max(surface.x, WetGloss * wet);
#endif
    vec3 side = abs(normal.xyz);
    vec3 metres = position * sqrt(ScaleSquared());
    grainUv = (side.y > 0.7 ? metres.xz : (side.x > side.z ? metres.zy : metres.xy)) * finish.z;
    // See PatternUv in stock_textures.h.
    float kind = floor(uv.x / 16.0 + 0.5);
    pattern = vec4(kind == 0.0, kind == 1.0, abs(kind) == 2.0, kind == -1.0);
    grainUv = kind != 0.0 ? uv - vec2(kind * 16.0, 0.0) : grainUv;
}
