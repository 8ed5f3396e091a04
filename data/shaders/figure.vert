uniform vec4 farColor;    // a distant figure's jacket; a: how much it covers
uniform vec2 farJacket;   // the jacket's lower and upper edge, in m

// A figure that stands far off has few pixels to tell who it is. So it shows a jacket in one colour below darker gear,
// above dark legs. Through a scope it has more pixels, and keeps its clothes.
vec4 SeenFromAfar(vec4 clothes) {
    const float Edge = 0.05;   // m
    float afar = farColor.a * Saturate(length(fromEye) * ambientBelow.w * 50.0 - 1.0);
    float aboveHem = Saturate((position.y - farJacket.x) / Edge + 0.5);
    float belowCollar = Saturate((farJacket.y - position.y) / Edge + 0.5);
    float gear = Saturate(color.b * 40.0 - 5.2) * (1.0 - color.a);   // gear is plain, and not black
    float day = Saturate(ambientAbove.w * 2.0 - 0.75);
    vec3 jacket = farColor.rgb * (mix(0.67, 1.0, day) * (1.0 - 0.6 * gear));
    clothes = mix(clothes, vec4(jacket, 0.0), afar * aboveHem * belowCollar);
    return vec4(clothes.rgb * (1.0 - 0.75 * afar * (1.0 - aboveHem)), clothes.a);
}

void Dress() {
    mapUv = uv + uvOffset;
    vertexColor = SeenFromAfar(vertexColor);
#ifndef BADGE
    vertexColor *= baseColor;
#endif
    // Adds light in a bright room, where dark cloth would look like a hole, above all by night.
    lampLight = LampsAround() + RoomLamps() * (2.6 * shadowOffsets.z) * (0.8 + 0.3 * worldNormal.y);
}
