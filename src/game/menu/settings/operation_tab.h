#pragma once

#include "engine/scene/template.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::UI {
class TripleSelectionUI;
}

namespace Kestrum::Morvask2::Options {

/// The operation tab of the settings during a match, with the room, its visibility and its players. It follows the room
/// while it is shown.
class OperationTab final : public Component {
public:
    Ref<Entity> tab;  ///< The tab's button in the tab bar.
    Ref<Ui::Image> operationMapImage;
    Ref<Ui::Text> modText;
    Ref<Ui::Text> mapName;
    Ref<Ui::Text> operationName;
    Ref<Ui::Text> operationID;
    Ref<Entity> visibilityRow;
    Ref<Kestrum::UI::TripleSelectionUI> visibility;  ///< Its option keys are the values of RoomVisibility.
    Ref<Ui::Text> playersText;
    Ref<Entity> playerList;
    Template playerTemplate;  ///< With an OperationPlayerEntry.

    void SetShown(bool state);
    /// The next two do nothing unless the tab is shown and the player is in a room.
    void SetOperationTabVariables();
    void UpdateOperationPlayerList();
    /// Only for the room's master.
    void ChangeOperationVisibility();

    void OnCreate() override;

private:
    bool IsFollowingRoom() const;
    void UpdateOperationCommanderUI();
    void UpdateOperationSettingsUI();
    Task<> WaitChangeOptions();

    bool isShown = false;
    bool isChangingVisibility = false;
};

}  // namespace Kestrum::Morvask2::Options
