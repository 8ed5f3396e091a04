/*
 * Carries the remote calls and state streams of one view. `Send` matches a call to a registered
 * handler, then passes it to the relay client, to `Run` on this copy, or to both; calls from the
 * room also end in `Run`. States pass through `WriteStreams` and `ReadStreams`, which walk
 * `observed` by position, so the order must be the same on every copy. An id of 0 means offline,
 * where calls stay here and sender rules do not apply.
 */
#include "online/replication/network_view.h"

#include <algorithm>

#include "engine/core/guard.h"
#include "engine/core/log.h"
#include "engine/scene/app.h"
#include "engine/scene/entity.h"
#include "online/relay/relay_client.h"
#include "online/replication/replicator.h"

namespace Online {

namespace {

// Compares the number of values and the kind of each, not the values: any single float fits a
// shape of one float.
bool HasShape(const RelayArray& arguments, const RelayArray& shape) {
    const auto kindOf = [](const RelayValue& value) { return value.GetContent().index(); };
    return std::ranges::equal(arguments, shape, {}, kindOf, kindOf);
}

Receivers ReceiversOf(Target target) {
    switch (target) {
        case Target::Master: return Receivers::Master;
        case Target::AllViaServer: return Receivers::All;
        // `Target::All` also becomes `Others`, because `Send` runs that call here itself.
        default: return Receivers::Others;
    }
}

}  // namespace

void NetworkView::AddHandler(Handler handler) {
    // A call travels with this hash instead of its name, so `Run` matches by hash while `Send`
    // looks up the name.
    handler.nameHash = RelayProtocol::HashCallName(handler.name);
    handlers.push_back(std::move(handler));
}

std::vector<std::pair<std::string, RelayArray>> NetworkView::KnownCalls() const {
    std::vector<std::pair<std::string, RelayArray>> calls;
    for (const Handler& handler : handlers) {
        calls.emplace_back(handler.name, handler.shape);
    }
    return calls;
}

void NetworkView::Send(std::string_view name, Target target, RelayArray arguments) {
    const bool isOffline = id == 0;
    if (!isOffline && !(replicator && replicator->Client().InRoom())) {
        return;
    }
    const auto handler = std::ranges::find_if(handlers, [&](const Handler& candidate) {
        return candidate.name == name && HasShape(arguments, candidate.shape);
    });
    if (handler == handlers.end()) {
        Engine::Log::Error("Nothing on {} answers the remote call {}{}", GetEntity().Path(), name,
                           DescribeTypes(arguments));
        return;
    }
    const std::uint32_t nameHash = handler->nameHash;
    if (isOffline) {
        // Offline, this copy stands for every target except the others. The call carries a default
        // MessageInfo.
        if (target != Target::Others) {
            Run(nameHash, {arguments, MessageInfo(), nullptr});
        }
        return;
    }

    RelayClient& client = replicator->Client();
    // `Run` applies the same rule on the receiving side. Checking it here too saves a message that
    // would be dropped there.
    if (!Allows(handler->sender, client.LocalPlayer())) {
        Engine::Log::Warning("This player may not make the remote call {} on {}", name, GetEntity().Path());
        return;
    }
    // A master's call to the master needs no message, so it runs below at once.
    const bool staysHere = target == Target::Master && client.IsMaster();
    // Send the call before it runs here. A receiver may destroy the object, and that news must not overtake the call.
    if (!staysHere) {
        client.Objects().Call({id, nameHash, ReceiversOf(target), arguments});
    }
    if (staysHere || target == Target::All) {
        Run(nameHash, {arguments, {client.LocalPlayer(), client.ServerSeconds()}, client.CurrentRoom()});
    }
}

void NetworkView::Run(std::uint32_t nameHash, const Arrival& arrival) {
    // A handler may register more handlers. So go by index, and copy each one before it runs.
    for (std::size_t index = 0; index < handlers.size(); ++index) {
        const Handler& handler = handlers[index];
        // `run` holds a bare pointer and reads the arguments without checking their kinds, so the
        // receiver's lifetime and the shape must be tested first. The heavy limit comes last, so
        // that a call refused for another reason does not use it up.
        if (handler.nameHash == nameHash && handler.receiver.IsAlive() && HasShape(arrival.arguments, handler.shape) &&
            Allows(handler.sender, arrival.info.sender) &&
            (!handler.isHeavy || !replicator || replicator->AllowsHeavyCall(arrival.info))) {
            Engine::Guarded([run = handler.run, &arrival] { run(arrival); });
        }
    }
}

bool NetworkView::Allows(Sender rule, const PlayerRef& sender) const {
    if (id == 0 || rule == Sender::Anyone) {
        return true;
    }
    // Without a known sender, only `Sender::Anyone` lets an online call through.
    return sender && (rule == Sender::Master ? sender->isMaster : sender == controller);
}

void NetworkView::RequestOwnership() {
    constexpr double RetryInterval = 0.5;  // s
    const double now = GetApp().GetTime().now;
    // After a request at 10.0 s, calls do nothing until 10.5 s.
    if (replicator && now >= nextRequest) {
        nextRequest = now + RetryInterval;
        replicator->Client().Objects().RequestOwnership(id);
    }
}

void NetworkView::TransferOwnership(const PlayerRef& newOwner) {
    if (replicator && newOwner) {
        replicator->Client().Objects().TransferOwnership(id, newOwner->actor);
    }
}

void NetworkView::DestroyObject() {
    if (id == 0) {
        GetEntity().Destroy();
    } else if (replicator) {
        // The entity is not destroyed here: the replicator does that in `OnRemoved`, when the
        // object leaves the room.
        replicator->Destroy(id);
    }
}

std::optional<std::string> NetworkView::WriteStreams() {
    bool saysAnything = false;
    StreamWriter stream;
    for (std::size_t index = 0; index < observed.size(); ++index) {
        // A component that no longer exists still gets a section, an empty one, so that the later
        // sections keep their positions.
        stream.BeginSection(observed[index].memory);
        if (observed[index].component) {
            Streamed& streamed = *observed[index].streamed;
            Engine::Guarded([&] { streamed.WriteState(stream); }, &typeid(streamed));
        }
        // `EndSection` stands first because `||` would otherwise skip it once a value has been
        // found, and the section would stay open.
        saysAnything = stream.EndSection() || saysAnything;
    }
    return saysAnything ? std::optional(stream.Bytes()) : std::nullopt;
}

void NetworkView::ReadStreams(std::string_view bytes, const MessageInfo& info) {
    StreamReader stream(bytes);
    for (std::size_t index = 0; index < observed.size(); ++index) {
        if (!stream.BeginSection(observed[index].memory) || !observed[index].component) {
            // Close the section even when nothing is read from it, so that the next component
            // starts at its own.
            stream.EndSection();
            continue;
        }
        Streamed& streamed = *observed[index].streamed;
        Engine::Guarded([&] { streamed.ReadState(stream, info); }, &typeid(streamed));
        // The flag is set only on a mismatch and limits the warning to one for each component, not
        // one for each round.
        if (!stream.EndSection() && !std::exchange(observed[index].hasMismatched, true)) {
            // Either this build has a bug, or the peer runs a modified game.
            Engine::Log::Warning("{} on {} reads other values than were written", Engine::TypeName(typeid(streamed)),
                                 GetEntity().Path());
        }
    }
}

void NetworkView::ForgetStates() {
    for (Observed& each : observed) {
        // Only the values are forgotten. The component and its mismatch flag stay.
        each.memory = {};
    }
}

}  // namespace Online
