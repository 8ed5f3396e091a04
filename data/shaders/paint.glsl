// The colour of figures and things: that of their vertices, with whatever is printed on them.

vec4 AtlasCell(sampler2D atlas, vec4 cell, vec2 uv) {
    return texture(atlas, clamp(uv, 0.01, 0.99) * cell.xy + cell.zw);
}

vec4 Over(vec4 below, vec4 above) {
    return mix(below, vec4(above.rgb, 1.0), above.a);
}

COLOR vec4 Painted() {
#if defined(BADGE)
    vec4 color = Over(baseColor, AtlasCell(baseMap, layerCells[0], mapUv) * layerColors[0]);
    color = Over(color, AtlasCell(secondMap, layerCells[1], mapUv) * layerColors[1]);
    return Over(color, AtlasCell(thirdMap, layerCells[2], mapUv) * layerColors[2]) * vertexColor;
#elif defined(ATLAS_CELL)
    return AtlasCell(baseMap, layerCells[0], mapUv) * vertexColor;
#elif defined(TEXTURED) && (defined(CUTOUT) || defined(TRANSLUCENT))
    return texture(baseMap, mapUv) * vertexColor;
#elif defined(TEXTURED)
    // The map's alpha holds the wear of parts that do not show its colours. It fades from 6 m on, because colours must
    // tell who stands far off.
    vec4 map = texture(baseMap, mapUv);
    float worn = 1.0 - (1.0 - map.a) * min(Closeness(6.0), 1.0);
    return vec4(mix(vec3(worn), map.rgb, vertexColor.a), 1.0) * vertexColor;
#else
    return vertexColor;
#endif
}

COLOR vec4 Albedo(inout vec3 normal) {
    COLOR vec4 color = Painted();
#ifdef CUTOUT
    bool isHole = color.a < 0.5 * vertexColor.a;
#ifndef BADGE   // A plant that fades loses one pixel after the other.
    isHole = isHole || vertexColor.a < fract(dot(gl_FragCoord.xy, vec2(0.75488, 0.56984)));
#endif
    if (isHole) {
        discard;
    }
#endif
#ifdef WIRE
    color.a *= Saturate(min(edges.x, edges.y) * gl_FragCoord.w);
#endif
    return color;
}
