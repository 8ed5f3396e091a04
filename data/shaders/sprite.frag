in vec2 spriteUv;
in vec4 spriteColor;
out vec4 pixel;

uniform sampler2D baseMap;

void main() {
    vec4 texel = texture(baseMap, spriteUv);
    pixel = vec4(texel.rgb, 1.0) * texel.a * spriteColor;
}
