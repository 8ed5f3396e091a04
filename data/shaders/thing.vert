#ifdef WIRE
// Makes a line at least a pixel wide, because a thinner one would break into dashes. It turns translucent instead. Half
// a pixel more on each side lets it fade out. A wire turns toward the eye, and paint lies flat (uv.y).
void Widen() {
    const float LeastSlant = 0.05;   // toward the horizon, where paint would have to be endlessly wide
    vec3 toEye = eye.xyz - world;
    vec3 along = vec4(facing, 0.0) * worldRows;
    vec3 seenAside = normalize(cross(along, toEye));
    vec3 aside = mix(seenAside, normalize(vec3(-along.z, 1e-5, along.x)), uv.y);
    float slant = max(abs(dot(aside, seenAside)), LeastSlant);
    float halfPixel = 0.5 * ambientBelow.w * abs((viewProjection * vec4(-toEye, 1.0)).w);
    float halfWidth = max(abs(uv.x) * slant, halfPixel);
    vertexColor.a *= abs(uv.x) * slant / halfWidth;
    halfWidth += halfPixel;
    world += aside * (sign(uv.x) * halfWidth / slant);
    edges = vec2(uv.x > 0.0, uv.x < 0.0) * (2.0 * halfWidth / max(ambientBelow.w, 1e-5));
    facing = vec3(0.0, 1.0, 0.0);
}
#endif

void Dress() {
    mapUv = uv + uvOffset;
#ifdef VERTEX_LAMPS
    lampLight = LampsAround() * LampShare(Night(ambientAbove.w)) + RoomLamps() * (0.8 + 0.3 * worldNormal.y);
#elif defined(IN_ROOMS)
    roomLamps = RoomLamps();
#endif
#ifndef BADGE   // which has colours of its own
    vertexColor *= baseColor;
#endif
#ifdef MARK
    vertexColor.rgb *= 1.0 - 0.36 * Wetness(worldNormal);
#endif
#if defined(MARK) || defined(PUDDLE)
    vertexColor.rgb *= MoonlitGround();
#elif defined(TRANSLUCENT) && !defined(TEXTURED)
    // Where light is laid over the surfaces of a room, uv.x is 1.
    vertexColor.a *= emission.w < 0.5 ? mix(1.0, shadowOffsets.z, uv.x) : 1.0;
#endif
}
