/*
 * Reads the state of the helicopter the soldier sits in and writes it to the HUD. Two components
 * switch whole panels in OnUpdate, while the instruments share AvionicsSystemsBase, whose
 * OnLateUpdate finds the helicopter and hands it to ComputeAvionics. Without a helicopter that
 * call is skipped, so an instrument keeps its last reading. Markers on the screen are placed by
 * projecting a point through the pilot's active camera.
 */
#include "game/match/hud/helicopter_avionics.h"

#include <algorithm>
#include <cmath>

#include <fmt/format.h>

#include "engine/core/easing.h"
#include "engine/render/camera.h"
#include "engine/scene/scene.h"
#include "engine/ui/element.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "game/base/localization/localization_system.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/vehicles/attack_weapon_behaviour.h"
#include "game/match/vehicles/driver_rocket_launcher.h"
#include "game/match/vehicles/helicopter/helicopter_controller.h"
#include "game/match/vehicles/soldier_seat.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/vehicles/vehicle_camera.h"
#include "rules/catalogue.h"

namespace Kestrum::Morvask2::UI {

using Vehicle::SoldierSeat;
using Vehicle::Helicopter::HelicopterController;

namespace {

// Markers are hidden by moving them far to the left, so their entities stay active.
constexpr Vec3 OffScreen{-10'000, 0, 0};

/// Returns degrees clockwise from north, below 360.
float HeadingOf(const HelicopterController& flight) {
    const Vec3 nose = flight.GetEntity().Forward();
    // Adding 360 before fmod keeps the result from going negative: a nose due west gives -90, then
    // 270. Due east gives 90, then 450, then 90 again.
    return std::fmod(glm::degrees(std::atan2(nose.x, nose.z)) + 360, 360.0f);
}

}  // namespace

void HelicopterSpecialDriverHUD::OnUpdate() {
    const SoldierSeat& seat = SoldierSeat::Of(*playerBehaviour);
    const auto vehicle = seat.IsDriver() ? seat.CurrentVehicleBehaviour() : nullptr;
    const auto flight = vehicle ? HelicopterController::Of(*vehicle) : nullptr;
    // `flight` can only be set if `vehicle` is, so testing it first guards the later uses of
    // `vehicle`.
    canvas->SetActive(flight && flight->EngineState() &&
                      vehicle->vehicleAbilities->helicopterClass == Item::HelicopterClass::Attack &&
                      vehicle->compoments.vehicleCamera->Mode() == Vehicle::CameraMode::AttachTo);
    // Reads back what was just set, so this must follow the canvas call. The plate is therefore
    // also on when the soldier isn't the driver.
    flightPlate->SetActive(!canvas->IsActiveSelf());
}

void HelicopterCoPilotHUD::OnUpdate() {
    const auto computer = SoldierSeat::Of(*playerBehaviour).ActiveCopilotWeapon();
    canvas->SetActive(bool(computer));
    GlobalCompass->SetActive(!computer);
    // The loop also tests `computer`, because ChosenSet() needs one. Without it the panels keep
    // their state under the hidden canvas.
    for (int set = 0; computer && set < std::ssize(weaponSpecialHuds); ++set) {
        weaponSpecialHuds[set]->SetActive(set == computer->ChosenSet());
    }
}

// Gives back a compass that OnUpdate had hidden, which would otherwise stay hidden while this
// component is disabled.
void HelicopterCoPilotHUD::OnDisable() {
    if (GlobalCompass) {
        GlobalCompass->SetActive(true);
    }
}

void AvionicsSystemsBase::OnLateUpdate() {
    const auto vehicle = SoldierSeat::Of(*playerBehaviour).CurrentVehicleBehaviour();
    if (const auto flight = vehicle ? HelicopterController::Of(*vehicle) : nullptr) {
        // Overrides get a reference and need no check for a missing helicopter, but its weapons
        // may be missing.
        ComputeAvionics(*flight);
    }
}

void AvionicsSystemsBase::PlaceAhead(const Flight& flight, Entity& marker, Vec2 beside) const {
    constexpr float TargetDistance = 50;  // m
    const Entity& hull = flight.GetEntity();
    // The point is ahead of the pilot's eyes. A point ahead of the hull would appear beside the direction of the nose.
    const Camera& eyes = *playerBehaviour->currentActiveCamera;
    const Vec3 point = eyes.WorldToScreen(eyes.GetEntity().Position() + hull.Forward() * TargetDistance);
    // A point behind the camera has no usable place on the screen. `beside` is added after the
    // projection, so it is in pixels whatever the camera's zoom.
    marker.SetPosition(point.z > 0 ? Vec3(Vec2(point) + beside, 0) : OffScreen);
}

void HelicopterBoresight::ComputeAvionics(const Flight& flight) {
    PlaceAhead(flight, GetEntity());
}

void HelicopterRocketMark::ComputeAvionics(const Flight& flight) {
    const auto& parts = flight.vehicleBehaviour->compoments;
    const bool isOutside = parts.vehicleCamera->Mode() != Vehicle::CameraMode::AttachTo;
    // This stays the place in the cockpit view, without a driver's weapon, or if the impact lies
    // behind the camera.
    Vec3 place = OffScreen;
    if (isOutside && parts.driverWeapon) {
        // The camera is well above the pods. From there, only the point of impact shows what the rockets will hit.
        const Vec3 point = playerBehaviour->currentActiveCamera->WorldToScreen(parts.driverWeapon->ImpactPoint());
        place = point.z > 0 ? Vec3(Vec2(point), 0) : OffScreen;
    }
    GetEntity().SetPosition(place);
}

void HelicopterVelocityMarker::ComputeAvionics(const Flight& flight) {
    constexpr float HudLimit = 100;  // pixels; the marker moves one pixel for each m/s
    // The reversed velocity in the hull's own axes. At 30 m/s straight ahead it is (0, 0, -30),
    // which puts the mark 30 pixels below the boresight.
    const Vec3 against = flight.GetEntity().InverseTransformDirection(-flight.Velocity());
    const Vec2 way = Normalized(Vec2(against.x, against.z));
    // Climbing or sinking adds to the distance but not to the direction: 30 m/s ahead with 40 m/s
    // of climb gives 50 pixels, straight down.
    PlaceAhead(flight, GetEntity(), way * std::min(glm::length(against), HudLimit));
}

void HorizontalCompass::ComputeAvionics(const Flight& flight) {
    const Vec3 angles = flight.GetEntity().EulerAngles();
    PlaceAhead(flight, GetEntity());
    horizontalImage->SetLocalEulerAngles({0, 0, -angles.z});
    // std::remainder brings the pitch into -180 to 180, so 350 degrees counts as -10 and shifts
    // the ladder by -100 units, not 3500.
    compassImage->SetOffset({0, std::remainder(angles.x, 360.0f) * UnitsPerDegree});
}

void HelicopterHUDMultiCompass::ComputeAvionics(const Flight& flight) {
    // The tape moves against the turn: a heading of 90 shifts it by -360 units, which brings east
    // to the middle.
    compassImage->SetOffset({-HeadingOf(flight) * UnitsPerDegree, 0});
}

void HelicopterAltitude::ComputeAvionics(const Flight& flight) {
    const float height = flight.HeightAboveSurface();
    // A negative height is no usable reading, so the height in world coordinates takes its place.
    // 87.4 is shown as "0087".
    text->SetText(fmt::format("{:04.0f}", height < 0 ? flight.GetEntity().Position().y : height));
}

void HelicopterCompass::ComputeAvionics(const Flight& flight) {
    // The cast cuts off the fraction, so 359.7 reads "359". Rounding would show "360", a heading
    // that should read "000".
    text->SetText(fmt::format("{:03}", static_cast<int>(HeadingOf(flight))));
}

void HelicopterSpeedometer::ComputeAvionics(const Flight& flight) {
    text->SetText(fmt::format("{:03.0f}", flight.AirSpeed()));
}

void HelicopterDriverWeaponState::ComputeAvionics(const Flight& flight) {
    const auto& pods = flight.vehicleBehaviour->compoments.driverWeapon;
    // Without pods the three texts keep their last content and colour.
    if (!pods) {
        return;
    }
    constexpr Color Spent{1, 0, 0, 1};
    const bool isEmpty = pods->CurrentAmmo() == 0;
    ammoCount->SetText(std::to_string(pods->CurrentAmmo()));
    weaponStatus->SetText(LocalizationSystem::GetLocalisedValue(isEmpty ? "noRockets" : "ready"));
    for (const Ref<Ui::Text>& text : {weaponName, ammoCount, weaponStatus}) {
        text->SetColor(isEmpty ? Spent : Colors::White);
    }
}

void HelicopterDynamicCrosshair::ComputeAvionics(const Flight& flight) {
    if (const auto& computer = flight.vehicleBehaviour->compoments.attackWeaponBehaviour) {
        for (int step = 0; step < std::ssize(Crosshairs); ++step) {
            // The crosshairs must be in the order of the zoom steps, since the index alone picks
            // one.
            Crosshairs[step]->SetActive(step == computer->OpticZoomIndex());
        }
    }
}

void HelicopterGunPosition::ComputeAvionics(const Flight& flight) {
    if (const auto& computer = flight.vehicleBehaviour->compoments.attackWeaponBehaviour) {
        // The cradle's x angle grows downwards, and DeltaAngle turns that round: 350 gives 10, up,
        // and 20 gives -20, down. At exactly 0 both arrows are hidden.
        const float elevation = DeltaAngle(computer->weaponRotar->cradle->EulerAngles().x, 0);
        valueText->SetText(fmt::format("{:.2f}°", std::abs(elevation)));
        upArrow->SetActive(elevation > 0);
        downArrow->SetActive(elevation < 0);
    }
}

void HelicopterWeaponPosition::ComputeAvionics(const Flight& flight) {
    if (const auto& computer = flight.vehicleBehaviour->compoments.attackWeaponBehaviour) {
        const Vehicle::GunMount& mount = *computer->weaponRotar;
        const auto share = [](float from, float to, float angle) { return Clamp01((angle - from) / (to - from)); };
        // Each share is 0 at one end of the range and 1 at the other. The pitch limits are negated
        // and swapped to match the sign of BarrelElev(): limits of -10 and 50 become -50 to 10, so
        // -20 gives 0.5.
        const Vec2 place(share(mount.yaw_minLimit, mount.yaw_maxLimit, mount.RotationOfTheGun()),
                         share(-mount.pitch_maxLimit, -mount.pitch_minLimit, mount.BarrelElev()));
        // Taking off the mark's own size keeps it wholly inside the frame. With a frame of 100 and
        // a mark of 20, a share of 1 gives an offset of 40, where their edges meet.
        positionHandler->SetOffset((place - 0.5f) * (positionFrame->Size() - positionHandler->Size()));
    }
}

void HelicopterTorque::ComputeAvionics(const Flight& flight) {
    constexpr float DecreaseSpeed = 0.5f;  // 1/s, see ShareCovered
    const float target = Clamp01(flight.TorqueShare());
    // The image's fill is the only memory of the last reading, so anything else that sets it would
    // disturb the slow sinking.
    const float shown = torqueImage->Fill();
    torqueImage->SetFill(target > shown ? target : Lerp(shown, target, ShareCovered(DecreaseSpeed, Time::Delta())));
    torqueText->SetText(fmt::format("{:.2f}", torqueImage->Fill()));
}

}  // namespace Kestrum::Morvask2::UI
