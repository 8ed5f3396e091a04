void Place(vec3 local) {
    world = vec4(local, 1.0) * worldRows;
}

void Dress() {
    mapUv = uv / 32.0 + 0.5;   // see MaskUv in terrain_chunks.cpp
    grainUv = world.xzy * finish.z;
    // Rain darkens ground that faces the sky, and makes it mirror the air ahead.
    float wet = Wetness(worldNormal);
    vertexColor.rgb *= 1.0 - 0.24 * wet;
    vertexColor.rgb *= MoonlitGround();
    float grazing = Saturate(1.0 + dot(normalize(fromEye), worldNormal));
    vertexColor.a = wet * (0.25 + 0.45 * grazing * grazing * grazing);
}
