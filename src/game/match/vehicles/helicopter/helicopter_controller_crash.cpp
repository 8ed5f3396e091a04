// What a helicopter loses, what then becomes of it, and how it is mended.

#include <algorithm>

#include "engine/physics/physics.h"
#include "engine/scene/scene.h"
#include "game/match/vehicles/helicopter/helicopter_controller.h"
#include "game/match/vehicles/hull_contacts.h"
#include "game/match/vehicles/vehicle_behaviour.h"

namespace Kestrum::Morvask2::Vehicle::Helicopter {
namespace {

// Shares of the whole armour.
constexpr float MainRotorArmor = 0.4f;
constexpr float TailRotorArmor = 0.2f;
constexpr float TailArmor = 0.5f;

constexpr float TailBreakForce = 100'000;  ///< N
constexpr float TailMassShare = 0.2f;

}  // namespace

/// Its owner alone decides on what is lost. A rotor stands no touch of anything that a hull would feel.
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
    constexpr float Upright = 0.7f;  // the cosine of its lean
    if (vehicleBehaviour->IsMine()) {
        // Every loss has cost armour. One that lies on its side would break its new rotor on the ground at once.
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
    // That may have cost it the last of its armour, and the explosion its tail.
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

/// Without it nothing slows the fall.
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
    loose.passesThrough = body;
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
        loose.SetEnabled(false);  // It is removed only after this frame, and would move on until then.
        loose.Remove();
        tail.SetParent(GetEntity());
        tail.SetLocalPose(tailStartPosition, Quat());
    }
}

void HelicopterController::LoseArmor(float share) {
    vehicleBehaviour->AddArmor(-share * vehicleBehaviour->MaxArmor());
}

/// A tail that lies somewhere else goes with its wreck.
void HelicopterController::OnDestroy() {
    if (visiualParts.Tail && !visiualParts.Tail->IsWithin(GetEntity())) {
        visiualParts.Tail->Destroy();
    }
}

}  // namespace Kestrum::Morvask2::Vehicle::Helicopter
