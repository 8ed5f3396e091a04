#include "journeys/hostile/rogue.h"

#include <algorithm>

#include "game/match/soldier/player_behaviour.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/record/user_data.h"
#include "game/services/settings/network_regions.h"
#include "journeys/hostile/distorter.h"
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

constexpr std::string_view Vehicles = "Relay/Vehicle/";

void WriteValue(StreamWriter& stream, const StreamMemory::Value& value) {
    std::visit(
        [&]<class Content>(const Content& content) {
            if constexpr (!std::same_as<Content, std::monostate>) {
                stream.Write(content);
            }
        },
        value);
}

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
        for (ViewId view = creation->id; view < creation->id + creation->viewCount; ++view) {
            if (const auto early = earlyStates.extract(view)) {
                LearnLayout(view, early.mapped());
            }
        }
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
        if (objects.Find(state.view)) {
            LearnLayout(state.view, state.bytes);
        } else {
            earlyStates.try_emplace(state.view, state.bytes);
        }
    }
}

void Rogue::LearnLayout(ViewId view, std::string_view state) {
    StreamReader stream(state);
    for (StreamMemory& section : layouts[KindOf(view)]) {
        stream.BeginSection(section);
        stream.EndSection();
    }
}

std::vector<ViewId> Rogue::ObjectsOf(std::string_view folder) const {
    std::vector<ViewId> ids = objects.IdsInOrderOfCreation();
    std::erase_if(ids, [&](ViewId id) { return !objects.Find(id)->creation.templatePath.starts_with(folder); });
    return ids;
}

Rogue::Kind Rogue::KindOf(ViewId view) const {
    const NetworkObject& object = *objects.Find(view);
    return {object.creation.templatePath, view - object.creation.id};
}

std::map<Rogue::Kind, std::vector<ViewId>> Rogue::Views() const {
    std::map<Kind, std::vector<ViewId>> views;
    for (const ViewId id : objects.IdsInOrderOfCreation()) {
        for (int index = 0; index < objects.Find(id)->creation.viewCount; ++index) {
            views[{objects.Find(id)->creation.templatePath, index}].push_back(id + index);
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

ViewId Rogue::Create(std::string_view path, bool roomObject, RelayArray data, Vec3 position) {
    const CreateObject creation{.id = nextView++,
                                .roomObject = roomObject,
                                .templatePath = std::string(path),
                                .position = position,
                                .data = std::move(data)};
    // The object counts at once. If the relay refuses it, it says so.
    objects.Add(creation, actor, 0);
    Send(creation);
    return creation.id;
}

void Rogue::OrderVehicle() {
    constexpr int FieldCar = 0;
    constexpr int Wheeled = 1;
    Send(RaiseEvent{.code = Rules::RoomKeys::SANDBOX_VEHICLE_SPAWN_CODE,
                    .receivers = Receivers::Master,
                    .value = RelayArray{userId, FieldCar, 0, 0, Wheeled, 0, 0}});
}

void Rogue::ReturnVehicles() {
    for (const ViewId vehicle : ObjectsOf(Vehicles)) {
        Call(vehicle, "ReturnVehicle", {userId});
    }
}

void Rogue::TakeVehicle() {
    OrderVehicle();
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
    for (const auto& [kind, views] : Views()) {
        const auto layout = layouts.find(kind);
        for (const ViewId view : views) {
            if (layout != layouts.end() && objects.ControllerOf(view, members.front()) == actor) {
                states.push_back({view, NonsenseFor(layout->second)});
                streamed.insert(kind);
            }
        }
    }
    SendStates(states);
}

void Rogue::SendStates(const std::vector<ViewState>& states) {
    constexpr std::int64_t Leap = 1'000'000'000'000;
    round += dice.Chance(0.1f) ? Leap : 1;
    for (std::string& bytes : PackStates(round, states)) {
        Send(StateBatch{std::move(bytes)}, Delivery::Unreliable);
    }
}

void Rogue::Stream(ViewId view, const std::map<std::size_t, StreamMemory::Value>& changes) {
    StreamWriter stream;
    for (const StreamMemory& section : layouts.at(KindOf(view))) {
        const bool isFirst = stream.Bytes().empty();
        for (std::size_t index = 0; index < section.entries.size(); ++index) {
            const auto change = isFirst ? changes.find(index) : changes.end();
            WriteValue(stream, change == changes.end() ? section.entries[index].value : change->second);
        }
        stream.EndSection();
    }
    SendStates({{view, stream.Bytes()}});
}

/// Changes only a value or two of most states, because these get further than mere noise.
std::string Rogue::NonsenseFor(const Layout& layout) {
    const float share = dice.Chance(0.1f) ? 1 : 0.05f;
    StreamWriter stream;
    for (const StreamMemory& section : layout) {
        for (const StreamMemory::Entry& entry : section.entries) {
            const auto distort = [&](const auto& value) { return StreamMemory::Value(Distorter(dice)(value)); };
            WriteValue(stream, dice.Chance(share) ? std::visit(distort, entry.value) : entry.value);
        }
        stream.EndSection();
    }
    std::string bytes = stream.Bytes();
    if (dice.Chance(0.02f)) {
        dice.Pick(bytes) = static_cast<char>(dice.Int(0, 256));
    }
    return bytes;
}

void Rogue::Rage(Player& honest) {
    constexpr int CallsPerFrame = 5;
    const Distorter distort(dice);
    const std::map<Kind, std::vector<ViewId>> views = Views();
    if (views.empty()) {
        return;
    }
    // Each kind of view gets the same share, so that one tank gets as much as forty enemies.
    const auto anyView = [&] {
        const auto& [kind, alike] = *std::next(views.begin(), dice.Int(0, static_cast<int>(views.size())));
        return dice.Pick(alike);
    };
    for (int call = 0; call < CallsPerFrame; ++call) {
        const ViewId view = anyView();
        const auto target = honest.Inside([&] { return Relay().FindView(view); });
        const auto known = target ? target->KnownCalls() : std::vector<std::pair<std::string, RelayArray>>();
        if (!known.empty()) {
            const auto& [name, sample] = dice.Pick(known);
            Call(view, name, distort(sample),
                 dice.Pick(std::array{Receivers::All, Receivers::Others, Receivers::Master}));
            called.insert(name);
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
    Send(RequestOwnership{anyView()});
    if (dice.Chance(0.02f)) {
        const NetworkObject& model = *objects.Find(anyView());
        const RelayValue data = distort(RelayValue(model.creation.data));
        Create(model.creation.templatePath, dice.Chance(0.8f), *data.As<RelayArray>());
    }
}

}  // namespace Testing
