#include "game/match/soldier/relay_player_variable_view.h"

#include "engine/scene/scene.h"
#include "game/match/soldier/player_animation.h"
#include "game/match/soldier/player_behaviour.h"
#include "online/relay/state_stream.h"
#include "online/replication/glide.h"
#include "online/replication/relay_service.h"

namespace Kestrum::Morvask2::Network {

using Player::PlayerBehaviour;

namespace {

constexpr int NoSeat = 0;
constexpr int OnFoot = -1;           ///< As a vehicle id.
constexpr float SnapDistance = 100;  ///< m
constexpr float ParkingRadius = 5;   ///< m

/// A state may overtake the call that resets a dead soldier. Whoever watches the body must not be taken below the map.
bool IsAheadOfReset(const PlayerBehaviour& soldier, Vec3 localPosition) {
    const Entity& root = soldier.GetEntity();
    const Vec3 position = root.Position() + root.Rotation() * localPosition;
    return !soldier.IsAlive() && glm::distance(position, Player::ParkingPosition) < ParkingRadius;
}

}  // namespace

void RelayPlayerVariableView::OnStart() {
    m_StoredPosition = playerBehaviour->playerObject->LocalPosition();
}

void RelayPlayerVariableView::OnTeleported() {
    m_StoredPosition = playerBehaviour->playerObject->LocalPosition();
    m_firstTake = true;
    glideTimeLeft = 0;
}

void RelayPlayerVariableView::WriteState(Online::StreamWriter& stream) {
    const PlayerBehaviour& soldier = *playerBehaviour;
    const Player::SolverWishes& wishes = soldier.solverWishes;
    const Vec3 position = soldier.playerObject->LocalPosition();
    const Vec3 direction = position - std::exchange(m_StoredPosition, position);
    stream.Write(soldier.seating.seat, soldier.seating.vehicle, soldier.CurrentWeaponIndex(), wishes.aimIK,
                 wishes.limbIK, wishes.lookIK, soldier.IsAiming(), soldier.currentGenericAnim, position, direction,
                 soldier.playerObject->LocalRotation());
}

void RelayPlayerVariableView::ReadState(Online::StreamReader& stream, const Online::MessageInfo& info) {
    PlayerBehaviour& soldier = *playerBehaviour;
    Player::SolverWishes& wishes = soldier.solverWishes;
    int currentOnSeat = NoSeat;
    int currentVehicleID = OnFoot;
    int slot = Player::NoWeapon;
    int currentGenericAnimIndex = Player::NoEmote;
    Pose pose;
    Vec3 direction;
    if (!stream.Read(currentOnSeat, currentVehicleID, slot, wishes.aimIK, wishes.limbIK, wishes.lookIK,
                     soldier.IsAimingOther, currentGenericAnimIndex, pose.position, direction, pose.rotation)) {
        return;
    }
    weaponIndex = slot;
    lag = std::abs(Online::Relay().ServerSeconds() - info.sendTime);
    soldier.seating = {.vehicle = currentVehicleID, .seat = currentOnSeat};
    if (currentVehicleID != OnFoot) {
        return;  // The seat carries it.
    }
    SetGenericAnim(currentGenericAnimIndex);

    if (IsAheadOfReset(soldier, pose.position)) {
        return;
    }

    // A soldier that deploys does not glide up through the ground.
    networkPose = pose;
    const bool isFar = glm::distance(pose.position, soldier.playerObject->LocalPosition()) > SnapDistance;
    if (std::exchange(m_firstTake, false) || isFar || soldier.IsParked()) {
        glideTimeLeft = 0;
        Approach(1);
        return;
    }

    networkPose.position += direction * Clamp01(static_cast<float>(lag));
    glideTimeLeft = Online::GlideTime;
}

void RelayPlayerVariableView::OnUpdate() {
    if (playerBehaviour->IsMine() || playerBehaviour->InVehicle()) {
        return;
    }
    if (weaponIndex) {
        playerBehaviour->UpdateWeaponState(*weaponIndex);
    }
    if (glideTimeLeft > 0) {
        Approach(Online::TakeGlideShare(glideTimeLeft, Time::Delta()));
    }
}

void RelayPlayerVariableView::SetGenericAnim(int index) {
    PlayerBehaviour& soldier = *playerBehaviour;
    if (std::exchange(soldier.currentGenericAnim, index) != index && soldier.IsAlive()) {
        soldier.playerAnimation->PlayEmote(index);
    }
}

void RelayPlayerVariableView::Approach(float share) {
    Entity& body = *playerBehaviour->playerObject;
    body.SetLocalPose(Lerp(body.LocalPosition(), networkPose.position, share),
                      Slerp(body.LocalRotation(), networkPose.rotation, share));
}

}  // namespace Kestrum::Morvask2::Network
