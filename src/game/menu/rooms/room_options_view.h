#pragma once

#include <string_view>
#include <vector>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "game/services/rooms/room_settings.h"

namespace Kestrum::UI {
class HorizontalSelector;
class MultiSelectionUI;
class SelectionUI;
class TripleSelectionUI;
}  // namespace Kestrum::UI

namespace Kestrum::Networking {

/// The widgets for a room's options. Before the room exists they hold the creator's choices. After that the commander's
/// changes are written to the room one at a time, and the widgets of all members follow.
class RoomOptionsView final : public Component {
public:
    Ref<Ui::Image> mapImage;
    Ref<Ui::Text> mapNameText;
    Ref<UI::HorizontalSelector> mapSelector;

    Ref<UI::MultiSelectionUI> taskSelectionUI;
    Ref<UI::TripleSelectionUI> maxPlayerUI;
    Ref<UI::TripleSelectionUI> visibiltyUI;
    Ref<UI::TripleSelectionUI> voiceChatUI;
    Ref<UI::TripleSelectionUI> friendlyFireUI;
    Ref<UI::TripleSelectionUI> timeProgressUI;
    Ref<UI::TripleSelectionUI> timeSpeedUI;
    Ref<UI::TripleSelectionUI> weatherUI;
    Ref<UI::HorizontalSelector> weatherHSelection;
    Ref<UI::HorizontalSelector> startTimeHSelection;

    RoomSettings Chosen() const;
    int ChosenMaxPlayers() const;

    /// Unlocks all widgets and sets their defaults. For the map, the start weather and the start time, these are the
    /// values of the last room.
    void Reset();
    void FollowRoom(const RoomSettings& settings, int maxPlayers);

    void OnChangeSandboxMap();
    /// Writes a changed setting to the room if the player is its commander. `settingName` is "Map", "Visibility",
    /// "FriendlyFire", "TimeProgress", "TimeProgressSpeed", "Weather", "StartWeather", "StartTime" or "Tasks".
    void OnRuntimeChangeRoomSettings(std::string_view settingName);

    void OnCreate() override;

private:
    /// A setting that can change while the room exists. Its widget is either `selection` or `selector`, and the other
    /// one is empty.
    struct LiveSetting {
        std::string_view name;
        std::string_view key;
        Ref<UI::SelectionUI> selection;
        Ref<UI::HorizontalSelector> selector;
    };

    std::vector<LiveSetting> LiveSettings() const;
    void SetMaps();
    void RefreshCurrentSandboxMap();
    void Show(const RoomSettings& settings);
    void RefreshRoomPropertiesUI(const Online::RelayTable& changes);
    void RefreshLocks();
    void EndChange();

    bool inRoom = false;
    std::string_view changingSetting;  ///< The setting that is being changed, or empty.
    Routine changing;
};

}  // namespace Kestrum::Networking
