/*
 * Joins renderers that agree in cell, layer, shadows and draw distance into one renderer per
 * group. MergeStatic first collects the whole tree, then MergeGroup builds the nearest mesh and
 * the distant levels, and only then creates the renderer that uses them. The levels of a group add
 * to one list of materials, so the list is complete only after the last of them. The members are
 * disabled at the end.
 */
#include "engine/render/static_merge.h"

#include <map>
#include <tuple>

#include "engine/render/material.h"
#include "engine/render/mesh_renderer.h"
#include "engine/scene/entity.h"

namespace Engine {
namespace {

/// Cell x and z, layer, shadows, draw distance.
using GroupKey = std::tuple<int, int, int, Shadows, float>;
using Group = std::vector<MeshRenderer*>;

bool CanMerge(MeshRenderer& renderer) {
    const auto isFixed = [](const MaterialRef& material) {
        return !material->IsTranslucent() && !material->IsInstance() && !material->MovesInWind();
    };
    // The exact type is compared, so that classes derived from MeshRenderer stay out.
    return typeid(renderer) == typeid(MeshRenderer) && renderer.IsEnabled() && !renderer.WorldBounds().IsEmpty() &&
           std::ranges::all_of(renderer.Materials(), isFixed);
}

void Collect(const Entity& entity, float cellSize, std::map<GroupKey, Group>& groups) {
    entity.ForEach<MeshRenderer>([&](MeshRenderer& renderer) {
        if (CanMerge(renderer)) {
            // The centre of the bounds decides, so a mesh is never split and may reach beyond its
            // cell. With cells of 48 m, a centre at x = 50 falls into cell 1 and one at -10 into
            // cell -1.
            const glm::ivec3 cell = glm::floor(renderer.WorldBounds().Center() / cellSize);
            groups[{cell.x, cell.z, entity.Layer(), renderer.shadows, renderer.drawDistance}].push_back(&renderer);
        }
    });
    for (const Entity& child : entity.Children()) {
        // An inactive child takes its whole subtree out of the merge.
        if (child.IsActiveSelf()) {
            Collect(child, cellSize, groups);
        }
    }
}

/// Gathers meshes by material. Every level of one group shares `materials`, so their sections line up.
class Merger {
public:
    Merger(const Mat4& fromWorld, std::vector<MaterialRef>& materials) : fromWorld(fromWorld), materials(materials) {}

    void Add(const MeshRenderer& renderer, const MeshData& source) {
        const Mat4 matrix = fromWorld * renderer.GetEntity().WorldMatrix();
        // The inverse transpose keeps normals upright on their surfaces under uneven scaling.
        const Mat3 normalMatrix = glm::transpose(glm::inverse(Mat3(matrix)));
        // A mirroring matrix reverses the winding of triangles. Swapping two corners restores it:
        // with a base of 100, the corners 0, 1, 2 become 100, 102, 101.
        const bool mirrored = glm::determinant(Mat3(matrix)) < 0;
        const auto base = static_cast<std::uint32_t>(merged.vertices.size());
        for (const Vertex& vertex : source.vertices) {
            // The tint goes into the vertices, because members of different tints end up in one
            // renderer.
            merged.vertices.push_back(
                {TransformPoint(matrix, vertex.position), Normalized(normalMatrix * Vec3(vertex.normal)), vertex.uv,
                 renderer.tint == Colors::White ? vertex.color
                                                : Color32::From(vertex.color.ToColor() * renderer.tint)});
        }
        for (std::size_t index = 0; index < source.SectionCount(); ++index) {
            const MeshSection section = source.Section(index);
            IndexList& indices = IndicesOf(renderer.GetMaterial(index));
            for (std::uint32_t corner = section.firstIndex; corner < section.firstIndex + section.indexCount;
                 corner += 3) {
                indices.Append({base + source.indices[corner], base + source.indices[corner + (mirrored ? 2 : 1)],
                                base + source.indices[corner + (mirrored ? 1 : 2)]});
            }
        }
    }

    // Writes one section for each list of indices, in the order of the materials. A material this
    // level does not use may leave an empty section, which keeps the later ones in line. The mesh
    // is moved out, so this has to be the last call.
    MeshRef Finish() {
        for (const IndexList& indices : indicesByMaterial) {
            const auto count = static_cast<std::uint32_t>(indices.size());
            merged.sections.push_back({static_cast<std::uint32_t>(merged.indices.size()), count});
            merged.indices.Append(indices, {0, count});
        }
        return std::make_shared<const MeshData>(std::move(merged));
    }

private:
    IndexList& IndicesOf(const MaterialRef& material) {
        const std::size_t index = std::ranges::find(materials, material) - materials.begin();
        if (index == materials.size()) {
            materials.push_back(material);
        }
        // Another level may have lengthened the shared list, so the count is matched even when the
        // material was found. Resizing can move the lists, hence a returned reference holds only
        // until the next call.
        indicesByMaterial.resize(materials.size());
        return indicesByMaterial[index];
    }

    Mat4 fromWorld;
    std::vector<MaterialRef>& materials;
    std::vector<IndexList> indicesByMaterial;
    MeshData merged;
};

/// A level begins where the last of the members would begin theirs.
DistantMesh MergeLevel(const Group& group, std::size_t level, Merger merger) {
    float from = 0;
    for (const MeshRenderer* member : group) {
        // A member with fewer levels stays at its last one. If two members change to level 1 at 30
        // and 50, the merged level begins at 50.
        const std::size_t own = std::min(level, member->distantMeshes.size());
        const DistantMesh source = own == 0 ? DistantMesh{member->mesh} : member->distantMeshes[own - 1];
        from = std::max(from, source.from);
        // A level without a mesh adds no triangles, but its distance still counts.
        if (source.mesh) {
            merger.Add(*member, *source.mesh);
        }
    }
    return {merger.Finish(), from};
}

void MergeGroup(const Group& group, Entity& parent) {
    Entity& entity = parent.AddChild("Cell").SetLayer(group.front()->GetEntity().Layer());
    std::vector<MaterialRef> materials;
    // MergeLevel takes its merger by value, so each level starts with empty buffers while the
    // copies still refer to the same `materials`.
    const Merger empty(glm::inverse(entity.WorldMatrix()), materials);
    const auto levels = [](const MeshRenderer* member) { return member->distantMeshes.size(); };
    const MeshRef nearest = MergeLevel(group, 0, empty).mesh;
    std::vector<DistantMesh> distant;
    for (std::size_t level = 1; level <= levels(std::ranges::max(group, {}, levels)); ++level) {
        distant.push_back(MergeLevel(group, level, empty));
    }
    MeshRenderer& renderer = entity.Add<MeshRenderer>(nearest, materials);
    renderer.distantMeshes = std::move(distant);
    // The group's key includes these settings, so the first member speaks for the rest.
    renderer.shadows = group.front()->shadows;
    renderer.drawDistance = group.front()->drawDistance;
    for (MeshRenderer* member : group) {
        member->SetEnabled(false);
    }
}

}  // namespace

void MergeStatic(Entity& root, float cellSize) {
    std::map<GroupKey, Group> groups;
    // Collecting comes before the new child is added, so the walk does not meet its own results.
    Collect(root, cellSize, groups);
    Entity& parent = root.AddChild("Merged");
    for (const auto& [key, group] : groups) {
        // Merging a single renderer would save no draw call.
        if (group.size() > 1) {
            MergeGroup(group, parent);
        }
    }
}

}  // namespace Engine
