/*
 * Mirrors the current relay room in the settings tab and lets the room's master change its
 * visibility. OnCreate subscribes to the relay's events, which refresh the player list, the
 * master's control and the visibility separately, while SetOperationTabVariables refreshes them
 * all together with the room's details. What is shown is read afresh from the room, and
 * IsFollowingRoom skips that work while the tab is hidden or there is no room.
 */
#include "game/menu/settings/operation_tab.h"

#include "engine/ui/ui.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/stray_taps.h"
#include "game/base/ui/widgets/selections.h"
#include "game/match/soldier/game_controller.h"
#include "game/menu/settings/operation_player_entry.h"
#include "game/services/rooms/game_values.h"
#include "game/services/rooms/maps_and_modes.h"
#include "game/services/rooms/room_settings.h"
#include "online/replication/relay_service.h"

namespace Kestrum::Morvask2::Options {
namespace {

using Online::Relay;

constexpr double VisibilityPauseSeconds = 2.3;

// Needs a current room, so the callers check IsFollowingRoom first. A missing property reads as 0.
int ByteOf(std::string_view key) {
    return Relay().CurrentRoom()->properties.Get<std::uint8_t>(key).value_or(0);
}

std::string TextOf(std::string_view key) {
    return Relay().CurrentRoom()->properties.Get<std::string>(key).value_or("");
}

}  // namespace

void OperationTab::OnCreate() {
    Relay().playerEntered.Add(this, &OperationTab::UpdateOperationPlayerList);
    Relay().playerLeft.Add(this, [this] {
        UpdateOperationPlayerList();
        // The rows below move up.
        Kestrum::UI::KeepFromStrayTaps(playerList, Kestrum::UI::MovedBy::Others);
    });
    Relay().masterSwitched.Add(this, &OperationTab::UpdateOperationCommanderUI);
    Relay().roomPropertiesChanged.Add(this, [this](const Online::RelayTable& changes) {
        // Tests whether the key is among the changes and not its value, so a change to visibility
        // 0 also refreshes the control.
        if (changes.Get<std::uint8_t>(GameValues::ROOM_VISIBILTY)) {
            UpdateOperationSettingsUI();
        }
    });
}

bool OperationTab::IsFollowingRoom() const {
    return isShown && Relay().InRoom();
}

void OperationTab::SetShown(bool state) {
    // Must be set before the refresh below, which returns early while this is false.
    isShown = state;
    tab->SetActive(state);
    SetOperationTabVariables();
}

void OperationTab::SetOperationTabVariables() {
    if (!IsFollowingRoom()) {
        return;
    }
    const bool isQuickRoom = TextOf(GameValues::CREATOR) == GameValues::PUBLIC_LOBBY;
    const bool isDeathmatch = ByteOf(GameValues::GAME_MODE) == static_cast<int>(GameValues::GameMode::TDM);
    const std::string kind = LocalizationSystem::GetLocalisedValue(isDeathmatch ? "tdm" : "operation");
    // A quick room with the kind "Operation" and the description "12" becomes "Operation #12". Any
    // other room shows its description alone.
    const std::string prefix = isQuickRoom ? kind + " #" : "";
    operationName->SetLiteral(prefix + TextOf(GameValues::ROOM_DESCRIPTION));
    operationID->SetLiteral("ID:" + Relay().CurrentRoom()->name);
    visibilityRow->SetActive(!isQuickRoom);

    const auto& catalogue = *GameCore::MapsAndModes::Instance();
    if (const int map = ByteOf(GameValues::GAME_MAP); catalogue.HasMap(map)) {
        mapName->SetText(LocalizationSystem::GetLocalisedValue(catalogue.GetMapInfoData(map).nameRef));
        operationMapImage->SetPicture(catalogue.GetMapInfoData(map).image);
    }
    if (const int mode = ByteOf(GameValues::GAME_MODE); catalogue.HasMode(mode)) {
        modText->SetText(LocalizationSystem::GetLocalisedValue(catalogue.GetModInfoData(mode).nameRef));
    }

    UpdateOperationSettingsUI();
    UpdateOperationPlayerList();
    UpdateOperationCommanderUI();
}

void OperationTab::UpdateOperationPlayerList() {
    if (!IsFollowingRoom()) {
        return;
    }
    const Online::Room& room = *Relay().CurrentRoom();
    playersText->SetText(Networking::DescribePlayerCount(room));
    // The rows are rebuilt from the room on each call, so repeated events can't leave duplicates
    // or players who have left.
    playerList->DestroyChildren();
    const auto match = GameManagement::GameController::Instance();
    for (const Online::PlayerRef& player : room.Players()) {
        // Without a running match the rank is unknown, and the row shows its loading area instead.
        const int rank = match ? match->GetPlayerLevel(player->userId) : OperationPlayerEntry::UnknownRank;
        Instantiate(playerTemplate, {.parent = playerList})
            .Get<OperationPlayerEntry>()
            ->Setup(player->nickname, player->userId, player->isMaster, player->isLocal, rank);
    }
}

void OperationTab::UpdateOperationCommanderUI() {
    // Both conditions are needed: if the master switches during the pause after a change, the
    // control must stay locked until WaitChangeOptions ends it.
    visibility->SetInteractable(Relay().IsMaster() && !isChangingVisibility);
}

void OperationTab::UpdateOperationSettingsUI() {
    if (IsFollowingRoom()) {
        visibility->SetCustomValue(ByteOf(GameValues::ROOM_VISIBILTY));
    }
}

void OperationTab::ChangeOperationVisibility() {
    if (!Relay().IsMaster()) {
        // Puts the room's own value back in place of the option that was just chosen.
        UpdateOperationSettingsUI();
        return;
    }
    isChangingVisibility = true;
    visibility->SetProgression(true);
    Start(WaitChangeOptions());
    Networking::WriteRoomVisibility(visibility->selectionKey);
}

Task<> OperationTab::WaitChangeOptions() {
    // The pause has a fixed length and doesn't wait for the room's answer. The flag is cleared
    // before the last call, which reads it and also checks again who is master, since that may
    // have changed meanwhile.
    co_await Delay(VisibilityPauseSeconds);
    isChangingVisibility = false;
    visibility->SetProgression(false);
    UpdateOperationCommanderUI();
}

}  // namespace Kestrum::Morvask2::Options
