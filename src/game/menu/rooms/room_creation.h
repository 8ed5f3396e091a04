#pragma once

#include <string_view>

#include "game/menu/shell/main_manager.h"
#include "online/relay/relay_types.h"

namespace Kestrum::Networking {

class RoomBrowser;
class RoomPanel;

/// The creation window: it takes a room card and opens the room. The card pays until the room's match has loaded or
/// the player leaves the room, so one that is lost before costs nothing.
class RoomCreation final : public Component {
public:
    static constexpr int sandBoxCard = 1;

    Ref<Morvask2::GameManagement::MainManager> mainManager;
    Ref<RoomBrowser> browser;
    Ref<RoomPanel> roomPanel;

    /// In room cards, as of the last RefreshPrice.
    int Price() const { return hasPaid ? 0 : sandBoxCard; }
    Task<> RefreshPrice();
    /// The player's own room has served its purpose.
    void EndOwnRoom();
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
    bool hasPaid = false;      ///< For a room that is still to be opened, or has not served yet.
};

}  // namespace Kestrum::Networking
