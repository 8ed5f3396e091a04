#include "journeys/hostile/rogue.h"

#include <limits>

#include "game/match/soldier/player_behaviour.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/record/user_data.h"
#include "game/services/settings/network_regions.h"
#include "online/relay/state_batch.h"
#include "online/replication/relay_service.h"
#include "online/transport/simulated_datagram.h"
#include "rules/room_keys.h"
#include "server/host/host.h"

namespace Testing {

using namespace Engine;
using namespace Online;
using namespace Online::RelayProtocol;
using Kestrum::Morvask2::DBManager;

namespace {

/// Answers with each value as it was, or with one of the same type that no sound game sends.
class Distorter {
public:
    explicit Distorter(Random& dice) : dice(dice) {}

    bool operator()(bool) const { return dice.Chance(0.5f); }
    std::uint8_t operator()(std::uint8_t) const { return static_cast<std::uint8_t>(dice.Int(0, 256)); }
    int operator()(int value) const { return PickFor(value, {0, -1, 1, 1000, -70'000, Lowest<int>, Highest<int>}); }
    std::int64_t operator()(std::int64_t value) const {
        return PickFor(value, {0, -1, Lowest<std::int64_t>, Highest<std::int64_t>});
    }
    float operator()(float value) const {
        return PickFor(value, {0, -1, 1e-30f, 50, -2400, 9e5f, -1e30f, 3e38f, Infinity, std::nanf("")});
    }
    double operator()(double value) const { return PickFor(value, {0, -1e300, 1e300, double{Infinity}}); }
    std::string operator()(const std::string& value) const {
        return PickFor(value, {"", "\xff\xfe", "<b>", std::string(400, 'x')});
    }
    Vec2 operator()(Vec2 value) const { return {(*this)(value.x), (*this)(value.y)}; }
    Vec3 operator()(Vec3 value) const { return {(*this)(value.x), (*this)(value.y), (*this)(value.z)}; }
    std::optional<Vec3> operator()(const std::optional<Vec3>& value) const {
        return dice.Chance(0.1f) ? std::nullopt : std::optional((*this)(value.value_or(Vec3(0))));
    }
    Quat operator()(const Quat& value) const {
        return dice.Chance(0.5f) ? value : Quat((*this)(value.w), (*this)(value.x), (*this)(value.y), (*this)(value.z));
    }
    ActorNumber operator()(ActorNumber) const { return {dice.Int(-1, 6)}; }
    std::monostate operator()(std::monostate) const { return {}; }
    RelayArray operator()(const RelayArray& values) const {
        RelayArray distorted;
        for (const RelayValue& value : values) {
            distorted.push_back((*this)(value));
        }
        return distorted;
    }
    RelayTable operator()(const RelayTable& values) const {
        RelayTable distorted;
        for (const RelayTable::Entry& entry : values.Entries()) {
            distorted.Set(entry.key, (*this)(entry.value));
        }
        return distorted;
    }
    RelayValue operator()(const RelayValue& value) const {
        return std::visit([this](const auto& content) { return RelayValue((*this)(content)); }, value.GetContent());
    }

private:
    template <class T>
    static constexpr T Lowest = std::numeric_limits<T>::min();
    template <class T>
    static constexpr T Highest = std::numeric_limits<T>::max();

    template <class T>
    T PickFor(const T& value, std::initializer_list<std::type_identity_t<T>> others) const {
        return dice.Chance(0.4f) ? value : dice.Pick(others);
    }

    Random& dice;
};

ConnectOptions OptionsOf(Player& account) {
    return account.Inside([] {
        const Ref<DBManager> db = DBManager::Instance();
        const std::string region = Kestrum::Morvask2::NetworkRegions::GetRegionToke();
        return ConnectOptions{.address = db->relayHosts.at(region),
                              .applicationId = db->PNK,
                              .region = region,
                              .userId = Kestrum::Morvask2::UserData::Instance()->GetUserId(),
                              .cloudToken = db->userAuthToken,
                              .fullVersion = App::Current().Version(),
                              .version = DBManager::GetRelayAppVersion()};
    });
}

}  // namespace

Rogue::Rogue(Playtest& world, Player& account, const std::string& room)
    : world(world),
      network(std::make_unique<SimulatedDatagramNetwork>(world.network, "den")),
      link(*network, *ParseHostAndPort(OptionsOf(account).address),
           *SealingKeyFromText(OptionsOf(account).applicationId)),
      dice(world.NextSeed()) {
    const ConnectOptions options = OptionsOf(account);
    userId = options.userId;
    account.Quit();
    world.stepped.Add(this, &Rogue::Listen);
    world.RunUntil([this] { return link.IsSealed(); });
    link.Send(Authenticate{options.userId, options.cloudToken, options.fullVersion, options.version, options.region});
    link.Send(JoinRoom{room});
    world.RunUntil([this] { return actor != 0; });
    soldier = Create(Kestrum::Morvask2::Player::SoldierTemplatePath, false);
}

void Rogue::Listen() {
    while (const std::optional<RelayLink::Incoming> incoming = link.Receive()) {
        if (const auto* joined = std::get_if<RoomJoined>(&incoming->message)) {
            for (const PlayerRecord& player : joined->players) {
                members.push_back(player.actor);
            }
            actor = members.back();
            nextView = actor * ViewIdsPerActor + 1;
        } else if (const auto* traffic = std::get_if<RoomTraffic>(&incoming->message)) {
            Hear(*traffic);
        }
    }
    link.Flush();
}

void Rogue::Hear(const RoomTraffic& traffic) {
    if (const auto* creation = std::get_if<CreateObject>(&traffic.message)) {
        objects.Add(*creation, traffic.sender, traffic.time);
    } else if (const auto* destruction = std::get_if<DestroyObject>(&traffic.message)) {
        objects.Remove(destruction->id);
    } else if (const auto* transfer = std::get_if<TransferOwnership>(&traffic.message)) {
        objects.SetOwner(transfer->view, transfer->owner);
    } else if (const auto* entered = std::get_if<PlayerEntered>(&traffic.message)) {
        members.push_back(entered->player.actor);
    } else if (std::holds_alternative<PlayerLeft>(traffic.message)) {
        std::erase(members, traffic.sender);
        for (const ViewId id : objects.IdsBelongingTo(traffic.sender)) {
            objects.Remove(id);
        }
        objects.ReleaseViewsOf(traffic.sender);
    } else if (const auto* states = std::get_if<StateBatch>(&traffic.message)) {
        LearnLayouts(*states);
    }
}

void Rogue::LearnLayouts(const StateBatch& batch) {
    for (const ViewState& state : UnpackStates(batch.bytes).value_or(StateRound()).states) {
        const NetworkObject* object = objects.Find(state.view);
        if (!object) {
            continue;
        }
        StreamReader stream(state.bytes);
        for (StreamMemory& section : layouts[{object->creation.templatePath, state.view - object->creation.id}]) {
            stream.BeginSection(section);
            stream.EndSection();
        }
    }
}

std::vector<ViewId> Rogue::ObjectsOf(std::string_view folder) const {
    std::vector<ViewId> ids = objects.IdsInOrderOfCreation();
    std::erase_if(ids, [&](ViewId id) { return !objects.Find(id)->creation.templatePath.starts_with(folder); });
    return ids;
}

std::vector<ViewId> Rogue::Views() const {
    std::vector<ViewId> views;
    for (const ViewId id : objects.IdsInOrderOfCreation()) {
        for (int index = 0; index < objects.Find(id)->creation.viewCount; ++index) {
            views.push_back(id + index);
        }
    }
    return views;
}

void Rogue::Send(RoomMessage message, Delivery delivery) {
    link.Send(std::move(message), delivery);
}

void Rogue::Call(ViewId view, std::string_view name, RelayArray arguments, Receivers receivers) {
    Send(RelayProtocol::RemoteCall{view, HashCallName(name), receivers, std::move(arguments)});
}

ViewId Rogue::Create(std::string_view path, bool roomObject, RelayArray data) {
    const CreateObject creation{
        .id = nextView++, .roomObject = roomObject, .templatePath = std::string(path), .data = std::move(data)};
    // The relay tells if it is refused.
    objects.Add(creation, actor, 0);
    Send(creation);
    return creation.id;
}

void Rogue::TakeVehicle() {
    constexpr std::string_view Vehicles = "Relay/Vehicle/";
    constexpr int FieldCar = 0;
    constexpr int Wheeled = 1;
    Send(RaiseEvent{.code = Rules::RoomKeys::SANDBOX_VEHICLE_SPAWN_CODE,
                    .receivers = Receivers::Master,
                    .value = RelayArray{userId, FieldCar, 0, 0, Wheeled, 0, 0}});
    world.RunUntil([&] { return !ObjectsOf(Vehicles).empty(); });
    const ViewId vehicle = ObjectsOf(Vehicles).front();
    world.RunFor(1s);
    Send(RequestOwnership{vehicle});
    world.RunUntil([&] { return objects.OwnerOf(vehicle) == actor; });
}

void Rogue::Leave() {
    link.Send(LeaveRoom{});
}

void Rogue::StreamNonsense() {
    std::vector<ViewState> states;
    for (const ViewId view : Views()) {
        const NetworkObject& object = *objects.Find(view);
        const auto layout = layouts.find({object.creation.templatePath, view - object.creation.id});
        if (objects.ControllerOf(view, members.front()) != actor || layout == layouts.end()) {
            continue;
        }
        StreamWriter stream;
        for (const StreamMemory& section : layout->second) {
            for (const StreamMemory::Entry& entry : section.entries) {
                std::visit(
                    [&]<class Value>(const Value& value) {
                        if constexpr (!std::same_as<Value, std::monostate>) {
                            stream.Write(Distorter(dice)(value));
                        }
                    },
                    entry.value);
            }
            stream.EndSection();
        }
        std::string bytes = stream.Bytes();
        if (dice.Chance(0.2f)) {
            dice.Pick(bytes) = static_cast<char>(dice.Int(0, 256));
        }
        states.push_back({view, std::move(bytes)});
    }
    for (std::string& bytes : PackStates(round++, states)) {
        Send(StateBatch{std::move(bytes)}, Delivery::Unreliable);
    }
}

void Rogue::Rage(Player& honest) {
    constexpr int CallsPerFrame = 5;
    const Distorter distort(dice);
    const std::vector<ViewId> views = Views();
    for (int call = 0; call < CallsPerFrame && !views.empty(); ++call) {
        const ViewId view = dice.Pick(views);
        const auto target = honest.Inside([&] { return Relay().FindView(view); });
        const auto known = target ? target->KnownCalls() : std::vector<std::pair<std::string, RelayArray>>();
        if (!known.empty()) {
            const auto& [name, sample] = dice.Pick(known);
            Call(view, name, distort(sample),
                 dice.Pick(std::array{Receivers::All, Receivers::Others, Receivers::Master}));
        }
    }
    if (dice.Chance(0.5f)) {
        const RelayValue samples[] = {RelayValue(),
                                      true,
                                      std::uint8_t{1},
                                      1,
                                      std::int64_t{1},
                                      "text",
                                      1.0f,
                                      RelayArray{"id", 1, 1, 0, 1, 1, 1},
                                      RelayTable{{"mt", 0}, {"killer", "rat"}, {"killed", "x"}, {"gunid", 1}}};
        Send(RaiseEvent{.code = static_cast<std::uint8_t>(dice.Int(0, 8)), .value = distort(dice.Pick(samples))},
             dice.Pick(std::array{Delivery::Reliable, Delivery::Unreliable}));
    }
    if (!views.empty()) {
        Send(RequestOwnership{dice.Pick(views)});
    }
    if (dice.Chance(0.02f) && !views.empty()) {
        const NetworkObject& model = *objects.Find(dice.Pick(views));
        const RelayValue data = distort(RelayValue(model.creation.data));
        Create(model.creation.templatePath, dice.Chance(0.8f), *data.As<RelayArray>());
    }
}

}  // namespace Testing
