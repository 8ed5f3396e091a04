#include "online/relay/state_stream.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <numbers>
#include <utility>

namespace Online {

using Engine::Quat;
using Engine::Vec2;
using Engine::Vec3;

namespace {

enum Kind : std::uint32_t {
    End,
    False,
    True,
    Byte,
    Int,
    Zero,
    Round,
    Float,
    Pair,
    Point,
    Nearby,
    Nowhere,
    Rotation,
    Rough
};

constexpr int KindBits = 4;
constexpr int FloatBits = 32;
constexpr int NumberSizeBits = 2;
constexpr std::array NumberWidths{3, 10, 23, 32};  ///< 10 holds a weight of one, and 23 a view id

constexpr float RoundSteps = 256;  ///< to a unit
constexpr float LargestRound = 512;

constexpr float PointSteps = 512;        ///< to a metre
constexpr float FarthestPoint = 16'384;  ///< m; beyond it a float is coarser than the steps
constexpr int RoughStep = 64;            ///< point steps
constexpr int PointWidthBits = 5;
constexpr int WholeFloatsWidth = 31;
constexpr Vec3 NoPosition{Engine::Infinity};

constexpr int PartIndexBits = 2;
constexpr int PartBits = 14;
/// No part of a unit quaternion but the largest can exceed the root of a half.
constexpr float PartSteps = ((1 << (PartBits - 1)) - 1) * std::numbers::sqrt2_v<float>;

std::uint32_t Zigzag(int value) {
    return (static_cast<std::uint32_t>(value) << 1) ^ static_cast<std::uint32_t>(value >> 31);
}

int Unzigzag(std::uint32_t bits) {
    return static_cast<int>((bits >> 1) ^ (0 - (bits & 1)));
}

int Steps(float value, float stepsPerUnit) {
    return static_cast<int>(std::lround(value * stepsPerUnit));
}

/// The bits that each axis takes.
int WidthOf(glm::ivec3 steps) {
    return std::bit_width(Zigzag(steps.x) | Zigzag(steps.y) | Zigzag(steps.z));
}

}  // namespace

float Coarse(float value) {
    return std::round(value * RoundSteps) / RoundSteps;
}

Vec3 Coarse(Vec3 point) {
    constexpr float StepsPerMetre = PointSteps / RoughStep;
    return glm::round(point * StepsPerMetre) / StepsPerMetre;
}

void StreamWriter::EndSection() {
    PutBits(End, KindBits);
}

void StreamWriter::Put(bool value) {
    PutBits(value ? True : False, KindBits);
}

void StreamWriter::Put(std::uint8_t value) {
    PutBits(Byte, KindBits);
    PutBits(value, 8);
}

void StreamWriter::Put(int value) {
    PutBits(Int, KindBits);
    PutNumber(value);
}

void StreamWriter::Put(float value) {
    if (value == 0) {
        PutBits(Zero, KindBits);
    } else if (std::abs(value) < LargestRound && Coarse(value) == value) {
        PutBits(Round, KindBits);
        PutNumber(Steps(value, RoundSteps));
    } else {
        PutBits(Float, KindBits);
        PutBits(std::bit_cast<std::uint32_t>(value), FloatBits);
    }
}

void StreamWriter::Put(Vec2 value) {
    PutBits(Pair, KindBits);
    Put(value.x);
    Put(value.y);
}

void StreamWriter::Put(Vec3 value) {
    if (value == NoPosition) {
        PutBits(Nowhere, KindBits);
        return;
    }
    if (!glm::all(glm::lessThan(glm::abs(value), Vec3(FarthestPoint)))) {
        PutBits(Point, KindBits);
        PutBits(WholeFloatsWidth, PointWidthBits);
        for (int axis = 0; axis < 3; ++axis) {
            PutBits(std::bit_cast<std::uint32_t>(value[axis]), FloatBits);
        }
        return;
    }
    const glm::ivec3 point(glm::round(value * PointSteps));
    Kind kind = Point;
    glm::ivec3 steps = point;
    const auto consider = [&](Kind other, glm::ivec3 otherSteps) {
        if (WidthOf(otherSteps) < WidthOf(steps)) {
            kind = other;
            steps = otherSteps;
        }
    };
    if (firstPoint) {
        consider(Nearby, point - *firstPoint);
        if (point % RoughStep == glm::ivec3(0)) {
            consider(Rough, point / RoughStep - *firstPoint / RoughStep);
        }
    }
    const int width = WidthOf(steps);
    PutBits(kind, KindBits);
    PutBits(width, PointWidthBits);
    for (int axis = 0; axis < 3; ++axis) {
        PutBits(Zigzag(steps[axis]), width);
    }
    firstPoint = firstPoint.value_or(point);
}

void StreamWriter::Put(Quat value) {
    const float length = glm::length(value);
    const Quat unit = std::isnormal(length) ? value / length : Quat(1, 0, 0, 0);
    const std::array parts{unit.x, unit.y, unit.z, unit.w};
    const auto largest = std::ranges::max_element(parts, {}, [](float part) { return std::abs(part); });
    PutBits(Rotation, KindBits);
    PutBits(largest - parts.begin(), PartIndexBits);
    for (auto part = parts.begin(); part != parts.end(); ++part) {
        if (part != largest) {
            // Negating all four parts gives the same rotation, so the largest can be taken as positive.
            const int steps = Steps(*largest < 0 ? -*part : *part, PartSteps);
            PutBits(steps != 0, 1);
            PutBits(Zigzag(steps), steps != 0 ? PartBits : 0);
        }
    }
}

void StreamWriter::PutNumber(int value) {
    const std::uint32_t bits = Zigzag(value);
    const auto width = std::ranges::lower_bound(NumberWidths, static_cast<int>(std::bit_width(bits)));
    PutBits(width - NumberWidths.begin(), NumberSizeBits);
    PutBits(bits, *width);
}

void StreamWriter::PutBits(std::uint32_t bits, int count) {
    while (count > 0) {
        const int used = static_cast<int>(bitCount % 8);
        const int fitting = std::min(count, 8 - used);
        if (used == 0) {
            bytes.push_back(0);
        }
        bytes.back() = static_cast<char>(bytes.back() | ((bits & ((1u << fitting) - 1)) << used));
        bits >>= fitting;
        count -= fitting;
        bitCount += fitting;
    }
}

bool StreamReader::EndSection() {
    bool complete = std::exchange(sound, true);
    while (SkipAnyValue()) {
        complete = false;
    }
    return TakeBits(KindBits) == End && !overrun && complete;
}

bool StreamReader::SkipAnyValue() {
    switch (StreamReader(*this).TakeBits(KindBits)) {
        case False:
        case True: return Skip<bool>();
        case Byte: return Skip<std::uint8_t>();
        case Int: return Skip<int>();
        case Zero:
        case Round:
        case Float: return Skip<float>();
        case Pair: return Skip<Vec2>();
        case Point:
        case Nearby:
        case Rough:
        case Nowhere: return Skip<Vec3>();
        case Rotation: return Skip<Quat>();
        default: return false;
    }
}

bool StreamReader::Take(bool& value) {
    const std::uint32_t kind = TakeBits(KindBits);
    value = kind == True;
    return kind == True || kind == False;
}

bool StreamReader::Take(std::uint8_t& value) {
    const std::uint32_t kind = TakeBits(KindBits);
    value = static_cast<std::uint8_t>(TakeBits(8));
    return kind == Byte;
}

bool StreamReader::Take(int& value) {
    const std::uint32_t kind = TakeBits(KindBits);
    value = TakeNumber();
    return kind == Int;
}

bool StreamReader::Take(float& value) {
    switch (TakeBits(KindBits)) {
        case Zero: value = 0; return true;
        case Round: value = static_cast<float>(TakeNumber()) / RoundSteps; return true;
        case Float: value = TakeWholeFloat(); return true;
        default: return false;
    }
}

bool StreamReader::Take(Vec2& value) {
    return TakeBits(KindBits) == Pair && Take(value.x) && Take(value.y);
}

bool StreamReader::Take(Vec3& value) {
    const std::uint32_t kind = TakeBits(KindBits);
    if (kind != Point && kind != Nearby && kind != Rough) {
        value = NoPosition;
        return kind == Nowhere;
    }
    const auto width = static_cast<int>(TakeBits(PointWidthBits));
    if (width == WholeFloatsWidth) {
        value = {TakeWholeFloat(), TakeWholeFloat(), TakeWholeFloat()};
        return true;
    }
    const int unit = kind == Rough ? RoughStep : 1;
    glm::ivec3 point = kind == Point ? glm::ivec3(0) : firstPoint.value_or(glm::ivec3(0)) / unit;
    for (int axis = 0; axis < 3; ++axis) {
        point[axis] += Unzigzag(TakeBits(width));
    }
    if (kind != Rough) {
        firstPoint = firstPoint.value_or(point);
    }
    value = Vec3(point) * static_cast<float>(unit) / PointSteps;
    return true;
}

bool StreamReader::Take(Quat& value) {
    if (TakeBits(KindBits) != Rotation) {
        return false;
    }
    const std::uint32_t largest = TakeBits(PartIndexBits);
    std::array<float, 4> parts{};
    float squares = 0;
    for (std::uint32_t index = 0; index < parts.size(); ++index) {
        if (index != largest && TakeBits(1) != 0) {
            parts[index] = static_cast<float>(Unzigzag(TakeBits(PartBits))) / PartSteps;
            squares += parts[index] * parts[index];
        }
    }
    parts[largest] = std::sqrt(std::max(0.0f, 1 - squares));
    value = glm::normalize(Quat(parts[3], parts[0], parts[1], parts[2]));
    return true;
}

int StreamReader::TakeNumber() {
    return Unzigzag(TakeBits(NumberWidths[TakeBits(NumberSizeBits)]));
}

float StreamReader::TakeWholeFloat() {
    const auto value = std::bit_cast<float>(TakeBits(FloatBits));
    return std::isnan(value) ? 0 : value;
}

std::uint32_t StreamReader::TakeBits(int count) {
    if (overrun || bitPosition + count > 8 * bytes.size()) {
        overrun = true;
        return 0;
    }
    std::uint32_t bits = 0;
    for (int taken = 0; taken < count;) {
        const int used = static_cast<int>(bitPosition % 8);
        const int fitting = std::min(count - taken, 8 - used);
        const std::uint32_t byte = static_cast<std::uint8_t>(bytes[bitPosition / 8]);
        bits |= ((byte >> used) & ((1u << fitting) - 1)) << taken;
        taken += fitting;
        bitPosition += fitting;
    }
    return bits;
}

}  // namespace Online
