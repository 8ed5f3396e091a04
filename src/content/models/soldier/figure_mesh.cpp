#include "content/models/soldier/figure_mesh.h"

#include <algorithm>

#include "content/models/camouflage.h"
#include "content/models/soldier/figure_blocks.h"
#include "engine/core/cache.h"
#include "engine/render/material.h"
#include "engine/render/texture.h"

namespace Content {

MaterialRef ClothMaterial(const std::string& camouflage) {
    constexpr int Pixels = 256;
    const std::string name = "Cloth " + camouflage;
    return Cached<Material>(name, [&] {
        const auto paint = [camouflage] { return PaintCamouflage(camouflage, Pixels); };
        return Material(name)
            .SetTexture(MaterialProperty::BaseMap, Texture::Lazy(name, {Pixels, Pixels}, paint))
            .SetFloat(MaterialProperty::Gloss, 0.08f);
    });
}

Shape Printed(Shape shape) {
    constexpr float TileSize = 0.64f;  // m
    shape.ProjectUv(TileSize);
    // What shows none of the print needs no place on it. Its faces then share their vertices, which spares a crowd a
    // third.
    for (Shape::Face& face : shape.faces) {
        if (std::ranges::all_of(face.Corners(), [](const Shape::Corner& corner) { return corner.color.a == 0; })) {
            for (Shape::Corner& corner : face.Corners()) {
                corner.uv = Vec2(0);
            }
        }
    }
    return shape;
}

MeshData OnSkeleton(MeshData mesh) {
    for (int bone = 0; bone < SkinnedBoneCount; ++bone) {
        mesh.inverseBindPoses.push_back(Compose(-BindPosition(static_cast<Bone>(bone)), Quat()));
    }
    return mesh;
}

DetailPlan WornDetail() {
    return {
        .distantForms = 4, .toMesh = [](const Shape& shape) { return OnSkeleton(shape.ToMesh()); }, .speck = BlocksOf};
}

}  // namespace Content
