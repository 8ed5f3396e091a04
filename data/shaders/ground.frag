// Land: up to four layers of ground, the fourth of which breaks into beds of rock where it is steep. baseMap holds the
// layers' patterns, one to a channel; secondMap is the mask, which holds their shares; thirdMap is noise, with a cliff
// in alpha: see CragPattern.

// Patches on gentle land, and beds of rock on crags: one lookup serves both.
vec4 PatchesOrBeds(bool isCrag, float along, bool isNear) {
    const float Slant = 0.4444;   // See crag_pattern.cpp.
    vec2 cliff = vec2(along + Slant * grainUv.z, grainUv.z) * (isNear ? 0.1 : 0.04);
    vec2 land = mat2(0.049, 0.037, -0.037, 0.049) * grainUv.xy;   // turned, so that it does not repeat with the patterns
    return texture(thirdMap, isCrag ? cliff : land, -0.6);
}

// Where layers meet, the one whose pattern stands higher wins, which makes a ragged edge of a blurred mask.
vec4 Sharpened(vec4 shares, vec4 heights) {
    shares *= heights - 0.35;
    shares *= shares;
    shares *= shares;
    shares.x += 1e-6;
    return shares / dot(shares, vec4(1.0));
}

// Mixes a facet's own normal with the smooth one, which lets a mountain's form show, and hides where its triangles
// change.
vec3 Faceted(vec3 normal, vec3 facet) {
    // Under a low sun, the facets of a cliff would look like panes of glass from afar, and near by even those of a
    // gentle hill.
    float distinct = min(0.35 + Closeness(25.0), 1.0) * Saturate(sunDirection.y * 1.6 - 0.1);
    float flatness = faceting * clamp(6.25 - facet.y * 6.0, 0.0, distinct) * step(0.05, facet.y);   // not on the chunks' skirts
    // Facets that face the same way get the same steepness. Otherwise the sun at noon would make each one stand out.
    facet.y = length(facet.xz) * 0.75;
    return normalize(mix(normal, facet, flatness));
}

COLOR vec4 Albedo(inout vec3 normal) {
    // Patterns are laid over the land from above. That would stretch them on a steep facet, where they are laid from
    // the side.
    vec3 facet = normalize(cross(dFdy(fromEye), dFdx(fromEye)));
    float along = abs(facet.x) > 0.93 * abs(facet.z) ? grainUv.y : grainUv.x;
    vec2 place = facet.y > 0.75 ? grainUv.xy : vec2(along, grainUv.z);
    // The lookup is sharper than usual, because ground is seen at a slant. Far away it is softer, because the repeated
    // pattern would look like a weave.
    vec4 pattern = texture(baseMap, place, haze.w * 8.0 - 1.2);
    vec4 shares = texture(secondMap, mapUv);

    // Crags begin where the land is steeper than 30 degrees, and are all rock from 45 on. The smooth normal decides, so
    // that beds run on from facet to facet.
    float steep = Saturate(5.2 - 6.0 * normal.y);
    bool isCrag = steep > 0.0;
    float nearness = min(3.0 * Closeness(110.0) - 3.0, 1.0);   // Above 0, within 110 m, the beds are smaller.
    vec4 noise = PatchesOrBeds(isCrag, along, nearness > 0.0);
    // The patches lie flat over the land: on far hills they would look like smoke.
    vec4 patches = mix(vec4(0.5), noise, isCrag ? 0.6 : Saturate(1.0 - 2.0 * haze.w));
    // Beds are plain where their size changes. Far ones fade, because a skyline would look like a wall of bricks.
    float beds = (noise.a - 0.5) * steep * Saturate(min(abs(nearness) * 3.0, 0.38 + Closeness(200.0)));
    // On pure rock the small planes fade between 7 and 10 m, because farther off they would look like scales.
    pattern.a = mix(0.5, pattern.a, Saturate(1.1 + Closeness(20.0) - shares.a * 3.0)) + beds;

    shares = Sharpened(shares, pattern + patches);
    vec3 color = layers[0].rgb * shares.x + layers[1].rgb * shares.y + layers[2].rgb * shares.z + layers[3].rgb * shares.w;
    float height = dot(pattern, shares);
    // Close to the eye the pattern is larger than its details, and needs more contrast. It is fainter in some patches,
    // which hides that it repeats.
    float contrast = 2.0 * patches.r + 0.7 * min(Closeness(5.0), 1.0);
    color *= (1.0 + contrast * (height - 0.5)) * (vec3(1.66, 1.72, 1.78) + vec3(0.68, 0.56, 0.44) * patches.g);
    normal = Faceted(normal, facet);
    float puddle = Saturate(noise.b * 12.0 - 5.5 - 3.0 * height - 5.4 * shares.x);
    return vec4(color * vertexColor.rgb, vertexColor.a * puddle);
}

vec4 Lit(COLOR vec4 albedo, vec3 normal) {
    // Sunlight that grazes the land fades softly. Otherwise single facets would hang bright in a dark slope when the
    // sun is low.
    float facing = dot(normal, sunDirection.xyz);
    float grazed = clamp(facing + 0.2, 0.0, 0.4);
    // Where the sun shines straight at a slope, facets would look alike. Some extra light on southern ones tells them
    // apart.
    float direct = max(facing, grazed * grazed * 1.25) * (1.0 - 0.35 * normal.z);
    float lit = Sunlit(direct > 0.0, 1.0);

    vec3 lamps = LampLight(normal, 0.85);   // The ground faces them, and would outshine all that stands on it.
    vec3 sun = Sunlight(direct * lit, lamps);
    vec3 ambient = AmbientLight(normal, 0.4, 0.3) + LightIntoShadow(lit);   // uneven, so that a mountain's facets show
    COLOR vec3 reflectance = albedo.rgb * albedo.rgb;
    vec3 underLamps = SeenByLamplight(Golden(reflectance), Luminance(reflectance), lamps);
    float mirrored = albedo.a;
    underLamps += 1.6 * mirrored;   // Wet ground reflects lamplight, whatever its colour.
    COLOR vec3 color = ToneMap(DimmedByNight(SeenByDaylight(reflectance)) * (sun + ambient) + underLamps * lamps);

    // Puddles mirror the air ahead. Their shallow edge is only darker.
    return vec4(color * (1.0 - max(haze.w, mirrored)) + haze.rgb * max(haze.w, mirrored * (mirrored + 0.3)), 1.0);
}
