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

/// The option widgets of the room panel. Before the room exists they only hold the creator's choices. In a room the
/// commander's changes are written to it one at a time, and every member's widgets follow.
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

    /// All editable and on their defaults. The three selectors keep the values of the last room.
    void Reset();
    void FollowRoom(const RoomSettings& settings, int maxPlayers);

    void OnChangeSandboxMap();
    /// "Map", "Visibility", "FriendlyFire", "TimeProgress", "TimeProgressSpeed", "Weather", "StartWeather",
    /// "StartTime" or "Tasks". Only the commander's call writes anything.
    void OnRuntimeChangeRoomSettings(std::string_view settingName);

    void OnCreate() override;

private:
    /// A setting that can change while the room exists. It has one of the two kinds of widget.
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
    std::string_view changingSetting;  ///< Empty unless a change is on its way.
    Routine changing;
};

}  // namespace Kestrum::Networking
