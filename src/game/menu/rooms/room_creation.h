#pragma once

#include <string_view>

#include "game/menu/shell/main_manager.h"
#include "online/relay/relay_types.h"

namespace Kestrum::Networking {

class RoomBrowser;
class RoomPanel;

/// The window in which the player spends a room card and opens a room. If the room is lost before its match has loaded,
/// he can open another one without a new card. Leaving the room uses the card up.
class RoomCreation final : public Component {
public:
    static constexpr int sandBoxCard = 1;

    Ref<Morvask2::GameManagement::MainManager> mainManager;
    Ref<RoomBrowser> browser;
    Ref<RoomPanel> roomPanel;

    /// The price in room cards, as of the last RefreshPrice.
    int Price() const { return hasPaid ? 0 : sandBoxCard; }
    Task<> RefreshPrice();
    /// If the player is in a room that he has paid for, the card is used up, and the next room costs a new one.
    void EndOwnRoom();
    /// Asks the player to confirm, and then opens the room under a new name.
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
    bool isRequested = false;  ///< A request for a room is waiting for the relay's answer.
    bool hasPaid = false;      ///< A card was spent on a room that is not open yet or has had no match.
};

}  // namespace Kestrum::Networking
