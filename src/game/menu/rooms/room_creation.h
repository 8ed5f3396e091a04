#pragma once

#include <string_view>

#include "game/menu/shell/main_manager.h"
#include "online/relay/relay_types.h"

namespace Kestrum::Networking {

class RoomBrowser;
class RoomPanel;

/// The creation window: it takes a room card and opens the room. A card that has been paid for a room that never came
/// to be serves the next attempt.
class RoomCreation final : public Component {
public:
    static constexpr int sandBoxCard = 1;

    Ref<Morvask2::GameManagement::MainManager> mainManager;
    Ref<RoomBrowser> browser;
    Ref<RoomPanel> roomPanel;

    /// In room cards.
    int Price() const;
    /// Asks the player first. The room gets its name here.
    void CreateRoomRequest(Online::RoomOptions room);

    void OnCreate() override;

private:
    void CancelCreateRoom();
    Task<> ConfirmCreateRoom();
    Task<bool> PayWithRoomCard();
    void CreateOperation();
    void FinishCreateRoom();
    void OnCreateRoomFailed(const Online::JoinFailure& failure);
    void NotEnoughRoomCard();
    void OnClickGoToMarketButton();
    void ShowFailure(std::string_view titleKey, std::string_view reason);

    Online::RoomOptions wanted;
    bool createOpPanel = false;  ///< The window is open.
    int namesLeft = 0;
    bool isRequested = false;  ///< The relay has been asked, and has not answered.
};

}  // namespace Kestrum::Networking
