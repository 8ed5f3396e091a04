/*
 * Shapes the face meshes to suit a mask, by giving full weight to the blend shape for its kind.
 * GetModels must run first to fill faces; until then the other calls have nothing to change.
 */
#include "game/services/character/character_shape_manager.h"

#include <algorithm>
#include <array>

#include "engine/render/mesh_renderer.h"
#include "engine/scene/entity.h"

namespace Kestrum::Morvask2 {

void CharacterShapeManager::GetModels() {
    // Inactive faces are included, so one shown later already has the right shape.
    faces = GetEntity().Child(0)->FindDescendant("Faces")->GetAllInChildren<SkinnedMeshRenderer>(Inactive::Include);
}

void CharacterShapeManager::SetMaskShapeValue(int extraId) {
    constexpr float FullWeight = 100;
    // The previous mask may have been of the other kind, so both shapes go to 0 first.
    ResetMaskShapes();
    if (const std::optional<int> shape = GetShapeID(extraId)) {
        for (const Ref<SkinnedMeshRenderer>& face : faces) {
            face->SetBlendShapeWeight(*shape, FullWeight);
        }
    }
}

void CharacterShapeManager::ResetMaskShapes() {
    for (const Ref<SkinnedMeshRenderer>& face : faces) {
        face->SetBlendShapeWeight(FullMaskShape, 0);
        face->SetBlendShapeWeight(HalfMaskShape, 0);
    }
}

std::optional<int> CharacterShapeManager::GetShapeID(int extraId) {
    constexpr std::array FullMasks{35, 90, 91, 92};
    constexpr std::array HalfMasks{36, 93, 94, 95};
    if (std::ranges::count(FullMasks, extraId) > 0) {
        return FullMaskShape;
    }
    if (std::ranges::count(HalfMasks, extraId) > 0) {
        return HalfMaskShape;
    }
    return std::nullopt;
}

}  // namespace Kestrum::Morvask2
