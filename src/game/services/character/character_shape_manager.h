#pragma once

#include <optional>
#include <vector>

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Engine {
class SkinnedMeshRenderer;
}

namespace Kestrum::Morvask2 {

/// Draws a soldier's faces in, so that nose, ears and hair stay under a worn mask.
class CharacterShapeManager final : public Component {
public:
    static constexpr int FullMaskShape = 0;
    static constexpr int HalfMaskShape = 1;

    std::vector<Ref<SkinnedMeshRenderer>> faces;

    /// Collects `faces` from the model.
    void GetModels();
    void SetMaskShapeValue(int extraId);
    void ResetMaskShapes();

    /// The blend shape that fits that extra, if it is a mask.
    static std::optional<int> GetShapeID(int extraId);
};

}  // namespace Kestrum::Morvask2
