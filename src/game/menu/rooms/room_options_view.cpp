/*
 * Keeps the option widgets and a relay room's properties in step, with the widgets themselves
 * holding the settings. A local change enters through OnRuntimeChangeRoomSettings, which locks the
 * live widgets, writes one property and unlocks them after a delay. A change in the room arrives
 * through `roomPropertiesChanged`, is merged into what Chosen reads from the widgets, and is
 * displayed by Show. `inRoom` decides whether room changes are applied and whether locks matter,
 * so Reset must come before FollowRoom when a new room is entered.
 */
#include "game/menu/rooms/room_options_view.h"

#include "engine/ui/ui.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/widgets/horizontal_selector.h"
#include "game/base/ui/widgets/selections.h"
#include "game/services/rooms/maps_and_modes.h"
#include "online/replication/relay_service.h"
#include "rules/room_keys.h"

namespace Kestrum::Networking {

using namespace Morvask2;
using namespace Rules::RoomKeys;
using GameCore::MapsAndModes;
using Online::Relay;

namespace {

/// How long all settings of a room stay locked after a change.
constexpr double ChangeSeconds = 2.3;

}  // namespace

void RoomOptionsView::OnCreate() {
    SetMaps();
    Relay().roomPropertiesChanged.Add(this, &RoomOptionsView::RefreshRoomPropertiesUI);
    Relay().masterSwitched.Add(this, [this](Online::PlayerRef) { RefreshLocks(); });
}

// Ties the names that OnRuntimeChangeRoomSettings accepts to room keys and widgets. The player
// limit and voice chat are left out because they are fixed once the room exists, and RefreshLocks
// treats them separately. Each entry must set one widget: RefreshLocks uses `selector` without a
// check when `selection` is empty.
std::vector<RoomOptionsView::LiveSetting> RoomOptionsView::LiveSettings() const {
    return {{.name = "Map", .key = GAME_MAP, .selector = mapSelector},
            {.name = "Visibility", .key = ROOM_VISIBILTY, .selection = visibiltyUI},
            {.name = "FriendlyFire", .key = FRIENDLY_FIRE, .selection = friendlyFireUI},
            {.name = "TimeProgress", .key = TIME_PROGRESS, .selection = timeProgressUI},
            {.name = "TimeProgressSpeed", .key = DAY_LENGTH, .selection = timeSpeedUI},
            {.name = "Weather", .key = WEATHER, .selection = weatherUI},
            {.name = "StartWeather", .key = GAME_START_WEATHER, .selector = weatherHSelection},
            {.name = "StartTime", .key = GAME_START_TIME, .selector = startTimeHSelection},
            {.name = "Tasks", .key = SANDBOX_TASKS, .selection = taskSelectionUI}};
}

/// Fills the selector with the co-operative maps. They come first in the table, so an entry's index is the map's index.
void RoomOptionsView::SetMaps() {
    for (const GameCore::MapInfoData& map : MapsAndModes::Instance()->Maps) {
        if (map.Offers(GameCore::GameModes::Sandbox)) {
            mapSelector->CreateNewItem(map.nameRef);
        }
    }
    mapSelector->SetCustomValue(0);
}

void RoomOptionsView::RefreshCurrentSandboxMap() {
    const GameCore::MapInfoData& map = MapsAndModes::Instance()->GetMapInfoData(mapSelector->Index());
    mapNameText->SetText(LocalizationSystem::GetLocalisedValue(map.nameRef));
    mapImage->SetPicture(map.image);
    weatherHSelection->RefreshValues(mapSelector->Index());
}

RoomSettings RoomOptionsView::Chosen() const {
    RoomSettings settings{.map = mapSelector->Index(),
                          .visibility = visibiltyUI->selectionKey,
                          .voiceSupport = voiceChatUI->selectionKey,
                          .friendlyFire = friendlyFireUI->selectionKey,
                          .timeProgress = timeProgressUI->selectionKey,
                          .timeSpeed = timeSpeedUI->selectionKey,
                          .weather = weatherUI->selectionKey,
                          .startWeather = weatherHSelection->Index(),
                          .startTime = startTimeHSelection->Index()};
    // Adds one character per task in the order of the keys: if the first and third of three tasks
    // are selected, the result is "101". Show reads the string by position, so the order of the
    // keys must not differ between members.
    for (const UI::SwitchUIKey& key : taskSelectionUI->keys) {
        settings.tasks += key.selected ? '1' : '0';
    }
    return settings;
}

int RoomOptionsView::ChosenMaxPlayers() const {
    return MaxPlayersOfKey(maxPlayerUI->selectionKey);
}

// Leaves `maxPlayerUI` alone. FollowRoom sets it from the room's own player limit.
void RoomOptionsView::Show(const RoomSettings& settings) {
    mapSelector->SetCustomValue(settings.map);
    visibiltyUI->SetCustomValue(settings.visibility);
    voiceChatUI->SetCustomValue(settings.voiceSupport);
    friendlyFireUI->SetCustomValue(settings.friendlyFire);
    timeProgressUI->SetCustomValue(settings.timeProgress);
    timeSpeedUI->SetCustomValue(settings.timeSpeed);
    weatherUI->SetCustomValue(settings.weather);
    weatherHSelection->SetCustomValue(settings.startWeather);
    startTimeHSelection->SetCustomValue(settings.startTime);
    std::vector<bool> tasks;
    for (const char flag : settings.tasks) {
        tasks.push_back(flag == '1');
    }
    taskSelectionUI->SetCustomValue(tasks);
    RefreshCurrentSandboxMap();
}

void RoomOptionsView::Reset() {
    inRoom = false;
    changing.Stop();
    taskSelectionUI->ResetUI();
    for (const auto& option :
         {maxPlayerUI, voiceChatUI, visibiltyUI, friendlyFireUI, timeProgressUI, timeSpeedUI, weatherUI}) {
        option->ResetUI();
    }
    for (const auto& selector : {mapSelector, weatherHSelection, startTimeHSelection}) {
        selector->Reset();
    }
    RefreshCurrentSandboxMap();
    // Because `inRoom` is already false here, this both forgets a running change and makes the
    // widgets editable again.
    EndChange();
}

void RoomOptionsView::FollowRoom(const RoomSettings& settings, int maxPlayers) {
    inRoom = true;
    maxPlayerUI->SetCustomValue(KeyOfMaxPlayers(maxPlayers));
    Show(settings);
    RefreshLocks();
}

void RoomOptionsView::RefreshRoomPropertiesUI(const Online::RelayTable& changes) {
    if (inRoom) {
        // Starts from what the widgets show, so that settings missing from `changes` keep their
        // values.
        RoomSettings settings = Chosen();
        settings.Merge(changes);
        Show(settings);
    }
}

void RoomOptionsView::RefreshLocks() {
    // Before the room exists everything is editable. In a room only the commander may edit, and
    // only between changes: while "Map" is changing, the map shows progress and all nine live
    // widgets are locked, for him too.
    const bool isEditable = !inRoom || (Relay().IsMaster() && changingSetting.empty());
    for (const LiveSetting& setting : LiveSettings()) {
        if (setting.selection) {
            setting.selection->SetProgression(setting.name == changingSetting);
            setting.selection->SetInteractable(isEditable);
        } else {
            setting.selector->SetProgress(setting.name == changingSetting);
            setting.selector->SetInteractable(isEditable);
        }
    }
    maxPlayerUI->SetInteractable(!inRoom);
    voiceChatUI->SetInteractable(!inRoom);
}

void RoomOptionsView::OnChangeSandboxMap() {
    RefreshCurrentSandboxMap();
    OnRuntimeChangeRoomSettings("Map");
}

void RoomOptionsView::OnRuntimeChangeRoomSettings(std::string_view settingName) {
    const std::vector<LiveSetting> settings = LiveSettings();
    const auto setting = std::ranges::find(settings, settingName, &LiveSetting::name);
    if (!inRoom || !Relay().IsMaster() || setting == settings.end()) {
        return;
    }
    // Takes the name from the table and not from the argument, because the view must stay valid
    // after this call. The table's names are string literals, while the caller's text may be gone
    // by then.
    changingSetting = setting->name;
    // The unlock depends on time alone and does not wait for the room to confirm the change.
    changing = After(ChangeSeconds, [this] { EndChange(); });
    RefreshLocks();
    if (setting->key == ROOM_VISIBILTY) {
        WriteRoomVisibility(visibiltyUI->selectionKey);
    } else {
        // Converts the complete choice but sends only the changed property, so that other settings
        // are not overwritten. The result of Find is used unchecked, so ToProperties must write
        // each key that LiveSettings lists, apart from the visibility, which takes the other
        // branch.
        Relay().SetRoomProperties({{setting->key, *Chosen().ToProperties().Find(setting->key)}});
    }
}

void RoomOptionsView::EndChange() {
    changingSetting = {};
    RefreshLocks();
}

}  // namespace Kestrum::Networking
