// The parts that a helicopter loses in a crash, the consequences, and the repair.

#include <algorithm>

#include "engine/physics/physics.h"
#include "engine/scene/scene.h"
#include "game/match/vehicles/helicopter/helicopter_controller.h"
#include "game/match/vehicles/hull_contacts.h"
#include "game/match/vehicles/vehicle_behaviour.h"

namespace Kestrum::Morvask2::Vehicle::Helicopter {
namespace {

// What the loss of a part costs, as a share of the whole armour.
constexpr float MainRotorArmor = 0.4f;
constexpr float TailRotorArmor = 0.2f;
constexpr float TailArmor = 0.5f;

constexpr float TailBreakForce = 100'000;  ///< N
constexpr float TailMassShare = 0.2f;

}  // namespace

/// Decides on the owner's copy which parts are lost. A rotor breaks as soon as it touches anything but a figure or a
/// light object.
void HelicopterController::OnCollisionStart(const Collision& collision) {
    if (!vehicleBehaviour->IsMine() || !HullContacts::IsFelt(*body, *collision.other)) {
        return;
    }
    const Ref<Entity> part = collision.own->GetEntity();
    if (std::ranges::find(colliders.MainRotor, part) != colliders.MainRotor.end()) {
        CrashMainRotor();
    } else if (part == colliders.TailRotor) {
        CrashTailRotor();
    } else if (part == colliders.Tail && glm::length(collision.impulse) / Time::Delta() > TailBreakForce) {
        CrashTail();
    }
}

void HelicopterController::UpdateLosses() {
    constexpr float Upright = 0.7f;  // the cosine of the greatest lean that counts as upright
    if (vehicleBehaviour->IsMine()) {
        // Every loss has cost armour, so whole armour means that all is repaired. The parts come back only while the
        // helicopter is upright, because on its side it would break the new rotor at once.
        if (vehicleBehaviour->CurrentArmor() == vehicleBehaviour->MaxArmor() && GetEntity().Up().y > Upright) {
            FixHelikopter({});
        }
        streamedLosses = {mainRotorFail, tailRotorFail, tailFail};
        return;
    }
    FixHelikopter(streamedLosses);
    if (streamedLosses.mainRotor) {
        CrashMainRotor();
    }
    if (streamedLosses.tailRotor) {
        CrashTailRotor();
    }
    if (streamedLosses.tail) {
        CrashTail();
    }
}

void HelicopterController::CrashMainRotor() {
    if (!std::exchange(mainRotorFail, true)) {
        ShowMainRotor(false);
        LoseArmor(MainRotorArmor);
    }
}

void HelicopterController::CrashTailRotor() {
    if (!std::exchange(tailRotorFail, true)) {
        visiualParts.TailRotor->SetActive(false);
        colliders.TailRotor->SetActive(false);
        LoseArmor(TailRotorArmor);
    }
}

void HelicopterController::CrashTail() {
    CrashTailRotor();
    // If the loss of the tail rotor has used up the armour, the explosion has already dropped the tail.
    if (visiualParts.Tail && !std::exchange(tailFail, true)) {
        DropTail();
        LoseArmor(TailArmor);
    }
}

void HelicopterController::OnExplosion() {
    ReleaseControls();
    isEngineOn = false;
    CrashMainRotor();
    CrashTailRotor();
    if (visiualParts.Tail && !std::exchange(tailFail, true)) {
        DropTail();
    }
}

/// Shows or hides the main rotor. Without it nothing slows the fall.
void HelicopterController::ShowMainRotor(bool state) {
    for (const auto* rotors : {&visiualParts.MainRotor, &colliders.MainRotor}) {
        for (const Ref<Entity>& rotor : *rotors) {
            rotor->SetActive(state);
        }
    }
    body->drag = state ? handling.drag : 0;
    body->angularDrag = state ? handling.angularDrag : 0;
}

void HelicopterController::DropTail() {
    Entity& tail = *visiualParts.Tail;
    tailStartPosition = GetEntity().InverseTransformPoint(tail.Position());
    tail.SetParent(nullptr);
    colliders.Tail->SetParent(tail);
    RigidBody& loose = tail.Add<RigidBody>(body->mass * TailMassShare);
    loose.interpolate = true;
    loose.ignoredBody = body;
    loose.SetVelocity(Velocity());
    loose.SetAngularVelocity(body->AngularVelocity());
}

void HelicopterController::FixHelikopter(const Losses& missing) {
    if (mainRotorFail && !missing.mainRotor) {
        mainRotorFail = false;
        ShowMainRotor(true);
    }
    if (tailRotorFail && !missing.tailRotor) {
        tailRotorFail = false;
        visiualParts.TailRotor->SetActive(true);
        colliders.TailRotor->SetActive(true);
    }
    if (tailFail && !missing.tail) {
        tailFail = false;
        Entity& tail = *visiualParts.Tail;
        RigidBody& loose = *tail.Get<RigidBody>();
        loose.SetEnabled(false);  // Remove() acts only after this frame, and the tail would move until then.
        loose.Remove();
        tail.SetParent(GetEntity());
        tail.SetLocalPose(tailStartPosition, Quat());
    }
}

void HelicopterController::LoseArmor(float share) {
    vehicleBehaviour->AddArmor(-share * vehicleBehaviour->MaxArmor());
}

/// Destroys a broken-off tail together with the wreck.
void HelicopterController::OnDestroy() {
    if (visiualParts.Tail && !visiualParts.Tail->IsWithin(GetEntity())) {
        visiualParts.Tail->Destroy();
    }
}

}  // namespace Kestrum::Morvask2::Vehicle::Helicopter
