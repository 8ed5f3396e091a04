#pragma once

#include <cstdint>
#include <initializer_list>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/json.h"
#include "engine/core/math.h"

namespace Rules {

/// Reads a JSON document into records. A value that does not fit throws an error that names its place, so use this
/// inside `ReadJson`, which catches it. An absent value leaves the field as it is.
class JsonReader {
public:
    struct FormatError : std::runtime_error {
        using std::runtime_error::runtime_error;
    };

    /// The document must outlive the reader.
    JsonReader(const Engine::Json& value, std::string place);

    bool Exists() const;
    const std::string& Key() const { return key; }
    JsonReader operator[](std::string_view childKey) const;
    /// Returns this reader, or throws if the value is absent.
    const JsonReader& Required() const;
    /// The elements of an array, which the database stores as the children "0", "1", ...
    std::vector<JsonReader> Elements() const;
    std::vector<JsonReader> Members() const;

    void Read(int& field) const;
    void Read(std::int64_t& field) const;
    void Read(float& field) const;
    void Read(bool& field) const;
    void Read(std::string& field) const;
    void Read(Engine::Vec3& field) const;
    /// An enumeration written as its number.
    template <class Enumeration>
    void ReadNumber(Enumeration& field) const {
        field = static_cast<Enumeration>(Or(static_cast<int>(field)));
    }
    /// An enumeration written as one of `names`, which are in the order of its values.
    template <class Enumeration>
    void ReadName(Enumeration& field, std::initializer_list<std::string_view> names) const {
        if (Exists()) {
            field = static_cast<Enumeration>(IndexIn(names));
        }
    }
    template <class T>
    T Or(T fallback) const {
        Read(fallback);
        return fallback;
    }

    /// The whole number that this value is, or that it spells as a text. It must exist.
    std::int64_t ParseInteger() const;

    void Expect(bool holds, std::string_view complaint) const;

private:
    JsonReader(const Engine::Json* value, const std::string& parentPlace, std::string key);

    int IndexIn(std::initializer_list<std::string_view> names) const;

    const Engine::Json* value;
    std::string place;
    std::string key;
};

/// Calls `read`. Returns its result, or the error that ended it.
template <class Read>
auto ReadJson(Read read) -> Engine::Result<decltype(read())> {
    try {
        return read();
    } catch (const JsonReader::FormatError& error) {
        return Engine::Error{error.what()};
    }
}

/// The value of a table that the game cannot run without. Throws the failure's message.
template <class T>
T ValueOrThrow(Engine::Result<T> table) {
    if (!table) {
        throw std::runtime_error(table.Failure().message);
    }
    return std::move(*table);
}

}  // namespace Rules
