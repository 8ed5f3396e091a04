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

constexpr float PullRate = 5;         ///< share of the remaining gap in a second
constexpr float SnapDistance = 15;    ///< m, and more for a fast one
constexpr float FastestFlight = 80;   ///< m/s
constexpr float EasyGap = 1;          ///< m, and more for a fast one
constexpr float EasyGapTime = 0.05f;  ///< s of its way
constexpr float Standstill = 1;       ///< m/s
constexpr float StandingGap = 0.3f;   ///< m
constexpr float EasySpeed = 0.4f;     ///< m/s
constexpr float EasyShare = 0.1f;     ///< of its speed
constexpr float LongestGuess = 0.5f;  ///< s for which a mirror goes on without news
constexpr float SmallestArmor = 1.0f / 256;

Quat Turned(const Quat& rotation, Vec3 spin, float seconds) {
    const float angle = glm::length(spin) * seconds;
    return angle > 0 ? glm::normalize(glm::angleAxis(angle, glm::normalize(spin)) * rotation) : rotation;
}

/// rad/s that lead from one rotation to another, the short way round.
Vec3 SpinBetween(const Quat& from, const Quat& to, float seconds) {
    Quat turn = to * glm::conjugate(from);
    turn = turn.w < 0 ? -turn : turn;
    return 2.0f * Vec3(turn.x, turn.y, turn.z) / seconds;
}

/// A mirror that is ahead, as of one who has just given the wheel away, goes slower until it is caught up: what drives
/// forward is not seen to roll back. `way` is what it goes by itself in that time, in m.
Vec3 HeldBack(Vec3 pull, Vec3 velocity, float way, float seconds) {
    constexpr float MostHeldBack = 0.5f;  // of its way
    const Vec3 ahead = Normalized(velocity);
    const float most = std::max(MostHeldBack * way, EasySpeed * seconds);
    return pull + ahead * std::max(-glm::dot(pull, ahead) - most, 0.0f);
}

/// What comes down stops at the ground here, too, and not only with the next news.
Vec3 AboveGround(Vec3 place) {
    constexpr float MostInOneFrame = 3;  // m
    constexpr LayerMask Ground = GroundLayers & ~MaskOf(GameLayers::VEHICLE);
    const auto ground = Physics::Raycast({place + Axis::Up * MostInOneFrame, -Axis::Up}, MostInOneFrame, {Ground});
    return ground ? ground->point : place;
}

}  // namespace

std::optional<Course> VehicleVariableView::StreamedCourse() const {
    if (!target) {
        return std::nullopt;
    }
    const Entity& root = vehicle->GetEntity();
    const bool isNews = age < LongestGuess;
    return Course{.velocity = isNews ? velocity : Vec3(),
                  .spin = isNews ? spin : Vec3(),
                  .gap = target->position - root.Position(),
                  .turn = SpinBetween(root.Rotation(), target->rotation, 1),
                  .goal = *target};
}

bool VehicleVariableView::WasJustFound() const {
    constexpr double FirstLook = 0.5;  // s
    return foundAt && Time::Now() - *foundAt < FirstLook;
}

/// Until it has driven away from there.
bool VehicleVariableView::HasJumpedHere() const {
    constexpr float Surroundings = 30;  // m
    return landing && glm::distance(*landing, vehicle->GetEntity().Position()) < Surroundings;
}

/// Without news a mirror stands, so what comes after a long silence from far away has jumped, too.
void VehicleVariableView::NoteJump(Vec3 position, float seconds) {
    constexpr float FastestTravel = 60;   // m/s
    constexpr float UsualSilence = 0.2f;  // s
    constexpr float Tolerance = 3;        // m
    const Vec3 before = target ? lastPose.position : vehicle->GetEntity().Position();
    if (glm::distance(before, position) > Tolerance + FastestTravel * Clamp(seconds, 0, UsualSilence)) {
        landing = position;
    }
}

/// On a slow link the driver sits at the wheel for a while before the controls are his. What he presses then, holds.
void VehicleVariableView::OnStart() {
    const auto keep = [this] { hasDriversWord = !vehicle->IsMine(); };
    vehicle->HandbreakeEvent.Add(this, keep);
    vehicle->VehicleLightRequest.Add(this, keep);
    vehicle->VehicleSignalEvent.Add(this, [keep](int) { keep(); });
}

/// Where it was on the beat of the round, or mirrors would go by jerks.
Pose VehicleVariableView::PoseOnBeat() const {
    const float sinceBeat = Online::Relay().RoundAge();
    const Entity& root = vehicle->GetEntity();
    const RigidBody& body = *vehicle->compoments.body;
    return {root.Position() - body.VelocityAt(root.Position()) * sinceBeat,
            Turned(root.Rotation(), -body.AngularVelocity(), sinceBeat)};
}

void VehicleVariableView::WriteState(Online::StreamWriter& stream) {
    const float armor = vehicle->CurrentArmor();
    stream.Write(armor > 0 ? std::max(Online::Coarse(armor), SmallestArmor) : 0);
    vehicle->compoments.drive->WriteControls(stream);
    if (const auto& pods = vehicle->compoments.driverWeapon) {
        stream.Write(pods->CurrentAmmo());
    }
    const Pose pose = PoseOnBeat();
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
    TakePose(pose, info);  // First, or a newcomer would see a wreck burst in the space where it was parked.
    vehicle->UpdateCurrentArmor(armor);
    const Ref<Player::PlayerBehaviour> driver = vehicle->Occupant(Vehicle::SoldierSeat::Driver);
    hasDriversWord = hasDriversWord && driver && driver->IsMine();
    if (hasDriversWord) {
        if (vehicle->compoments.drive->IsHandbrakeOn() != wasHandbrakeOn) {  // as it came with the other controls
            vehicle->compoments.drive->ToggleHandbrake();
        }
    } else if (lamps) {
        lamps->Show(lightsOn, signalIndex);
    }
    if (pods) {
        pods->SetCurrentAmmo(rockets);
    }
    if (!vehicle->hasOwnersWord) {
        vehicle->doorState = static_cast<Vehicle::DoorState>(std::clamp(doorState, 0, 2));
    }
}

void VehicleVariableView::TakePose(const Pose& pose, const Online::MessageInfo& info) {
    foundAt = foundAt.value_or(Time::Now());
    // On a bad link the times of two poses may come out closer than any are sent, which would be a leap.
    const float seconds = target ? std::max(static_cast<float>(info.sendTime - sentAt), 1.0f / Online::StreamRate) : 0;
    NoteJump(pose.position, seconds);
    // News that comes late finds a fast one far ahead of where it was, which is no jump.
    const float snapDistance = SnapDistance + LongestGuess * std::min(glm::length(velocity), FastestFlight);
    if (!target || seconds >= 2 * LongestGuess) {
        velocity = {};
        spin = {};
    } else if (info.sender == sender) {
        velocity = (pose.position - lastPose.position) / seconds;
        spin = SpinBetween(lastPose.rotation, pose.rotation, seconds);
    }  // Or else it keeps its pace: a new owner begins where he saw it, which is a little behind.
    if (!target || glm::distance(pose.position, vehicle->GetEntity().Position()) >= snapDistance) {
        vehicle->GetEntity().SetPose(pose.position, pose.rotation);
        vehicle->compoments.body->SetVelocity({});
        velocity = {};
        spin = {};
    }
    const float late = Clamp(lateness.Of(info), -LongestGuess, LongestGuess);
    sender = info.sender;
    lastPose = pose;
    target = {pose.position + velocity * late, Turned(pose.rotation, spin, late)};
    sentAt = info.sendTime;
    age = std::max(late, 0.0f);
}

/// From there its mirror goes on once somebody else has the controls.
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
    const float step = std::min(Time::Delta(), std::max(LongestGuess - age, 0.0f));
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
    // A small gap closes so gently that no passenger feels it.
    const float speed = glm::length(velocity);
    // One that ran into something must not stay in it for long.
    const float easyGap = speed < Standstill ? StandingGap : std::max(EasyGap, EasyGapTime * speed);
    const float gentle = EasySpeed + EasyShare * speed + PullRate * std::max(glm::length(gap) - easyGap, 0.0f);  // m/s
    const Vec3 drawn = HeldBack(ClampLength(gap * pull, gentle * Time::Delta()), velocity, speed * step, Time::Delta());
    const Vec3 place = carried + drawn;
    const bool mayLand = velocity.y < 0 && vehicle->vehicleAbilities->IsHelicopter();
    root.SetPose(mayLand ? AboveGround(place) : place,
                 Slerp(Turned(root.Rotation(), spin, step), target->rotation, pull));
}

}  // namespace Kestrum::Morvask2::Network
