#pragma once

#include <vector>

#include "engine/scene/component.h"
#include "game/match/vehicles/ground_dust.h"
#include "game/match/vehicles/helicopter/folding_leg.h"

namespace Engine {
class MeshRenderer;
class ParticleSystem;
}  // namespace Engine

namespace Kestrum::Morvask2::Vehicle::Helicopter {

class HelicopterController;

/// The pilot's stick, the glow of the dials and lamps, and the dust that the rotor raises. They follow from the flight,
/// so that every copy agrees.
class HelicopterVisualEffects final : public Component {
public:
    Ref<HelicopterController> flight;
    Ref<Entity> cylicsJoystick;
    Ref<MeshRenderer> interiorRenderer;
    Ref<Entity> lamps;  ///< They burn while the engine runs.
    std::vector<FoldingLeg> gear;
    // These two do not move with the vehicle, but are placed on the ground below it.
    Ref<ParticleSystem> dustParticle;
    Ref<ParticleSystem> sprayParticle;

    void OnStart() override;
    void OnUpdate() override;

private:
    void FoldGear();
    void RaiseDust();

    GroundWater water;
    bool engineCache = false;
    float folded = 0;  ///< 0..1
};

}  // namespace Kestrum::Morvask2::Vehicle::Helicopter
