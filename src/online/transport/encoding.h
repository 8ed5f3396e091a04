/// How the relay and the chat write their messages.
///
///   record     its fields in the order of `Fields`
///   variant    index u8 | alternative        the index is its place in the list
///   integer    zigzag, 7 bits to a byte, lowest first, the top bit set on all but the last
///   bool, byte, enumeration u8;  std::uint32_t, float 4 bytes;  double 8 bytes;  all little-endian
///   string     length | bytes        list   count | items        optional   present u8 | item
#pragma once

#include <bit>
#include <cmath>
#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <tuple>
#include <type_traits>
#include <utility>
#include <variant>
#include <vector>

namespace Online::Encoding {

/// The fields of each record, for reading and writing alike. A protocol specialises it.
template <class Record>
constexpr std::tuple<> Fields = [] {
    static_assert(std::is_empty_v<Record>, "list the record's fields");
    return std::tuple<>();
}();

/// The last value of an enumeration. Specialise it for each one that is read, because larger numbers are malformed.
template <class Enumeration>
constexpr Enumeration LastOf;

/// Specialise this with `Put(Writer&, const T&)` and `bool Take(Reader&, T&)` for a type that is more than a list of
/// fields.
template <class T>
struct Form;

template <class T>
concept HasForm = requires { sizeof(Form<T>); };

template <class Number>
concept Fixed =
    std::same_as<Number, std::uint8_t> || std::same_as<Number, std::uint32_t> || std::floating_point<Number>;

template <class Number>
using BitsOf = std::conditional_t<sizeof(Number) == 1, std::uint8_t,
                                  std::conditional_t<sizeof(Number) == 4, std::uint32_t, std::uint64_t>>;

void AppendInteger(std::string& bytes, std::int64_t value);
std::optional<std::int64_t> TakeInteger(std::string_view& bytes);

class Writer {
public:
    std::string bytes;

    void Put(bool value) { Put(static_cast<std::uint8_t>(value)); }
    void Put(std::signed_integral auto value) { AppendInteger(bytes, value); }

    template <class Enumeration>
        requires std::is_enum_v<Enumeration>
    void Put(Enumeration value) {
        Put(static_cast<std::uint8_t>(value));
    }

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
        if constexpr (HasForm<Record>) {
            Form<Record>::Put(*this, record);
        } else {
            std::apply([&](auto... fields) { (Put(record.*fields), ...); }, Fields<Record>);
        }
    }
};

/// Every Take returns false if the bytes are not what it expects.
class Reader {
public:
    explicit Reader(std::string_view& bytes) : bytes(bytes) {}

    bool Take(bool& value) { return TakeChoice(value, true); }

    template <class Enumeration>
        requires std::is_enum_v<Enumeration>
    bool Take(Enumeration& value) {
        return TakeChoice(value, LastOf<Enumeration>);
    }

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
        value = std::isnan(value) ? 0 : value;  // a NaN would spread to all that is computed from it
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
        if constexpr (HasForm<Record>) {
            return Form<Record>::Take(*this, record);
        } else {
            return std::apply([&](auto... fields) { return (Take(record.*fields) && ...); }, Fields<Record>);
        }
    }

    /// Every item takes at least a byte, so a count that exceeds the bytes left is malformed.
    bool TakeCount(int& count) { return Take(count) && count >= 0 && count <= std::ssize(bytes); }

    int depth = 0;  ///< how deeply the value being read is nested; each `Form` with a limit counts it

private:
    template <class Choice>
    bool TakeChoice(Choice& value, Choice last) {
        std::uint8_t number = 0;
        const bool sound = Take(number) && number <= static_cast<std::uint8_t>(last);
        value = static_cast<Choice>(sound ? number : 0);
        return sound;
    }

    std::string_view& bytes;
};

template <class Content>
std::string Written(const Content& content) {
    Writer writer;
    writer.Put(content);
    return std::move(writer.bytes);
}

/// Takes one message off the front of a packet. Returns nothing if it is malformed.
template <class Message>
std::optional<Message> Taken(std::string_view& packet) {
    std::optional<Message> message(std::in_place);
    if (!Reader(packet).Take(*message)) {
        message.reset();
    }
    return message;
}

}  // namespace Online::Encoding
