/*
 * Writes values as a tight string of bits and reads them back, leaving out those that the other
 * end should already know. Both ends identify a value only by its position in the section, so
 * Write and Read must name the same values in the same order. On the way out, Omit compares each
 * value with the StreamMemory, and PutBits stores what has to be sent. On the way in, TakeValue
 * takes either written bits or the remembered value. BeginSection comes before a section's values
 * and EndSection after them.
 */
#include "online/relay/state_stream.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <numbers>
#include <utility>

#include "online/relay/plausible.h"

namespace Online {

using Engine::Quat;
using Engine::Vec2;
using Engine::Vec3;

namespace {

// These numbers travel in the stream, so both ends need the same order. End has to be 0, because
// TakeBits returns 0 when the bytes run out, and the loops over a section then stop.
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
    Rough,
    Same
};

constexpr int KindBits = 4;
/// An unchanged value is sent again this many times and then left out, except in every `RoundsToReminder`th round.
constexpr int RepeatsBeforeRest = 3;
constexpr int RoundsToReminder = 10;
constexpr int OmissionBits = 3;
constexpr int MostOmissions = 1 << OmissionBits;

constexpr int FloatBits = 32;
constexpr int NumberSizeBits = 2;
constexpr std::array NumberWidths{3, 10, 23, 32};  ///< bits; 10 hold a float of 1, and 23 most view ids

constexpr float RoundSteps = 256;  ///< per unit
constexpr float LargestRound = 512;

constexpr float PointSteps = 512;  ///< per metre
constexpr int RoughStep = 64;      ///< in point steps
constexpr int PointWidthBits = 5;

constexpr int PartIndexBits = 2;
constexpr int PartBits = 14;
/// In a unit quaternion, every component but the largest is at most the square root of a half. Spread the available
/// steps over that range.
constexpr float PartSteps = ((1 << (PartBits - 1)) - 1) * std::numbers::sqrt2_v<float>;

// Interleaves the signs, so that small counts of either sign need few bits: 0, -1, 1 and -2 become
// 0, 1, 2 and 3.
std::uint32_t Zigzag(int value) {
    return (static_cast<std::uint32_t>(value) << 1) ^ static_cast<std::uint32_t>(value >> 31);
}

int Unzigzag(std::uint32_t bits) {
    return static_cast<int>((bits >> 1) ^ (0 - (bits & 1)));
}

int Steps(float value, float stepsPerUnit) {
    return static_cast<int>(std::lround(value * stepsPerUnit));
}

struct PackedRotation {
    std::uint32_t largest = 0;  ///< index of the component that is computed from the others
    std::array<int, 4> steps{};
};

PackedRotation Pack(Quat rotation) {
    const float length = glm::length(rotation);
    // A length of zero, infinity or NaN cannot be divided out, so such a rotation becomes the
    // identity.
    const Quat unit = std::isnormal(length) ? rotation / length : Quat(1, 0, 0, 0);
    const std::array parts{unit.x, unit.y, unit.z, unit.w};
    const auto largest = std::ranges::max_element(parts, {}, [](float part) { return std::abs(part); });
    PackedRotation packed{.largest = static_cast<std::uint32_t>(largest - parts.begin())};
    for (std::size_t index = 0; index < parts.size(); ++index) {
        // Negating all four components gives the same rotation. So make the largest one positive: then its sign need
        // not be sent.
        packed.steps[index] =
            index == packed.largest ? 0 : Steps(*largest < 0 ? -parts[index] : parts[index], PartSteps);
    }
    return packed;
}

Quat Unpack(const PackedRotation& packed) {
    std::array<float, 4> parts{};
    float squares = 0;
    for (std::size_t index = 0; index < parts.size(); ++index) {
        parts[index] = static_cast<float>(packed.steps[index]) / PartSteps;
        squares += parts[index] * parts[index];
    }
    // The squares of three received parts can add up to more than 1. Without the max, the root
    // would then be NaN.
    parts[packed.largest] = std::sqrt(std::max(0.0f, 1 - squares));
    // The constructor takes w first, while the parts are in the order x, y, z, w.
    return glm::normalize(Quat(parts[3], parts[0], parts[1], parts[2]));
}

/// The number of bits that is enough for each of the three axes.
int WidthOf(glm::ivec3 steps) {
    return std::bit_width(Zigzag(steps.x) | Zigzag(steps.y) | Zigzag(steps.z));
}

}  // namespace

// 0.3 becomes 77 / 256 = 0.30078125. Dividing by a power of two is exact, so PutFloat can
// recognize the result and send it as a Round.
float Coarse(float value) {
    return std::round(value * RoundSteps) / RoundSteps;
}

Vec3 Coarse(Vec3 point) {
    constexpr float StepsPerMetre = PointSteps / RoughStep;
    return glm::round(point * StepsPerMetre) / StepsPerMetre;
}

void StreamWriter::BeginSection(StreamMemory& sent) {
    memory = &sent;
    memory->round = (memory->round + 1) % RoundsToReminder;
}

// Values left out at the end need their Same too, or the reader would find fewer values than it
// asks for. If nothing was written at all, they are dropped and only End remains.
bool StreamWriter::EndSection() {
    if (saysAnything) {
        PutOmissions();
    }
    PutBits(End, KindBits);
    firstPoint.reset();
    memory = nullptr;
    valueCount = 0;
    omissions = 0;
    return std::exchange(saysAnything, false);
}

// A new value goes out in its own round and in the next three. In a section that never changes,
// rounds 1 to 4 are written and 5 to 9 left out. In the tenth, `memory->round` is back at 0 and
// everything is written again, which helps a receiver that has missed a value. Without a memory,
// nothing is left out.
bool StreamWriter::Omit(const StreamMemory::Value& value) {
    if (memory) {
        StreamMemory::Entry& sent = memory->At(valueCount++);
        sent.repeats = sent.value == value ? sent.repeats + 1 : 0;
        sent.value = value;
        if (sent.repeats > RepeatsBeforeRest && memory->round != 0) {
            ++omissions;
            return true;
        }
    }
    // Same stands for the positions before this value, so it must be written first.
    PutOmissions();
    saysAnything = true;
    return false;
}

void StreamWriter::PutOmissions() {
    while (omissions > 0) {
        const int count = std::min(omissions, MostOmissions);
        PutBits(Same, KindBits);
        PutBits(count - 1, OmissionBits);
        omissions -= count;
    }
}

void StreamWriter::Put(bool value) {
    if (!Omit(value)) {
        PutBits(value ? True : False, KindBits);
    }
}

void StreamWriter::Put(std::uint8_t value) {
    if (!Omit(value)) {
        PutBits(Byte, KindBits);
        PutBits(value, 8);
    }
}

void StreamWriter::Put(int value) {
    if (!Omit(value)) {
        PutBits(Int, KindBits);
        PutNumber(value);
    }
}

void StreamWriter::Put(float value) {
    if (!Omit(value)) {
        PutFloat(value);
    }
}

void StreamWriter::Put(Vec2 value) {
    if (!Omit(value)) {
        PutBits(Pair, KindBits);
        PutFloat(value.x);
        PutFloat(value.y);
    }
}

void StreamWriter::Put(Vec3 value) {
    Put(std::optional(value));
}

void StreamWriter::Put(const std::optional<Vec3>& value) {
    if (!value || !IsWithinReach(*value)) {
        if (!Omit(std::optional<Vec3>())) {
            PutBits(Nowhere, KindBits);
        }
        return;
    }
    const glm::ivec3 point(glm::round(*value * PointSteps));
    if (!Omit(std::optional(Vec3(point) / PointSteps))) {
        PutPoint(point);
    }
    // Set only after PutPoint, which must not measure the first point from itself. An omitted
    // point counts too, as it does in StreamReader::TakeValue; otherwise the two ends would
    // measure Nearby and Rough from different points.
    firstPoint = firstPoint.value_or(point);
}

// Suppose that the first point has x = 5000 and this one x = 6400 (12.5 m), and that the other
// axes are 0. Point needs 14 bits for zigzag 12800, and Nearby 12 for 2800. Rough needs 6, because
// 100 - 78 = 22 has zigzag 44, so it is chosen. On a tie, the kind considered earlier stays.
void StreamWriter::PutPoint(glm::ivec3 point) {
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
}

void StreamWriter::Put(Quat value) {
    const PackedRotation packed = Pack(value);
    if (Omit(Unpack(packed))) {
        return;
    }
    PutBits(Rotation, KindBits);
    PutBits(packed.largest, PartIndexBits);
    for (std::uint32_t index = 0; index < packed.steps.size(); ++index) {
        const int steps = packed.steps[index];
        if (index != packed.largest) {
            // A part of 0 costs a single bit, so the identity takes 9 bits including its kind, and
            // a rotation with no such part takes 51.
            PutBits(steps != 0, 1);
            PutBits(Zigzag(steps), steps != 0 ? PartBits : 0);
        }
    }
}

void StreamWriter::PutFloat(float value) {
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

void StreamWriter::PutNumber(int value) {
    const std::uint32_t bits = Zigzag(value);
    // The widths ascend and end at 32, so one is always found. The number 5 has zigzag 10, which
    // is 4 bits long and is sent in 10.
    const auto width = std::ranges::lower_bound(NumberWidths, static_cast<int>(std::bit_width(bits)));
    PutBits(width - NumberWidths.begin(), NumberSizeBits);
    PutBits(bits, *width);
}

// Fills each byte from its lowest bit and splits what does not fit. If 4 bits of a byte are used,
// a count of 10 puts 4 more into it and 6 into a new one.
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

// Runs through the section on a copy that shares the memory, so its values are remembered even if
// the caller does not read them. This reader itself does not move, so EndSection is still needed
// to get past the section.
bool StreamReader::BeginSection(StreamMemory& received) {
    memory = &received;
    StreamReader ahead = *this;
    bool isKnown = !ahead.IsAtEnd();
    while (!ahead.IsAtEnd()) {
        // TakeValue stands before the && because it must run each time; otherwise the loop would
        // not advance. Index 0 is a value that has never arrived.
        isKnown = ahead.TakeValue().index() != 0 && isKnown;
    }
    return isKnown && !ahead.isBroken;
}

bool StreamReader::EndSection() {
    // A failed Read affects only its own section. `isBroken` stays set, however, since nobody can
    // tell where the next section starts.
    bool complete = std::exchange(sound, true);
    while (!IsAtEnd()) {
        TakeValue();
        complete = false;
    }
    firstPoint.reset();
    memory = nullptr;
    valueCount = 0;
    return TakeBits(KindBits) == End && !isBroken && complete;
}

std::uint32_t StreamReader::NextKind() const {
    return StreamReader(*this).TakeBits(KindBits);
}

bool StreamReader::IsAtEnd() const {
    return isBroken || (omissions == 0 && NextKind() == End);
}

StreamMemory::Value StreamReader::TakeValue() {
    if (omissions == 0 && NextKind() == Same) {
        TakeBits(KindBits);
        omissions = static_cast<int>(TakeBits(OmissionBits)) + 1;
    }
    StreamMemory::Entry unremembered;
    StreamMemory::Entry& entry = memory ? memory->At(valueCount++) : unremembered;
    if (omissions > 0) {
        --omissions;
    } else if (StreamMemory::Value written = TakeWritten(); !isBroken) {
        // Remember only plausible values. Later sections may leave the value out, and then the remembered one is used
        // again.
        entry.value = std::move(written);
    }
    if (const auto* place = std::get_if<std::optional<Vec3>>(&entry.value); place && *place && !isBroken) {
        firstPoint = firstPoint.value_or(glm::ivec3(**place * PointSteps));
    }
    return entry.value;
}

StreamMemory::Value StreamReader::TakeWritten() {
    const std::uint32_t kind = TakeBits(KindBits);
    switch (kind) {
        case False:
        case True: return kind == True;
        case Byte: return static_cast<std::uint8_t>(TakeBits(8));
        case Int: return TakeNumber();
        case Zero:
        case Round:
        case Float: return TakeFloat(kind);
        // The braces guarantee that x is taken before y.
        case Pair: return Vec2{TakeFloat(TakeBits(KindBits)), TakeFloat(TakeBits(KindBits))};
        case Point:
        case Nearby:
        case Rough: return std::optional(TakePoint(kind));
        case Nowhere: return std::optional<Vec3>();
        case Rotation: return TakeRotation();
        // End gets here if more values are asked for than the section has. Read tries that on a
        // copy first, so this reader stays intact and can still move on to the next section.
        default: isBroken = true; return {};
    }
}

float StreamReader::TakeFloat(std::uint32_t kind) {
    float value = 0;
    switch (kind) {
        case Zero: break;
        case Round: value = static_cast<float>(TakeNumber()) / RoundSteps; break;
        case Float: value = std::bit_cast<float>(TakeBits(FloatBits)); break;
        default: isBroken = true;
    }
    isBroken = isBroken || !IsPlausible(value);
    return value;
}

Vec3 StreamReader::TakePoint(std::uint32_t kind) {
    const auto width = static_cast<int>(TakeBits(PointWidthBits));
    const int unit = kind == Rough ? RoughStep : 1;
    const glm::ivec3 start = kind == Point ? glm::ivec3(0) : firstPoint.value_or(glm::ivec3(0)) / unit;
    Vec3 point;
    for (int axis = 0; axis < 3; ++axis) {
        const int steps = Unzigzag(TakeBits(width));
        point[axis] =
            (static_cast<float>(start[axis]) + static_cast<float>(steps)) * static_cast<float>(unit) / PointSteps;
    }
    isBroken = isBroken || !IsWithinReach(point);
    return point;
}

Quat StreamReader::TakeRotation() {
    PackedRotation packed{.largest = TakeBits(PartIndexBits)};
    for (std::uint32_t index = 0; index < packed.steps.size(); ++index) {
        if (index != packed.largest && TakeBits(1) != 0) {
            packed.steps[index] = Unzigzag(TakeBits(PartBits));
        }
    }
    return Unpack(packed);
}

int StreamReader::TakeNumber() {
    return Unzigzag(TakeBits(NumberWidths[TakeBits(NumberSizeBits)]));
}

std::uint32_t StreamReader::TakeBits(int count) {
    // Takes nothing if too few bits are left, and returns 0 from then on. So the callers can
    // finish their work and leave it to `isBroken` to reject the result.
    if (isBroken || bitPosition + count > 8 * bytes.size()) {
        isBroken = true;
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
