#pragma once

#include <string>

#include "game/base/framework/singleton.h"

namespace Kestrum::Morvask2 {

/// The switches that operators set on the server. Each holds its built-in default until a fetch has succeeded.
class RemoteConfigManager final : public Singleton<RemoteConfigManager> {
public:
    bool internetReability = true;  ///< Whether the game tests its internet connection before it goes online.
    /// The web address that the internet test asks. It must answer 204. If empty, an address of the cloud server is
    /// used.
    std::string checkUrl;
    bool shoutdown = false;
    bool autoLogin = true;
    bool storeMain = true;
    bool storeFeatured = true;
    bool reportService = true;
    bool bannerSlide = true;
    std::string gameVersion = "0.0.0";  ///< The lowest version that may start, or "-1" for any.
    bool FetchComplete = false;

    /// Fetches the switches, and tries again until it succeeds. They are fetched once in a run. The game services must
    /// be initialised.
    void BeginFetch();

private:
    Task<> Fetch();

    Routine fetching;
};

}  // namespace Kestrum::Morvask2
