#pragma once

#include <functional>
#include <string>

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"
#include "game/services/gateway/server_function.h"

namespace Kestrum::Morvask2::GameManagement {
class MainManager;
}

namespace Kestrum::Morvask2::Store {

/// Sells something for premium coins, in the window that the menu's screens share. One purchase runs at a time.
class PremiumPurchase final : public Component {
public:
    /// The error key when the connection test fails.
    static constexpr const char* Offline = "internet";

    struct Offer {
        std::string titleKey;
        std::string description;  ///< Shown as it stands.
        int price = 0;
        std::function<Future<FunctionResult>()> pay;
        std::function<void()> bought;
        /// With the error key. The window has closed by then; that coins are lacking it tells by itself.
        std::function<void(const std::string& errorKey)> refused;
    };

    Ref<GameManagement::MainManager> mainManager;

    /// Does nothing while another offer is open.
    void Ask(Offer asked);

private:
    Task<> Confirm();
    void Close();

    Offer offer;
    bool isOpen = false;
};

}  // namespace Kestrum::Morvask2::Store
