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
    /// The error key for a missing internet connection.
    static constexpr const char* Offline = "internet";

    struct Offer {
        std::string titleKey;
        std::string description;  ///< The text itself, not a key.
        int price = 0;
        std::function<Future<FunctionResult>()> pay;
        std::function<void()> bought;
        /// Called with the error key after the window has closed. Not called if the player has too few coins, because
        /// the window tells him.
        std::function<void(const std::string& errorKey)> refused;
    };

    Ref<GameManagement::MainManager> mainManager;

    /// Asks whether to buy. Does nothing while another offer is open.
    void Ask(Offer asked);

private:
    Task<> Confirm();
    void Close();

    Offer offer;
    bool isOpen = false;
};

}  // namespace Kestrum::Morvask2::Store
