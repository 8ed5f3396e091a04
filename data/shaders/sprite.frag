in vec2 spriteUv;
in vec4 spriteColor;
in float spriteRise;
out vec4 pixel;

uniform sampler2D baseMap;

void main() {
    vec4 texel = texture(baseMap, spriteUv);
    pixel = vec4(texel.rgb, 1.0) * (texel.a * clamp(spriteRise, 0.0, 1.0)) * spriteColor;
}
