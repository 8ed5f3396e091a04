#include "game/match/soldier/bystanders.h"

#include "engine/scene/scene.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/soldier/player_weapon.h"

namespace Kestrum::Morvask2::Player {

namespace {

void Show(PlayerBehaviour& soldier, bool isShown) {
    soldier.ShowBody(isShown ? BodyView::Whole : BodyView::None);
    if (const Ref<Weapon::PlayerWeapon> weapon = soldier.CurrentWeaponBehaviour()) {
        weapon->weaponVisuals->SetActive(isShown);
    }
}

/// Seen from above.
float DistanceToWay(Vec3 point, Vec3 from, Vec3 to) {
    const Vec3 way = Flat(to - from);
    const float share = Clamp01(glm::dot(Flat(point - from), way) / std::max(SquaredLength(way), 0.01f));
    return glm::length(Flat(point - from) - way * share);
}

}  // namespace

void Bystanders::LookPast(const PlayerBehaviour& soldier, const Pose& eye) {
    constexpr float Reach = 0.6f;   // m to either side, with the rifle that he holds
    constexpr float Slack = 0.15f;  // m by which he must step aside to be seen again
    constexpr float Beside = 0.9f;  // m behind the soldier: whoever is nearer stands beside him
    constexpr float Storey = 1.8f;  // m
    const Vec3 own = soldier.playerObject->Position();
    const Vec3 ahead = Normalized(Flat(eye.rotation * Axis::Forward));
    const Vec3 behind = own - ahead * Beside;
    const Vec3 beside = eye.position + ahead * std::max(glm::dot(behind - eye.position, ahead), 0.0f);
    for (const Ref<PlayerBehaviour>& other : FindComponents<PlayerBehaviour>()) {
        if (other.Get() == &soldier) {
            continue;
        }
        const auto found = std::ranges::find(hidden, other);
        const bool wasHidden = found != hidden.end();
        const Vec3 place = other->playerObject->Position();
        const float distance =
            std::min(DistanceToWay(place, eye.position, beside), DistanceToWay(place, eye.position, behind));
        const bool isLevel = std::abs(place.y - own.y) < Storey;
        const bool isInWay =
            other->IsAlive() && !other->InVehicle() && isLevel && distance < Reach + (wasHidden ? Slack : 0);
        if (isInWay) {
            Show(*other, false);  // Each time, as he may have taken up another weapon.
        } else if (wasHidden) {
            Show(*other, true);
        }
        if (isInWay && !wasHidden) {
            hidden.push_back(other);
        } else if (!isInWay && wasHidden) {
            hidden.erase(found);
        }
    }
}

void Bystanders::ShowAll() {
    for (const Ref<PlayerBehaviour>& other : hidden) {
        if (other) {
            Show(*other, true);
        }
    }
    hidden.clear();
}

}  // namespace Kestrum::Morvask2::Player
