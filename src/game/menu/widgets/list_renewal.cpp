/*
 * Merges requests to rebuild a list into single calls with a pause between them.
 */
#include "game/menu/widgets/list_renewal.h"

namespace Kestrum::UI {

void ListRenewal::Request(Component& owner, const Routine& load, std::function<void()> renew) {
    isDue = true;
    // A running routine keeps its first `load` and `renew`, and a later request only sets `isDue`.
    if (!renewing.IsRunning()) {
        renewing = owner.Start(RenewWhileDue(load, std::move(renew)));
    }
}

Task<> ListRenewal::RenewWhileDue(const Routine& load, std::function<void()> renew) {
    constexpr double RestSeconds = 4;
    // Cleared before `renew`, so requests during the load or pause, however many, cause one more
    // round.
    while (std::exchange(isDue, false)) {
        renew();
        co_await Until([&] { return !load.IsRunning(); });
        co_await Delay(RestSeconds);
    }
}

}  // namespace Kestrum::UI
