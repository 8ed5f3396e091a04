/*
 * Keeps the menu connected to the relay as the right user and in the right region.
 * ConnectRelayNameServer starts the single routine `connecting`, TryConnect waits for its outcome
 * with a time limit, and ConnectAndReady and JoinLobby build on that and report a failure through
 * `linkLost`. The flag `hungUp` separates a connection that this client ended itself from one that
 * was lost.
 */
#include "game/services/relay/relay_client_manager.h"

#include <algorithm>

#include "engine/core/log.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/main_menu_notification.h"
#include "game/services/gateway/auth_manager.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/record/user_data.h"
#include "game/services/settings/network_regions.h"
#include "online/replication/relay_service.h"
#include "rules/room_keys.h"

namespace Kestrum::Networking {

using namespace Morvask2;
using Online::Relay;
using Online::RelayState;

void RelayClientManager::OnCreate() {
    // Keeps a room's scene from loading while the menu is still opening. The menu allows it afterwards.
    Relay().SetSceneSync(false);
    Relay().disconnected.Add(this, [this](Online::DisconnectCause cause) {
        Log::Info("The relay link has ended with cause {}", static_cast<int>(cause));
        hungUp = cause == Online::DisconnectCause::OwnRequest;
    });
}

bool RelayClientManager::CheckRegion(int index) {
    const auto& hosts = DBManager::Instance()->relayHosts;
    // A host whose region name maps to another index does not count, so the search compares
    // indices and not names.
    const auto isThere = [&](const auto& host) { return NetworkRegions::IndexOf(host.first) == index; };
    if (std::ranges::any_of(hosts, isThere)) {
        return true;
    }
    UI::MainMenuNotification::SendNotification(LocalizationSystem::GetLocalisedValue("invalidRegion"),
                                               UI::PlayerNotificationType::negative);
    return false;
}

// A connection that belongs to an earlier account or region counts as not connected, which makes
// ConnectRelayNameServer replace it.
bool RelayClientManager::connectedMaster() const {
    return Relay().IsConnected() && Relay().UserId() == UserData::Instance()->GetUserId() &&
           Relay().Region() == NetworkRegions::GetRegionToke();
}

void RelayClientManager::ConnectRelayNameServer() {
    if (!connectedMaster() && !connecting.IsRunning()) {
        connecting = Start(Connect());
    }
}

Task<> RelayClientManager::Connect() {
    const Ref<DBManager> db = DBManager::Instance();
    const Ref<UserData> user = UserData::Instance();
    // Read once before the waits, so that the address and the region name sent below belong
    // together even if the player picks another region meanwhile.
    const std::string region = NetworkRegions::GetRegionToke();
    Relay().Disconnect();
    const bool hasToken = co_await AuthManager::Instance()->GetCloudAuthToken();
    // GetCredentials may bring a new address, because the relay may have been restarted.
    const bool hasAddresses = hasToken && co_await db->GetCredentials();
    // The Disconnect above can set this flag through the `disconnected` signal. It is reset before
    // the early return, because otherwise ReportLostLink would stay silent when the token or the
    // address is missing.
    hungUp = false;
    if (!hasAddresses || !db->relayHosts.contains(region)) {
        co_return;
    }
    Relay().Connect({.address = db->relayHosts.at(region),
                     .applicationId = db->PNK,
                     .region = region,
                     .userId = user->GetUserId(),
                     .cloudToken = db->userAuthToken,
                     .fullVersion = GetApp().Version(),
                     .version = DBManager::GetRelayAppVersion()});
    // Keeps the routine running until the attempt is decided, so ConnectRelayNameServer starts no
    // second one meanwhile.
    co_await Until([] { return Relay().State() != RelayState::Connecting; });
}

Task<bool> RelayClientManager::TryConnect() {
    ConnectRelayNameServer();
    // Connected but not yet ready is an intermediate state, so the wait goes on until the relay is
    // either ready or disconnected.
    const auto isSettled = [this] {
        return !connecting.IsRunning() && (Relay().IsConnectedAndReady() || !Relay().IsConnected());
    };
    if (!co_await UntilOrTimeout(isSettled, DBManager::relay_connect_timeout_miliseconds / 1000.0)) {
        // A routine that kept running would block each later attempt in ConnectRelayNameServer.
        connecting.Stop();
    }
    // Checks the user and region again, because the relay can be ready for a region that is no
    // longer the chosen one.
    co_return connectedMaster() && Relay().IsConnectedAndReady();
}

Task<bool> RelayClientManager::ConnectAndReady() {
    const bool isReady = co_await TryConnect();
    if (!isReady) {
        ReportLostLink();
    }
    co_return isReady;
}

Task<bool> RelayClientManager::JoinLobby() {
    if (!co_await ConnectAndReady()) {
        co_return false;
    }
    if (!Relay().InLobby()) {
        wantsLobby = true;
        Relay().JoinLobby(Rules::RoomKeys::PRIVATE_LOBBY);
        // Ends when LeaveLobby clears the flag or when the state moves on from Ready, be it into
        // the lobby, into a room or to a lost connection. The checks below tell these cases apart.
        co_await Until([this] { return !wantsLobby || Relay().State() != RelayState::Ready; });
    }
    if (!Relay().IsConnected()) {
        ReportLostLink();
    }
    co_return Relay().InLobby();
}

void RelayClientManager::LeaveLobby() {
    // Releases a JoinLobby that is still waiting.
    wantsLobby = false;
    Relay().LeaveLobby();
}

void RelayClientManager::ReportLostLink() {
    if (!hungUp) {
        linkLost.Call();
    }
}

}  // namespace Kestrum::Networking
