#pragma once

#include <functional>

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::UI {

/// Rebuilds a list after changes by other players, but only every few seconds, so that the player can tap a row even if
/// the list keeps changing.
class ListRenewal {
public:
    /// Calls `renew`, but not until some seconds after its last call. `load` is the routine, if any, in which `renew`
    /// loads the list. The pause begins when that routine ends.
    void Request(Component& owner, const Routine& load, std::function<void()> renew);

private:
    Task<> RenewWhileDue(const Routine& load, std::function<void()> renew);

    bool isDue = false;
    Routine renewing;
};

}  // namespace Kestrum::UI
