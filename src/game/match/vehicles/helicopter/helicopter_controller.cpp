#include "game/match/vehicles/helicopter/helicopter_controller.h"

#include <algorithm>
#include <cmath>

#include "engine/physics/physics.h"
#include "engine/scene/scene.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/main_menu_notification.h"
#include "game/match/combat/shot_layers.h"
#include "game/match/soldier/game_controller.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/vehicles/soldier_seat.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/world/water_surface.h"
#include "game/services/input/input_controller.h"
#include "online/relay/state_stream.h"

namespace Kestrum::Morvask2::Vehicle::Helicopter {
namespace {

constexpr float KilometresPerHour = 3.6f;

constexpr LayerMask GroundLayer = SceneryLayers & ~MaskOf(GameLayers::VEHICLE);
constexpr float SensorRadius = 1;   ///< m
constexpr float SensorLift = 2.5f;  ///< m above the skids; the sensor starts here, clear of any slope
constexpr float SensorReach = 100;  ///< m

constexpr float WorkingPower = 0.95f;  ///< share of full power that the rotor needs to carry anything
constexpr float StoppedPower = 0.05f;
constexpr float RpmRate = 2;          ///< 1/s; how fast the rotor follows the engine
constexpr float SwitchingHeight = 2;  ///< m; the engine starts and stops only below this height
constexpr float ExitHeight = 5;       ///< m
constexpr float ParkedHeight = 0.5f;  ///< m
constexpr float GroundForce = 0.3f;   ///< of the stick's full force, while the skids are on the ground
constexpr float InvertedCosine = 0.5f;
constexpr float InvertedPush = 0.7f;  ///< of the full lift

}  // namespace

Ref<HelicopterController> HelicopterController::Of(const VehicleBehaviour& vehicle) {
    return vehicle.compoments.drive.As<HelicopterController>();
}

void HelicopterController::OnCreate() {
    body->drag = handling.drag;
    body->angularDrag = handling.angularDrag;
    cylicsMultiplier = handling.PushFor(topSpeed);
}

void HelicopterController::OnStart() {
    water = FindComponent<World::WaterSurface>();
    vehicleBehaviour->EngineChangeStateEvent.Add(this, &HelicopterController::OnChangeEngineState);
}

float HelicopterController::AirSpeed() const {
    return glm::length(Velocity()) * KilometresPerHour;
}

bool HelicopterController::CanFly() const {
    return m_enginePower >= WorkingPower && !mainRotorFail && !tailFail;
}

// ---- Controls

void HelicopterController::ReadInput(const InputSystem::InputController& hub) {
    Collective = hub.Collective;
    Pedal = hub.Pedals;
    Cylics = hub.Cylics;
}

void HelicopterController::ReleaseControls() {
    Collective = 0;
    Pedal = 0;
    Cylics = {};
}

const char* HelicopterController::ExitRefusal() const {
    constexpr float AtRest = 1;  // s
    const bool isLow = altitudeSensorActive && altitudeSensorDistance <= ExitHeight;
    const bool isInTheAir = altitudeSensorDistance > ParkedHeight;
    const bool canJump = isLow && !(water && isInTheAir && vehicleBehaviour->IsSurroundedByDeepWater());
    return canJump || strandedSeconds > AtRest ? nullptr : "exitVehLandInfo";
}

void HelicopterController::WriteControls(Online::StreamWriter& stream) const {
    using Online::Coarse;
    stream.Write(Coarse(Collective), Coarse(stickyCollective), Coarse(Pedal), Vec2(Coarse(Cylics.x), Coarse(Cylics.y)),
                 isEngineOn, Coarse(m_enginePower), mainRotorFail, tailFail, tailRotorFail);
}

bool HelicopterController::ReadControls(Online::StreamReader& stream) {
    float collective = 0;
    float lift = 0;
    float pedal = 0;
    Vec2 stick;
    bool engineOn = false;
    float power = 0;
    Losses lost;
    if (!stream.Read(collective, lift, pedal, stick, engineOn, power, lost.mainRotor, lost.tail, lost.tailRotor) ||
        !std::isfinite(collective + lift + pedal + stick.x + stick.y + power)) {
        return false;
    }
    Collective = Clamp(collective, -1, 1);
    stickyCollective = Clamp(lift, -handling.mainRotorPower, handling.mainRotorPower);
    Pedal = Clamp(pedal, -1, 1);
    Cylics = glm::clamp(stick, -1.0f, 1.0f);
    isEngineOn = engineOn;
    m_enginePower = Clamp01(power);
    streamedLosses = lost;  // Lost parts drop in the next step, when the pose in this message has been read.
    return true;
}

// ---- Flight

void HelicopterController::OnFixedUpdate() {
    UpdateLosses();
    MeasureAltitude();
    MeasureRest(Time::Delta());
    RunEngine(Time::Delta());
    // A parked helicopter gets no forces, or it would never come to rest.
    const bool isParked = m_enginePower == 0 && altitudeSensorActive && altitudeSensorDistance < ParkedHeight;
    if (body->IsKinematic() || isParked) {
        return;
    }
    if (CanFly()) {
        Lift();
        Tilt(Time::Delta());
    }
    if (m_enginePower >= WorkingPower) {
        Turn();
    }
    if (!mainRotorFail) {
        KeepLevel();
    }
}

void HelicopterController::MeasureAltitude() {
    const Vec3 start = GetEntity().Position() + Axis::Up * (SensorLift + SensorRadius);
    const auto ground =
        Physics::SphereCast({start, -Axis::Up}, SensorRadius, SensorReach + SensorLift, {.layers = GroundLayer});
    altitudeSensorActive = ground.has_value();
    if (ground) {
        altitudeSensorDistance = std::max(ground->distance - SensorLift, 0.0f);
    }
}

float HelicopterController::HeightAboveSurface() const {
    const float height = SensorAltitude();
    return water && height > 0 ? Clamp(-water->DepthOf(GetEntity().Position()), 0, height) : height;
}

void HelicopterController::MeasureRest(float seconds) {
    constexpr float Still = 4;  // km/h; more than 0, because a rotor that still turns shakes the hull
    const bool isStranded = (mainRotorFail || tailRotorFail) && AirSpeed() < Still && IsHeldUp();
    strandedSeconds = isStranded ? strandedSeconds + seconds : 0;
}

/// Whether the hull rests on something. Its speed does not tell, because a helicopter can hang still in the air: at
/// full lift without a tail rotor, or on a client that gets no messages.
bool HelicopterController::IsHeldUp() const {
    const Bounds& hull = vehicleBehaviour->hull;
    const float radius = glm::length(Vec2(hull.Extents()));
    const Vec3 end = Axis::Forward * (hull.Extents().z - radius);
    const Entity& root = GetEntity();
    return Physics::IsOccupied(
        {root.TransformPoint(hull.Center() - end), root.TransformPoint(hull.Center() + end), radius},
        {.layers = GroundLayer});
}

float HelicopterController::LiftHere() const {
    return m_enginePower * handling.mainRotorPower * (1 - Clamp01(GetEntity().Position().y / handling.effectiveHeight));
}

float HelicopterController::CollectiveFor(float climb) const {
    constexpr float LeastLift = 1;  // m/s²; avoids a division by zero while the hull lies on its side
    const float wanted = handling.drag * climb - Physics::Gravity.y;
    return Clamp(wanted / std::max(LiftHere() * GetEntity().Up().y, LeastLift), -1, 1);
}

float HelicopterController::HighestAhead(float seconds) const {
    constexpr float Hovering = 5;  // m/s
    constexpr float Step = 24;     // m
    constexpr float Above = 60;    // m above the helicopter, from where the ground is sensed
    const Vec3 velocity = Flat(Velocity());
    const float speed = glm::length(velocity);
    const int steps = speed > Hovering ? static_cast<int>(std::ceil(speed * seconds / Step)) : 0;
    float highest = -Infinity;
    for (int step = 1; step <= steps; ++step) {
        const Vec3 place = GetEntity().Position() + velocity / speed * Step * static_cast<float>(step);
        const auto below = Physics::SphereCast({place + Axis::Up * Above, -Axis::Up}, SensorRadius, Above + SensorReach,
                                               {.layers = GroundLayer});
        highest = below ? std::max(highest, below->point.y) : highest;
    }
    return highest;
}

void HelicopterController::Lift() {
    stickyCollective = Collective * LiftHere();
    body->AddLocalForce(Axis::Up * stickyCollective, ForceMode::Acceleration);
}

void HelicopterController::Turn() {
    if (tailRotorFail || tailFail) {
        Spin();
    } else {
        body->AddTorque(Axis::Up * Pedal * handling.tailRotorPower * m_enginePower, ForceMode::Acceleration);
    }
}

void HelicopterController::Spin() {
    constexpr float WithoutRotor = 2;  // times its weight
    constexpr float WithoutTail = 6;
    constexpr float LeastArmor = 0.5f;
    if (SensorAltitude() < handling.cylicsDeadHeight / 2 || vehicleBehaviour->CurrentArmor() < LeastArmor) {
        return;
    }
    const Vec3 pull = Physics::Gravity * (tailFail ? WithoutTail : WithoutRotor);
    body->AddTorque(pull * handling.tailRotorPower, ForceMode::Acceleration);
    body->AddForce(pull, ForceMode::Acceleration);
}

/// Tilts the hull with the stick, and pushes the hull along as far as it is tilted. The longer the stick is held, the
/// stronger it acts, so that a tap moves the helicopter only a little. Near the ground the stick acts less.
void HelicopterController::Tilt(float seconds) {
    const float held = std::abs(Cylics.x) + std::abs(Cylics.y);
    const float freedom = altitudeSensorActive ? Clamp01(altitudeSensorDistance / handling.cylicsDeadHeight) : 1;
    if (freedom >= 1) {
        cyclicRamp = Clamp01(cyclicRamp + (held > 0 ? held * handling.cylicsTorque : -1) * seconds);
    }
    const float gained = 0.5f + 0.5f * cyclicRamp;
    const float force = Lerp(GroundForce, gained, freedom) * handling.cylicsForce * m_enginePower;
    body->AddLocalTorque(Vec3(Cylics.y, 0, -Cylics.x) * force, ForceMode::Acceleration);

    const Entity& hull = GetEntity();
    const Vec3 ahead = Normalized(Flat(hull.Forward()));
    const Vec3 aside = Normalized(Flat(hull.Right()));
    const Vec3 lean = ahead * glm::dot(hull.Up(), ahead) + aside * glm::dot(hull.Up(), aside);
    body->AddForce(ClampLength(lean, 1) * force * cylicsMultiplier * gained * freedom, ForceMode::Acceleration);
}

/// Rights a tilted hull. One that is upside down is pushed to the ground, where the crew can get out.
void HelicopterController::KeepLevel() {
    const Entity& hull = GetEntity();
    const float noseDown = glm::dot(hull.Up(), Normalized(Flat(hull.Forward())));
    const float rightDown = glm::dot(hull.Up(), Normalized(Flat(hull.Right())));
    body->AddLocalTorque(Vec3(-noseDown, 0, rightDown) * handling.autoLevelForce, ForceMode::Acceleration);
    if (-hull.Up().y > InvertedCosine) {
        body->AddLocalForce(Axis::Up * InvertedPush * handling.mainRotorPower, ForceMode::Acceleration);
    }
}

// ---- Engine

void HelicopterController::RunEngine(float seconds) {
    m_enginePower = MoveTowards(m_enginePower, isEngineOn ? 1.0f : 0.0f,
                                seconds / (isEngineOn ? engineStartSeconds : engineStopSeconds));
    constexpr float Standing = 0.002f;
    _normalizedRPM = Lerp(_normalizedRPM, m_enginePower, Clamp01(RpmRate * seconds));
    if (m_enginePower == 0 && _normalizedRPM < Standing) {
        _normalizedRPM = 0;
    }
}

/// Handles the pilot's engine switch. It works only on the ground, and not while the rotor speeds up or slows down.
void HelicopterController::OnChangeEngineState() {
    if (!vehicleBehaviour->IsMine()) {
        takingOver.Stop();
        takingOver = Start(ChangeEngineStateOnceMine());
        return;
    }
    const char* refusal = EngineRefusal();
    if (!refusal) {
        isEngineOn = !isEngineOn;
    } else if (const auto pilot = GameManagement::GameController::Instance()->LocalPlayerBehaviour()) {
        pilot->SendPlayerNotification(LocalizationSystem::GetLocalisedValue(refusal),
                                      Kestrum::UI::PlayerNotificationType::negative);
    }
}

/// Switches the engine as soon as this client controls the helicopter, which takes a while on a slow connection.
Task<> HelicopterController::ChangeEngineStateOnceMine() {
    const auto isPiloting = [this] {
        const Ref<Player::PlayerBehaviour> pilot = vehicleBehaviour->Occupant(SoldierSeat::Driver);
        return pilot && pilot->IsMine();
    };
    co_await Until([&] { return vehicleBehaviour->IsMine() || !isPiloting(); });
    if (isPiloting()) {
        OnChangeEngineState();
    }
}

const char* HelicopterController::EngineRefusal() const {
    const bool isOnGround = altitudeSensorActive && altitudeSensorDistance < SwitchingHeight;
    if (isEngineOn) {
        return m_enginePower <= WorkingPower ? "engineShutdownInfo" : isOnGround ? nullptr : "engineShutdownAltitude";
    }
    return m_enginePower >= StoppedPower ? "engineStartInfo" : isOnGround ? nullptr : "engineStartupAltitude";
}

}  // namespace Kestrum::Morvask2::Vehicle::Helicopter
