/*
 * Reads typed values out of a JSON document and names the place of whatever does not fit. Indexing
 * and listing hand out child readers that carry their own path, and the `Read` overloads check the
 * type before they assign. An absent or null value leaves the field as it was, so defaults
 * survive, while a wrong type throws through `Expect`. Readers point into the document rather than
 * copy it, so it must outlive them.
 */
#include "rules/json_reader.h"

#include <algorithm>
#include <utility>

#include <fmt/format.h>
#include <nlohmann/json.hpp>

#include "engine/core/text.h"

namespace Rules {

JsonReader::JsonReader(const Engine::Json& value, std::string place) : value(&value), place(std::move(place)) {}

// A child "3" of "flags.json" gets the place "flags.json/3". The place must be built before `key`
// is moved from, which depends on the order in which the class declares the two members.
JsonReader::JsonReader(const Engine::Json* value, const std::string& parentPlace, std::string key)
    : value(value), place(parentPlace + "/" + key), key(std::move(key)) {}

bool JsonReader::Exists() const {
    return value && !value->is_null();
}

JsonReader JsonReader::operator[](std::string_view childKey) const {
    if (!Exists()) {
        // A child of an absent value is absent too, so a chain of lookups needs no checks in
        // between and still knows its full path.
        return {nullptr, place, std::string(childKey)};
    }
    Expect(value->is_object(), "must be an object");
    const auto child = value->find(childKey);
    return {child == value->end() ? nullptr : &*child, place, std::string(childKey)};
}

const JsonReader& JsonReader::Required() const {
    Expect(Exists(), "is missing");
    return *this;
}

std::vector<JsonReader> JsonReader::Elements() const {
    std::vector<JsonReader> elements;
    if (!Exists()) {
        return elements;
    }
    Expect(value->is_structured(), "must be an array");
    for (std::size_t index = 0; index < value->size(); ++index) {
        const std::string name = std::to_string(index);
        // An object with the keys "0", "1" and so on also passes as a list. With only "0" and "2"
        // its size is 2, so "1" is looked up and reported as missing.
        elements.push_back(value->is_array() ? JsonReader(&(*value)[index], place, name) : (*this)[name]);
        elements.back().Required();
    }
    return elements;
}

std::vector<JsonReader> JsonReader::Members() const {
    std::vector<JsonReader> members;
    if (Exists()) {
        Expect(value->is_object(), "must be an object");
        for (const auto& [name, member] : value->items()) {
            // Unlike in `Elements`, a null member is kept, and its reader reports that it does not
            // exist.
            members.push_back(JsonReader(&member, place, name));
        }
    }
    return members;
}

void JsonReader::Read(int& field) const {
    // Reading 64 bits first lets 3000000000 be refused instead of wrapping into a wrong `int`.
    const auto wide = Or<std::int64_t>(field);
    Expect(std::in_range<int>(wide), "must fit 32 bits");
    field = static_cast<int>(wide);
}

void JsonReader::Read(std::int64_t& field) const {
    if (Exists()) {
        // A number written as 3.0 is refused here, because the parser stores it as floating point.
        Expect(value->is_number_integer(), "must be a whole number");
        field = value->get<std::int64_t>();
    }
}

void JsonReader::Read(float& field) const {
    if (Exists()) {
        Expect(value->is_number(), "must be a number");
        field = value->get<float>();
    }
}

void JsonReader::Read(bool& field) const {
    if (Exists()) {
        Expect(value->is_boolean(), "must be true or false");
        field = value->get<bool>();
    }
}

void JsonReader::Read(std::string& field) const {
    if (Exists()) {
        Expect(value->is_string(), "must be a text");
        field = value->get<std::string>();
    }
}

void JsonReader::Read(Engine::Vec3& field) const {
    if (Exists()) {
        const std::vector<JsonReader> axes = Elements();
        Expect(axes.size() == 3, "must be three numbers");
        field = {axes[0].Or(0.f), axes[1].Or(0.f), axes[2].Or(0.f)};
    }
}

std::int64_t JsonReader::ParseInteger() const {
    // Takes 12 as well as "12". The value must exist, so the 0 is never used as a default.
    if (!Required().value->is_string()) {
        return Or<std::int64_t>(0);
    }
    const std::optional<std::int64_t> number = Engine::ParseInt64(value->get<std::string>());
    Expect(number.has_value(), "must be a whole number");
    return *number;
}

int JsonReader::IndexIn(std::initializer_list<std::string_view> names) const {
    const std::string name = Or<std::string>("");
    const auto found = std::ranges::find(names, name);
    // The test stands outside `Expect` so that the message is put together only on failure.
    if (found == names.end()) {
        Expect(false, fmt::format("must be one of {}", fmt::join(names, ", ")));
    }
    return static_cast<int>(found - names.begin());
}

void JsonReader::Expect(bool holds, std::string_view complaint) const {
    if (!holds) {
        throw FormatError(fmt::format("{} {}", place, complaint));
    }
}

}  // namespace Rules
