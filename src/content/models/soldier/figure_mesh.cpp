#include "content/models/soldier/figure_mesh.h"

#include <algorithm>

#include "content/models/camouflage.h"
#include "content/models/soldier/figure_blocks.h"
#include "engine/core/cache.h"
#include "engine/render/material.h"
#include "engine/render/texture.h"

namespace Content {
namespace {

/// As coarse as the texels of a shadow, apart from the head, which would lose its shape.
Shape CasterOf(const Shape& worn) {
    constexpr float Collar = 1.5f;  // m
    // Without colours there are no borders to keep.
    Shape body = worn;
    body.Paint(Colors::White).MapUv([](Vec3) { return Vec2(0); });
    Shape head = body;
    head.RemoveFaces([](const Shape::Spot& spot) { return spot.position.y < Collar; }).Simplify(0.02f);
    body.RemoveFaces([](const Shape::Spot& spot) { return spot.position.y >= Collar; });
    for (const float tolerance : {0.012f, 0.02f, 0.03f, 0.04f}) {
        body.Simplify(tolerance);
    }
    return body.Add(head).Smooth(180);
}

}  // namespace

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
    return {.distantForms = 4,
            .toMesh = [](const Shape& shape) { return OnSkeleton(shape.ToMesh()); },
            .speck = BlocksOf,
            .caster = CasterOf};
}

}  // namespace Content
