#pragma once

#include <functional>

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::UI {

/// Makes a list anew when other players have changed what it shows, but leaves the player a few seconds in between to
/// tap a row, however often they do so. What he changes himself needs no such wait.
class ListRenewal {
public:
    /// `load` is the routine by which the list is fetched, if it is.
    void Request(Component& owner, const Routine& load, std::function<void()> renew);

private:
    Task<> RenewWhileDue(const Routine& load, std::function<void()> renew);

    bool isDue = false;
    Routine renewing;
};

}  // namespace Kestrum::UI
