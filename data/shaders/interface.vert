// Interface shapes, glyphs and pictures. The attributes are those of OverlayVertex; lengths are pixels.
layout(location = 0) in vec4 aPosition;  // on the canvas, and from the shape's centre
layout(location = 1) in vec4 aTexture;   // uv, kind of sampling, edge softness
layout(location = 2) in vec4 aShape;     // half size, corner radius, border width
layout(location = 3) in vec4 aClip;      // centre, half size
layout(location = 4) in float aClipRadius;
layout(location = 5) in vec4 aColor;
layout(location = 6) in vec4 aBorderColor;

uniform mat4 uToClipSpace;

out vec4 vOffsets;  // from the shape's centre and from the clip's
out vec2 vUv;
out vec4 vColor;
flat out vec4 vShape;
flat out vec4 vClip;  // half size, corner radius, kind of sampling
flat out vec4 vBorderColor;
flat out float vSharpness;

void main() {
    gl_Position = uToClipSpace * vec4(aPosition.xy, 0.0, 1.0);
    vOffsets = vec4(aPosition.zw, aPosition.xy - aClip.xy);
    vUv = aTexture.xy;
    vColor = vec4(aColor.rgb * aColor.a, aColor.a);
    vShape = aShape;
    vClip = vec4(aClip.zw, aClipRadius, aTexture.z);
    vBorderColor = vec4(aBorderColor.rgb * aBorderColor.a, aBorderColor.a);
    vSharpness = 1.0 / (1.0 + aTexture.w);
}
