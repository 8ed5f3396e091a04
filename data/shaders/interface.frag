// Writes colour that is already multiplied by its alpha.
in vec4 vOffsets;
in vec2 vUv;
in vec4 vColor;
flat in vec4 vShape;
flat in vec4 vClip;
flat in vec4 vBorderColor;
flat in float vSharpness;

#ifndef PLAIN
uniform sampler2D uTexture;
#endif

out vec4 outColor;

// Pixels inwards from the edge of a rounded box.
float Depth(vec2 offset, vec2 halfSize, float radius) {
    vec2 corner = abs(offset) - halfSize + radius;
    return radius - length(max(corner, 0.0)) - min(max(corner.x, corner.y), 0.0);
}

void main() {
#ifdef PLAIN
    vec4 color = vColor;
#else
    float sampling = vClip.w;  // OverlaySampling
    vec4 texel = textureGrad(uTexture, sampling > 1.5 ? fract(vUv) : vUv, dFdx(vUv), dFdy(vUv));
    vec4 color = vColor * (sampling > 0.5 ? vec4(texel.rgb * texel.a, texel.a) : vec4(1.0));
#endif

    float depth = Depth(vOffsets.xy, vShape.xy, vShape.z);
    float inBorder = clamp(vShape.w - depth + 0.5, 0.0, min(vShape.w, 1.0));
    color += (vBorderColor - color * vBorderColor.a) * inBorder;

    float coverage = clamp((depth + 0.5) * vSharpness, 0.0, 1.0);
    outColor = color * (coverage * coverage * (3.0 - 2.0 * coverage)) *
               clamp(Depth(vOffsets.zw, vClip.xy, vClip.z) + 0.5, 0.0, 1.0);
}
