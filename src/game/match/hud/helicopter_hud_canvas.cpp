/*
 * Draws the readings and the damage diagram of the helicopter that `seat` is in, and the state of
 * its engine. HelicopterHudCanvas picks the pictures for the diagram once in OnEnable, and
 * OnUpdate then refreshes texts and colours. The last armour value links the two, since a change
 * in it makes the armour text flash. Without a helicopter, both components leave their elements as
 * they were.
 */
#include "game/match/hud/helicopter_hud_canvas.h"

#include <fmt/format.h>

#include "engine/core/easing.h"
#include "engine/scene/scene.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "game/base/localization/localization_system.h"
#include "game/base/localization/percentage.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/match/vehicles/helicopter/helicopter_controller.h"
#include "game/match/vehicles/soldier_seat.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "rules/catalogue.h"

namespace Kestrum::Morvask2::UI {

using Vehicle::Helicopter::HelicopterController;

namespace {

constexpr float FadeRate = 2.1f;  ///< 1/s, see ShareCovered
constexpr Color ArmourRose{0, 1, 0, 1};
constexpr Color ArmourFell{1, 0, 0, 1};
constexpr Color Lost{1, 0, 0, 1};

}  // namespace

// The pictures are chosen only here, so a move to another helicopter needs the canvas disabled and
// enabled again.
void HelicopterHudCanvas::OnEnable() {
    const Ref<Vehicle::VehicleBehaviour> vehicle = seat->CurrentVehicleBehaviour();
    if (!vehicle) {
        return;
    }
    const DynamicIcons::HelicopterHUD parts = DynamicIcons::Instance()->GetHelicopterHUD(vehicle->vehicleAbilities->id);
    mainHealth->SetPicture(parts.body);
    mainRotor->SetPicture(parts.mainRotor);
    tailRotor->SetPicture(parts.tailRotor);
    tail->SetPicture(parts.tail);
    // Start from the present armour, or the first update would take the difference from the old
    // value for a hit or a repair.
    m_armor = vehicle->CurrentArmor();
}

void HelicopterHudCanvas::OnUpdate() {
    const Ref<Vehicle::VehicleBehaviour> vehicle = seat->CurrentVehicleBehaviour();
    const Ref<HelicopterController> flight = vehicle ? HelicopterController::Of(*vehicle) : nullptr;
    if (!flight) {
        return;
    }
    speed->SetText(fmt::format("{:.0f} {}", flight->AirSpeed(), LocalizationSystem::GetLocalisedValue("km")));
    const float height = flight->HeightAboveSurface();
    altitude->SetText(height < 0 ? "n/a" : fmt::format("{:.0f} m", height));

    const float current = vehicle->CurrentArmor();
    // Stores the new value and yields the old one, so one change sets the colour in one frame
    // only.
    const float before = std::exchange(m_armor, current);
    if (current != before) {
        armor->SetColor(current > before ? ArmourRose : ArmourFell);
    }
    // Runs in every frame, so the text fades back to white after a flash; a further change starts
    // it afresh.
    armor->SetColor(Lerp(armor->GetColor(), Colors::White, ShareCovered(FadeRate, Time::Delta())));
    // The cast cuts off the fraction: 299 of 300 shows as 99%.
    armor->SetText(LocalisePercentage(fmt::format("{}%", static_cast<int>(current / vehicle->MaxArmor() * 100))));

    // Set anew in each frame, so a part that no longer fails turns white again.
    mainRotor->SetColor(flight->MainRotorFail() ? Lost : Colors::White);
    tailRotor->SetColor(flight->TailRotorFail() ? Lost : Colors::White);
    tail->SetColor(flight->TailFail() ? Lost : Colors::White);
}

void EngineButton::OnUpdate() {
    const Ref<Vehicle::VehicleBehaviour> vehicle = seat->CurrentVehicleBehaviour();
    if (const auto flight = vehicle ? HelicopterController::Of(*vehicle) : nullptr) {
        powerFill->SetFill(flight->EnginePower());
        // Follows the engine's switch, not its power, so the hint goes while the power may still
        // be building up.
        startHint->SetActive(!flight->EngineState());
    }
}

}  // namespace Kestrum::Morvask2::UI
