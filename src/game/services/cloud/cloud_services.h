#pragma once

#include <memory>

#include "engine/scene/app.h"
#include "game/base/framework/engine.h"
#include "online/cloud/client.h"
#include "online/cloud/local_services.h"

namespace Kestrum::Morvask2 {

namespace Cloud = Online::Cloud;

/// An App's connection to the cloud, served once a frame. Whoever sets up the App says where the server is:
///
///     app.Provide<CloudServices>(app, address, connector);
class CloudServices final : public Object {
public:
    /// A `seed` makes the client repeatable, for simulations.
    CloudServices(App& app, Online::WebAddress server, std::shared_ptr<Online::WebConnector> connector,
                  std::optional<std::uint64_t> seed = {});

    static CloudServices& Get();

    Cloud::Client client;
    Cloud::GameServices gameServices;
    Cloud::PushMessages pushMessages;
    Cloud::Analytics analytics;
};

}  // namespace Kestrum::Morvask2
