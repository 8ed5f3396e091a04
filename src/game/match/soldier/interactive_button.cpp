/*
 * Shows one option of a zone as an icon with a label, and passes a click on to the soldier.
 * PlayerBehaviour calls each button with its own index as the option number, and the prompt table
 * decides what that number means for the kind of zone. The zone and option kept from the last
 * offer are what a click reports.
 */
#include "game/match/soldier/interactive_button.h"

#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/match/soldier/interaction/interactive_collider.h"
#include "game/match/soldier/player_behaviour.h"

namespace Kestrum::Morvask2::Player {

using GameCore::Interactive;

namespace {

struct Prompt {
    Interactive kind;
    int interactiveNo;
    const char* labelKey;
    int iconId;
};

// Kind and interactiveNo together are the key. A vehicle fills button 0 with "drive" and button 1
// with "getIn", while an ammunition supply fills button 0 alone.
constexpr std::array Prompts{
    Prompt{Interactive::vehicle, 0, "drive", 0},
    Prompt{Interactive::vehicle, 1, "getIn", 1},
    Prompt{Interactive::helicopter, 0, "keyFly", 0},
    Prompt{Interactive::helicopter, 1, "getIn", 1},
    Prompt{Interactive::vehicleSpawner, 0, "callVeh", 2},
    Prompt{Interactive::AmmoSupply, 0, "getAmmo", 3},
    Prompt{Interactive::HelicopterSpawner, 0, "callHelicopter", 4},
};

}  // namespace

void InteractiveButton::OnEnterInteractive(GameCore::InteractiveCollider& zone, int interactiveNo) {
    const auto prompt = std::ranges::find_if(Prompts, [&](const Prompt& entry) {
        return entry.kind == zone._interactive && entry.interactiveNo == interactiveNo;
    });
    // This comes before the test for the same zone, so that a repeated call withdraws an option
    // that is no longer available.
    if (prompt == Prompts.end() || !IsAvailable(zone, interactiveNo)) {
        OnExitInteractive();
        return;
    }
    if (currentInteractiveCollider.Get() == &zone) {
        return;
    }
    currentInteractiveCollider = zone;
    chosenOption = interactiveNo;
    etkilesimTXT->SetText(LocalizationSystem::GetLocalisedValue(prompt->labelKey));
    etkilesimImg->SetPicture(DynamicIcons::Instance()->GetInterActiveIcon(prompt->iconId));
    GetEntity().SetActive(true);
}

void InteractiveButton::OnExitInteractive() {
    currentInteractiveCollider = nullptr;
    GetEntity().SetActive(false);
}

void InteractiveButton::OnClickInteractive() {
    if (currentInteractiveCollider) {
        player->OnClickInteractive(*currentInteractiveCollider, chosenOption);
    }
}

bool InteractiveButton::IsAvailable(const GameCore::InteractiveCollider& zone, int option) const {
    if (zone._interactive == Interactive::AmmoSupply) {
        return player->NeedsAmmo();
    }
    return !zone.isAvailable || zone.isAvailable(option);
}

}  // namespace Kestrum::Morvask2::Player
