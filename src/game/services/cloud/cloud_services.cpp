/*
 * Builds the cloud client and the analytics on the App's storage folder and clock, and pumps the
 * client in the App's network phase. Get looks the instance up in the current App, and throws if
 * none was provided.
 */
#include "game/services/cloud/cloud_services.h"

#include <stdexcept>

namespace Kestrum::Morvask2 {

CloudServices::CloudServices(App& app, Online::WebAddress server, std::shared_ptr<Online::WebConnector> connector,
                             std::optional<std::uint64_t> seed)
    : client({std::move(server), app.GetStorage().Folder(), seed}, app.GetClock(), std::move(connector)),
      analytics(app.GetStorage().Folder(), app.GetClock()) {
    app.On(Phase::Network).Add(this, [this] { client.Pump(); });
}

CloudServices& CloudServices::Get() {
    CloudServices* services = App::Current().FindShared<CloudServices>();
    if (!services) {
        throw std::logic_error("This App was given no CloudServices.");
    }
    return *services;
}

}  // namespace Kestrum::Morvask2
