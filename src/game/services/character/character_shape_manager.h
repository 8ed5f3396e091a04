#pragma once

#include <optional>
#include <vector>

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Engine {
class SkinnedMeshRenderer;
}

namespace Kestrum::Morvask2 {

/// Shrinks the face of a soldier who wears a mask, so that nose, ears and hair do not stick out of it.
class CharacterShapeManager final : public Component {
public:
    static constexpr int FullMaskShape = 0;
    static constexpr int HalfMaskShape = 1;

    std::vector<Ref<SkinnedMeshRenderer>> faces;

    /// Collects `faces` from the model.
    void GetModels();
    void SetMaskShapeValue(int extraId);
    void ResetMaskShapes();

    /// Returns the blend shape for this extra item if it is a mask.
    static std::optional<int> GetShapeID(int extraId);
};

}  // namespace Kestrum::Morvask2
