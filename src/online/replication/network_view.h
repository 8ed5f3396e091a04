#pragma once

#include <concepts>
#include <cstdint>
#include <deque>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <tuple>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/core/signal.h"
#include "engine/scene/component.h"
#include "online/relay/room.h"
#include "online/relay/state_stream.h"

namespace Online {

class Replicator;

/// Rounds of state streams in a second.
inline constexpr int StreamRate = 10;

/// Who may make a remote call. One from anybody else is dropped before the receiver sees it.
enum class Sender { Anyone, Controller, Master };

enum class Target {
    All,  ///< goes out to the others, then runs here before Call returns
    Others,
    Master,        ///< runs at once on the master
    AllViaServer,  ///< the sender too waits for the server, so everyone sees one order
};

/// A remote call, declared once for those who answer it and those who make it. Its arguments are the kinds of
/// RelayValue, enumerations or PlayerRef.
///
///     inline constexpr RemoteCall<float> BulletHit{"BulletHit", Sender::Anyone};
template <class... Arguments>
struct RemoteCall {
    std::string_view name;
    Sender sender;
    /// Brings something into being that costs every game some time, like a rocket. One player's heavy calls are dropped
    /// beyond a few a second.
    bool isHeavy = false;
};

/// Whether every value of one type is a value of the other: no int is a float, nor a float an int.
template <class Given, class Argument>
concept FitsArgument = requires(const Given& value) { Argument{value}; };

/// Whether a method with these parameters can answer a call with these arguments, packed in a tuple.
template <class Arguments, class... Parameters>
concept Answers = std::same_as<std::tuple<Parameters...>, Arguments> ||
                  std::same_as<std::tuple<Parameters...>,
                               decltype(std::tuple_cat(std::declval<Arguments>(), std::tuple<MessageInfo>()))>;

/// A component whose state the controller of its view sends to the other copies, unreliably. In a template it belongs
/// to the nearest NetworkView at or above it, and needs no registering.
///
/// A value that changes goes out StreamRate times a second. One that stays as it was is sent a few times more, in case
/// some are lost, and then once a second. While nothing changes, nothing is read: a mirror goes on with what it has.
class Streamed {
public:
    /// On the controller only, StreamRate times a second.
    virtual void WriteState(StreamWriter& stream) = 0;
    /// On the other copies only, and never before OnStart. Reading other types than were written is logged.
    virtual void ReadState(StreamReader& stream, const MessageInfo& info) = 0;

protected:
    ~Streamed() = default;
};

/// A component of a networked object that wants its creation data.
class CreationListener {
public:
    /// On every copy, after OnCreate and OnEnable and before OnStart. `info.sender` is the creator.
    virtual void OnNetworkCreate(const RelayArray& data, const MessageInfo& info) = 0;

protected:
    ~CreationListener() = default;
};

/// A part of a networked object with an owner of its own: a soldier, a vehicle's hull, one turret. It carries the
/// remote calls and state streams of its components.
///
///     void Soldier::OnCreate() {
///         view->Register(Calls::BulletHit, this, &Soldier::BulletHit);
///     }
///     victim->view->Call(Calls::BulletHit, Target::All, damage);
///
/// Id and owner are set before the first hook. A view that was not made by `Relay().CreateObject` is offline: its id is
/// 0, it is mine, and its calls run here at once.
class NetworkView final : public Engine::Component {
public:
    ViewId Id() const { return id; }
    /// Whether the local player controls it. Ask again each step: it changes with the owner and the master.
    bool IsMine() const { return mine; }
    /// Empty for a room object until someone takes it.
    PlayerRef Owner() const { return owner; }
    /// The owner, else the master.
    PlayerRef Controller() const { return controller; }
    const RelayArray& CreationData() const { return creationData; }

    /// Lets a method answer a remote call for as long as its object lives. Its parameters are the call's arguments, and
    /// may end with a MessageInfo.
    template <class... Arguments, class Receiver, class Declarer, class... Parameters>
        requires Answers<std::tuple<Arguments...>, std::remove_cvref_t<Parameters>...>
    void Register(const RemoteCall<Arguments...>& call, Receiver* receiver, void (Declarer::*method)(Parameters...)) {
        AddHandler({.name = std::string(call.name),
                    .sender = call.sender,
                    .isHeavy = call.isHeavy,
                    .receiver = Engine::Lifetime(*receiver),
                    .shape = {SampleOf<Arguments>()...},
                    .run = [receiver, method](const Arrival& arrival) {
                        [&]<std::size_t... Index>(std::index_sequence<Index...>) {
                            (receiver->*method)(ArgumentAt<std::remove_cvref_t<Parameters>>(arrival, Index)...);
                        }(std::index_sequence_for<Parameters...>());
                    }});
    }

    /// Runs a registered method on the target's copies of this view, reliably and in order. Does nothing once the
    /// object has been destroyed.
    template <class... Arguments, class... Given>
        requires(sizeof...(Arguments) == sizeof...(Given) && (FitsArgument<Given, Arguments> && ...))
    void Call(const RemoteCall<Arguments...>& call, Target target, const Given&... values) {
        Send(call.name, target, {RelayValue(Arguments{values})...});
    }

    /// The name of each remote call that it answers, with a sample of its arguments.
    std::vector<std::pair<std::string, RelayArray>> KnownCalls() const;

    /// Streams a component that was not part of the template. Every copy must add the same ones in the same order.
    template <class StreamedComponent>
    void Observe(StreamedComponent& component) {
        observed.push_back({component, &component});
    }

    /// Asks the controller, whose `ownershipRequested` decides. Requests made at once are put to it one after another.
    /// Whoever needs the view calls this in each frame until it is his: it asks twice a second, and from the second
    /// time on also the master.
    void RequestOwnership();
    /// Only the controller can, and the master with a room object. The owner changes everywhere, here too, when the
    /// server says so.
    void TransferOwnership(const PlayerRef& newOwner);
    /// Destroys the whole object on every copy, also from inside one of its remote calls. Allowed to the controller of
    /// the object's first view, and to the master if the object is the room's.
    void DestroyObject();

    /// On the controller or the master, with the requester. To grant it: `view->TransferOwnership(requester)`.
    Engine::Signal<PlayerRef> ownershipRequested;
    /// On every copy, with the previous owner.
    Engine::Signal<PlayerRef> ownershipTransferred;

private:
    friend class Replicator;

    struct Arrival {
        const RelayArray& arguments;
        const MessageInfo& info;
        Engine::Ref<const Room> room;
    };

    struct Handler {
        std::string name;
        std::uint32_t nameHash = 0;
        Sender sender = Sender::Anyone;
        bool isHeavy = false;
        Engine::Lifetime receiver;
        RelayArray shape;  ///< one value of each parameter's type
        std::function<void(const Arrival&)> run;
    };

    struct Observed {
        Engine::Ref<Engine::Component> component;
        Streamed* streamed = nullptr;
        bool hasMismatched = false;
        StreamMemory memory;  ///< of what the controller has sent, or a mirror received
    };

    template <class Argument>
    static RelayValue SampleOf() {
        return Argument{};
    }

    template <class Parameter>
    static Parameter ArgumentAt(const Arrival& arrival, std::size_t index) {
        if constexpr (std::is_same_v<Parameter, MessageInfo>) {
            return arrival.info;
        } else if constexpr (std::is_same_v<Parameter, PlayerRef>) {
            return arrival.room ? arrival.room->FindPlayer(arrival.arguments[index].As<ActorNumber>()->value) : nullptr;
        } else {
            return *arrival.arguments[index].As<Parameter>();
        }
    }

    void AddHandler(Handler handler);
    void Send(std::string_view name, Target target, RelayArray arguments);
    void Run(std::uint32_t nameHash, const Arrival& arrival);
    bool Allows(Sender rule, const PlayerRef& sender) const;
    /// Nothing while every state rests.
    std::optional<std::string> WriteStreams();
    /// For a new controller, of whom the mirrors have heard nothing.
    void ForgetStates();
    void ReadStreams(std::string_view bytes, const MessageInfo& info);

    ViewId id = 0;
    bool mine = true;
    PlayerRef owner;
    PlayerRef controller;
    double nextRequest = 0;  ///< game time
    RelayArray creationData;
    Engine::Ref<Replicator> replicator;  ///< empty when offline, and once the object has left the room
    std::vector<Handler> handlers;
    std::deque<Observed> observed;  ///< A component may observe another while it is read or written.
};

}  // namespace Online
