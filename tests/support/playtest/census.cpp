/*
 * Takes five counts of a running game under fixed names, so that a test can compare two moments
 * and see what has grown.
 */
#include "support/playtest/census.h"

#include "engine/render/renderer.h"

namespace Testing {

using namespace Engine;

std::map<std::string, std::size_t> Census(Player& player) {
    App& app = player.GetApp();
    // Inactive components are included, since they too can pile up.
    return {{"entities", app.GetWorld().EntityCount()},
            {"components", player.FindAll<Component>(Inactive::Include).size()},
            {"visuals", app.Shared<Renderer>().LiveVisuals().size()},
            {"routines", app.GetScheduler().Size()},
            {"subscriptions", app.TotalSubscriptions()}};
}

}  // namespace Testing
