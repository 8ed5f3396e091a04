#pragma once

#include <array>
#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "engine/core/random.h"
#include "online/relay/object_table.h"
#include "online/relay/relay_link.h"
#include "online/relay/state_batch.h"
#include "online/relay/state_stream.h"
#include "support/playtest/playtest.h"

namespace Testing {

/// A member of a match that sends whatever it likes, from a client of its own. It finds out by itself what there is to
/// attack: the objects and the layout of their streams by listening, and the remote calls from an honest player's game.
class Rogue final : public Engine::Object {
public:
    /// The time between two rounds of nonsense, so that a high frame rate does not exceed the relay's limits.
    static constexpr Engine::Duration Beat = std::chrono::milliseconds(33);

    /// Takes the account of a player who is in the menu, and ends his game.
    Rogue(Playtest& world, Player& account, const std::string& room);

    void Send(Online::RelayProtocol::RoomMessage message, Online::Delivery delivery = Online::Delivery::Reliable);
    void Call(Online::ViewId view, std::string_view name, Online::RelayArray arguments,
              Online::Receivers receivers = Online::Receivers::All);
    Online::ViewId Create(std::string_view path, bool roomObject, Online::RelayArray data = {},
                          Engine::Vec3 position = {});
    /// Asks the master for a field car, as any player may.
    void OrderVehicle();
    /// Tries to send back all vehicles, though it may do so only with its own.
    void ReturnVehicles();
    /// Orders a vehicle, and then asks for its wheel.
    void TakeVehicle();
    /// Sends a view's state as it was last heard of this kind of view. `changes` replaces values of the first
    /// component, by their places.
    void Stream(Online::ViewId view, const std::map<std::size_t, Online::StreamMemory::Value>& changes);
    /// Claims that its soldier sits in a vehicle, however far off that is; -1 gets out.
    void SitIn(Online::ViewId vehicle, int seat) { Stream(soldier, {{0, seat}, {1, vehicle}}); }
    /// Sends the states that an honest client would, but any value may be anything.
    void StreamNonsense();
    /// Sends a few random calls, events and requests, and now and then a creation. It stays just below what the relay
    /// allows.
    void Rage(Player& honest);

    void Leave();

    bool IsDropped() const { return link.End().has_value(); }
    int Actor() const { return actor; }
    const std::string& UserId() const { return userId; }
    /// Its own soldier, which every member has.
    Online::ViewId Soldier() const { return soldier; }
    bool IsMaster() const { return actor == members.front(); }
    const Online::ObjectTable& Objects() const { return objects; }
    /// The objects whose template's path begins with `folder`.
    std::vector<Online::ViewId> ObjectsOf(std::string_view folder) const;

    /// A view's template, and its place in it.
    using Kind = std::pair<std::string, int>;
    /// The kinds of views whose state it has streamed, and the names of the calls that it has made.
    const std::set<Kind>& Streamed() const { return streamed; }
    const std::set<std::string>& Called() const { return called; }

private:
    static constexpr std::size_t MostSections = 8;
    using Layout = std::array<Online::StreamMemory, MostSections>;

    void Listen();
    void Hear(const Online::RelayProtocol::RoomTraffic& traffic);
    void LearnLayouts(const Online::RelayProtocol::StateBatch& batch);
    void LearnLayout(Online::ViewId view, std::string_view state);
    Kind KindOf(Online::ViewId view) const;
    std::map<Kind, std::vector<Online::ViewId>> Views() const;
    void SendStates(const std::vector<Online::ViewState>& states);
    std::string NonsenseFor(const Layout& layout);

    Playtest& world;
    std::unique_ptr<Online::DatagramNetwork> network;
    Online::RelayLink link;
    Engine::Random dice;
    std::vector<int> members;  ///< the master first
    std::string userId;
    int actor = 0;
    Online::ViewId soldier = 0;
    Online::ViewId nextView = 0;
    std::int64_t round = 0;
    Online::ObjectTable objects;
    std::map<Kind, Layout> layouts;
    std::map<Online::ViewId, std::string> earlyStates;  ///< States that came before their object did.
    std::set<Kind> streamed;
    std::set<std::string> called;
};

}  // namespace Testing
