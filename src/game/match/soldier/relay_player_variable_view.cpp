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
constexpr float WaitingRadius = 5;   ///< m
/// How long a mirror glides to a new place (s). This is more than the time between messages, because one may be late.
constexpr float WalkGlideTime = 1.5f / Online::StreamRate;
constexpr float MostLateness = 0.5f / Online::StreamRate;  ///< s
/// How long a mirror walks on when a message is lost (s).
constexpr float LongestExtrapolation = 1.0f / Online::StreamRate;

/// Whether the stream already shows a dead soldier at his waiting position below the map, although the call that resets
/// him has not arrived. Until then the body must stay, because a player may be watching it.
bool IsAheadOfReset(const PlayerBehaviour& soldier, Vec3 localPosition) {
    const Entity& root = soldier.GetEntity();
    const Vec3 position = root.Position() + root.Rotation() * localPosition;
    return !soldier.IsAlive() && glm::distance(position, Player::WaitingPosition) < WaitingRadius;
}

Pose LocalPoseOf(const Entity& body) {
    return {body.LocalPosition(), body.LocalRotation()};
}

}  // namespace

void RelayPlayerVariableView::OnStart() {
    lastFrame = LocalPoseOf(*playerBehaviour->playerObject);
    m_StoredPosition = lastFrame.position;
}

void RelayPlayerVariableView::OnTeleported() {
    lastFrame = LocalPoseOf(*playerBehaviour->playerObject);
    m_StoredPosition = lastFrame.position;
    m_firstTake = true;
    glideTimeLeft = 0;
    extrapolationTimeLeft = 0;
}

/// Returns the soldier's pose at the exact time of the network tick, which was between the last frame and this one.
/// With poses from uneven times, mirrors would move by jerks.
Pose RelayPlayerVariableView::PoseAtSendTime() const {
    const Pose pose = LocalPoseOf(*playerBehaviour->playerObject);
    const float back = Time::Delta() > 0 ? Clamp01(Online::Relay().RoundAge() / Time::Delta()) : 0;
    return {Lerp(pose.position, lastFrame.position, back), Slerp(pose.rotation, lastFrame.rotation, back)};
}

void RelayPlayerVariableView::WriteState(Online::StreamWriter& stream) {
    const PlayerBehaviour& soldier = *playerBehaviour;
    const Player::SolverWishes& wishes = soldier.solverWishes;
    const Pose pose = PoseAtSendTime();
    const Vec3 direction = pose.position - std::exchange(m_StoredPosition, pose.position);
    stream.Write(soldier.seating.seat, soldier.seating.vehicle, soldier.CurrentWeaponIndex(), wishes.aimIK,
                 wishes.limbIK, wishes.lookIK, soldier.IsAiming(), soldier.currentGenericAnim, pose.position, direction,
                 pose.rotation);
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
    const float late = Clamp(lateness.Of(info), -MostLateness, MostLateness);
    soldier.seating = {.vehicle = currentVehicleID, .seat = currentOnSeat};
    if (currentVehicleID != OnFoot) {
        soldier.currentGenericAnim = Player::NoEmote;
        return;  // The vehicle's seat moves him.
    }
    SetGenericAnim(currentGenericAnimIndex);

    if (IsAheadOfReset(soldier, pose.position)) {
        return;
    }

    // A soldier who is deployed must not glide up through the ground from his parking place.
    networkPose = pose;
    const bool isFar = glm::distance(pose.position, soldier.playerObject->LocalPosition()) > SnapDistance;
    if (std::exchange(m_firstTake, false) || isFar || soldier.IsAwaitingDeployment()) {
        glideTimeLeft = 0;
        extrapolationTimeLeft = 0;
        Approach(1);
        return;
    }

    networkPose.position += direction * Clamp01(static_cast<float>(lag));
    glideTimeLeft = WalkGlideTime - late;
    extrapolationTimeLeft = LongestExtrapolation;
    pace = direction * static_cast<float>(Online::StreamRate);
}

void RelayPlayerVariableView::OnUpdate() {
    if (playerBehaviour->IsMine()) {
        lastFrame = LocalPoseOf(*playerBehaviour->playerObject);  // The soldier has not moved in this frame yet.
        return;
    }
    if (playerBehaviour->InVehicle()) {
        return;
    }
    if (weaponIndex) {
        playerBehaviour->UpdateWeaponState(*weaponIndex);
    }
    const float beyondGlide = Time::Delta() - glideTimeLeft;
    if (glideTimeLeft > 0) {
        Approach(Online::TakeGlideShare(glideTimeLeft, Time::Delta()));
    }
    if (beyondGlide > 0 && extrapolationTimeLeft > 0) {
        const float step = std::min(beyondGlide, extrapolationTimeLeft);
        extrapolationTimeLeft -= step;
        Entity& body = *playerBehaviour->playerObject;
        body.SetLocalPosition(body.LocalPosition() + pace * step);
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
