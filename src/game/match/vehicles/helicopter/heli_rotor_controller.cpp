/*
 * Draws the rotors from the flight's rotor speed and collective, and changes nothing in the
 * flight. In each frame OnUpdate turns the rotors, pitches the blades and picks a blur texture by
 * speed; that choice then decides whether blades or discs are visible.
 */
#include "game/match/vehicles/helicopter/heli_rotor_controller.h"

#include <algorithm>

#include "engine/render/material.h"
#include "engine/render/mesh_renderer.h"
#include "engine/scene/scene.h"
#include "game/match/vehicles/helicopter/helicopter_controller.h"
#include "game/match/vehicles/vehicle_behaviour.h"

namespace Kestrum::Morvask2::Vehicle::Helicopter {

void HeliRotorController::OnUpdate() {
    constexpr float MaxPitch = 15;  // degrees at full collective
    const float speed = flight->RotorSpeed();
    const float pitch = Clamp01(flight->Collective) * MaxPitch;
    if (speed > 0) {
        for (const HeliRotor& each : _rotors) {
            // At half speed, a rotor with a full speed of 1200 turns 12 degrees in 0.02 s.
            const float turn = speed * each.fullSpeed * Time::Delta();
            each.rotor->SetLocalRotation(each.rotor->LocalRotation() * AngleAxis(turn, each.turnAxis));
            for (const Ref<Entity>& blade : each.blades) {
                const Vec3 angles = blade->LocalEulerAngles();
                // Only z changes, so each blade keeps its place around the hub.
                blade->SetLocalEulerAngles({angles.x, angles.y, pitch});
            }
        }
    }
    const auto blurs = static_cast<float>(BlurTextures.size());
    // With four textures, a speed of 0.5 picks index 2. Full speed would give 4, so it is capped
    // at 3. The list must not be empty, or the subtraction wraps around.
    ShowBlur(std::min(static_cast<std::size_t>(speed * blurs), BlurTextures.size() - 1));
    // Runs in every frame, because the view can move in or out of the cabin while the blur stays
    // the same.
    ShowBlades();
}

void HeliRotorController::ShowBlur(std::size_t index) {
    // Stores the new index and stops if it is the old one, so materials are touched only on a
    // change.
    if (std::exchange(shownBlur, index) == index) {
        return;
    }
    for (const HeliRotor& each : _rotors) {
        each.disc->OwnMaterial()->SetTexture("_MainTex", BlurTextures[index]);
    }
}

void HeliRotorController::ShowBlades() {
    const bool isBlurred = shownBlur > 0;
    const bool isHidden = flight->vehicleBehaviour->isSeenFromWithin;
    for (const HeliRotor& each : _rotors) {
        each.disc->GetEntity().SetActive(isBlurred && !isHidden);
        for (const Ref<MeshRenderer>& blade : each.bladeMeshes) {
            blade->shadows = isBlurred || isHidden ? Shadows::Only : Shadows::On;
        }
    }
}

}  // namespace Kestrum::Morvask2::Vehicle::Helicopter
