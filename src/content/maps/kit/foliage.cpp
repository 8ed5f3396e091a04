#include "content/maps/kit/foliage.h"

#include "content/maps/kit/prop.h"
#include "engine/mesh/painter.h"
#include "engine/render/material.h"
#include "engine/render/texture.h"

namespace Content::Maps {
namespace {

constexpr int LeafTextureSize = 512;
constexpr int ShadeTextureSize = 256;
constexpr int CellsAcross = 2;
/// Corners of a spray within its cell of the texture: the tip and the two ends of its root.
constexpr std::array<Vec2, 3> Corners{Vec2(0.5f, 0), Vec2(1, 1), Vec2(0, 1)};
/// Corners of the thicket, a picture of leaves without holes between them. It shares the cell with the spray.
constexpr std::array<Vec2, 3> ThicketCorners{Vec2(0.575f, 0.03f), Vec2(0.97f, 0.03f), Vec2(0.97f, 0.82f)};
/// Corners of the picture of a whole fir, in a free part of a spray's cell: the top and the two ends of the foot.
constexpr std::array<Vec2, 3> FirCorners{Vec2(0.03f, 0.82f), Vec2(0.03f, 0.03f), Vec2(0.425f, 0.03f)};
constexpr Vec2 Middle{0.5f, 0.64f};
constexpr float GoldenTurn = 2.4f;  // radians

float ReachOf(Vec2 from, Vec2 way, const std::array<Vec2, 3>& corners = Corners) {
    constexpr float Margin = 0.02f;
    float reach = Infinity;
    for (int side = 0; side < 3; ++side) {
        const Vec2 along = Normalized(corners[(side + 1) % 3] - corners[side]);
        const Vec2 outward(along.y, -along.x);
        if (const float speed = glm::dot(way, outward); speed > 0) {
            reach = std::min(reach, (glm::dot(corners[side] - from, outward) - Margin) / speed);
        }
    }
    return reach;
}

/// Paints a leaf that is folded along its middle, so that one half is in shade.
void PaintLeaf(Painter& painter, Vec2 root, Vec2 tip, float width, float tone) {
    const Vec2 along = tip - root;
    const Vec2 aside = Normalized(Vec2(-along.y, along.x)) * (width / 2);
    const Vec2 belly = root + along * 0.45f;
    painter.Use(Colors::White.Shaded(tone)).Polygon({root, belly + aside, tip, belly - aside});
    painter.Use(Colors::White.Shaded(tone * 0.82f)).Polygon({root, belly - aside, tip});
}

/// Paints tufts of small leaves, the front ones lighter. A spray is round, because a pointed one looks like a shard. It
/// has gaps, because a full one looks like a single large leaf.
void PaintSpray(Painter painter, int leavesPerTuft, float length, float width) {
    constexpr Vec2 Center{0.5f, 0.68f};
    constexpr Vec2 Radii{0.25f, 0.27f};
    constexpr float TuftRadius = 0.1f;
    int seed = leavesPerTuft;
    for (const int tufts : {14, 10}) {
        const bool isFront = tufts == 10;
        for (int tuft = 0; tuft < tufts; ++tuft) {
            const float turn = GoldenTurn * (static_cast<float>(tuft) + (isFront ? 0.5f : 0));
            const float out = std::sqrt((static_cast<float>(tuft) + 0.3f) / static_cast<float>(tufts));
            const Vec2 middle = Center + Vec2(std::cos(turn), std::sin(turn)) * Radii * out;
            const float tone = (isFront ? 0.95f : 0.68f) * Vary(seed, 0, 0.88f, 1.08f);
            for (int leaf = 0; leaf < leavesPerTuft; ++leaf, ++seed) {
                const float angle = GoldenTurn * static_cast<float>(leaf);
                const Vec2 aside(std::cos(angle), std::sin(angle));
                const float share = (static_cast<float>(leaf) + 0.5f) / static_cast<float>(leavesPerTuft);
                const Vec2 root = middle + aside * (TuftRadius * std::sqrt(1 - share));
                const Vec2 way = Normalized(aside + Vec2(Vary(seed, 1, -0.4f, 0.4f), -0.7f));
                const float size = std::min(length * Vary(seed, 2, 0.8f, 1.2f), ReachOf(root, way));
                if (size > 0.4f * length) {
                    PaintLeaf(painter, root, root + way * size, width * size / length,
                              tone * Vary(seed, 3, 0.88f, 1.08f));
                }
            }
        }
    }
}

/// Tufts of needles that hang over each other like thatch, with a ragged edge all round.
void PaintBough(Painter painter) {
    constexpr int Rows = 9;
    constexpr Vec2 Tip{0.5f, -0.25f};
    painter.Use(Colors::White.Shaded(0.55f)).Polygon({{0.5f, 0.2f}, {0.84f, 0.9f}, {0.16f, 0.9f}});
    int seed = 0;
    for (int row = 0; row < Rows; ++row) {
        const float down = 0.98f - 0.9f * static_cast<float>(row) / Rows;
        const int count = 2 + RoundToInt(9 * down);
        for (int tuft = 0; tuft < count; ++tuft, ++seed) {
            const float across =
                (static_cast<float>(tuft) + 0.5f + Vary(seed, 0, -0.4f, 0.4f)) / static_cast<float>(count);
            const Vec2 root(0.5f + (across - 0.5f) * 0.94f * down, down);
            const Vec2 way =
                Normalized(Normalized(Tip - root) + Vec2((across - 0.5f) * 1.5f + Vary(seed, 1, -0.25f, 0.25f), 0));
            const float length = std::min(ReachOf(root, way), Vary(seed, 2, 0.17f, 0.3f));
            PaintLeaf(painter, root, root + way * length, 0.07f, Vary(seed, 3, 0.84f, 1.05f));
        }
    }
}

/// Tiers of boughs that hang over each other, light at their ends.
void PaintFir(Painter painter) {
    constexpr int Tiers = 6;  // few enough for the notches between them to survive in the mipmaps
    constexpr int Boughs = 7;
    // `down` runs from the top to the foot, and `across` from the left end of the foot to the right one.
    const auto place = [](float down, float across) {
        const Vec2 foot = Lerp(FirCorners[1], FirCorners[2], Clamp(across, 0.01f, 0.99f));
        return Lerp(FirCorners[0], foot, std::min(down, 0.99f));
    };
    for (int tier = Tiers - 1; tier >= 0; --tier) {
        const float top = (static_cast<float>(tier) + 0.2f) / Tiers;
        for (int bough = 0; bough < Boughs; ++bough) {
            constexpr float HalfWidth = 0.75f / Boughs;
            const int seed = Boughs * tier + bough;
            const float across = (static_cast<float>(bough) + 0.5f) / Boughs;
            const float end = top + Vary(seed, 0, 0.95f, 1.3f) / Tiers;
            const float tone = Vary(seed, 1, 0.8f, 1);
            const Vec2 left = place(end, across - HalfWidth);
            const Vec2 right = place(end, across + HalfWidth);
            painter.Use(Colors::White.Shaded(0.62f * tone)).Polygon({place(top, 0.4f), place(top, 0.6f), right, left});
            painter.Use(Colors::White.Shaded(tone))
                .Polygon({place(Lerp(top, end, 0.5f), Lerp(0.5f, across, 0.8f)), right, left});
        }
    }
}

/// Paints blades so close together that from afar they are one ragged belt. They fill the lower half of the cell.
void PaintReeds(Painter painter) {
    constexpr int Blades = 18;
    for (int layer = 0; layer < 3; ++layer) {
        for (int blade = 0; blade < Blades; ++blade) {
            const int seed = layer * Blades + blade;
            const float across = (static_cast<float>(blade) + Vary(seed, 0, 0.1f, 0.9f)) / Blades;
            const Vec2 root(Lerp(0.04f, 0.96f, across), 0.97f);
            const Vec2 way = Normalized(Vec2((0.5f - across) * 0.25f + Vary(seed, 1, -0.12f, 0.12f), -1));
            const float length = std::min(ReachOf(root, way), Vary(seed, 2, 0.3f, 0.66f));
            PaintLeaf(painter, root, root + way * length, 0.055f,
                      (0.6f + 0.17f * static_cast<float>(layer)) * Vary(seed, 3, 0.9f, 1.08f));
        }
    }
}

Vec2 WithinThicket(Vec2 shares) {
    return ThicketCorners[0] + (ThicketCorners[1] - ThicketCorners[0]) * shares.x +
           (ThicketCorners[2] - ThicketCorners[1]) * (shares.x * shares.y);
}

Vec2 MiddleOfThicket() {
    return WithinThicket({2.0f / 3, 0.5f});
}

/// Paints small leaves that lie in all directions. They cover the solid parts of a crown, which show between the
/// sprays.
void PaintThicket(Painter painter) {
    constexpr int Leaves = 420;
    painter.Use(Colors::White.Shaded(0.76f)).Polygon({ThicketCorners[0], ThicketCorners[1], ThicketCorners[2]});
    for (int leaf = 0; leaf < Leaves; ++leaf) {
        const Vec2 root = WithinThicket({std::sqrt(Vary(leaf, 0, 0.02f, 0.95f)), Vary(leaf, 1, 0.05f, 0.95f)});
        const float angle = Vary(leaf, 2, 0, 2 * Pi);
        const Vec2 way(std::cos(angle), std::sin(angle));
        const float length = std::min(0.075f, ReachOf(root, way, ThicketCorners));
        if (length > 0.02f) {
            PaintLeaf(painter, root, root + way * length, 0.5f * length,
                      Lerp(0.78f, 0.94f, static_cast<float>(leaf) / Leaves));
        }
    }
    const Vec2 middle = MiddleOfThicket();
    PaintLeaf(painter, middle + Vec2(0.01f, 0.04f), middle + Vec2(0.01f, -0.04f), 0.055f, 0.95f);  // over OpaqueSpot
}

/// The corner of a leaf's cell in the texture, counted in cells.
Vec2 CornerOf(Leaf leaf) {
    const int cell = static_cast<int>(leaf);
    return {cell % CellsAcross, cell / CellsAcross};
}

Image PaintLeaves() {
    Image image(LeafTextureSize, LeafTextureSize, {200, 200, 200, 0});
    const Painter painter(image);
    const auto cell = [&](Leaf leaf) { return painter.Cell(static_cast<int>(leaf), CellsAcross, CellsAcross); };
    PaintSpray(cell(Leaf::Broad), 9, 0.14f, 0.08f);
    PaintSpray(cell(Leaf::Slender), 9, 0.17f, 0.052f);
    PaintBough(cell(Leaf::Needle));
    PaintFir(cell(Leaf::Needle));
    PaintReeds(cell(Leaf::Reed));
    for (const Leaf leaf : {Leaf::Broad, Leaf::Slender, Leaf::Needle, Leaf::Reed}) {
        PaintThicket(cell(leaf));
    }
    return image;
}

/// Centre and radii of the ellipse that PaintShade fills with leaves. It is the largest that fits into the triangle
/// `Corners`.
constexpr Vec2 ShadeMiddle{0.5f, 2.0f / 3};
constexpr Vec2 ShadeRadii{0.2887f, 1.0f / 3};

/// Paints twigs with leaves, and gaps between the twigs. In small mipmaps the leaves of each twig merge, but the gaps
/// remain.
Image PaintShade() {
    constexpr int Twigs = 58;
    constexpr int LeavesPerTwig = 9;
    Image image(ShadeTextureSize, ShadeTextureSize, {255, 255, 255, 0});
    Painter painter(image);
    const auto way = [](float angle) { return Vec2(std::cos(angle), std::sin(angle)); };
    for (int twig = 0; twig < Twigs; ++twig) {
        const float out = std::sqrt((static_cast<float>(twig) + 0.5f) / Twigs);
        const float angle = 2.4f * static_cast<float>(twig) + Vary(twig, 0, -0.3f, 0.3f);
        const float turn = angle + Vary(twig, 1, -1, 1);
        const float size = Vary(twig, 2, 0.14f, 0.21f) * (1.25f - 0.4f * out);
        const Vec2 middle = way(angle) * (0.97f - size) * out;
        for (int leaf = 0; leaf < LeavesPerTwig; ++leaf) {
            const float share = static_cast<float>(leaf) / (LeavesPerTwig - 1);
            const int seed = LeavesPerTwig * twig + leaf;
            const Vec2 root = middle + way(turn) * size * Lerp(-0.9f, 0.45f, share);
            const float aside = (leaf % 2 ? 1.0f : -1.0f) * Lerp(1.5f, 0.2f, share) + Vary(seed, 3, -0.25f, 0.25f);
            const Vec2 along = way(turn + aside) * size * Vary(seed, 4, 0.6f, 0.85f);
            const Vec2 half = Vec2(-along.y, along.x) * 0.27f;
            const std::array corners{root, root + along * 0.45f + half, root + along, root + along * 0.45f - half};
            Outline outline;
            for (const Vec2& corner : corners) {
                outline.push_back(ShadeMiddle + corner * ShadeRadii);
            }
            painter.Polygon(outline);
        }
    }
    painter.Disc(ShadeMiddle, 0.03f);  // opaque, because all of the trunk's UVs lie here
    return image;
}

}  // namespace

MeshRef WithSprays(const Shape& solid, const std::vector<Spray>& sprays, Leaf leaf) {
    constexpr float Inset = 0.85f;  // keeps UVs off the thicket's edge, which mipmaps blend with the holes beside it
    const Vec2 cellCorner = CornerOf(leaf);
    Shape covered = solid;
    for (Shape::Face& face : covered.faces) {
        for (std::size_t corner = 0; face.material == 1 && corner < face.Corners().size(); ++corner) {
            // The picture of the thicket is a triangle. A quad's fourth corner gets the UV of the second, so that each
            // half of the quad shows the whole picture.
            const Vec2 place = Lerp(MiddleOfThicket(), ThicketCorners[corner == 3 ? 1 : corner], Inset);
            face.Corners()[corner].uv = (cellCorner + place) / static_cast<float>(CellsAcross);
        }
    }
    auto mesh = std::make_shared<MeshData>(covered.ToMesh());
    const std::uint32_t firstIndex = mesh->Section(0).indexCount;
    mesh->sections = {{0, firstIndex}};
    for (const Spray& spray : sprays) {
        const auto first = static_cast<std::uint32_t>(mesh->vertices.size());
        // `aside` points to the second corner, on the left of someone who faces the spray.
        const Vec3 aside = glm::cross(spray.tip, spray.facing) * spray.size * (spray.breadth / 2);
        for (const Vec2& corner : Corners) {
            const Vec3 position =
                spray.center + spray.tip * ((Middle.y - corner.y) * spray.size) + aside * (2 * (corner.x - Middle.x));
            // The normals spread like those of the round mass below. With a single normal, each spray would be evenly
            // lit and stand out from the next.
            const Vec3 light = Normalized(spray.light + (position - spray.center) * (0.5f / spray.size));
            mesh->vertices.push_back({position, light, (cellCorner + corner) / static_cast<float>(CellsAcross),
                                      Color32::From(corner.y == 0 ? spray.end : spray.root)});
        }
        const Vec3 front = glm::cross(mesh->vertices[first + 1].position - mesh->vertices[first].position,
                                      mesh->vertices[first + 2].position - mesh->vertices[first].position);
        const std::uint32_t turned = glm::dot(front, spray.facing) > 0 ? 0 : 1;
        mesh->indices.Append({first, first + 1 + turned, first + 2 - turned});
    }
    mesh->sections.push_back({firstIndex, static_cast<std::uint32_t>(mesh->indices.size()) - firstIndex});
    mesh->vertices.shrink_to_fit();
    mesh->indices.ShrinkToFit();
    return mesh;
}

MeshRef PaintedFirs(Shape shape) {
    for (Shape::Face& face : shape.faces) {
        const auto height = [&](const Shape::Corner& corner) { return shape.points[corner.point].position.y; };
        const std::span<Shape::Corner> corners = face.Corners();
        const auto tip = std::ranges::max_element(corners, {}, height) - corners.begin();
        for (int turn = 0; turn < 3; ++turn) {
            corners[(tip + turn) % 3].uv =
                (CornerOf(Leaf::Needle) + FirCorners[turn]) / static_cast<float>(CellsAcross);
        }
    }
    auto mesh = std::make_shared<MeshData>(shape.ToMesh());
    mesh->sections = {{0, 0}, {0, static_cast<std::uint32_t>(mesh->indices.size())}};
    return mesh;
}

MeshRef ShadeMesh(const Shape& solid, const std::vector<Shade>& masses) {
    constexpr float Root3 = 1.7320508f;
    constexpr std::array Triangle{Vec2(0, -2), Vec2(Root3, 1), Vec2(-Root3, 1)};  // around a disc with a radius of 1
    auto mesh = std::make_shared<MeshData>(solid.ToMesh());
    for (Vertex& vertex : mesh->vertices) {
        vertex.uv = ShadeMiddle;
    }
    for (int index = 0; index < std::ssize(masses); ++index) {
        const Shade& mass = masses[index];
        const Quat turned = Euler(Vary(index, 0, -25, 25), Vary(index, 1, 0, 90), Vary(index, 2, -25, 25));
        const std::array axes{turned * Axis::Right, turned * Axis::Up, turned * Axis::Forward};
        for (std::size_t disc = 0; disc < axes.size(); ++disc) {
            for (std::size_t corner = 0; corner < Triangle.size(); ++corner) {
                const Vec3 place =
                    axes[disc] * Triangle[corner].x + axes[(disc + 1) % axes.size()] * Triangle[corner].y;
                mesh->indices.Append({static_cast<std::uint32_t>(mesh->vertices.size())});
                mesh->vertices.push_back({mass.center + place * mass.radii, Axis::Up, Corners[corner], Color32()});
            }
        }
    }
    mesh->sections = {{0, 0}, {0, static_cast<std::uint32_t>(mesh->indices.size())}};
    mesh->vertices.shrink_to_fit();
    mesh->indices.ShrinkToFit();
    return mesh;
}

Vec2 OpaqueSpot(Leaf leaf) {
    return (CornerOf(leaf) + MiddleOfThicket()) / static_cast<float>(CellsAcross);
}

const MaterialRef& LeafMaterial() {
    static const MaterialRef material =
        Material("Leaves", Shading::Lit, Blending::Cutout)
            .SetFloat(MaterialProperty::Sway, 0.12f)
            .SetTexture(MaterialProperty::BaseMap, Texture::Lazy("Leaves", glm::ivec2(LeafTextureSize), PaintLeaves))
            .Share();
    return material;
}

const MaterialRef& ShadeMaterial() {
    static const MaterialRef material = [] {
        Material shade("Shade of leaves", Shading::Lit, Blending::Cutout);
        shade.twoSided = true;
        return shade.SetFloat(MaterialProperty::Sway, 0.12f)
            .SetTexture(MaterialProperty::BaseMap,
                        Texture::Lazy("Shade of leaves", glm::ivec2(ShadeTextureSize), PaintShade))
            .Share();
    }();
    return material;
}

}  // namespace Content::Maps
