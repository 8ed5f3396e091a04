/*
 * Counts how many games of a settled match move an object themselves, and reports one whose count
 * stays other than one for too long. Look() first gathers the copies from the worlds of all
 * members under their network id, and judges the counts only when the last game has been read. The
 * time a wrong count began is carried from look to look in wrongSince, so a brief handover passes.
 */
#include "support/playtest/watchers/one_who_simulates.h"

#include <fmt/ranges.h>

#include "engine/physics/rigid_body.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "support/playtest/playtest.h"
#include "support/playtest/watchers/settled_room.h"

namespace Testing {

using namespace Engine;
using Kestrum::Morvask2::Vehicle::VehicleBehaviour;
using Online::NetworkView;

namespace {

constexpr Duration LongestHandover = 1s;

/// Whether this game moves the object itself. A vehicle's mirror may have a live body, too, but follows the stream.
bool Simulates(const NetworkView& view) {
    // Owning the view is not enough for a vehicle: while its body is kinematic, this game does not
    // count as moving it.
    const Ref<VehicleBehaviour> vehicle = view.GetEntity().Get<VehicleBehaviour>();
    return view.IsMine() && !(vehicle && vehicle->compoments.body->IsKinematic());
}

struct Copies {
    Player* witness = nullptr;
    std::string name;
    std::string controller;
    std::vector<std::string> simulators;
};

}  // namespace

void OneWhoSimulates::Look() {
    const Duration now = world.clock.Now();
    const Duration limit = LongestHandover + world.network.LongestWay();
    // The map is filled anew, so an object that has one simulator again, or is not seen in this
    // look, loses its entry and its time starts from zero.
    const auto known = std::exchange(wrongSince, {});
    for (const SettledRoom& room : SettledRooms(world)) {
        std::map<Online::ViewId, Copies> objects;
        for (Player* member : room.members) {
            for (const Entity& root : member->GetApp().GetWorld().Roots()) {
                const Ref<NetworkView> view = root.Get<NetworkView>();
                if (!view || view->Id() == 0) {
                    continue;
                }
                Copies& copies = objects[view->Id()];
                copies.witness = member;
                copies.name = root.Name();
                copies.controller = view->Controller() ? view->Controller()->nickname : "nobody";
                if (Simulates(*view)) {
                    copies.simulators.push_back(member->Name());
                }
            }
        }
        for (const auto& [id, copies] : objects) {
            if (copies.simulators.size() == 1) {
                continue;
            }
            const std::pair key(room.name, id);
            const auto before = known.find(key);
            const Duration since = before == known.end() ? now : before->second;
            wrongSince[key] = since;
            // With no delay on the link, an object wrong since 10 s still passes at 11 s and is
            // reported at the next look.
            if (now - since > limit) {
                Report("One who simulates", *copies.witness,
                       fmt::format("{}, which {} controls, is simulated by [{}]", copies.name, copies.controller,
                                   fmt::join(copies.simulators, ", ")));
            }
        }
    }
}

}  // namespace Testing
