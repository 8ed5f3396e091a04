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
    Master,        ///< runs at once if the caller is the master
    AllViaServer,  ///< runs here only when the server sends it back, so that the order is the same for everyone
};

/// A remote call, declared once for callers and receivers. Its arguments are the kinds of RelayValue, enumerations or
/// PlayerRef.
///
///     inline constexpr RemoteCall<float> BulletHit{"BulletHit", Sender::Anyone};
template <class... Arguments>
struct RemoteCall {
    std::string_view name;
    Sender sender;
    /// Set this for a call that creates something, such as a rocket, because that takes every game some time. If a
    /// player makes more than a few such calls a second, the rest are dropped.
    bool isHeavy = false;
};

/// Whether `Given` converts to `Argument` without narrowing: neither int to float nor float to int.
template <class Given, class Argument>
concept FitsArgument = requires(const Given& value) { Argument{value}; };

/// Whether a method with these parameters can handle a remote call with the arguments in this tuple.
template <class Arguments, class... Parameters>
concept Answers = std::same_as<std::tuple<Parameters...>, Arguments> ||
                  std::same_as<std::tuple<Parameters...>,
                               decltype(std::tuple_cat(std::declval<Arguments>(), std::tuple<MessageInfo>()))>;

/// A component whose state the controller of its view sends to the other copies, unreliably. In an object's template,
/// its view is the nearest NetworkView on the same entity or above. Otherwise, call `NetworkView::Observe`.
///
/// A value that changes goes out StreamRate times a second. One that stays as it was is sent a few times more, in case
/// some are lost, and then once a second. In rounds without any value, `ReadState` is not called.
class Streamed {
public:
    /// Called on the controller only, StreamRate times a second.
    virtual void WriteState(StreamWriter& stream) = 0;
    /// Called on the other copies only, and never before OnStart. Reading other types than were written is logged.
    virtual void ReadState(StreamReader& stream, const MessageInfo& info) = 0;

protected:
    ~Streamed() = default;
};

/// A component that receives the creation data of its networked object.
class CreationListener {
public:
    /// Called on every copy, after OnCreate and OnEnable and before OnStart. `info.sender` is the creator.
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
/// 0, `IsMine` is true, and its calls run here at once.
class NetworkView final : public Engine::Component {
public:
    ViewId Id() const { return id; }
    /// Whether the local player controls this view. Ask again in each step, because this changes with the owner and the
    /// master.
    bool IsMine() const { return mine; }
    /// Empty for a room object until a player takes control of it.
    PlayerRef Owner() const { return owner; }
    /// The owner, or the master if there is none.
    PlayerRef Controller() const { return controller; }
    const RelayArray& CreationData() const { return creationData; }

    /// Calls `method` when this remote call arrives, for as long as `receiver` exists. The method's parameters are the
    /// call's arguments, and may end with a MessageInfo.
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

    /// The name of each remote call that this view answers, with a sample of its arguments.
    std::vector<std::pair<std::string, RelayArray>> KnownCalls() const;

    /// Streams a component that was not part of the template. Every copy must add the same ones in the same order.
    template <class StreamedComponent>
    void Observe(StreamedComponent& component) {
        observed.push_back({component, &component});
    }

    /// Asks the controller for this view of a room object; a handler of his `ownershipRequested` decides. Call this in
    /// each frame until the view is yours. It sends a request twice a second. From the second one on, they also go to
    /// the master, in case the controller does not answer.
    void RequestOwnership();
    /// Gives the view to a player who has requested it. Only the controller and the master can do this. The owner
    /// changes everywhere, here too, when the server says so.
    void TransferOwnership(const PlayerRef& newOwner);
    /// Destroys the whole object on every copy, also from inside one of its remote calls. Allowed to the controller of
    /// the object's first view, and to the master if the object is the room's.
    void DestroyObject();

    /// Raised on the controller or the master, with the requester. To grant the request:
    /// `view->TransferOwnership(requester)`.
    Engine::Signal<PlayerRef> ownershipRequested;
    /// Raised on every copy, with the previous owner.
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
        StreamMemory memory;  ///< the values that this copy last sent or received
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
    /// The states of all streamed components, or nothing if this round has no value to send.
    std::optional<std::string> WriteStreams();
    /// Call this when the controller changes, because the other copies have received nothing from the new one.
    void ForgetStates();
    void ReadStreams(std::string_view bytes, const MessageInfo& info);

    ViewId id = 0;
    bool mine = true;
    PlayerRef owner;
    PlayerRef controller;
    double nextRequest = 0;  ///< game time
    RelayArray creationData;
    Engine::Ref<Replicator> replicator;  ///< empty when offline, and after the object's removal
    std::vector<Handler> handlers;
    std::deque<Observed> observed;  ///< a deque, so that entries stay in place if `ReadState` or `WriteState` adds one
};

}  // namespace Online
