/// The values that a view's controller sends ten times a second, packed by the bit, lowest bit first.
///
///   stream    section...                       one for each streamed component
///   section   (kind 4 | value)... | End 4
///   number    size 2 | zigzag in 3, 10, 23 or 32 bits
///   float     Round: a number of 1/256ths, when that is exact; else Float: its 32 bits
///   Vec3      width 5 | three zigzag counts of 1/512 m in that many bits; width 31: three floats of 32 bits.
///             Point counts from the origin; Nearby, when that is shorter, from the stream's first Point;
///             Rough, when that is exact, likewise but in 1/8 m
///   Quat      index of the largest part 2 | for each other part: present 1 | 14 bits
///
/// So positions arrive within a millimetre and rotations within 0.02 degrees; everything else arrives exactly.
#pragma once

#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>

#include "engine/core/math.h"

namespace Online {

/// What a stream carries. An enumeration travels as its int.
template <class T>
concept Streamable = std::is_enum_v<T> || std::same_as<T, bool> || std::same_as<T, std::uint8_t> ||
                     std::same_as<T, int> || std::same_as<T, float> || std::same_as<T, Engine::Vec2> ||
                     std::same_as<T, Engine::Vec3> || std::same_as<T, Engine::Quat>;

/// Rounds to 1/256, which takes half the room of other floats. For inputs, weights and the like.
float Coarse(float value);
/// Rounds to 1/8 m, which saves a third. For a place that something looks at or heads for.
Engine::Vec3 Coarse(Engine::Vec3 point);

class StreamWriter {
public:
    /// `stream.Write(position, hitPoints, stateIndex)`
    template <Streamable... Values>
    void Write(const Values&... values) {
        (Put(static_cast<std::conditional_t<std::is_enum_v<Values>, int, Values>>(values)), ...);
    }

    void EndSection();
    const std::string& Bytes() const { return bytes; }

private:
    void Put(bool value);
    void Put(std::uint8_t value);
    void Put(int value);
    void Put(float value);
    void Put(Engine::Vec2 value);
    void Put(Engine::Vec3 value);
    void Put(Engine::Quat value);
    void PutNumber(int value);
    void PutBits(std::uint32_t bits, int count);

    std::string bytes;
    std::size_t bitCount = 0;
    std::optional<glm::ivec3> firstPoint;
};

class StreamReader {
public:
    explicit StreamReader(std::string_view bytes) : bytes(bytes) {}

    /// `stream.Read(position, hitPoints, stateIndex)`. Unless the next values have exactly these types it answers
    /// false and changes no field, and every later read of the section fails too.
    template <Streamable... Fields>
    bool Read(Fields&... fields) {
        StreamReader trial = *this;
        sound = sound && (trial.Skip<Fields>() && ...);
        return sound && (TakeField(fields) && ...);
    }

    /// Moves on to the next section. Answers whether this one was read to its end without a mismatch.
    bool EndSection();

private:
    template <class Field>
    bool Skip() {
        Field ignored{};
        return TakeField(ignored);
    }

    template <class Field>
    bool TakeField(Field& field) {
        std::conditional_t<std::is_enum_v<Field>, int, Field> value{};
        const bool matches = Take(value) && !overrun;
        field = static_cast<Field>(value);
        return matches;
    }

    bool Take(bool& value);
    bool Take(std::uint8_t& value);
    bool Take(int& value);
    bool Take(float& value);
    bool Take(Engine::Vec2& value);
    bool Take(Engine::Vec3& value);
    bool Take(Engine::Quat& value);
    bool SkipAnyValue();
    int TakeNumber();
    float TakeWholeFloat();
    std::uint32_t TakeBits(int count);

    std::string_view bytes;
    std::size_t bitPosition = 0;
    std::optional<glm::ivec3> firstPoint;
    bool sound = true;
    bool overrun = false;
};

}  // namespace Online
