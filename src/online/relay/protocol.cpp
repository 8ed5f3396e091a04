/*
 * Turns relay messages into bytes and back. The field lists tell the generic encoder which members
 * of a record to write and in which order, while values and tables have hand-written forms because
 * they nest and need limits. Encode and the Take functions start from a whole message variant, and
 * the encoder works down from there through records, values and tables to plain fields. Reading
 * stops at the first part that fails, and that failure is passed up to the caller.
 */
#include "online/relay/protocol.h"

namespace Online::Encoding {

using namespace RelayProtocol;

// The order in each of these lists is the order on the wire, so moving, adding or removing a
// member changes the format for both ends. Records without fields, such as PlayerLeft, have no
// list here.
template <>
constexpr std::tuple Fields<Engine::Vec2>{&Engine::Vec2::x, &Engine::Vec2::y};
template <>
constexpr std::tuple Fields<Engine::Vec3>{&Engine::Vec3::x, &Engine::Vec3::y, &Engine::Vec3::z};
template <>
constexpr std::tuple Fields<Engine::Quat>{&Engine::Quat::x, &Engine::Quat::y, &Engine::Quat::z, &Engine::Quat::w};
template <>
constexpr std::tuple Fields<ActorNumber>{&ActorNumber::value};
template <>
constexpr std::tuple Fields<JoinFailure>{&JoinFailure::code, &JoinFailure::message};
template <>
constexpr std::tuple Fields<RoomOptions>{&RoomOptions::name,    &RoomOptions::maxPlayers, &RoomOptions::open,
                                         &RoomOptions::visible, &RoomOptions::properties, &RoomOptions::listedKeys,
                                         &RoomOptions::lobby};
template <>
constexpr std::tuple Fields<RoomListing>{&RoomListing::name,      &RoomListing::open,        &RoomListing::visible,
                                         &RoomListing::removed,   &RoomListing::playerCount, &RoomListing::maxPlayers,
                                         &RoomListing::properties};
template <>
constexpr std::tuple Fields<PlayerRecord>{&PlayerRecord::actor, &PlayerRecord::userId, &PlayerRecord::nickname,
                                          &PlayerRecord::properties};
template <>
constexpr std::tuple Fields<PlayerEntered>{&PlayerEntered::player};
template <>
constexpr std::tuple Fields<SetNickname>{&SetNickname::nickname};
template <>
constexpr std::tuple Fields<WriteProperties>{&WriteProperties::actor, &WriteProperties::values, &WriteProperties::add};
// Both members have the same type. If only one end swapped them, messages would still decode, but
// with open and visible exchanged.
template <>
constexpr std::tuple Fields<SetRoomFlags>{&SetRoomFlags::open, &SetRoomFlags::visible};
template <>
constexpr std::tuple Fields<RaiseEvent>{&RaiseEvent::code, &RaiseEvent::receivers, &RaiseEvent::value};
template <>
constexpr std::tuple Fields<CreateObject>{
    &CreateObject::id,       &CreateObject::viewCount, &CreateObject::roomObject, &CreateObject::templatePath,
    &CreateObject::position, &CreateObject::rotation,  &CreateObject::data};
template <>
constexpr std::tuple Fields<DestroyObject>{&DestroyObject::id};
template <>
constexpr std::tuple Fields<RemoteCall>{&RemoteCall::view, &RemoteCall::name, &RemoteCall::receivers,
                                        &RemoteCall::arguments};
template <>
constexpr std::tuple Fields<RequestOwnership>{&RequestOwnership::view};
template <>
constexpr std::tuple Fields<TransferOwnership>{&TransferOwnership::view, &TransferOwnership::owner};
template <>
constexpr std::tuple Fields<StateBatch>{&StateBatch::bytes};
template <>
constexpr std::tuple Fields<Authenticate>{&Authenticate::userId, &Authenticate::cloudToken, &Authenticate::fullVersion,
                                          &Authenticate::version, &Authenticate::region};
template <>
constexpr std::tuple Fields<ShowToken>{&ShowToken::cloudToken};
template <>
constexpr std::tuple Fields<Ping>{&Ping::clientTime};
template <>
constexpr std::tuple Fields<JoinLobby>{&JoinLobby::name};
template <>
constexpr std::tuple Fields<CreateRoom>{&CreateRoom::options};
template <>
constexpr std::tuple Fields<JoinRoom>{&JoinRoom::name};
template <>
constexpr std::tuple Fields<JoinRandomRoom>{&JoinRandomRoom::expected};
template <>
constexpr std::tuple Fields<Welcome>{&Welcome::playersOnline};
template <>
constexpr std::tuple Fields<Pong>{&Pong::clientTime, &Pong::serverTime};
template <>
constexpr std::tuple Fields<PlayersOnline>{&PlayersOnline::count};
template <>
constexpr std::tuple Fields<LobbyJoined>{&LobbyJoined::name};
template <>
constexpr std::tuple Fields<RoomList>{&RoomList::lobby, &RoomList::rooms};
template <>
constexpr std::tuple Fields<RoomJoined>{&RoomJoined::name,       &RoomJoined::open,       &RoomJoined::visible,
                                        &RoomJoined::maxPlayers, &RoomJoined::properties, &RoomJoined::players};
template <>
constexpr std::tuple Fields<Refused>{&Refused::reason};
template <>
constexpr std::tuple Fields<RoomPass>{&RoomPass::text};
template <>
constexpr std::tuple Fields<RoomTraffic>{&RoomTraffic::sender, &RoomTraffic::time, &RoomTraffic::message};

// Names the last enumerator of Receivers. If one is added after Master, it has to be named here
// instead.
template <>
constexpr Receivers LastOf<Receivers> = Receivers::Master;

template <>
struct Form<RelayValue> {
    static void Put(Writer& writer, const RelayValue& value) { writer.Put(value.GetContent()); }

    static bool Take(Reader& reader, RelayValue& value) {
        RelayValue::Content content;
        // The outermost value is at depth 1, so the limit of 5 allows four nested containers
        // around a plain value. The test comes before the content is read, which bounds the
        // recursion however deeply a packet nests. An empty array at depth 5 still passes, since
        // only its elements would be at depth 6.
        if (++reader.depth > DeepestValue + 1 || !reader.Take(content)) {
            return false;
        }
        // Without this, siblings would add up: the sixth value in a flat array would count as too
        // deep. After a failure the depth stays raised, as the whole message is given up.
        --reader.depth;
        value = std::visit([](auto& held) { return RelayValue(std::move(held)); }, content);
        return true;
    }
};

template <>
struct Form<RelayTable> {
    // Writes the count, then each key with its value. The count is not limited here, so a table of
    // 65 keys would be encoded but then refused by Take.
    static void Put(Writer& writer, const RelayTable& table) {
        writer.Put(std::ssize(table.Entries()));
        for (const RelayTable::Entry& entry : table.Entries()) {
            writer.Put(entry.key);
            writer.Put(entry.value);
        }
    }

    static bool Take(Reader& reader, RelayTable& table) {
        int count = 0;
        // Refuses an excessive count before any entry is read.
        if (!reader.TakeCount(count) || count > MostTableKeys) {
            return false;
        }
        for (int index = 0; index < count; ++index) {
            std::string key;
            RelayValue value;
            if (!reader.Take(key) || !reader.Take(value)) {
                return false;
            }
            // Entries read before a failure stay in the table, so a caller must not use it once
            // Take has returned false.
            table.Set(key, std::move(value));
        }
        return true;
    }
};

}  // namespace Online::Encoding

namespace Online::RelayProtocol {

using Encoding::Taken;
using Encoding::Written;

std::string Encode(const ClientMessage& message) {
    return Written(message);
}

std::string Encode(const ServerMessage& message) {
    return Written(message);
}

// Messages carry no lengths, so after a malformed one the start of the next cannot be found, and
// the rest of the packet has to be dropped.
std::optional<ClientMessage> TakeClientMessage(std::string_view& packet) {
    return Taken<ClientMessage>(packet);
}

std::optional<ServerMessage> TakeServerMessage(std::string_view& packet) {
    return Taken<ServerMessage>(packet);
}

// Encodes the whole table just to measure it, so the cost grows with the contents. The size
// excludes the message around the table.
std::size_t EncodedSize(const RelayTable& table) {
    return Written(table).size();
}

std::size_t EncodedSize(const RelayArray& array) {
    return Written(array).size();
}

std::uint32_t HashCallName(std::string_view name) {
    constexpr std::uint32_t OffsetBasis = 2'166'136'261;
    constexpr std::uint32_t Prime = 16'777'619;
    std::uint32_t hash = OffsetBasis;
    for (const char letter : name) {
        // The cast keeps the hash equal on platforms where char is signed and where it is not; a
        // negative letter would otherwise also flip the upper 24 bits. The product wraps modulo
        // 2^32 by design. For "a", 2166136261 ^ 97 is 2166136228, and the multiplication leaves
        // 3826002220. An empty name gives the offset basis itself.
        hash = (hash ^ static_cast<std::uint8_t>(letter)) * Prime;
    }
    return hash;
}

}  // namespace Online::RelayProtocol
