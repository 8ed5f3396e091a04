#pragma once

#include <vector>

#include "engine/core/math.h"
#include "engine/render/resources.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Engine {
class MeshRenderer;
class Sky;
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

    void OnStart() override;
    void OnUpdate() override;

private:
    void ShowBlur(std::size_t index);
    /// Only their shadows to the crew: a still blade would hang before the pilot, and the blur sweep over him.
    void ShowBlades();
    /// Against a dark sky the discs are paler than it, and else darker.
    void ShowGlint();

    Ref<Sky> sky;
    std::size_t shownBlur = 0;
    float shownGlint = 0;
};

}  // namespace Kestrum::Morvask2::Vehicle::Helicopter
