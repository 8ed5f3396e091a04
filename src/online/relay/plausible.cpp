/*
 * Walks a relay value recursively, through arrays and tables, and accepts it only if the floats,
 * vectors and rotations inside pass their range tests.
 */
#include "online/relay/plausible.h"

#include <algorithm>
#include <cmath>

namespace Online {

namespace {

constexpr float LargestNumber = 1e6f;
constexpr float UnitTolerance = 0.01f;

struct Judge {
    // A NaN compares false with everything, so this refuses it, just as it refuses an infinity.
    bool operator()(float number) const { return std::abs(number) <= LargestNumber; }
    bool operator()(double number) const { return std::isfinite(number); }
    bool operator()(Engine::Vec2 pair) const { return (*this)(pair.x) && (*this)(pair.y); }
    bool operator()(Engine::Vec3 point) const { return IsWithinReach(point); }
    bool operator()(const Engine::Quat& rotation) const { return std::abs(glm::length(rotation) - 1) <= UnitTolerance; }
    bool operator()(const RelayArray& values) const { return IsPlausible(values); }
    bool operator()(const RelayTable& values) const {
        return std::ranges::all_of(values.Entries(), [](const auto& entry) { return IsPlausible(entry.value); });
    }
    // Takes the content types that have no overload above, such as ints. A type newly added to the
    // content also lands here and passes unchecked until it gets its own overload.
    template <class Other>
    bool operator()(const Other&) const {
        return true;
    }
};

}  // namespace

// The limit is a box, not a sphere: (2500, -2500, 2500) passes although it is about 4330 m from
// the origin.
bool IsWithinReach(Engine::Vec3 point) {
    return glm::all(glm::lessThanEqual(glm::abs(point), Engine::Vec3(Reach)));
}

bool IsPlausible(float number) {
    return Judge()(number);
}

bool IsPlausible(const RelayValue& value) {
    return std::visit(Judge(), value.GetContent());
}

bool IsPlausible(const RelayArray& values) {
    return std::ranges::all_of(values, [](const RelayValue& value) { return IsPlausible(value); });
}

}  // namespace Online
