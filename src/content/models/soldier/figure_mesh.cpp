#include "content/models/soldier/figure_mesh.h"

#include <algorithm>
#include <array>

#include "content/models/camouflage.h"
#include "content/models/soldier/figure_blocks.h"
#include "engine/core/cache.h"
#include "engine/render/material.h"
#include "engine/render/stock_textures.h"
#include "engine/render/texture.h"

namespace Content {
namespace {

/// Simplifies a figure until it is as coarse as the texels of a shadow. The head keeps more detail, or it would lose
/// its shape.
Shape CasterOf(const Shape& worn) {
    constexpr float Collar = 1.5f;  // m
    // Simplify keeps the borders between colours, so the colours are removed first.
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

/// Writes the wear of old cloth into a tile's alpha, which darkens surfaces without camouflage. The tile's corner stays
/// bright, for surfaces that must not look worn.
void AddWear(Image& tile) {
    constexpr float NewCorner = 6;                       // pixels
    constexpr std::array<float, 2> Seams{0.27f, 0.48f};  // heights of the enemies' sleeve hems in tiles, modulo 1
    const std::shared_ptr<const Image> noise = NoiseTexture()->HoldPixels();
    const glm::ivec2 last(tile.width - 1, tile.height - 1);
    for (int y = 0; y <= last.y; ++y) {
        for (int x = 0; x <= last.x; ++x) {
            const Color chance = noise->At(x % noise->width, y % noise->height).ToColor();
            const float fading = 0.2f + 0.55f * Clamp01(chance.g - 0.35f);
            const float stain = 0.2f * SmoothStep(0.56f, 0.62f, chance.r);
            const float weave = 0.07f * static_cast<float>((x / 2 + y / 2) % 2) + 0.4f * std::abs(chance.a - 0.5f);
            float seam = 0;
            for (const float height : Seams) {
                const float apart = std::abs(static_cast<float>(y) / tile.height - height + 0.02f * (chance.b - 0.5f));
                seam = std::max(seam, 0.4f * SmoothStep(0.012f, 0.006f, apart));
            }
            const glm::ivec2 place(x, y);
            const float age = SmoothStep(NewCorner / 2, NewCorner, glm::length(Vec2(glm::min(place, last - place))));
            tile.At(x, y).a = static_cast<std::uint8_t>(255 * Clamp01(1 - age * (fading + stain + weave + seam)));
        }
    }
}

}  // namespace

MaterialRef ClothMaterial(const std::string& camouflage) {
    constexpr int Pixels = 256;
    const std::string name = "Cloth " + camouflage;
    return Cached<Material>(name, [&] {
        const auto paint = [camouflage] {
            Image tile = PaintCamouflage(camouflage, Pixels);
            AddWear(tile);
            return tile;
        };
        return Material(name)
            .SetTexture(MaterialProperty::BaseMap, Texture::Lazy(name, {Pixels, Pixels}, paint))
            .SetFloat(MaterialProperty::Gloss, 0.08f);
    });
}

Shape Printed(Shape shape) {
    constexpr float TileSize = 0.64f;  // m
    shape.ProjectUv(TileSize);
    // Faces without camouflage need no UVs. Without UVs they share vertices, which saves a third of a crowd's vertices.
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
            .takeEdged = [](Shape& worn) { return Printed(TakeBags(worn)); },
            .speck = BlocksOf,
            .caster = CasterOf};
}

}  // namespace Content
