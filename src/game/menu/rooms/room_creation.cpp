/*
 * Takes the player from the confirmation window through payment to an open room. A confirmed
 * request checks the connection, spends a room card, and then asks the relay for a room under a
 * random name, with a new name whenever the last one was taken. The relay's events also reach this
 * code for other rooms, so isRequested marks the answers that belong to it. The flag hasPaid
 * outlives a failed attempt, which makes the next one free, while createOpPanel blocks a second
 * window until the first is closed.
 */
#include "game/menu/rooms/room_creation.h"

#include <fmt/format.h>

#include "engine/ui/text.h"
#include "engine/ui/widgets/button.h"
#include "game/base/localization/localization_system.h"
#include "game/base/sound/ui_sound_manager.h"
#include "game/base/ui/widgets/question_window.h"
#include "game/menu/rooms/room_browser.h"
#include "game/menu/rooms/room_panel.h"
#include "game/services/cloud/cloud_services.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/gateway/store_gateway.h"
#include "game/services/relay/relay_client_manager.h"
#include "game/services/rooms/room_settings.h"
#include "online/replication/relay_service.h"

namespace Kestrum::Networking {

using namespace Morvask2;
using Online::Relay;
using UI::Sound::SoundType;
using UI::Sound::UISoundManager;

namespace {

// The counter drops before each request, so ten names are tried in all. If the tenth is taken too,
// namesLeft is 0 and the failure is shown.
constexpr int NamesToTry = 10;

}  // namespace

void RoomCreation::OnCreate() {
    Relay().roomJoined.Add(this, &RoomCreation::FinishCreateRoom);
    Relay().createRoomFailed.Add(this, &RoomCreation::OnCreateRoomFailed);
    mainManager->signOutBegan.Add(this, &RoomCreation::EndOwnRoom);
}

Task<> RoomCreation::RefreshPrice() {
    // Without an answer from the store, the last known state stays, so the price does not jump
    // back to a card that has already been paid.
    hasPaid = (co_await DBManager::Instance()->store->HasPaidForRoom()).value_or(hasPaid);
    mainManager->ui.createRoomPanel.roomCardText->SetText(std::to_string(Price()));
    roomPanel->ShowPrice();
}

void RoomCreation::EndOwnRoom() {
    if (IsOwnPaidRoom()) {
        DBManager::Instance()->store->EndPaidRoom();
        hasPaid = false;
    }
}

void RoomCreation::CreateRoomRequest(Online::RoomOptions room) {
    // The page stays visible for some frames after the room has been opened. Another tap must not open a second room.
    if (Relay().InRoom() || std::exchange(createOpPanel, true)) {
        return;
    }
    // Kept for repeated attempts. CreateOperation replaces only the name and leaves the other
    // options as they are.
    wanted = std::move(room);
    const GameManagement::CreateRoomPanel& window = mainManager->ui.createRoomPanel;
    // Undoes what an earlier failure has left in the window: NotEnoughRoomCard shows the notice
    // and the store button, and ShowFailure hides the card.
    window.faildNotification->SetActive(false);
    window.storeButton->GetEntity().SetActive(false);
    window.roomCardObject->SetActive(true);
    window.roomCardText->SetText(std::to_string(Price()));
    window.panel->Ask(
        "createOperation", "[Sandbox PvE]", [this] { Start(ConfirmCreateRoom()); }, [this] { CancelCreateRoom(); });
}

void RoomCreation::CancelCreateRoom() {
    UISoundManager::RequestUISound(SoundType::Negative);
    createOpPanel = false;
}

Task<> RoomCreation::ConfirmCreateRoom() {
    mainManager->ui.createRoomPanel.panel->ShowProgress();
    // Both checks come before the payment, so no card is spent while there is no connection.
    if (!co_await DBManager::Instance()->CheckInternetConnection() ||
        !co_await mainManager->relayClientManager->TryConnect()) {
        ShowFailure("createFailed", LocalizationSystem::GetLocalisedValue("internetFaildInfo"));
        co_return;
    }
    if (co_await PayWithRoomCard()) {
        namesLeft = NamesToTry;
        CreateOperation();
    }
}

Task<bool> RoomCreation::PayWithRoomCard() {
    const FunctionResult spent = co_await DBManager::Instance()->store->CallSpendRoomCard();
    if (spent.key == "insufficientBalance") {
        NotEnoughRoomCard();
    } else if (!spent.success) {
        ShowFailure("createFailed", DBManager::GetFunctionErrorMessage(spent.key));
        // The refusal may mean that hasPaid is out of date, so the store is asked again.
        Start(RefreshPrice());
    } else if (!std::exchange(hasPaid, true)) {
        // Reached only for a newly spent card. If hasPaid was already true, the call still
        // succeeds, but there is no sound, log entry or new reading of the balance.
        UISoundManager::RequestUISound(SoundType::Payment);
        CloudServices::Get().analytics.Log("CreateRoom");
        DBManager::Instance()->RefreshMoney();
    }
    co_return spent.success;
}

void RoomCreation::CreateOperation() {
    --namesLeft;
    // Must be set before the request, because both answer handlers ignore events while it is
    // false.
    isRequested = true;
    wanted.name = RandomRoomName();
    Relay().CreateRoom(wanted);
}

void RoomCreation::FinishCreateRoom() {
    // Another join, such as one from the room browser, also raises `roomJoined` but finds the flag
    // false and changes nothing here.
    if (std::exchange(isRequested, false)) {
        createOpPanel = false;
        mainManager->ui.createRoomPanel.panel->Dismiss();
        roomPanel->Enter();
    }
}

void RoomCreation::OnCreateRoomFailed(const Online::JoinFailure& failure) {
    if (!std::exchange(isRequested, false)) {
        return;
    }
    if (failure.code == Online::JoinFailure::NameTaken && namesLeft > 0) {
        CreateOperation();
        return;
    }
    ShowFailure("createFailed", fmt::format("{} ({} x{})", LocalizationSystem::GetLocalisedValue("createFailedInfo"),
                                            LocalizationSystem::GetLocalisedValue("errorCode"), failure.code));
    // The card stays paid after this failure, so the price shown is now 0.
    roomPanel->ShowPrice();
    browser->ReJoinLobby();
}

void RoomCreation::NotEnoughRoomCard() {
    ShowFailure("roomCardEnough", "");
    const GameManagement::CreateRoomPanel& window = mainManager->ui.createRoomPanel;
    window.faildNotification->SetActive(true);
    window.storeButton->GetEntity().SetActive(true);
    // Without this, each failed payment would add another handler, and one tap would run them all.
    window.storeButton->onClick.Clear();
    window.storeButton->onClick.Add(this, &RoomCreation::OnClickGoToMarketButton);
}

void RoomCreation::OnClickGoToMarketButton() {
    UISoundManager::RequestUISound(SoundType::Positive);
    mainManager->ui.createRoomPanel.panel->Dismiss();
    // CreateRoomRequest ignores requests while this flag is set, so it must be cleared before the
    // player comes back from the store.
    createOpPanel = false;
    mainManager->GoToRoomCardTab();
}

void RoomCreation::ShowFailure(std::string_view titleKey, std::string_view reason) {
    UISoundManager::RequestUISound(SoundType::EventNegative);
    const GameManagement::CreateRoomPanel& window = mainManager->ui.createRoomPanel;
    window.roomCardObject->SetActive(false);
    // Closing the failure window runs CancelCreateRoom, which allows the next request.
    window.panel->ShowFailure(titleKey, reason, [this] { CancelCreateRoom(); });
}

}  // namespace Kestrum::Networking
