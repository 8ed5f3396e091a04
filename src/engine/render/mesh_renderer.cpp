#include "engine/render/mesh_renderer.h"

#include <algorithm>
#include <map>
#include <utility>

#include "engine/core/cache.h"
#include "engine/render/material.h"
#include "engine/render/render_queue.h"
#include "engine/render/stock_textures.h"
#include "engine/render/terrain.h"
#include "engine/scene/entity.h"

namespace Engine {

MeshRenderer::MeshRenderer(MeshRef mesh, MaterialRef material) : mesh(std::move(mesh)) {
    SetMaterial(std::move(material));
}

MeshRenderer::MeshRenderer(MeshRef mesh, std::vector<MaterialRef> sectionMaterials) : mesh(std::move(mesh)) {
    for (MaterialRef& material : sectionMaterials) {
        SetMaterial(std::move(material), materials.size());
    }
}

const MaterialRef& MeshRenderer::GetMaterial(std::size_t section) const {
    return section < materials.size() ? materials[section] : Material::Default();
}

void MeshRenderer::SetMaterial(MaterialRef material, std::size_t section) {
    materials.resize(std::max(materials.size(), section + 1), Material::Default());
    owned.resize(materials.size());
    if (material && material == materials[section]) {
        return;
    }
    // Another renderer's own material is copied, or that renderer's later changes would show here.
    materials[section] = !material                ? Material::Default()
                         : material->IsInstance() ? material->Share()
                                                  : std::move(material);
    owned[section] = nullptr;
}

std::shared_ptr<Material> MeshRenderer::OwnMaterial(std::size_t section) {
    if (section >= materials.size()) {
        SetMaterial(nullptr, section);
    }
    if (!owned[section]) {
        owned[section] = materials[section]->MakeInstance();
        materials[section] = owned[section];
    }
    return owned[section];
}

std::vector<std::shared_ptr<Material>> MeshRenderer::OwnMaterials() {
    std::vector<std::shared_ptr<Material>> all;
    for (std::size_t section = 0; section < materials.size(); ++section) {
        all.push_back(OwnMaterial(section));
    }
    return all;
}

void MeshRenderer::TakeSuppliedMeshes() {
    if (supplyMeshes) {
        MeshForms forms = std::exchange(supplyMeshes, nullptr)();
        mesh = std::move(forms.near);
        distantMeshes = std::move(forms.distant);
        casterMeshes = std::move(forms.casters);
    }
}

const Bounds& MeshRenderer::MeshBounds() {
    TakeSuppliedMeshes();
    if (measured != mesh) {
        measured = mesh;
        meshBounds = mesh ? mesh->ComputeBounds() : Bounds();
    }
    return meshBounds;
}

Bounds MeshRenderer::WorldBounds() {
    return MeshBounds().IsEmpty() ? Bounds() : MeshBounds().Transformed(GetEntity().WorldMatrix());
}

const MeshRef& MeshRenderer::MeshAt(std::size_t level) {
    return level == 0 ? mesh : distantMeshes[level - 1].mesh;
}

std::size_t MeshRenderer::LevelAt(float detailDistance) const {
    return std::ranges::upper_bound(distantMeshes, detailDistance, {}, &DistantMesh::from) - distantMeshes.begin();
}

/// Returns the mesh that casts the shadow: the caster mesh for this distance or, if there is none, the form `level`.
const MeshRef& MeshRenderer::CasterAt(float detailDistance, std::size_t level) {
    const auto next = std::ranges::upper_bound(casterMeshes, detailDistance, {}, &DistantMesh::from);
    return next == casterMeshes.begin() ? MeshAt(level) : std::prev(next)->mesh;
}

void MeshRenderer::FindLargeFaces() {
    constexpr float LeastArea = 1;  // m²
    const Mat4& matrix = GetEntity().WorldMatrix();
    const bool isMirrored = glm::determinant(Mat3(matrix)) < 0;
    searched = mesh;
    largeFaces.clear();
    for (std::size_t index = 0; index < mesh->SectionCount(); ++index) {
        const Material& material = *GetMaterial(index);
        if (material.blend != Blending::Opaque || material.MovesInWind() || !material.IsVisible()) {
            continue;
        }
        const MeshSection section = mesh->Section(index);
        for (std::uint32_t first = section.firstIndex; first < section.firstIndex + section.indexCount; first += 3) {
            const auto corner = [&](int number) {
                return TransformPoint(matrix, mesh->vertices[mesh->indices[first + number]].position);
            };
            const std::array corners{corner(0), corner(isMirrored ? 2 : 1), corner(isMirrored ? 1 : 2)};
            const Vec3 facing = glm::cross(corners[1] - corners[0], corners[2] - corners[0]) / 2.0f;
            if (glm::length(facing) > LeastArea) {
                largeFaces.push_back({corners, facing});
            }
        }
    }
}

void MeshRenderer::AddOccluders(RenderQueue& queue) {
    constexpr float LeastAngle = 0.0007f;  // steradians; a face that fills less hides too little to be worth its cost
    if (!isOccluder || !queue.Cull(WorldBounds(), GetEntity().Layer(), Shadows::Off, FarthestIn(queue)).seen) {
        return;
    }
    if (searched != mesh) {
        FindLargeFaces();
    }
    for (const LargeFace& face : largeFaces) {
        const Vec3 toEye = queue.view.position - face.corners[0];
        const float distance = glm::length(toEye);
        if (glm::dot(face.facing, toEye) > LeastAngle * distance * distance * distance) {
            queue.occlusion.Cover(face.corners);
        }
    }
}

float MeshRenderer::FarthestIn(const RenderQueue& queue) const {
    return std::max(drawDistance, queue.GuaranteedDrawDistance(hidesFiguresWithin));
}

void MeshRenderer::Submit(RenderQueue& queue) {
    SubmitCopy(queue,
               {.matrix = GetEntity().WorldMatrix(), .bounds = WorldBounds(), .tint = tint, .maybeIndoors = true});
}

namespace {

/// Whether the camera looks over a figure's shoulder, and does not follow a vehicle.
bool IsAtShoulder(const View& view) {
    constexpr float FarthestShoulder = 4;  // m
    return view.lens.subjectDistance < FarthestShoulder;
}

/// Whether these are the bounds of the vehicle that the camera follows, which fills much of the picture.
bool IsFollowed(const View& view, const Bounds& bounds) {
    constexpr float Reach = 0.5f;  // m
    const Vec3 subject = view.position + view.Forward() * view.lens.subjectDistance;
    return !IsAtShoulder(view) && glm::distance(bounds.ClosestPoint(subject), subject) < Reach;
}

}  // namespace

void MeshRenderer::SubmitCopy(RenderQueue& queue, const Copy& copy) {
    constexpr float ShadowRangePerSize = 15;  // times the object's size; farther off, its shadow is a few pixels
    constexpr float FigureSize = 2;           // m; skinned meshes count as this large, so that helmets keep a shadow
    Reach reach = queue.Cull(copy.bounds, GetEntity().Layer(), shadows, FarthestIn(queue));
    if (!reach) {
        return;
    }
    const int firstBone = SubmitPose(queue);
    const float figureDistance =
        IsFollowed(queue.view, copy.bounds) ? reach.distance : queue.FigureDistance(reach.distance);
    const float distance = firstBone < 0 ? reach.detailDistance : figureDistance;
    const float size = std::max(glm::length(copy.bounds.Size()), firstBone < 0 ? 0 : FigureSize);
    reach.cascades[ShadowCascades::Far] &= distance < std::min(ShadowRangePerSize * size, shadowDistance);
    const std::size_t level = LevelAt(distance);
    const float nearShadowDetail = queue.ShadowDetailDistance(ShadowCascades::Near);
    const float farShadowDetail = queue.ShadowDetailDistance(ShadowCascades::Far);
    // A figure that is drawn in a coarse form casts no finer shadow.
    const float nearCasterDetail = std::max(nearShadowDetail, firstBone < 0 ? 0 : distance);
    const std::size_t nearShadowLevel = LevelAt(distance + nearShadowDetail);
    const std::size_t farShadowLevel = std::max(std::min(level + 1, distantMeshes.size()), LevelAt(farShadowDetail));
    Mat4 matrix = firstBone < 0 ? copy.matrix : Mat4();
    if (copy.standsOnGround && queue.ground) {
        matrix[3].y += queue.ground->LiftAt(Vec3(matrix[3]));
    }
    queue.AddMesh(reach, {.mesh = MeshAt(level),
                          .nearShadowMesh = CasterAt(nearCasterDetail, nearShadowLevel),
                          .farShadowMesh = CasterAt(farShadowDetail, farShadowLevel),
                          .materials = copy.materials ? *copy.materials : materials,
                          .matrix = matrix,
                          .tint = copy.tint,
                          .firstBone = firstBone,
                          .isHandheld = isHandheld,
                          .roomLight = copy.maybeIndoors && reach.seen ? queue.RoomLightAt(copy.bounds.Center()) : 0});
}

// ---- Skinned

void SkinnedMeshRenderer::SetBlendShapeWeight(std::size_t shape, float weight) {
    weight = Clamp(weight, 0, 100);
    if (weight != BlendShapeWeight(shape)) {
        weights.resize(std::max(weights.size(), shape + 1));
        weights[shape] = weight;
        shaped.clear();
    }
}

const MeshRef& SkinnedMeshRenderer::MeshAt(std::size_t level) {
    const MeshRef& source = MeshRenderer::MeshAt(level);
    if (!source || source->blendShapes.empty() ||
        std::ranges::all_of(weights, [](float weight) { return weight == 0; })) {
        return source;
    }
    // Blend shapes change rarely, so they are applied to a copy of the mesh, and cost nothing in a frame.
    shaped.resize(distantMeshes.size() + 1);
    if (shaped[level].source != source) {
        const auto result = std::make_shared<MeshData>(*source);
        for (std::size_t shape = 0; shape < source->blendShapes.size(); ++shape) {
            const std::vector<Vec3>& offsets = source->blendShapes[shape];
            for (std::size_t vertex = 0; vertex < std::min(offsets.size(), result->vertices.size()); ++vertex) {
                result->vertices[vertex].position += offsets[vertex] * (BlendShapeWeight(shape) / 100);
            }
        }
        shaped[level] = {source, result};
    }
    return shaped[level].result;
}

bool SkinnedMeshRenderer::HasSkin() const {
    return mesh && !mesh->skin.empty() && !mesh->inverseBindPoses.empty();
}

Mat4 SkinnedMeshRenderer::BoneMatrix(std::size_t bone) const {
    if (bone < bones.size() && bones[bone]) {
        return bones[bone]->WorldMatrix() * mesh->inverseBindPoses[bone];
    }
    return GetEntity().WorldMatrix();
}

Bounds SkinnedMeshRenderer::WorldBounds() {
    TakeSuppliedMeshes();
    if (!HasSkin()) {
        return MeshRenderer::WorldBounds();
    }
    if (const MeshRef& nearest = MeshAt(0); measuredSkin != nearest) {
        measuredSkin = nearest;
        boneBounds.assign(nearest->inverseBindPoses.size(), {});
        for (std::size_t vertex = 0; vertex < nearest->skin.size(); ++vertex) {
            const BoneWeights& skin = nearest->skin[vertex];
            for (std::size_t slot = 0; slot < skin.bones.size(); ++slot) {
                if (skin.weights[slot] > 0) {
                    boneBounds.at(skin.bones[slot]).Add(nearest->vertices[vertex].position);
                }
            }
        }
    }
    Bounds bounds;
    for (std::size_t bone = 0; bone < boneBounds.size(); ++bone) {
        if (!boneBounds[bone].IsEmpty()) {
            bounds.Add(boneBounds[bone].Transformed(BoneMatrix(bone)));
        }
    }
    return bounds;
}

int SkinnedMeshRenderer::SubmitPose(RenderQueue& queue) {
    if (!HasSkin()) {
        return -1;
    }
    const auto firstBone = static_cast<int>(queue.bones.size());
    for (std::size_t bone = 0; bone < mesh->inverseBindPoses.size(); ++bone) {
        queue.bones.push_back(RowsOf(BoneMatrix(bone)));
    }
    return firstBone;
}

// ---- Instanced

namespace {

/// Whether a plant's crown lies between the eye and the camera's subject. A plant that already did so counts a little
/// longer, because it would flicker with each sway of the camera.
bool HidesSubject(const View& view, const Bounds& plant, bool didBefore) {
    if (view.lens.subjectDistance <= 0) {
        return false;
    }
    constexpr float SubjectRadius = 1;  // m; a crown this close to the line of sight hides the subject, too
    // Crowns count as wider than they are, because one beside the lens fills half of the view. One above it does not.
    constexpr Vec3 Nearness{1.5f, 1.15f, 1.5f};
    const float reach = didBefore ? 1.05f : 0.95f;
    const Vec3 crown = IsAtShoulder(view) ? plant.Extents() * Nearness : plant.Extents() + SubjectRadius;
    // Scales space so that the crown is a ball of radius 1 around the origin.
    const Vec3 eye = (view.position - plant.Center()) / crown;
    const Vec3 way = view.Forward() * view.lens.subjectDistance / crown;
    const float share = Clamp01(-glm::dot(eye, way) / glm::dot(way, way));
    // A plant beyond a soldier stays, because somebody may hide from him in it.
    const float ahead = glm::dot(plant.Center() - view.position, view.Forward()) / view.lens.subjectDistance;
    return glm::length(eye + way * share) < reach && (!IsAtShoulder(view) || ahead < reach);
}

/// Returns the bounds of a plant without its trunk, in the mesh's space.
Bounds CrownOf(const MeshData& plant, const std::vector<MaterialRef>& materials) {
    Bounds crown;
    for (std::size_t index = 0; index < std::min(plant.SectionCount(), materials.size()); ++index) {
        const MeshSection section = plant.Section(index);
        for (std::uint32_t corner = 0; materials[index]->blend == Blending::Cutout && corner < section.indexCount;
             ++corner) {
            crown.Add(plant.vertices[plant.indices[section.firstIndex + corner]].position);
        }
    }
    return crown;
}

}  // namespace

CopyClusters ClusterCopies(std::span<const MeshCopy> copies, const Bounds& mesh, const Mat4& world) {
    constexpr float ClusterSize = 64;  // m
    std::map<std::pair<int, int>, CopyCluster> byCell;
    for (const MeshCopy& copy : copies) {
        const Mat4 matrix = world * copy.placement;
        const glm::ivec4 cell = glm::floor(matrix[3] / ClusterSize);
        CopyCluster& cluster = byCell[{cell.x, cell.z}];
        cluster.copies.push_back({matrix, copy.tint, mesh.Transformed(matrix)});
        cluster.bounds.Add(cluster.copies.back().bounds);
    }
    std::vector<CopyCluster> clusters;
    for (auto& [cell, cluster] : byCell) {
        cluster.copies.shrink_to_fit();
        clusters.push_back(std::move(cluster));
    }
    return std::make_shared<const std::vector<CopyCluster>>(std::move(clusters));
}

Bounds InstancedRenderer::WorldBounds() {
    Bounds bounds;
    for (const CopyCluster& cluster : *clusters) {
        bounds.Add(cluster.bounds);
    }
    return bounds;
}

void InstancedRenderer::Submit(RenderQueue& queue) {
    const bool mayGo = (queue.view.lens.subjectDistance > 0 || !queue.fades.IsEmpty()) &&
                       GetMaterial()->MovesInWind() && shadows != Shadows::Only;
    for (const CopyCluster& cluster : *clusters) {
        if (queue.Cull(cluster.bounds, GetEntity().Layer(), shadows, FarthestIn(queue))) {
            for (const CopyCluster::Placed& placed : cluster.copies) {
                const Copy copy{placed.matrix, placed.bounds, placed.tint * tint, nullptr, standsOnGround};
                if (const float left = mayGo ? VisibleShare(queue, placed) : 1; left < 1) {
                    SubmitThinned(queue, copy, left);
                } else {
                    SubmitCopy(queue, copy);
                }
            }
        }
    }
}

float InstancedRenderer::VisibleShare(RenderQueue& queue, const CopyCluster::Placed& plant) {
    const bool wasInWay = queue.fades.IsInWay(&plant);
    bool isInWay = HidesSubject(queue.view, plant.bounds, wasInWay);
    if (isInWay) {
        // Only the crown counts: if a camera below a tree has just the trunk before it, the tree stays. Few plants are
        // ever near enough for this search.
        const Bounds crown = CrownOf(*MeshAt(0), Materials());
        isInWay = crown.IsEmpty() ? !IsAtShoulder(queue.view)
                                  : HidesSubject(queue.view, crown.Transformed(plant.matrix), wasInWay);
    }
    return queue.fades.VisibleShare(&plant, isInWay);
}

/// Leaves out single pixels. If the plant were translucent, it would show layer upon layer of its leaves.
void InstancedRenderer::SubmitThinned(RenderQueue& queue, const Copy& copy, float left) {
    const Shadows kept = shadows;
    if (kept != Shadows::Off) {
        shadows = Shadows::Only;
        SubmitCopy(queue, copy);
    }
    if (left > 0) {
        // Leaves can lose pixels as they are. Wood can do so once it is drawn with the program of leaves.
        std::vector<MaterialRef> thinned = Materials();
        for (MaterialRef& material : thinned) {
            if (material->blend == Blending::Opaque) {
                material = Cached<Material>("Thinned " + material->name, [solid = *material]() mutable {
                    solid.blend = Blending::Cutout;
                    if (!solid.GetTexture(MaterialProperty::BaseMap)) {
                        solid.SetTexture(MaterialProperty::BaseMap, WhiteTexture());
                    }
                    return solid;
                });
            }
        }
        shadows = Shadows::Off;
        SubmitCopy(queue, {copy.matrix, copy.bounds, copy.tint.WithAlpha(left), &thinned, copy.standsOnGround});
    }
    shadows = kept;
}

}  // namespace Engine
