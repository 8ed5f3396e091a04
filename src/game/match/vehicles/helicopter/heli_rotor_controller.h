#pragma once

#include <vector>

#include "engine/core/math.h"
#include "engine/render/resources.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Engine {
class MeshRenderer;
}  // namespace Engine

namespace Kestrum::Morvask2::Vehicle::Helicopter {

class HelicopterController;

/// The visible parts of one rotor.
struct HeliRotor {
    Ref<Entity> rotor;
    Vec3 turnAxis;                               ///< In the rotor's space. Its sign is the direction of rotation.
    float fullSpeed = 1200;                      ///< degrees/s
    std::vector<Ref<Entity>> blades;             ///< pivots, which pitch about z
    std::vector<Ref<MeshRenderer>> bladeMeshes;  ///< While they blur, they only cast their shadows.
    Ref<MeshRenderer> disc;                      ///< the blur of a fast rotor
};

/// Turns the rotors with the engine, and shows a blurred disc in place of fast blades. The flight does not depend on
/// it.
class HeliRotorController final : public Component {
public:
    Ref<HelicopterController> flight;
    std::vector<HeliRotor> _rotors;
    std::vector<TextureRef> BlurTextures;  ///< By rising speed. The first is for standing blades, and never shown.

    void OnUpdate() override;

private:
    void ShowBlur(std::size_t index);
    /// Shows the blades or their blur. The crew sees only shadows: a still blade would hang before the pilot, and the
    /// blur would sweep over him.
    void ShowBlades();

    std::size_t shownBlur = 0;
};

}  // namespace Kestrum::Morvask2::Vehicle::Helicopter
