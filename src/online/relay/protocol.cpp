#include "online/relay/protocol.h"

#include <bit>
#include <cmath>
#include <tuple>
#include <utility>

namespace Online::RelayProtocol {

namespace {

/// The fields of each record in their order on the wire, for reading and writing alike.
template <class Record>
constexpr std::tuple<> Fields = [] {
    static_assert(std::is_empty_v<Record>, "list the record's fields");
    return std::tuple<>();
}();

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
constexpr std::tuple Fields<RoomOptions>{
    &RoomOptions::name,       &RoomOptions::maxPlayers, &RoomOptions::open,           &RoomOptions::visible,
    &RoomOptions::properties, &RoomOptions::listedKeys, &RoomOptions::publishUserIds, &RoomOptions::lobby};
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
constexpr std::tuple Fields<Authenticate>{&Authenticate::userId,     &Authenticate::nickname,
                                          &Authenticate::cloudToken, &Authenticate::fullVersion,
                                          &Authenticate::version,    &Authenticate::region};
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
constexpr std::tuple Fields<RoomTraffic>{&RoomTraffic::sender, &RoomTraffic::time, &RoomTraffic::message};

template <class Number>
concept Fixed =
    std::same_as<Number, std::uint8_t> || std::same_as<Number, std::uint32_t> || std::floating_point<Number>;

template <class Number>
using BitsOf = std::conditional_t<sizeof(Number) == 1, std::uint8_t,
                                  std::conditional_t<sizeof(Number) == 4, std::uint32_t, std::uint64_t>>;

class Writer {
public:
    std::string bytes;

    void Put(bool value) { Put(static_cast<std::uint8_t>(value)); }
    void Put(Receivers value) { Put(static_cast<std::uint8_t>(value)); }
    void Put(std::signed_integral auto value) { AppendInteger(bytes, value); }
    void Put(const RelayValue& value) { Put(value.GetContent()); }

    template <Fixed Number>
    void Put(Number value) {
        const auto bits = std::bit_cast<BitsOf<Number>>(value);
        for (std::size_t index = 0; index < sizeof(bits); ++index) {
            bytes.push_back(static_cast<char>(bits >> (8 * index)));
        }
    }

    void Put(const std::string& text) {
        Put(std::ssize(text));
        bytes.append(text);
    }

    void Put(const RelayTable& table) {
        Put(std::ssize(table.Entries()));
        for (const RelayTable::Entry& entry : table.Entries()) {
            Put(entry.key);
            Put(entry.value);
        }
    }

    template <class Item>
    void Put(const std::optional<Item>& item) {
        Put(item.has_value());
        if (item) {
            Put(*item);
        }
    }

    template <class Item>
    void Put(const std::vector<Item>& items) {
        Put(std::ssize(items));
        for (const Item& item : items) {
            Put(item);
        }
    }

    template <class... Alternatives>
    void Put(const std::variant<Alternatives...>& variant) {
        Put(static_cast<std::uint8_t>(variant.index()));
        std::visit([&](const auto& alternative) { Put(alternative); }, variant);
    }

    template <class Record>
        requires std::is_class_v<Record>
    void Put(const Record& record) {
        std::apply([&](auto... fields) { (Put(record.*fields), ...); }, Fields<Record>);
    }
};

/// Every Take answers false when the bytes are not what it expects.
class Reader {
public:
    explicit Reader(std::string_view& bytes) : bytes(bytes) {}

    bool Take(bool& value) { return TakeChoice(value, true); }
    bool Take(Receivers& value) { return TakeChoice(value, Receivers::Master); }

    template <std::signed_integral Integer>
    bool Take(Integer& value) {
        const std::optional<std::int64_t> taken = TakeInteger(bytes);
        value = static_cast<Integer>(taken.value_or(0));
        return taken && std::in_range<Integer>(*taken);
    }

    template <Fixed Number>
    bool Take(Number& value) {
        if (bytes.size() < sizeof(Number)) {
            return false;
        }
        BitsOf<Number> bits = 0;
        for (std::size_t index = 0; index < sizeof(bits); ++index) {
            bits |= BitsOf<Number>{static_cast<std::uint8_t>(bytes[index])} << (8 * index);
        }
        bytes.remove_prefix(sizeof(bits));
        value = std::bit_cast<Number>(bits);
        value = std::isnan(value) ? 0 : value;  // it would poison whatever a receiver added it to
        return true;
    }

    bool Take(std::string& text) {
        int length = 0;
        if (!TakeCount(length)) {
            return false;
        }
        text = bytes.substr(0, length);
        bytes.remove_prefix(length);
        return true;
    }

    bool Take(RelayValue& value) {
        RelayValue::Content content;
        if (++depth > DeepestValue + 1 || !Take(content)) {
            return false;
        }
        --depth;
        value = std::visit([](auto& held) { return RelayValue(std::move(held)); }, content);
        return true;
    }

    bool Take(RelayTable& table) {
        int count = 0;
        if (!TakeCount(count) || count > MostTableKeys) {
            return false;
        }
        for (int index = 0; index < count; ++index) {
            std::string key;
            RelayValue value;
            if (!Take(key) || !Take(value)) {
                return false;
            }
            table.Set(key, std::move(value));
        }
        return true;
    }

    template <class Item>
    bool Take(std::optional<Item>& item) {
        bool present = false;
        return Take(present) && (!present || Take(item.emplace()));
    }

    template <class Item>
    bool Take(std::vector<Item>& items) {
        int count = 0;
        bool sound = TakeCount(count);
        for (int index = 0; sound && index < count; ++index) {
            sound = Take(items.emplace_back());
        }
        return sound;
    }

    template <class... Alternatives>
    bool Take(std::variant<Alternatives...>& variant) {
        std::uint8_t wanted = 0;
        int index = 0;
        return Take(wanted) && ((index++ == wanted && Take(variant.template emplace<Alternatives>())) || ...);
    }

    template <class Record>
        requires std::is_class_v<Record>
    bool Take(Record& record) {
        return std::apply([&](auto... fields) { return (Take(record.*fields) && ...); }, Fields<Record>);
    }

private:
    template <class Choice>
    bool TakeChoice(Choice& value, Choice last) {
        std::uint8_t number = 0;
        const bool sound = Take(number) && number <= static_cast<std::uint8_t>(last);
        value = static_cast<Choice>(sound ? number : 0);
        return sound;
    }

    /// Every item takes at least a byte, so a count beyond what is left is a lie.
    bool TakeCount(int& count) { return Take(count) && count >= 0 && count <= std::ssize(bytes); }

    std::string_view& bytes;
    int depth = 0;
};

template <class Content>
std::string Written(const Content& content) {
    Writer writer;
    writer.Put(content);
    return std::move(writer.bytes);
}

template <class Message>
std::optional<Message> TakeMessage(std::string_view& packet) {
    std::optional<Message> message(std::in_place);
    if (!Reader(packet).Take(*message)) {
        message.reset();
    }
    return message;
}

}  // namespace

std::string Encode(const ClientMessage& message) {
    return Written(message);
}

std::string Encode(const ServerMessage& message) {
    return Written(message);
}

std::optional<ClientMessage> TakeClientMessage(std::string_view& packet) {
    return TakeMessage<ClientMessage>(packet);
}

std::optional<ServerMessage> TakeServerMessage(std::string_view& packet) {
    return TakeMessage<ServerMessage>(packet);
}

std::size_t EncodedSize(const RelayTable& table) {
    return Written(table).size();
}

std::size_t EncodedSize(const RelayArray& array) {
    return Written(array).size();
}

void AppendInteger(std::string& bytes, std::int64_t value) {
    std::uint64_t zigzag = (static_cast<std::uint64_t>(value) << 1) ^ static_cast<std::uint64_t>(value >> 63);
    for (; zigzag >= 0x80; zigzag >>= 7) {
        bytes.push_back(static_cast<char>(zigzag | 0x80));
    }
    bytes.push_back(static_cast<char>(zigzag));
}

std::optional<std::int64_t> TakeInteger(std::string_view& bytes) {
    std::uint64_t zigzag = 0;
    for (int shift = 0; shift < 64 && !bytes.empty(); shift += 7) {
        const auto byte = static_cast<std::uint8_t>(bytes.front());
        bytes.remove_prefix(1);
        zigzag |= std::uint64_t{byte & 0x7fu} << shift;
        if (byte < 0x80) {
            return static_cast<std::int64_t>((zigzag >> 1) ^ (0 - (zigzag & 1)));
        }
    }
    return std::nullopt;
}

std::uint32_t HashCallName(std::string_view name) {
    constexpr std::uint32_t OffsetBasis = 2'166'136'261;
    constexpr std::uint32_t Prime = 16'777'619;
    std::uint32_t hash = OffsetBasis;
    for (const char letter : name) {
        hash = (hash ^ static_cast<std::uint8_t>(letter)) * Prime;
    }
    return hash;
}

}  // namespace Online::RelayProtocol
