#include "content/maps/kit/scenery.h"

#include <mutex>

#include "content/maps/kit/interior.h"
#include "engine/core/parallel.h"
#include "engine/mesh/noise.h"
#include "engine/physics/collider.h"
#include "engine/render/light.h"
#include "engine/render/material.h"
#include "engine/render/particles.h"
#include "engine/render/patchwork_renderer.h"
#include "engine/render/stock_textures.h"
#include "engine/scene/entity.h"
#include "game/base/framework/game_layers.h"

namespace Content::Maps {
namespace {

namespace GameLayers = Kestrum::Morvask2::GameLayers;

struct RangeRule {
    float cellSize;      ///< m
    float drawDistance;  ///< m
    Shadows shadows;
};

constexpr std::array<RangeRule, RangeCount> RangeRules{{{32, Infinity, Shadows::On},     // Far
                                                        {14, 120, Shadows::On},          // Middle
                                                        {13, 120, Shadows::Off},         // Trim
                                                        {13, 29, Shadows::Off},          // Near
                                                        {13, 14, Shadows::Off},          // Detail
                                                        {64, 180, Shadows::Off},         // Wire
                                                        {1600, Infinity, Shadows::Off},  // Mast: a single cell
                                                        {26, 42, Shadows::Off},          // Stain
                                                        {48, 220, Shadows::Off}}};       // Pool

/// Cells along each side of a block. Each block is one mesh.
constexpr int BlockSize = 4;
constexpr int BlockCells = BlockSize * BlockSize;

/// The order of a block's cells in its mesh. Each cell follows one beside it, so that the cells in view are mostly
/// adjacent in the mesh.
constexpr std::array<std::array<int, BlockSize>, BlockSize> CellOrder{
    {{0, 1, 14, 15}, {3, 2, 13, 12}, {4, 7, 8, 11}, {5, 6, 9, 10}}};

const MaterialRef& GlowMaterial() {
    static const MaterialRef material = Material("Lamp glass", Shading::Unlit).Share();
    return material;
}

bool HasLines(Range range) {
    return range == Range::Wire || range == Range::Mast;
}

std::vector<MaterialRef> MaterialsFor(Range range) {
    if (HasLines(range)) {
        static const MaterialRef wire = Material("Wires", Shading::Wire, Blending::Alpha).Share();
        return std::vector<MaterialRef>(BlockCells, wire);
    }
    static const MaterialRef stain = Material("Stains", Shading::Lit, Blending::Alpha).Share();
    static const MaterialRef pool =
        Material("Lamplight", Shading::Unlit, Blending::Additive).SetFloat(MaterialProperty::Gloss, 0.65f).Share();
    const MaterialRef& material = range == Range::Stain ? stain : (range == Range::Pool ? pool : SceneryMaterial());
    static const MaterialRef water =
        Material("Puddles", Shading::Water, Blending::Alpha).SetFloat(MaterialProperty::Gloss, 1).Share();
    std::vector<MaterialRef> materials(BlockCells, material);
    materials.push_back(range == Range::Stain ? water : GlowMaterial());
    return materials;
}

/// Turns each wire into a quad of zero width, whose normals hold the wire's direction. The shader widens the quad.
MeshData WireMesh(const Shape& wires) {
    MeshData mesh;
    for (const Shape::Face& face : wires.faces) {
        const Vec3 from = wires.points[face.corners[0].point].position;
        const Vec3 to = wires.points[face.corners[2].point].position;
        const Color32 color = Color32::From(face.corners[0].color);
        const Vec2 look = face.corners[0].uv;
        const auto first = static_cast<std::uint32_t>(mesh.vertices.size());
        for (const auto& [end, side] : {std::pair(from, -0.5f), {from, 0.5f}, {to, 0.5f}, {to, -0.5f}}) {
            mesh.vertices.push_back({end, Normalized(to - from), {side * look.x, look.y}, color});
        }
        mesh.indices.Append({first, first + 1, first + 2, first, first + 2, first + 3});
    }
    return mesh;
}

constexpr int FirstSlimMark = 220;
constexpr int SlimTurns = 16;

/// The vertex alpha of a corner of a slim bar. It tells SlimGrowth in depth.vert how wide the bar is, and in which
/// direction to move the corner to widen the bar's shadow. Like any high alpha, it also marks the bar as outdoors.
float SlimMark(float width, Vec3 normal, Vec3 way) {
    constexpr float Slimmest = 0.075f;  // m
    const Vec3 right = Normalized(glm::cross(normal, std::abs(normal.y) < 0.8f ? Axis::Up : Axis::Right));
    const float angle = std::atan2(glm::dot(way, glm::cross(normal, right)), glm::dot(way, right));
    const int turn = (RoundToInt(angle / Radians(360.0f / SlimTurns)) + SlimTurns) % SlimTurns;
    return static_cast<float>(FirstSlimMark + turn + (width < Slimmest ? 0 : SlimTurns)) / 255;
}

/// Marks the long, narrow sides of poles, rails and the like. The shadow map widens them, or their shadows would break
/// up into dashes.
void MarkSlimBars(Shape& shape) {
    constexpr float Widest = 0.13f;  // m
    constexpr float LeastLengthPerWidth = 4;
    for (Shape::Face& face : shape.faces) {
        if (face.cornerCount != 4 || face.material != 0 || face.corners[0].color.a < 1) {
            continue;
        }
        const auto place = [&](int corner) { return shape.points[face.corners[corner % 4].point].position; };
        const Vec3 normal = shape.Normal(face);
        for (const int first : {0, 1}) {
            const float width = std::max(glm::distance(place(first), place(first + 1)),
                                         glm::distance(place(first + 2), place(first + 3)));
            if (width > Widest || glm::distance(place(first + 1), place(first + 2)) < LeastLengthPerWidth * width) {
                continue;
            }
            for (const int corner : {0, 1, 2, 3}) {
                const Vec3 way = place(first + corner) - place(first + (corner ^ 1));
                face.corners[(first + corner) % 4].color.a = SlimMark(width, normal, way);
            }
            break;
        }
    }
}

/// Joins cells into one mesh, with a section for each cell, and a last section for everything that glows or is water.
MeshRef Joined(std::span<const Shape, BlockCells> cells, Range range) {
    const bool castsShadows = RangeRules[static_cast<int>(range)].shadows == Shadows::On;
    const auto joined = std::make_shared<MeshData>();
    IndexList glowing;
    const auto close = [&joined](std::size_t firstIndex) {
        joined->sections.push_back(
            {static_cast<std::uint32_t>(firstIndex), static_cast<std::uint32_t>(joined->indices.size() - firstIndex)});
    };
    for (const Shape& cell : cells) {
        MeshData part = HasLines(range) ? WireMesh(cell) : cell.ToMesh();
        for (Vertex& vertex : part.vertices) {
            if (castsShadows && vertex.color.a >= FirstSlimMark && vertex.color.a < FirstSlimMark + 2 * SlimTurns) {
                vertex.normal.MarkSlim();
            }
        }
        const auto firstVertex = static_cast<std::uint32_t>(joined->vertices.size());
        const std::size_t firstIndex = joined->indices.size();
        joined->vertices.insert(joined->vertices.end(), part.vertices.begin(), part.vertices.end());
        joined->indices.Append(part.indices, part.Section(0), firstVertex);
        if (part.SectionCount() > Glowing) {
            glowing.Append(part.indices, part.Section(Glowing), firstVertex);
        }
        close(firstIndex);
    }
    if (!HasLines(range)) {
        const std::size_t firstGlowing = joined->indices.size();
        joined->indices.Append(glowing, {0, static_cast<std::uint32_t>(glowing.size())});
        close(firstGlowing);
    }
    joined->vertices.shrink_to_fit();
    joined->indices.ShrinkToFit();
    return joined;
}

/// Shades upright faces from `darkest` at the height `from` to their own colour at `to`.
void DarkenFoot(Shape& shape, float from, float to, float darkest) {
    for (Shape::Face& face : shape.faces) {
        if (face.material == Glowing || face.material == LampGlass || shape.Normal(face).y > 0.9f) {
            continue;
        }
        for (Shape::Corner& corner : face.Corners()) {
            corner.color =
                corner.color.Shaded(Lerp(darkest, 1, InverseLerp(from, to, shape.points[corner.point].position.y)));
        }
    }
}

/// The colour in which a face shines after dark. For the walls of rooms, it is a factor on their own colour.
std::optional<Color> ShineOf(const Shape& shape, const Shape::Face& face) {
    constexpr float LitWindows = 0.55f;
    if (face.material == LampGlass) {
        return (face.corners[0].color * Color::Hex(0xFFDCA8)).WithAlpha(1);
    }
    if (face.material == RoomWall) {
        return RoomShine;
    }
    const glm::ivec3 place = glm::round(shape.points[face.corners[0].point].position * 10.0f);
    if (face.material == WindowPane && HashToUnit(place.x, place.y, place.z) < LitWindows) {
        return Lerp(Color::Hex(0xDC8432), Color::Hex(0xE0A258), HashToUnit(place.x, place.y, place.z, 1));
    }
    return std::nullopt;
}

/// Turns the glass of lamps and windows into ordinary faces, and adds their light after dark as a layer in Range::Pool.
void Glaze(Prop& prop) {
    // Distance in m from a face to its layer of light. For lamps it is 0, because raised faces would come apart at a
    // lamp's edges.
    const auto liftOf = [](int material) {
        return material == WindowPane ? 0.02f : (material == RoomWall ? RoomShineLift : 0);
    };
    Shape& shining = prop.At(Range::Pool);
    for (const Range range : OpaqueRanges) {
        Shape& shape = prop.At(range);
        for (Shape::Face& face : shape.faces) {
            if (face.material <= Glowing) {
                continue;
            }
            if (const std::optional<Color> shine = ShineOf(shape, face)) {
                const Vec3 lift = shape.Normal(face) * liftOf(face.material);
                Shape::Face lit = face;
                lit.material = 0;
                for (Shape::Corner& corner : lit.Corners()) {
                    const Color color =
                        face.material == RoomWall ? (corner.color * *shine).WithAlpha(shine->a) : *shine;
                    corner = {shining.AddPoint(shape.points[corner.point].position + lift), color};
                }
                shining.faces.push_back(lit);
            }
            if (face.material == LampGlass) {
                for (Shape::Corner& corner : face.Corners()) {
                    corner.color = Lerp(corner.color, Paints::Steel, 0.7f).Shaded(0.75f).WithAlpha(corner.color.a);
                }
            }
            face.material = 0;
        }
    }
    // Lamplight on a room's walls is marked by a `uv.x` of 1, because it fades by day. Lit lamps and windows do not.
    for (Shape::Face& face : shining.faces) {
        for (Shape::Corner& corner : face.Corners()) {
            corner.uv.x = corner.color.a < 1 ? 1 : 0;
        }
    }
}

Pattern PatternOf(Surface surface) {
    constexpr std::array Patterns = {Pattern::Soft, Pattern::Masonry, Pattern::Sheet, Pattern::Boards};
    return Patterns[static_cast<int>(surface)];
}

/// Lays a pattern on a face. The grain runs upward, but on a level beam it runs lengthwise. A face that is as narrow as
/// a board shows one board.
void LayPattern(Shape& shape, Shape::Face& face, Pattern pattern) {
    constexpr float WidestBeam = 0.4f;  // m
    const Vec3 facing = glm::abs(shape.Normal(face));
    std::array<Vec2, 4> places;  // of the face's corners, across and along the pattern's grain (m)
    Vec2 low(Infinity);
    Vec2 high(-Infinity);
    for (int index = 0; index < face.cornerCount; ++index) {
        const Vec3 point = shape.points[face.corners[index].point].position;
        places[index] =
            facing.y > 0.7f ? Vec2(point.x, point.z) : Vec2(facing.x > facing.z ? point.z : point.x, point.y);
        low = glm::min(low, places[index]);
        high = glm::max(high, places[index]);
    }
    Vec2 size = glm::max(high - low, 0.001f);
    if (size.y < WidestBeam && size.x > 2 * size.y) {
        for (Vec2* place : {&places[0], &places[1], &places[2], &places[3], &low, &high, &size}) {
            std::swap(place->x, place->y);
        }
    }
    if (pattern == Pattern::Boards && size.x < WidestBeam) {
        // The hash of position and width gives all faces of a board, such as a picket's point, the same grain.
        const float board =
            2 * std::floor(0.5f * BoardsAcross * HashToUnit(RoundToInt(low.x * 50), RoundToInt(size.x * 50), 0));
        const float start = low.y < 0 || high.y > PatternLength ? low.y : 0;
        const float squeeze = 0.96f * std::min(PatternLength / size.y, 1.0f);
        for (Vec2& place : places) {
            place = {(board + 0.08f + 0.84f * (place.x - low.x) / size.x) * BoardWidth,
                     0.02f * PatternLength + squeeze * (place.y - start)};
        }
    }
    for (int index = 0; index < face.cornerCount; ++index) {
        face.corners[index].uv = PatternUv(pattern, places[index]);
    }
}

/// Gives each face on a solid the pattern of the solid's material, unless the face has a pattern already.
void LayPatterns(Shape& shape, const std::vector<Solid>& solids) {
    constexpr float Reach = 0.12f;  // how far trims stand out from their solid (m)
    for (Shape::Face& face : shape.faces) {
        const Vec3 center = shape.Center(face);
        const auto solid = std::ranges::find_if(solids, [&](const Solid& candidate) {
            const Bounds bounds = candidate.placed.shape.LocalBounds();
            const Vec3 local = candidate.placed.ToLocal(center);
            return local == glm::clamp(local, bounds.min - Reach, bounds.max + Reach);
        });
        if (solid != solids.end() && solid->surface != Surface::Dirt && face.corners[0].uv == Vec2(0)) {
            LayPattern(shape, face, PatternOf(solid->surface));
        }
    }
}

int LayerOf(SolidRole role) {
    constexpr std::array Layers = {GameLayers::DEFAULT, GameLayers::COVER, GameLayers::TERRAIN};
    return Layers[static_cast<int>(role)];
}

ParticleSettings Smoke(Color color, float size, float seconds) {
    // Each puff begins within the last, and the column widens as it thins out.
    return {.rate = 30 / seconds,
            .headStart = seconds,
            .coneAngle = 9,
            .lifetime{seconds * 0.8f, seconds},
            .speed{0.9f + size * 0.4f, 1.2f + size * 0.5f},
            .size{size * 0.7f, size},
            .spin{-15, 15},
            .color = color,
            .otherColor = color.Shaded(1.35f),
            .acceleration{0.14f, 0, 0.05f},
            .sizeOverLife{{0, 0.9f}, {1, 2.6f}},
            .colorOverLife{{{0, Colors::White.WithAlpha(0.6f)}, {1, Colors::White.WithAlpha(0)}}}};
}

/// Many slim tongues, which break off and rise as they go out.
ParticleSettings Flames(float size) {
    return {.rate = 30,
            .radius = size * 0.2f,
            .coneAngle = 10,
            .lifetime{0.35f, 0.75f},
            .speed{size * 0.25f, size * 1.3f},
            .size{size * 0.5f, size * 1.15f},
            .rotation{-14, 14},
            .spin{-25, 25},
            .sizeOverLife{{0, 0.55f}, {0.3f, 1}, {1, 0.3f}},
            .colorOverLife{{{0, Colors::White.WithAlpha(0.3f)},
                            {0.15f, Colors::White},
                            {0.55f, Color::Hex(0xFFD0A0, 0.85f)},
                            {1, Color::Hex(0xE06030, 0)}}},
            .look{Sprite::Flame, SpriteLighting::Glowing}};
}

/// One sprite that stays.
ParticleSettings Glare(float size) {
    return {.loops = false,
            .duration = 0,
            .burst = 1,
            .lifetime{Infinity},
            .size{size},
            .color = Color::Hex(0xFFB76A, 0.55f),
            .look{Sprite::Glow, SpriteLighting::Additive}};
}

void AddSource(const Source& source, Entity& root, Entity& lamps) {
    const auto emit = [&](ParticleSettings settings, Entity& parent) {
        parent.AddChild("Particles")
            .SetLocalPose(source.position, Euler(-90, 0, 0))
            .Add<ParticleSystem>(std::move(settings));
    };
    const auto shine = [&](Color color, float intensity, float range) -> Light& {
        Light& light = lamps.AddChild("Lamp")
                           .SetLocalPose(source.position, Euler(-90, 0, 0))
                           .Add<Light>(Light::Kind::Point, color, intensity, range);
        light.isIndoors = source.kind == Source::Kind::RoomLamp;
        return light;
    };
    constexpr Color Firelight = Color::Hex(0xFFC48A);
    switch (source.kind) {
        case Source::Kind::Lantern: shine(Color::Hex(0xFFD8A4), 1.9f, 7.5f); break;
        case Source::Kind::PerchedLantern: {
            Light& light = shine(Color::Hex(0xFFD8A4), 2.4f, 7.5f);
            light.kind = Light::Kind::Spot;
            light.coneAngle = 335;
            light.coneCore = 0.65f;
            break;
        }
        case Source::Kind::RoomLamp: shine(Color::Hex(0xFFEDE4), 0.52f, 8); break;
        case Source::Kind::Lamp: shine(Color::Hex(0xFFE6BC), 2.0f, 6 + 1.6f * std::min(source.position.y, 6.0f)); break;
        case Source::Kind::Fire:
            emit(Flames(0.7f), lamps);
            shine(Firelight, 1.7f, 8);
            break;
        case Source::Kind::Chimney: emit(Smoke(Color::Hex(0xD0CEC8), 0.9f, 6), root); break;
        case Source::Kind::Blaze:
            emit(Flames(1.5f), root);
            emit(Smoke(Color::Hex(0x3A3734), 2.2f, 11), root);
            shine(Firelight, 2.6f, 13);
            break;
        case Source::Kind::Glare: emit(Glare(source.size), lamps); break;
    }
}

}  // namespace

struct Scenery::Blocks {
    struct Block {
        Range range;
        std::array<Shape, BlockCells> cells;
        MeshRef mesh;
    };

    void MakeMeshes() {
        std::call_once(meshed, [this] {
            ParallelFor(static_cast<int>(all.size()), [this](int index) {
                Block& block = all[index];
                block.mesh = Joined(std::exchange(block.cells, {}), block.range);
            });
        });
    }

    std::vector<Block> all;
    std::map<std::tuple<Range, int, int>, std::size_t> indexByPlace;
    std::once_flag meshed;
};

Scenery::Scenery() : blocks(std::make_shared<Blocks>()) {}

Shape& Scenery::CellAt(Range range, Vec3 position) {
    const glm::ivec3 square = glm::round(position / RangeRules[static_cast<int>(range)].cellSize);
    const glm::ivec3 within = (square % BlockSize + BlockSize) % BlockSize;
    const glm::ivec3 place = (square - within) / BlockSize;
    const auto [found, isNew] = blocks->indexByPlace.try_emplace({range, place.x, place.z}, blocks->all.size());
    if (isNew) {
        blocks->all.push_back({range});
    }
    return blocks->all[found->second].cells[CellOrder[within.z][within.x]];
}

void Scenery::Add(const Prop& prop, const Pose& pose) {
    Prop shaded = prop;
    // A wall consists of faces of different heights. One long, even gradient covers all of them, so that no seams show.
    DarkenFoot(shaded.At(Range::Far), -0.7f, 6.4f, 0.9f);
    for (const Range range : {Range::Middle, Range::Trim, Range::Near, Range::Detail}) {
        DarkenFoot(shaded.At(range), 0, 1.1f, 0.8f);
    }
    for (const Range range : OpaqueRanges) {
        LayPatterns(shaded.At(range), prop.solids);
    }
    Prop placed;
    placed.Add(shaded, pose);
    Glaze(placed);
    MarkSlimBars(placed.At(Range::Far));
    MarkSlimBars(placed.At(Range::Middle));
    for (int range = 0; range < RangeCount; ++range) {
        if (!placed.shapes[range].faces.empty()) {
            CellAt(static_cast<Range>(range), pose.position).Add(placed.shapes[range]);
        }
    }
    solids.insert(solids.end(), placed.solids.begin(), placed.solids.end());
    cameraBlockers.insert(cameraBlockers.end(), placed.cameraBlockers.begin(), placed.cameraBlockers.end());
    sources.insert(sources.end(), placed.sources.begin(), placed.sources.end());
    rooms.insert(rooms.end(), placed.rooms.begin(), placed.rooms.end());
}

void Scenery::Add(Range range, const Shape& shape) {
    CellAt(range, shape.ComputeBounds().Center()).Add(shape);
}

void Scenery::PrepareMeshes() const {
    blocks->MakeMeshes();
}

void Scenery::BuildMeshes(Entity& root) const {
    BuildMeshes(root, [](Range range) { return range != Range::Pool; });
}

void Scenery::BuildMeshes(Entity& root, bool (*isWanted)(Range)) const {
    for (std::size_t index = 0; index < blocks->all.size(); ++index) {
        const Range range = blocks->all[index].range;
        if (!isWanted(range)) {
            continue;
        }
        const RangeRule& rule = RangeRules[static_cast<int>(range)];
        auto& renderer = root.AddChild("Meshes").Add<PatchworkRenderer>(nullptr, MaterialsFor(range));
        renderer.drawDistance = rule.drawDistance;
        renderer.shadows = rule.shadows;
        renderer.isOccluder = range == Range::Far;
        renderer.hidesFiguresWithin = range == Range::Middle ? rule.drawDistance : 0;
        renderer.supplyMeshes = [blocks = blocks, index] {
            blocks->MakeMeshes();
            return MeshForms{blocks->all[index].mesh};
        };
    }
}

void Scenery::Build(Entity& root, Entity& lamps) const {
    BuildMeshes(root);
    BuildMeshes(lamps, [](Range range) { return range == Range::Pool; });
    for (const Solid& solid : solids) {
        Entity& entity = root.AddChild(solid.role == SolidRole::Cover ? "Cover" : "Solid");
        entity.SetLayer(LayerOf(solid.role)).SetLocalPose(solid.placed.position, solid.placed.rotation);
        entity.SetLocalScale(solid.placed.scale);
        Collider& collider = entity.Add<Collider>(solid.placed.shape);
        collider.material.name = NameOf(solid.surface);
        collider.maxStoppedMass = solid.maxStoppedMass;
    }
    for (const PlacedShape& blocker : cameraBlockers) {
        Entity& entity = root.AddChild("Veil").SetLayer(GameLayers::IGNORE_RAYCAST);
        entity.SetLocalPose(blocker.position, blocker.rotation).Add<Collider>(blocker.shape);
    }
    for (const Source& source : sources) {
        AddSource(source, root, lamps);
    }
    if (!rooms.empty()) {
        lamps.Add<RoomLamps>(rooms);
    }
}

Shape InBoards(Shape shape) {
    for (Shape::Face& face : shape.faces) {
        LayPattern(shape, face, Pattern::Boards);
    }
    return shape;
}

Shape InPlaster(Shape shape) {
    for (Shape::Face& face : shape.faces) {
        LayPattern(shape, face, Pattern::Masonry);
    }
    return shape;
}

const MaterialRef& SceneryMaterial() {
    static const MaterialRef material =
        Material("Scenery").SetFloat(MaterialProperty::Grain, 0.34f).SetFloat(MaterialProperty::GrainSize, 5).Share();
    return material;
}

}  // namespace Content::Maps
