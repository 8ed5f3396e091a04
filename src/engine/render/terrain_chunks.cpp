#include <bit>

#include "engine/mesh/noise.h"
#include "engine/render/crag_pattern.h"
#include "engine/render/material.h"
#include "engine/render/terrain_parts.h"
#include "engine/render/texture.h"

namespace Engine {
namespace {

/// Encodes a position in the mask as a vertex's UV. The range is wide, because the mask covers the whole land and needs
/// steps of a few centimetres. Mirrors ground.vert.
Uv32 MaskUv(Vec2 uv) {
    return (uv - 0.5f) * Uv32::Reach;
}

/// Hangs a wall from a run of border vertices. Seen from outside, the run goes from left to right.
void AddSkirt(MeshData& mesh, int firstVertex, int stride, int cells, float depth) {
    const auto base = static_cast<std::uint32_t>(mesh.vertices.size());
    for (int index = 0; index <= cells; ++index) {
        Vertex lowered = mesh.vertices[firstVertex + index * stride];
        lowered.position.y -= depth;
        mesh.vertices.push_back(lowered);
    }
    for (int index = 0; index < cells; ++index) {
        const std::uint32_t left = firstVertex + index * stride;
        const std::uint32_t right = left + stride;
        mesh.indices.Append({left, right, base + index, right, base + index + 1, base + index});
    }
}

/// Returns the offset from a sample to the sharpest crest or gully within `most` samples, at the resolution of a mesh
/// with this step.
glm::ivec2 ShiftToCrease(const HeightGrid& grid, glm::ivec2 sample, glm::ivec2 most, int step) {
    const int bow = std::max(step / 2, 1);
    const auto sharpness = [&](int x, int z) {
        float around = 0;
        for (const glm::ivec2& way :
             {glm::ivec2(bow, 0), glm::ivec2(0, bow), glm::ivec2(-bow, 0), glm::ivec2(0, -bow)}) {
            around += grid.Sample(x + way.x, z + way.y).y / 4;
        }
        return std::abs(grid.Sample(x, z).y - around);
    };
    // On even slopes the choice is random, because the facets would otherwise stand in columns.
    const float chance = 0.06f * grid.CellSize() * static_cast<float>(step);  // m
    glm::ivec2 shift{0};
    float sharpest = -1;
    for (int z = sample.y - most.y; z <= sample.y + most.y; ++z) {
        for (int x = sample.x - most.x; x <= sample.x + most.x; ++x) {
            if (const float found = sharpness(x, z) + chance * HashToUnit(x, z, step); found > sharpest) {
                sharpest = found;
                shift = glm::ivec2(x, z) - sample;
            }
        }
    }
    return shift;
}

}  // namespace

TerrainChunks::TerrainChunks(const TerrainData& data, const Material& source) : grid(*data.heights), colors(data) {
    Material ground = source;
    // On a map, the patterns would look like a weave. The size is no power of two, for which a software driver would
    // build the shader anew.
    ground.SetTexture(MaterialProperty::Patterns, data.isChart
                                                      ? Texture::FromImage("Even", Image(3, 3, {128, 128, 128, 128}))
                                                      : data.Patterns().brightness);
    ground.SetTexture(MaterialProperty::Patches, CragPattern());
    for (std::size_t layer = 0; layer < data.layers.size(); ++layer) {
        ground.SetColor(MaterialProperty::LayerColor[layer], data.Patterns().means[layer]);
    }
    materials.fill(ground.Share());
    const unsigned chunks = (std::max(grid.Columns(), grid.Rows()) - 2) / ChunkCells + 1;
    chunksAcross = static_cast<int>(std::bit_ceil(chunks));
    adjustedMeshes.resize(std::bit_width(static_cast<unsigned>(chunksAcross)));
    for (int step = chunksAcross; step >= FirstAdjustedStep; step /= 2) {
        MoveVerticesToCreases(step);
        ChooseDiagonals(step);
    }
    ChooseFinestDiagonals(data.steepestWalked);
    top.children.push_back(Divide({0, 0}, chunksAcross));
    drawn.resize(static_cast<std::size_t>(chunksAcross) * chunksAcross);
}

void TerrainChunks::MoveVerticesToCreases(int step) {
    constexpr float Gentle = 0.35f;  // rise over run
    constexpr float Steep = 0.5f;
    const int reach = step / 4;  // Any farther, and triangles would fold over.
    AdjustedMesh& mesh = adjustedMeshes[std::countr_zero(static_cast<unsigned>(step))];
    mesh.count = (glm::ivec2(grid.Columns(), grid.Rows()) - 1) / step + 1;
    mesh.vertices.assign(static_cast<std::size_t>(mesh.count.x) * mesh.count.y, {});
    for (int row = 1; row < mesh.count.y - 1; ++row) {
        for (int column = 1; column < mesh.count.x - 1; ++column) {
            const glm::ivec2 sample = glm::ivec2(column, row) * step;
            const Vec3 point = grid.Sample(sample.x, sample.y);
            const Vec3 normal = grid.NormalAt(point.x, point.z, grid.CellSize() * static_cast<float>(reach));
            const float steepness = glm::length(Flat(normal)) / normal.y;
            const int range = RoundToInt(static_cast<float>(reach) * InverseLerp(Gentle, Steep, steepness));
            // Vertices on a chunk's border only move along it, so that the chunk fits any neighbour.
            const glm::ivec2 most(column % ChunkCells == 0 ? 0 : range, row % ChunkCells == 0 ? 0 : range);
            mesh.vertices[row * mesh.count.x + column].shift = ShiftToCrease(grid, sample, most, step);
        }
    }
}

void TerrainChunks::ChooseDiagonals(int step) {
    const auto height = [&](glm::ivec2 sample) { return grid.Sample(sample.x, sample.y).y; };
    AdjustedMesh& mesh = adjustedMeshes[std::countr_zero(static_cast<unsigned>(step))];
    for (int row = 0; row < mesh.count.y - 1; ++row) {
        for (int column = 0; column < mesh.count.x - 1; ++column) {
            std::array<glm::ivec2, 4> corners;
            for (int index = 0; index < 4; ++index) {
                corners[index] = VertexAt((glm::ivec2(column, row) + glm::ivec2(index % 2, index / 2)) * step, step);
            }
            const auto sag = [&](int from, int to) {
                return std::abs(height((corners[from] + corners[to]) / 2) -
                                (height(corners[from]) + height(corners[to])) / 2);
            };
            const glm::ivec2 across = corners[3] - corners[0];
            const auto side = [&](int corner) {
                const glm::ivec2 offset = corners[corner] - corners[0];
                return across.x * offset.y - across.y * offset.x;
            };
            mesh.vertices[row * mesh.count.x + column].isFlipped = side(1) < 0 && side(2) > 0 && sag(0, 3) < sag(1, 2);
        }
    }
}

void TerrainChunks::ChooseFinestDiagonals(float steepestWalked) {
    const float steepest = steepestWalked * grid.CellSize();  // m across a cell
    const auto height = [&](int x, int z) { return grid.Sample(x, z).y; };
    finestFlipped.resize(static_cast<std::size_t>(grid.Columns()) * grid.Rows());
    for (int z = 0; z < grid.Rows() - 1; ++z) {
        for (int x = 0; x < grid.Columns() - 1; ++x) {
            const float near = height(x, z);
            const float east = height(x + 1, z);
            const float north = height(x, z + 1);
            const float far = height(x + 1, z + 1);
            const Vec2 nearRise(east - near, north - near);
            const Vec2 farRise(far - north, far - east);
            if (std::min(glm::dot(nearRise, nearRise), glm::dot(farRise, farRise)) > steepest * steepest) {
                // A crease runs along the diagonal on which the ground bends less.
                const float along = std::abs(near - height(x - 1, z - 1) + far - height(x + 2, z + 2));
                const float across = std::abs(east - height(x + 2, z - 1) + north - height(x - 1, z + 2));
                finestFlipped[static_cast<std::size_t>(z) * grid.Columns() + x] = along < across;
            }
        }
    }
}

const TerrainChunks::VertexAdjustment* TerrainChunks::AdjustmentAt(glm::ivec2 sample, int step) const {
    const int level = std::countr_zero(static_cast<unsigned>(step));
    const AdjustedMesh& mesh = adjustedMeshes[level];
    const glm::ivec2 place = sample >> level;  // Far faster than a division, and hills ask for thousands in a frame.
    return place.x < mesh.count.x && place.y < mesh.count.y ? &mesh.vertices[place.y * mesh.count.x + place.x]
                                                            : nullptr;
}

glm::ivec2 TerrainChunks::VertexAt(glm::ivec2 sample, int step) const {
    const VertexAdjustment* found = AdjustmentAt(sample, step);
    return found ? sample + glm::ivec2(found->shift) : sample;
}

std::array<int, 6> TerrainChunks::SplitOf(glm::ivec2 corner, int step) const {
    const VertexAdjustment* found = AdjustmentAt(corner, step);
    const bool isFlipped = step == 1 ? finestFlipped[static_cast<std::size_t>(corner.y) * grid.Columns() + corner.x]
                                     : found && found->isFlipped;
    return isFlipped ? std::array{0, 2, 3, 0, 3, 1} : std::array{0, 2, 1, 1, 2, 3};
}

glm::ivec2 TerrainChunks::CellsOf(const Node& node) const {
    const glm::ivec2 remaining = glm::ivec2(grid.Columns(), grid.Rows()) - 1 - node.first;
    return glm::min((remaining + node.step - 1) / node.step, ChunkCells);
}

TerrainChunks::Node TerrainChunks::Divide(glm::ivec2 first, int step) const {
    Node node{first, step};
    if (step == 1) {
        constexpr float Steep = 0.9f;  // height of a normal
        constexpr int VertexCount = (ChunkCells + 1) * (ChunkCells + 1);
        for (int row = 0; row <= ChunkCells; ++row) {
            for (int column = 0; column <= ChunkCells; ++column) {
                const Vec3 point = grid.Sample(first.x + column, first.y + row);
                node.bounds.Add(point);
                node.craggy += grid.NormalAt(point.x, point.z).y < Steep ? 1.0f / VertexCount : 0;
            }
        }
        return node;
    }
    for (const glm::ivec2& quarter : {glm::ivec2(0, 0), glm::ivec2(1, 0), glm::ivec2(1, 1), glm::ivec2(0, 1)}) {
        const glm::ivec2 corner = first + quarter * (ChunkCells * step / 2);
        if (corner.x < grid.Columns() - 1 && corner.y < grid.Rows() - 1) {
            const Node& child = node.children.emplace_back(Divide(corner, step / 2));
            node.bounds.Add(child.bounds);
            node.error = std::max(node.error, child.error);
            node.craggy += child.craggy / 4;
        }
    }
    node.error = std::max(node.error, ErrorAgainstChildren(node));
    return node;
}

/// Returns the largest error of a node against its children, which add a vertex in the middle of each edge and of each
/// diagonal.
float TerrainChunks::ErrorAgainstChildren(const Node& node) const {
    const auto height = [&](glm::ivec2 sample) { return grid.Sample(sample.x, sample.y).y; };
    const auto sag = [&](glm::ivec2 from, glm::ivec2 to) {
        return std::abs(height((from + to) / 2) - (height(from) + height(to)) / 2);
    };
    const glm::ivec2 cells = CellsOf(node);
    float error = 0;
    for (int row = 0; row < cells.y; ++row) {
        for (int column = 0; column < cells.x; ++column) {
            const glm::ivec2 corner = node.first + glm::ivec2(column, row) * node.step;
            const glm::ivec2 east = corner + glm::ivec2(node.step, 0);
            const glm::ivec2 north = corner + glm::ivec2(0, node.step);
            error = std::max({error, sag(corner, east), sag(corner, north), sag(east, north)});
        }
    }
    return error;
}

void TerrainChunks::AddSection(MeshData& mesh, const Node& node, glm::ivec2 middle) const {
    const glm::ivec2 cells = CellsOf(node);
    const int across = cells.x + 1;
    // Coarse meshes take smoother normals. A crest's own normal would be smeared as a streak of light over the large
    // triangles beside it.
    const float bow = grid.CellSize() * static_cast<float>(node.step > 1 ? 2 * node.step : 1);
    const auto first = static_cast<int>(mesh.vertices.size());
    const auto firstIndex = static_cast<std::uint32_t>(mesh.indices.size());
    for (int row = 0; row <= cells.y; ++row) {
        for (int column = 0; column <= cells.x; ++column) {
            const glm::ivec2 corner = node.first + glm::ivec2(column, row) * node.step;
            const glm::ivec2 sample = VertexAt(corner, node.step);
            const Vec3 point = grid.Sample(sample.x, sample.y);
            const Vec2 uv = grid.UvAt(point);
            mesh.vertices.push_back(
                {point, grid.NormalAt(point.x, point.z, bow), MaskUv(uv), Color32::From(colors.TintAt(uv))});
            if (row < cells.y && column < cells.x) {
                for (const int index : SplitOf(corner, node.step)) {
                    mesh.indices.Append(
                        {static_cast<std::uint32_t>(first + (row + index / 2) * across + column + index % 2)});
                }
            }
        }
    }
    AddSkirts(mesh, node, first, middle, false);
    mesh.sections.push_back({firstIndex, static_cast<std::uint32_t>(mesh.indices.size()) - firstIndex});
}

/// Adds skirts along two of the node's edges. If `inner` is true, these are the edges through `middle`, where the node
/// meets its siblings; otherwise the outer ones.
void TerrainChunks::AddSkirts(MeshData& mesh, const Node& node, int firstVertex, glm::ivec2 middle, bool inner) const {
    const glm::ivec2 cells = CellsOf(node);
    const glm::ivec2 end = node.first + ChunkCells * node.step;
    const int across = cells.x + 1;
    const int last = firstVertex + across * (cells.y + 1) - 1;
    const float depth = 2 * node.error + grid.CellSize() * static_cast<float>(node.step);
    if ((node.first.y == middle.y) == inner) {
        AddSkirt(mesh, firstVertex, 1, cells.x, depth);
    }
    if ((end.x == middle.x) == inner) {
        AddSkirt(mesh, firstVertex + cells.x, across, cells.y, depth);
    }
    if ((end.y == middle.y) == inner) {
        AddSkirt(mesh, last, -1, cells.x, depth);
    }
    if ((node.first.x == middle.x) == inner) {
        AddSkirt(mesh, last - cells.x, -across, cells.y, depth);
    }
}

MeshRef TerrainChunks::JoinChildren(const Node& parent) const {
    const glm::ivec2 middle = parent.first + ChunkCells * parent.step / 2;
    const auto mesh = std::make_shared<MeshData>();
    std::vector<int> firstVertices;
    for (const Node& child : parent.children) {
        firstVertices.push_back(static_cast<int>(mesh->vertices.size()));
        AddSection(*mesh, child, middle);
    }
    // The skirts of the last child come first, next to its ground, because both are then often one draw call.
    for (std::size_t index = parent.children.size(); index-- > 0;) {
        const auto firstIndex = static_cast<std::uint32_t>(mesh->indices.size());
        AddSkirts(*mesh, parent.children[index], firstVertices[index], middle, true);
        mesh->sections.push_back({firstIndex, static_cast<std::uint32_t>(mesh->indices.size()) - firstIndex});
    }
    mesh->vertices.shrink_to_fit();
    mesh->indices.ShrinkToFit();
    return mesh;
}

bool TerrainChunks::IsTooCoarse(const Node& node, const View& view, float distance, float pixelError) const {
    constexpr float ReferenceHeight = 720;      // pixels
    constexpr float LeastErrorPerCell = 0.04f;  // error counted for level ground, which needs vertices for its tint
    constexpr float MostErrorPerCell = 0.195f;  // caps the error, so that far crags keep few and large facets
    constexpr float MostErrorOnCrags = 0.12f;   // a lower cap for steep land, where few figures stand that could sink
    const float allowed = view.IsOrthographic() ? 0
                                                : view.MetresPerPixel(distance) * static_cast<float>(view.size.y) /
                                                      ReferenceHeight * pixelError;
    const float cellSize = grid.CellSize() * static_cast<float>(node.step);
    const float most = Lerp(MostErrorPerCell, MostErrorOnCrags, InverseLerp(0.35f, 0.55f, node.craggy));
    const float error = Clamp(node.error, LeastErrorPerCell * cellSize, most * cellSize);
    return !node.children.empty() && error > allowed;
}

void TerrainChunks::SubmitChildren(Node& parent, const TerrainPlacement& placement, float pixelError) {
    MeshDraw draw = placement.Draw(parent.childMeshes, materials);
    Reach together{.distance = Infinity};
    bool isAnyDivided = false;
    for (std::size_t index = 0; index < parent.children.size(); ++index) {
        Node& child = parent.children[index];
        const Reach reach = placement.Cull(child.bounds);
        const bool isDivided = reach.seen && IsTooCoarse(child, placement.queue.view, reach.distance, pixelError);
        isAnyDivided |= isDivided;
        if (isDivided) {
            SubmitChildren(child, placement, pixelError);
        }
        if (isDivided || !reach.seen) {
            // The second bit hides the skirts towards the siblings. They hang from the node's coarse edge and may lie
            // above the finer ground.
            draw.hiddenSections |= 1U << index | 1U << (2 * parent.children.size() - 1 - index);
        } else {
            together.seen = true;
            together.locallyLit |= reach.locallyLit;
            together.distance = std::min(together.distance, reach.distance);
        }
    }
    if (together.seen && !parent.childMeshes) {
        parent.childMeshes = JoinChildren(parent);
    }
    if (!isAnyDivided) {
        draw.hiddenSections |= ~0U << parent.children.size();
    }
    placement.queue.AddMesh(together, draw);
}

}  // namespace Engine
