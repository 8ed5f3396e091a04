#pragma once

#include <string>

#include "game/base/framework/singleton.h"

namespace Kestrum::Morvask2 {

/// The switches that operators set on the server. Each holds its built-in default until a fetch has succeeded.
class RemoteConfigManager final : public Singleton<RemoteConfigManager> {
public:
    bool internetReability = true;  ///< Online steps test the connection first.
    std::string checkUrl;           ///< Answers 204. Empty stands for the cloud server's own such address.
    bool shoutdown = false;
    bool autoLogin = true;
    bool storeMain = true;
    bool storeFeatured = true;
    bool reportService = true;
    bool bannerSlide = true;
    std::string gameVersion = "0.0.0";  ///< The lowest that may start; "-1" lets any.
    bool FetchComplete = false;

    /// Fetches until it succeeds, once for the whole run. The game services must be initialised.
    void BeginFetch();

private:
    Task<> Fetch();

    Routine fetching;
};

}  // namespace Kestrum::Morvask2
