#include "game/match/vehicles/hull_contacts.h"

#include "engine/physics/physics.h"
#include "engine/scene/scene.h"
#include "game/base/framework/game_layers.h"
#include "game/match/vehicles/vehicle_calls.h"
#include "game/match/vehicles/vehicle_drive.h"
#include "game/match/world/roadside_posts.h"

namespace Kestrum::Morvask2::Vehicle {
namespace {

constexpr float ImpactInterval = 0.2f;
constexpr float IntervalSpread = 0.4f;  ///< share by which the interval varies, as even intervals sound mechanical
constexpr float DragRate = 20;          ///< 1/s; how fast `drag` follows the speed of a scrape

}  // namespace

bool HullContacts::IsFelt(const RigidBody& hull, const Collider& other) {
    constexpr float LooseShare = 0.1f;  // of the hull's mass
    const RigidBody* body = RigidBody::Above(other.GetEntity());
    const bool isLoose = body && body->mass < LooseShare * hull.mass;
    return !isLoose && other.GetEntity().Root().Layer() != GameLayers::ENEMY;
}

void HullContacts::OnCreate() {
    body->raisesCollisionStay = true;
    pw->Register(VehicleCalls::Impact, this, &HullContacts::Impact);
}

void HullContacts::OnStart() {
    posts = FindComponent<World::RoadsidePosts>();
    drive = GetEntity().Get<VehicleDrive>();
}

void HullContacts::OnCollisionStart(const Collision& collision) {
    const float closing = glm::dot(collision.relativeVelocity, collision.contacts.front().normal);
    Note(closing > impactMinSpeed ? impact : scrape, collision);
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

/// Plays at most one impact in each interval, however many a peer sends.
void HullContacts::Impact(Vec3 position, float speed, bool isHard) {
    if (Time::Now() >= nextImpact) {
        nextImpact = Time::Now() + ImpactInterval * Dice().Float(1 - IntervalSpread, 1 + IntervalSpread);
        onImpact.Call({.position = position, .speed = speed, .isHard = isHard});
    }
}

/// Fells posts on every client, because each knows from the stream where the vehicle goes. Only the sound of the knock
/// is reported, like any impact.
void HullContacts::RunOverPosts() {
    constexpr float LeastKnock = 1;  // m/s
    const Vec3 place = GetEntity().Position();
    if (!posts || std::exchange(lastPlace, place) == place) {
        return;
    }
    const Vec3 velocity = Flat(drive->Velocity());
    const std::optional<Vec3> post = posts->RunOver(*body, velocity);
    if (post && !impact && glm::length(velocity) > LeastKnock) {
        impact = {.position = GetEntity().InverseTransformPoint(*post), .speed = 0, .isHard = false};
    }
}

void HullContacts::OnFixedUpdate() {
    RunOverPosts();
    if (!pw->IsMine()) {
        impact.reset();
    } else if (impact && Time::Now() >= nextImpact) {
        const HullTouch touch = *std::exchange(impact, std::nullopt);
        pw->Call(VehicleCalls::Impact, Online::Target::All, touch.position, touch.speed, touch.isHard);
    }
    const float speed = Lerp(drag.speed, scrape ? scrape->speed : 0, DragRate * Time::Delta());
    drag = scrape.value_or(drag);
    drag.speed = speed;
    scrape.reset();
}

}  // namespace Kestrum::Morvask2::Vehicle
