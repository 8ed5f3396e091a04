#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>
#include <vector>

#include "engine/core/math.h"
#include "engine/core/ref.h"

namespace Online {

class RelayValue;
struct RoomPlayer;

/// A player of the present room. Becomes empty one frame after the player has left.
using PlayerRef = Engine::Ref<const RoomPlayer>;

/// A player as sent over the wire: his number in the room. 0 is nobody.
struct ActorNumber {
    int value = 0;

    bool operator==(const ActorNumber&) const = default;
};

/// `RelayArray{userId, skinId, flag}`
using RelayArray = std::vector<RelayValue>;

/// Values by key, in the order of first writing: `RelayTable{{"GM", std::uint8_t{0}}, {"D", "Night raid"}}`.
class RelayTable {
public:
    struct Entry;

    RelayTable();
    RelayTable(std::initializer_list<Entry> entries);
    RelayTable(const RelayTable& other);
    RelayTable(RelayTable&& other) noexcept;
    RelayTable& operator=(const RelayTable& other);
    RelayTable& operator=(RelayTable&& other) noexcept;
    ~RelayTable();

    bool Contains(std::string_view key) const { return Find(key) != nullptr; }
    const RelayValue* Find(std::string_view key) const;
    /// Returns nothing if the key is absent or holds another type.
    template <class T>
    std::optional<T> Get(std::string_view key) const;
    /// `GetOr<std::uint8_t>("GMP", 0)`
    template <class T>
    T GetOr(std::string_view key, std::type_identity_t<T> fallback) const {
        return Get<T>(key).value_or(std::move(fallback));
    }

    void Set(std::string_view key, RelayValue value);
    void Merge(const RelayTable& changes);

    const std::vector<Entry>& Entries() const { return entries; }
    bool operator==(const RelayTable& other) const;

private:
    std::vector<Entry> entries;
};

/// One value of the kinds that the relay carries. It keeps its exact type: a byte is not an int, nor a float a double.
/// An enumeration travels as its int.
class RelayValue {
public:
    using Content = std::variant<std::monostate, bool, std::uint8_t, int, std::int64_t, float, double, std::string,
                                 Engine::Vec2, Engine::Vec3, Engine::Quat, ActorNumber, RelayArray, RelayTable>;

    template <class T, class Variant = Content>
    static constexpr bool IsKind = false;
    template <class T, class... Kinds>
    static constexpr bool IsKind<T, std::variant<Kinds...>> = (std::same_as<T, Kinds> || ...);

    RelayValue();
    template <class T>
        requires IsKind<T>
    RelayValue(T value) : content(std::in_place_type<T>, std::move(value)) {}
    template <class T>
        requires std::is_enum_v<T>
    RelayValue(T value) : RelayValue(static_cast<int>(value)) {}
    RelayValue(const char* text);
    RelayValue(std::string_view text);
    RelayValue(const PlayerRef& player);
    RelayValue(const RelayValue& other);
    RelayValue(RelayValue&& other) noexcept;
    RelayValue& operator=(const RelayValue& other);
    RelayValue& operator=(RelayValue&& other) noexcept;
    ~RelayValue();

    bool IsEmpty() const { return content.index() == 0; }
    /// Returns nothing if the value has another type.
    template <class T>
    std::optional<T> As() const {
        const auto* held = std::get_if<std::conditional_t<std::is_enum_v<T>, int, T>>(&content);
        return held ? std::optional<T>(static_cast<T>(*held)) : std::nullopt;
    }

    const Content& GetContent() const { return content; }
    bool operator==(const RelayValue& other) const;

private:
    Content content;
};

struct RelayTable::Entry {
    Entry(std::string_view key, RelayValue value) : key(key), value(std::move(value)) {}

    std::string key;
    RelayValue value;

    bool operator==(const Entry&) const = default;
};

template <class T>
std::optional<T> RelayTable::Get(std::string_view key) const {
    const RelayValue* value = Find(key);
    return value ? value->As<T>() : std::nullopt;
}

/// Reads an array by position: `if (!Unpack(data, ownerId, skin, spawnTime)) ...`. Unless the array holds exactly these
/// types, this returns false and changes no field.
template <class... Fields>
[[nodiscard]] bool Unpack(const RelayArray& values, Fields&... fields) {
    [[maybe_unused]] std::size_t checked = 0;
    if (values.size() != sizeof...(Fields) || !(values[checked++].As<Fields>() && ...)) {
        return false;
    }
    [[maybe_unused]] std::size_t taken = 0;
    ((fields = *values[taken++].As<Fields>()), ...);
    return true;
}

/// The types of the values, as in "(byte, float, int)".
std::string DescribeTypes(const RelayArray& values);

}  // namespace Online
