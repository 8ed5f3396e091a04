// The shadow map needs depth alone, and holes where a cut-out material has them.

uniform sampler2D baseMap;
in vec2 mapUv;

void main() {
#ifdef CUTOUT
    if (texture(baseMap, mapUv).a < 0.5) {
        discard;
    }
#endif
}
