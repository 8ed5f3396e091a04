#include "game/match/vehicles/hull_contacts.h"

#include "engine/physics/physics.h"
#include "engine/scene/scene.h"
#include "game/base/framework/game_layers.h"
#include "game/match/vehicles/vehicle_drive.h"

namespace Kestrum::Morvask2::Vehicle {
namespace {

constexpr float ImpactSpeed = 0.6f;  ///< m/s towards each other. What meets more gently only scrapes.
constexpr float ImpactInterval = 0.2f;
constexpr float IntervalSpread = 0.4f;  ///< share of it, so that a series does not sound like a machine
constexpr float DragRate = 20;          ///< share of the remaining way in a second

}  // namespace

bool HullContacts::IsFelt(const RigidBody& hull, const Collider& other) {
    constexpr float LooseShare = 0.1f;  // of the hull's mass
    const RigidBody* body = RigidBody::Above(other.GetEntity());
    const bool isLoose = body && body->mass < LooseShare * hull.mass;
    return !isLoose && other.GetEntity().Root().Layer() != GameLayers::ENEMY;
}

void HullContacts::OnCreate() {
    body->hearsLastingTouch = true;
}

void HullContacts::OnCollisionStart(const Collision& collision) {
    const float closing = glm::dot(collision.relativeVelocity, collision.contacts.front().normal);
    Note(closing > ImpactSpeed ? impact : scrape, collision);
}

void HullContacts::OnCollisionStay(const Collision& collision) {
    Note(scrape, collision);
}

void HullContacts::Note(std::optional<HullTouch>& hardest, const Collision& collision) const {
    const float speed = glm::length(collision.relativeVelocity);
    if (IsFelt(*body, *collision.other) && (!hardest || speed > hardest->speed)) {
        hardest = {.position = GetEntity().InverseTransformPoint(collision.contacts.front().point),
                   .speed = speed,
                   .isHard = GroundOf(*collision.other) == GroundKind::Hard};
    }
}

void HullContacts::OnFixedUpdate() {
    if (impact && Time::Now() >= nextImpact) {
        nextImpact = Time::Now() + ImpactInterval * Dice().Float(1 - IntervalSpread, 1 + IntervalSpread);
        onImpact.Call(*std::exchange(impact, std::nullopt));
    }
    const float speed = Lerp(drag.speed, scrape ? scrape->speed : 0, DragRate * Time::Delta());
    drag = scrape.value_or(drag);
    drag.speed = speed;
    scrape.reset();
}

}  // namespace Kestrum::Morvask2::Vehicle
