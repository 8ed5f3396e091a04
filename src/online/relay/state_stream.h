/// The values that a view's controller sends ten times a second, packed by the bit, lowest bit first.
///
///   stream    section...                       one for each streamed component
///   section   (kind 4 | value)... | End 4      End alone while nothing in it changes
///   Same      number of values - 1, in 3 bits  they stay as they were last sent
///   number    size 2 | zigzag in 3, 10, 23 or 32 bits
///   float     Round: a number of 1/256ths, when that is exact; else Float: its 32 bits
///   Vec3      width 5 | three zigzag counts of that many bits each, of the shortest kind that is exact:
///             Point: 1/512 m from the origin; Nearby: 1/512 m from the section's first point;
///             Rough: 1/8 m from that first point, rounded towards 0 to 1/8 m.
///             Nowhere has neither width nor counts, and stands for a point that is absent or out of reach.
///   Quat      index of the largest component 2 | for each other one: present 1 | 14 bits
///
/// So positions arrive within a millimetre and rotations within 0.02 degrees; everything else arrives exactly. A
/// section with a value that is not plausible (plausible.h) counts as malformed.
#pragma once

#include <algorithm>
#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>
#include <vector>

#include "engine/core/math.h"

namespace Online {

/// What a stream carries. An enumeration travels as its int. A point that may be absent is read as an optional Vec3.
template <class T>
concept Streamable =
    std::is_enum_v<T> || std::same_as<T, bool> || std::same_as<T, std::uint8_t> || std::same_as<T, int> ||
    std::same_as<T, float> || std::same_as<T, Engine::Vec2> || std::same_as<T, Engine::Vec3> ||
    std::same_as<T, std::optional<Engine::Vec3>> || std::same_as<T, Engine::Quat>;

/// Rounds to 1/256, which halves the size of a float in the stream. Meant for inputs, weights and the like.
float Coarse(float value);
/// Rounds to 1/8 m, which saves a third of the size. Meant for points that something looks at or heads for.
Engine::Vec3 Coarse(Engine::Vec3 point);

/// What one end remembers of a section, so that unchanged values need not be sent each time.
struct StreamMemory {
    using Value = std::variant<std::monostate, bool, std::uint8_t, int, float, Engine::Vec2,
                               std::optional<Engine::Vec3>, Engine::Quat>;

    struct Entry {
        Value value;      ///< rounded, as the receiver reads it
        int repeats = 0;  ///< for how many rounds the writer has found it unchanged
    };

    Entry& At(std::size_t index) {
        entries.resize(std::max(entries.size(), index + 1));
        return entries[index];
    }

    std::vector<Entry> entries;
    int round = 0;  ///< counts the writer's rounds, because every tenth leaves nothing out
};

class StreamWriter {
public:
    /// Begins a section, which leaves out values that have not changed for a few rounds. `sent` must last until the
    /// section ends.
    void BeginSection(StreamMemory& sent);
    /// `stream.Write(position, hitPoints, stateIndex)`
    template <Streamable... Values>
    void Write(const Values&... values) {
        (Put(static_cast<std::conditional_t<std::is_enum_v<Values>, int, Values>>(values)), ...);
    }
    /// Returns whether the section has any values.
    bool EndSection();

    const std::string& Bytes() const { return bytes; }

private:
    void Put(bool value);
    void Put(std::uint8_t value);
    void Put(int value);
    void Put(float value);
    void Put(Engine::Vec2 value);
    void Put(Engine::Vec3 value);
    void Put(const std::optional<Engine::Vec3>& value);
    void Put(Engine::Quat value);
    /// Leaves the value out, and returns true, if it has not changed for a few rounds. `value` is rounded as the
    /// receiver will read it.
    bool Omit(const StreamMemory::Value& value);
    void PutOmissions();
    void PutFloat(float value);
    void PutPoint(glm::ivec3 point);
    void PutNumber(int value);
    void PutBits(std::uint32_t bits, int count);

    std::string bytes;
    std::size_t bitCount = 0;
    std::optional<glm::ivec3> firstPoint;
    StreamMemory* memory = nullptr;
    std::size_t valueCount = 0;  ///< values in the section, including those that are left out
    int omissions = 0;           ///< values left out since the last one that was written
    bool saysAnything = false;
};

class StreamReader {
public:
    explicit StreamReader(std::string_view bytes) : bytes(bytes) {}

    /// Fills in what the section leaves out. Returns false if the section is empty, is malformed, or leaves out values
    /// that have not arrived yet. `received` must last until the section ends.
    bool BeginSection(StreamMemory& received);
    /// `stream.Read(position, hitPoints, stateIndex)`. Unless the next values have exactly these types, this returns
    /// false and changes no field, and every later read of the section fails too.
    template <Streamable... Fields>
    bool Read(Fields&... fields) {
        StreamReader trial = *this;
        sound = sound && (trial.Skip<Fields>() && ...);
        return sound && (TakeField(fields) && ...);
    }
    /// Moves on to the next section. Returns whether this one was read to its end without a mismatch.
    bool EndSection();

private:
    template <class Field>
    bool Skip() {
        Field ignored{};
        return TakeField(ignored);
    }

    template <class Field>
    bool TakeField(Field& field) {
        const StreamMemory::Value value = TakeValue();
        if constexpr (std::same_as<Field, Engine::Vec3>) {
            const auto* place = std::get_if<std::optional<Engine::Vec3>>(&value);
            field = place ? place->value_or(Field()) : Field();
            return place && *place && !isBroken;
        } else {
            const auto* held = std::get_if<std::conditional_t<std::is_enum_v<Field>, int, Field>>(&value);
            field = held ? static_cast<Field>(*held) : Field();
            return held && !isBroken;
        }
    }

    std::uint32_t NextKind() const;
    bool IsAtEnd() const;
    /// Empty if the value is unknown. Means nothing if it was malformed, which sets `isBroken`.
    StreamMemory::Value TakeValue();
    StreamMemory::Value TakeWritten();
    Engine::Vec3 TakePoint(std::uint32_t kind);
    Engine::Quat TakeRotation();
    float TakeFloat(std::uint32_t kind);
    int TakeNumber();
    std::uint32_t TakeBits(int count);

    std::string_view bytes;
    std::size_t bitPosition = 0;
    std::optional<glm::ivec3> firstPoint;
    StreamMemory* memory = nullptr;
    std::size_t valueCount = 0;
    int omissions = 0;  ///< values left out by the writer, still to be filled in
    bool sound = true;
    bool isBroken = false;
};

}  // namespace Online
