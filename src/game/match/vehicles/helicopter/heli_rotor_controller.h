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

/// What is seen of one rotor.
struct HeliRotor {
    Ref<Entity> rotor;
    Vec3 turnAxis;                               ///< in its own frame, as long as the way round that it goes
    float fullSpeed = 1200;                      ///< degrees in a second
    std::vector<Ref<Entity>> blades;             ///< pivots, which pitch about z
    std::vector<Ref<MeshRenderer>> bladeMeshes;  ///< Only cast their shadows while they blur.
    Ref<MeshRenderer> disc;                      ///< the blur of a fast rotor
};

/// Turns the rotors with the engine, and shows a blurred disc in place of fast blades. The flight knows nothing of it.
class HeliRotorController final : public Component {
public:
    Ref<HelicopterController> flight;
    std::vector<HeliRotor> _rotors;
    std::vector<TextureRef> BlurTextures;  ///< From standing blades, which need none, to full speed.

    void OnUpdate() override;

private:
    void ShowBlur(std::size_t index);
    /// The crew sees only their shadows: a still blade would hang before the pilot, and the blur sweep over him.
    void ShowBlades();

    std::size_t shownBlur = 0;
};

}  // namespace Kestrum::Morvask2::Vehicle::Helicopter
