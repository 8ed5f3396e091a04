/*
 * Turns the number of a disconnect cause into a localised message, shows it in a window and ends
 * the local session. The relay's signal only stores the cause in `lastCause`; the window opens
 * when a caller passes a cause to Timeout. Timeout also clears the player's record, so the button
 * has to lead back to the sign-in scene.
 */
#include "game/services/loading/timeout_helper.h"

#include <fmt/format.h>

#include "engine/ui/text.h"
#include "engine/ui/widgets/modal_window.h"
#include "game/base/localization/localization_system.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/loading/loading_scene_manager.h"
#include "game/services/record/user_data.h"
#include "online/replication/relay_service.h"

namespace Kestrum::Networking {

using namespace Morvask2;

// The cause is the index into the table, so the order of the keys must follow the numbers of
// `Online::DisconnectCause`. Three neighbouring causes, 9 to 11, share one text. For example, 5
// gives "serverTimeout", while -1 and 18 lie outside the 18 entries and give "unexpectedErr".
std::string_view TimeoutHelper::CauseKey(int cause) {
    constexpr std::string_view Keys[] = {"unknownErr",
                                         "exceptionOnConnect",
                                         "dnsExceptionOnConnect",
                                         "serverAddressInvalid",
                                         "exception",
                                         "serverTimeout",
                                         "clientTimeout",
                                         "disconnectByServerLogic",
                                         "disconnectByServerReasonUnknown",
                                         "invalidAuthentication",
                                         "invalidAuthentication",
                                         "invalidAuthentication",
                                         "maxCcuReached",
                                         "invalidRegion",
                                         "operationNotAllowedInCurrentState",
                                         "disconnectByClientLogic",
                                         "disconnectByOperationLimit",
                                         "unknownErr"};
    return cause >= 0 && cause < std::ssize(Keys) ? Keys[cause] : "unexpectedErr";
}

std::string TimeoutHelper::GetTimeoutInfo(int cause) {
    return LocalizationSystem::GetLocalisedValue(CauseKey(cause));
}

void TimeoutHelper::OnCreate() {
    // The handlers are added only if this call returns true, so an instance that does not become
    // the lasting one reacts to neither signal.
    if (BecomeLastingInstance()) {
        // Closes the window after a ban, because the sign-in scene explains the lost connection better.
        DBManager::Instance()->sentBackToSignIn.Add(this, &TimeoutHelper::CloseTimeOutCanvas);
        Online::Relay().disconnected.Add(this, [this](Online::DisconnectCause cause) { lastCause = cause; });
    }
}

void TimeoutHelper::Timeout(int cause) {
    // An open window keeps the cause that it showed first. ClearAllNetworkObjects empties the user
    // id, so a second report stays silent even after the window has been closed.
    if (window->IsOpen() || UserData::Instance()->GetUserId().empty()) {
        return;
    }
    window->title->SetText(LocalizationSystem::GetLocalisedValue("sessionTimeOut"));
    // The number follows the text because several causes share a text: 9 and 10 differ only in
    // "(x9)" and "(x10)".
    window->description->SetText(fmt::format("{} (x{})", GetTimeoutInfo(cause), cause));
    window->Open();
    ClearAllNetworkObjects();
}

void TimeoutHelper::ClearAllNetworkObjects() {
    // Stores the status first, because that needs the user id, which is then cleared.
    DBManager::Instance()->SetPlayerOnlineStatus(Rules::Offline);
    UserData::Instance()->ClearAllUserData();
}

void TimeoutHelper::OnClickButton() {
    UI::LoadingSceneManager::Instance()->LoadAsynchronously(GameValues::AUTH_SCENE);
    CloseTimeOutCanvas();
}

void TimeoutHelper::CloseTimeOutCanvas() {
    window->Close();
}

}  // namespace Kestrum::Networking
