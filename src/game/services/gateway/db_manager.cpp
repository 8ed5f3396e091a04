// Creates the gateway, keeps its clock, tests the internet connection and reads the service settings.

#include <algorithm>
#include <cmath>

#include <fmt/format.h>

#include "engine/core/text.h"
#include "engine/ui/ui.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/main_notification_manager.h"
#include "game/services/cloud/remote_config_manager.h"
#include "game/services/gateway/db_manager_internal.h"
#include "game/services/settings/network_regions.h"
#include "game/services/settings/options_manager.h"

namespace Kestrum::Morvask2 {
namespace {

/// Returns the whole seconds since `time`. The type is `double`, because a faulty stored time could overflow an
/// integer.
double SecondsSince(std::int64_t time) {
    return std::trunc((static_cast<double>(DBManager::GetCurrentTimeStamp()) - static_cast<double>(time)) / 1000);
}

std::int64_t CalendarLead() {
    const Clock& clock = App::Current().GetClock();
    return clock.UnixMilliseconds() - clock.Now() / std::chrono::milliseconds(1);
}

/// Chooses another region if the player's has no relay, because operators may serve only some regions. The menu would
/// not open without a relay.
void LeaveUnservedRegion(const std::map<std::string, std::string>& relayHosts) {
    if (relayHosts.contains(NetworkRegions::GetRegionToke())) {
        return;
    }
    for (const auto& [token, address] : relayHosts) {
        if (const int region = NetworkRegions::IndexOf(token); region >= 0) {
            OptionsManager::Instance()->ChangeRegion(region);
            NetworkRegions::GetProblems().wasReplaced = true;
            return;
        }
    }
}

/// Warns the player that this device could not store his sign-in. A guest loses his account when he closes the game.
void WarnOfLostSignIn() {
    const Ref<Kestrum::UI::MainNotificationManager> notices = Kestrum::UI::MainNotificationManager::Instance();
    if (!notices) {
        return;
    }
    notices->PreShowWindowNotification();
    notices->ResetWindowNotification();
    Ui::ModalWindow& window = *notices->WindowNotification;
    window.title->SetText(LocalizationSystem::GetLocalisedValue("signInNotStored"));
    window.description->SetText(LocalizationSystem::GetLocalisedValue("signInNotStoredInfo"));
    window.confirmButton->GetEntity().SetActive(true);
    window.confirmButton->onClick.Add(notices, &Kestrum::UI::MainNotificationManager::CloseWindowNotification);
    window.Open();
}

}  // namespace

Cloud::Listener::Handler OnSnapshot(std::function<void(const Cloud::Snapshot&)> handler, std::string complaint) {
    return [handler = std::move(handler), complaint = std::move(complaint)](const Result<Cloud::Snapshot>& report) {
        if (report) {
            handler(*report);
        } else {
            Log::Warning("{} {}", complaint, report.Failure().message);
        }
    };
}

DBManager::DBManager() : listeners(std::make_unique<Listeners>()) {}

DBManager::~DBManager() = default;

void DBManager::OnCreate() {
    calendarLead = CalendarLead();
    friends = GetEntity().Add<FriendsGateway>();
    clans = GetEntity().Add<ClanGateway>();
    store = GetEntity().Add<StoreGateway>();

    Events& events = Events::Get();
    events.MainMenuOpened.Add(this, &DBManager::MainMenuOpened);
    events.MainMenuClosed.Add(this, &DBManager::MainMenuClosed);
    events.AuthSceneOpened.Add(this, &DBManager::AuthSceneOpened);
    events.AuthSceneClosed.Add(this, &DBManager::AuthSceneClosed);

    SubscribePush();

    CloudServices& cloud = CloudServices::Get();
    cloud.client.signInEnded.Add(this, &DBManager::OnSignInEnded);
    cloud.client.signInNotStored.Add(this, WarnOfLostSignIn);
    cloud.client.reconnected.Add(this, [this] {
        if (presence != Rules::Offline) {
            SetPlayerOnlineStatus(presence);
            // The balances and the name are read again, because the answer to a payment may have been lost with the
            // connection.
            RefreshMoney();
            RefreshUsername();
            Start(RenewServerOffset());  // The device's clock may have been changed.
        }
    });
}

/// Corrects the server offset after a change of the device's clock. Otherwise valid invitations could count as expired.
void DBManager::OnUpdate() {
    constexpr std::int64_t NoticedMilliseconds = 1000;
    const std::int64_t lead = CalendarLead();
    const std::int64_t jump = lead - std::exchange(calendarLead, lead);
    if (std::abs(jump) > NoticedMilliseconds) {
        m_serverOffset -= jump;  // an estimate until the server answers
        Start(RenewServerOffset());
    }
}

/// Reads the server offset again. On a device that has slept, this shows which invitations have expired.
Task<> DBManager::RenewServerOffset() {
    if (co_await GetServerOffset()) {
        Events::Get().OperationInvitesChanged.Call();
    }
}

void DBManager::SubscribePush() {
    Cloud::PushMessages& push = CloudServices::Get().pushMessages;
    push.tokenReceived.Add(this, &DBManager::OnTokenReceived);
    push.messageReceived.Add(this, &DBManager::OnMessageReceived);
}

void DBManager::OnTokenReceived(const std::string& token) {
    pushToken = token;
}

void DBManager::OnMessageReceived(const std::string& sender) {
    Log::Info("Received a new message from: {}", sender);
}

std::int64_t DBManager::GetCurrentTimeStamp() {
    return App::Current().GetClock().UnixMilliseconds() + Instance()->m_serverOffset;
}

bool DBManager::TimeIsExpired(std::int64_t timeValue, int elapsedSecond) {
    return timeValue == 0 || std::abs(SecondsSince(timeValue)) > elapsedSecond;
}

bool DBManager::IsPassed(std::int64_t timestamp, float hours) {
    return timestamp == Rules::Never || hours * 60 * 60 <= SecondsSince(timestamp);
}

Future<bool> DBManager::GetServerOffset() {
    return Start([this]() -> Task<bool> {
        const auto offset = co_await ReadNode(".info/serverTimeOffset", "The server's clock could not be read:");
        if (offset) {
            m_serverOffset = Int64Of(*offset).value_or(m_serverOffset);
        }
        co_return offset.has_value();
    });
}

std::string DBManager::GetRelayAppVersion() {
    std::vector<std::string_view> parts = Split(App::Current().Version(), '.');
    parts.resize(std::min<std::size_t>(parts.size(), 3));
    return fmt::format("{}", fmt::join(parts, "."));
}

Task<bool> DBManager::Probe(std::string url) {
    constexpr int NoContent = 204;
    const Result<Online::HttpResponse> response = co_await Database().Get(url);
    metAnotherServer = !response && Cloud::CodeOf(response.Failure()) == Cloud::ErrorCode::AnotherServer;
    if (metAnotherServer) {
        Log::Warning("{}: {}", url, response.Failure().message);
    }
    co_return response && response->status == NoContent;
}

/// Asks the built-in address, because the configured one is not known at start-up.
Task<bool> DBManager::CheckInternetConnectionRaw() {
    return Probe(Database().OnlineCheckUrl());
}

Task<bool> DBManager::CheckInternetConnection() {
    const std::string& configured = RemoteConfigManager::Instance()->checkUrl;
    return configured.empty() ? CheckInternetConnectionRaw() : Probe(configured);
}

Task<bool> DBManager::CheckInternetConnectionIfEnabled() {
    if (!RemoteConfigManager::Instance()->internetReability) {
        co_return true;
    }
    co_return co_await CheckInternetConnection();
}

Future<bool> DBManager::GetCredentials() {
    return Start([this]() -> Task<bool> {
        const auto settings = co_await ReadNode(Roots::Credentials, "Credentials get error!");
        if (!settings) {
            co_return false;
        }
        const std::string state = ToLower(settings->At("Voice/State").Text());
        if (state != "true" && state != "false") {
            co_return false;
        }
        VoiceState = state == "true";
        const std::pair<Cloud::Path, std::string&> texts[] = {{"Voice/Server", VServer},
                                                              {"Voice/TokenIssuer", VTokenIssuer},
                                                              {"Voice/Domain", VDomain},
                                                              {"Relay/CloudKey", PNK}};
        for (const auto& [route, field] : texts) {
            if (!settings->At(route).Exists()) {
                co_return false;
            }
            field = settings->At(route).Text();
        }
        relayHosts.clear();
        for (const Snapshot& host : settings->At("Relay/Hosts").Children()) {
            relayHosts[host.Key()] = host.Text();
        }
        LeaveUnservedRegion(relayHosts);
        co_return true;
    });
}

}  // namespace Kestrum::Morvask2
