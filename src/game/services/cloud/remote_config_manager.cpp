/*
 * Replaces the built-in switches with the server's values, in one coroutine that BeginFetch starts
 * at most once at a time and not again after a success.
 */
#include "game/services/cloud/remote_config_manager.h"

#include "engine/core/log.h"
#include "game/services/cloud/cloud_services.h"

namespace Kestrum::Morvask2 {
namespace {

constexpr double RetrySeconds = 3;

void Apply(const Cloud::Snapshot& value, bool& field) {
    // A value that is absent or not a bool leaves the field as it was, so the default survives.
    field = value.AsBool().value_or(field);
}

void Apply(const Cloud::Snapshot& value, std::string& field) {
    field = value.AsString().value_or(field);
}

}  // namespace

void RemoteConfigManager::BeginFetch() {
    if (!CloudServices::Get().gameServices.IsInitialized()) {
        Log::Error("The remote configuration needs the game services.");
    } else if (!FetchComplete && !fetching.IsRunning()) {
        fetching = Start(Fetch());
    }
}

Task<> RemoteConfigManager::Fetch() {
    Cloud::Client& client = CloudServices::Get().client;
    Result<Cloud::Snapshot> config = co_await client.FetchRemoteConfig();
    // Retries every RetrySeconds without a limit; until then the defaults apply and FetchComplete
    // stays false.
    while (!config) {
        co_await Delay::Real(RetrySeconds);
        config = co_await client.FetchRemoteConfig();
    }
    // Nothing from here on suspends, so the coroutine never pauses with only some of the switches
    // replaced.
    Apply(config->Child("InternetReability"), internetReability);
    Apply(config->Child("NetworkCheckUrl"), checkUrl);
    Apply(config->Child("Shoutdown"), shoutdown);
    Apply(config->Child("AutoLogin"), autoLogin);
    Apply(config->Child("StoreMain"), storeMain);
    Apply(config->Child("StoreFeatured"), storeFeatured);
    Apply(config->Child("ReportService"), reportService);
    Apply(config->Child("BannerSlide"), bannerSlide);
    Apply(config->Child("GameVersion"), gameVersion);
    Log::Info("Remote Config Complete. Request Origin: Remote");
    FetchComplete = true;
}

}  // namespace Kestrum::Morvask2
