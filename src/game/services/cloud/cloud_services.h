#pragma once

#include <memory>

#include "engine/scene/app.h"
#include "game/base/framework/engine.h"
#include "online/cloud/client.h"
#include "online/cloud/local_services.h"

namespace Kestrum::Morvask2 {

namespace Cloud = Online::Cloud;

/// An App's connection to the cloud, which is updated once a frame. The code that sets up the App provides the server's
/// address:
///
///     app.Provide<CloudServices>(app, address, connector);
class CloudServices final : public Object {
public:
    /// With a `seed` the client behaves the same in every run.
    CloudServices(App& app, Online::WebAddress server, std::shared_ptr<Online::WebConnector> connector,
                  std::optional<std::uint64_t> seed = {});

    static CloudServices& Get();

    Cloud::Client client;
    Cloud::GameServices gameServices;
    Cloud::PushMessages pushMessages;
    Cloud::Analytics analytics;
};

}  // namespace Kestrum::Morvask2
