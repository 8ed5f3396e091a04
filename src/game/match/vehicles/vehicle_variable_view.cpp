#include "game/match/vehicles/vehicle_variable_view.h"

#include <algorithm>

#include "engine/physics/physics.h"
#include "engine/physics/rigid_body.h"
#include "engine/scene/scene.h"
#include "game/match/combat/shot_layers.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/vehicles/driver_rocket_launcher.h"
#include "game/match/vehicles/soldier_seat.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/vehicles/vehicle_drive.h"
#include "game/match/vehicles/vehicle_visual_effects.h"
#include "online/replication/relay_service.h"
#include "rules/catalogue.h"

namespace Kestrum::Morvask2::Network {
namespace {

constexpr float PullRate = 5;                 ///< 1/s; speed towards the streamed place for each metre of distance
constexpr float SnapDistance = 15;            ///< m; more for a fast vehicle
constexpr float FastestFlight = 80;           ///< m/s
constexpr float GentleGap = 0.3f;             ///< m; a smaller gap closes gently
constexpr float GentleGapTime = 0.05f;        ///< s; `GentleGap` grows by what the vehicle covers in this time
constexpr float GentleSpeed = 0.4f;           ///< m/s
constexpr float GentleShare = 0.1f;           ///< of its speed
constexpr float LongestExtrapolation = 0.5f;  ///< how long a mirror moves on without messages (s)
constexpr float SmallestArmor = 1.0f / 256;

Quat Turned(const Quat& rotation, Vec3 spin, float seconds) {
    const float angle = glm::length(spin) * seconds;
    return angle > 0 ? glm::normalize(glm::angleAxis(angle, glm::normalize(spin)) * rotation) : rotation;
}

/// Returns the shortest spin from one rotation to the other, in rad/s.
Vec3 SpinBetween(const Quat& from, const Quat& to, float seconds) {
    Quat turn = to * glm::conjugate(from);
    turn = turn.w < 0 ? -turn : turn;
    return 2.0f * Vec3(turn.x, turn.y, turn.z) / seconds;
}

/// Limits how much a pull slows down a mirror that is ahead of its streamed place, so that it does not seem to roll
/// back. A mirror is ahead, for example, when the local player has just handed over the controls. `way` is how far it
/// moves without the pull in `seconds`, in m.
Vec3 HeldBack(Vec3 pull, Vec3 velocity, float way, float seconds) {
    constexpr float MostHeldBack = 0.5f;  // of its way
    const Vec3 ahead = Normalized(velocity);
    const float most = std::max(MostHeldBack * way, GentleSpeed * seconds);
    return pull + ahead * std::max(-glm::dot(pull, ahead) - most, 0.0f);
}

/// Keeps a descending helicopter above the ground. Otherwise the mirror would sink into it until the next state
/// arrives. Land vehicles have no such limit, because on rough ground their middle may be lower than a bump between the
/// wheels.
Vec3 AboveGround(Vec3 place, float lastHeight) {
    constexpr float Headroom = 2;  // m; less than a helicopter's height, so that no roof above it counts as ground
    constexpr LayerMask Ground = GroundLayers & ~MaskOf(GameLayers::VEHICLE);
    const float drop = std::max(lastHeight - place.y, 0.0f) + Headroom;
    const auto ground = Physics::Raycast({place + Axis::Up * drop, -Axis::Up}, drop, {Ground});
    return ground ? ground->point : place;
}

}  // namespace

std::optional<Course> VehicleVariableView::StreamedCourse() const {
    if (!target) {
        return std::nullopt;
    }
    const Entity& root = vehicle->GetEntity();
    const bool isNews = age < LongestExtrapolation;
    return Course{.velocity = isNews ? velocity : Vec3(),
                  .spin = isNews ? spin : Vec3(),
                  .gap = target->position - root.Position(),
                  .turn = SpinBetween(root.Rotation(), target->rotation, 1),
                  .goal = *target};
}

bool VehicleVariableView::IsInitialSync() const {
    constexpr double FirstLook = 0.5;  // s
    return foundAt && Time::Now() - *foundAt < FirstLook;
}

/// Stays true after a jump until the vehicle has driven away from the place where it appeared.
bool VehicleVariableView::HasJumpedHere() const {
    constexpr float Surroundings = 30;  // m
    return landing && glm::distance(*landing, vehicle->GetEntity().Position()) < Surroundings;
}

/// Remembers where a vehicle appeared if it has moved faster than any can drive. After a long silence, a long distance
/// counts, too, because without messages the mirror has stood still.
void VehicleVariableView::NoteJump(Vec3 position, float seconds) {
    constexpr float FastestTravel = 60;   // m/s
    constexpr float UsualSilence = 0.2f;  // s
    constexpr float Tolerance = 3;        // m
    const Vec3 before = target ? lastPose.position : vehicle->GetEntity().Position();
    if (glm::distance(before, position) > Tolerance + FastestTravel * Clamp(seconds, 0, UsualSilence)) {
        landing = position;
    }
}

/// Keeps the lights, signals and handbrake that the driver sets before he has control of the vehicle, which takes a
/// while on a slow connection.
void VehicleVariableView::OnStart() {
    const auto keep = [this] { keepsLocalSwitches = !vehicle->IsMine(); };
    vehicle->HandbreakeEvent.Add(this, keep);
    vehicle->VehicleLightRequest.Add(this, keep);
    vehicle->VehicleSignalEvent.Add(this, [keep](int) { keep(); });
}

/// Returns the vehicle's pose at the exact time of the network tick. Otherwise mirrors would move by jerks.
Pose VehicleVariableView::PoseAtSendTime() const {
    const float sinceSendTime = Online::Relay().RoundAge();
    const Entity& root = vehicle->GetEntity();
    const RigidBody& body = *vehicle->compoments.body;
    return {root.Position() - body.VelocityAt(root.Position()) * sinceSendTime,
            Turned(root.Rotation(), -body.AngularVelocity(), sinceSendTime)};
}

void VehicleVariableView::WriteState(Online::StreamWriter& stream) {
    const float armor = vehicle->CurrentArmor();
    stream.Write(armor > 0 ? std::max(Online::Coarse(armor), SmallestArmor) : 0);
    vehicle->compoments.drive->WriteControls(stream);
    if (const auto& pods = vehicle->compoments.driverWeapon) {
        stream.Write(pods->CurrentAmmo());
    }
    const Pose pose = PoseAtSendTime();
    stream.Write(pose.position, pose.rotation);
    if (const auto& lamps = vehicle->compoments.vehicleVisualEffect) {
        stream.Write(lamps->MainLightsIsOn(), lamps->SignalIndex());
    }
    stream.Write(vehicle->doorState);
}

void VehicleVariableView::ReadState(Online::StreamReader& stream, const Online::MessageInfo& info) {
    float armor = 0;
    Pose pose;
    bool lightsOn = false;
    int signalIndex = 0;
    int doorState = 0;
    int rockets = 0;
    const bool wasHandbrakeOn = vehicle->compoments.drive->IsHandbrakeOn();
    const auto& lamps = vehicle->compoments.vehicleVisualEffect;
    const auto& pods = vehicle->compoments.driverWeapon;
    if (!stream.Read(armor) || !vehicle->compoments.drive->ReadControls(stream) || (pods && !stream.Read(rockets)) ||
        !stream.Read(pose.position, pose.rotation) || (lamps && !stream.Read(lightsOn, signalIndex)) ||
        !stream.Read(doorState) || !IsFinite(pose.position)) {
        return;
    }
    TakePose(pose, info);  // The pose comes before the armour, because a wreck explodes where it stands.
    vehicle->UpdateCurrentArmor(armor);
    const Ref<Player::PlayerBehaviour> driver = vehicle->Occupant(Vehicle::SoldierSeat::Driver);
    keepsLocalSwitches = keepsLocalSwitches && driver && driver->IsMine();
    if (keepsLocalSwitches) {
        if (vehicle->compoments.drive->IsHandbrakeOn() != wasHandbrakeOn) {  // ReadControls() has changed it.
            vehicle->compoments.drive->ToggleHandbrake();
        }
    } else if (lamps) {
        lamps->Show(lightsOn, signalIndex);
    }
    if (pods) {
        pods->SetCurrentAmmo(rockets);
    }
    if (!vehicle->hasDoorOrder) {
        vehicle->doorState = static_cast<Vehicle::DoorState>(std::clamp(doorState, 0, 2));
    }
}

void VehicleVariableView::TakePose(const Pose& pose, const Online::MessageInfo& info) {
    foundAt = foundAt.value_or(Time::Now());
    // On a bad connection, two poses may seem to follow each other too fast. Without the minimum, the velocity would be
    // far too high.
    const float seconds = target ? std::max(static_cast<float>(info.sendTime - sentAt), 1.0f / Online::StreamRate) : 0;
    NoteJump(pose.position, seconds);
    // A fast mirror may be far ahead of a pose that comes late. That is no jump.
    const float snapDistance = SnapDistance + LongestExtrapolation * std::min(glm::length(velocity), FastestFlight);
    if (!target || seconds >= 2 * LongestExtrapolation) {
        velocity = {};
        spin = {};
    } else if (info.sender == sender) {
        velocity = (pose.position - lastPose.position) / seconds;
        spin = SpinBetween(lastPose.rotation, pose.rotation, seconds);
    }  // The first pose from a new controller is a little behind, so the velocity stays as it was.
    if (!target || glm::distance(pose.position, vehicle->GetEntity().Position()) >= snapDistance) {
        vehicle->GetEntity().SetPose(pose.position, pose.rotation);
        vehicle->compoments.body->SetVelocity({});
        velocity = {};
        spin = {};
    }
    const float late = Clamp(lateness.Of(info), -LongestExtrapolation, LongestExtrapolation);
    sender = info.sender;
    lastPose = pose;
    target = {pose.position + velocity * late, Turned(pose.rotation, spin, late)};
    sentAt = info.sendTime;
    age = std::max(late, 0.0f);
}

/// Remembers the pose from which the mirror goes on once another player has the controls.
void VehicleVariableView::KeepOwnPose() {
    const Entity& root = vehicle->GetEntity();
    lastPose = {root.Position(), root.Rotation()};
    target = lastPose;
    velocity = vehicle->compoments.drive->Velocity();
    spin = vehicle->compoments.body->AngularVelocity();
    sentAt = Online::Relay().ServerSeconds();
    sender = {};
    lateness = {};
    age = 0;
}

void VehicleVariableView::OnUpdate() {
    if (vehicle->IsMine()) {
        KeepOwnPose();
        return;
    }
    if (!target) {
        return;
    }
    const float step = std::min(Time::Delta(), std::max(LongestExtrapolation - age, 0.0f));
    age += Time::Delta();
    vehicle->compoments.drive->mirrorVelocity = step > 0 ? velocity : Vec3();
    target->position += velocity * step;
    target->rotation = Turned(target->rotation, spin, step);
    if (!vehicle->compoments.body->IsKinematic()) {
        return;  // Physics brings it there.
    }

    Entity& root = vehicle->GetEntity();
    const float pull = Clamp01(PullRate * Time::Delta());
    const Vec3 carried = root.Position() + velocity * step;
    const Vec3 gap = target->position - carried;
    // A small gap closes so gently that no passenger feels it. A long one closes fast, because the vehicle may have hit
    // a wall in which its mirror still stands.
    const float speed = glm::length(velocity);
    const float gentleGap = GentleGap + GentleGapTime * speed;
    const float gentle =
        GentleSpeed + GentleShare * speed + PullRate * std::max(glm::length(gap) - gentleGap, 0.0f);  // m/s
    const Vec3 drawn = HeldBack(ClampLength(gap * pull, gentle * Time::Delta()), velocity, speed * step, Time::Delta());
    const Vec3 place = carried + drawn;
    const bool mayLand = velocity.y < 0 && vehicle->vehicleAbilities->IsHelicopter();
    root.SetPose(mayLand ? AboveGround(place, root.Position().y) : place,
                 Slerp(Turned(root.Rotation(), spin, step), target->rotation, pull));
}

}  // namespace Kestrum::Morvask2::Network
