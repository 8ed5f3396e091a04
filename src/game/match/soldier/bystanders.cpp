#include "game/match/soldier/bystanders.h"

#include "game/match/soldier/game_controller.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/soldier/player_weapon.h"

namespace Kestrum::Morvask2::Player {

namespace {

void Show(PlayerBehaviour& soldier, bool isShown) {
    soldier.ShowBody(isShown ? BodyView::Whole : BodyView::None);
    // Shows or hides both weapons, because a hidden soldier may switch from one to the other.
    for (const Ref<Weapon::PlayerWeapon>& weapon : {soldier.FirstWeaponBehavior(), soldier.SecondWeaponBehavior()}) {
        if (weapon) {
            weapon->weaponVisuals->SetActive(isShown);
        }
    }
}

/// Returns the horizontal distance from a point to the line between `from` and `to`.
float DistanceToWay(Vec3 point, Vec3 from, Vec3 to) {
    const Vec3 way = Flat(to - from);
    const float share = Clamp01(glm::dot(Flat(point - from), way) / std::max(SquaredLength(way), 0.01f));
    return glm::length(Flat(point - from) - way * share);
}

}  // namespace

void Bystanders::HideObstructing(const PlayerBehaviour& soldier, const Pose& eye) {
    constexpr float Reach = 0.6f;   // half the width of a soldier with his rifle (m)
    constexpr float Slack = 0.15f;  // m added to `Reach` before a hidden soldier is shown again
    constexpr float Beside = 0.9f;  // m behind the soldier; the view of him is kept clear up to there
    constexpr float Storey = 1.8f;  // m
    const Vec3 own = soldier.playerObject->Position();
    const Vec3 ahead = Normalized(Flat(eye.rotation * Axis::Forward));
    const Vec3 behind = own - ahead * Beside;
    const Vec3 beside = eye.position + ahead * std::max(glm::dot(behind - eye.position, ahead), 0.0f);
    const auto isInWay = [&](const PlayerBehaviour& other, float reach) {
        const Vec3 place = other.playerObject->Position();
        return other.IsAlive() && !other.InVehicle() && std::abs(place.y - own.y) < Storey &&
               std::min(DistanceToWay(place, eye.position, beside), DistanceToWay(place, eye.position, behind)) < reach;
    };
    for (const Ref<PlayerBehaviour>& other : GameManagement::GameController::Instance()->Soldiers()) {
        if (other.Get() == &soldier) {
            continue;
        }
        const auto found = std::ranges::find(hidden, other);
        const bool wasHidden = found != hidden.end();
        // Only those who can't hurt the soldier are hidden, or he could be killed by a player he can't see.
        if (soldier.IsSafeFrom(*other) && isInWay(*other, Reach + (wasHidden ? Slack : 0))) {
            // In every frame, because leaving a vehicle or changing clothes shows parts of him again.
            Show(*other, false);
            if (!wasHidden) {
                hidden.push_back(other);
            }
        } else if (wasHidden) {
            Show(*other, true);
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
