/*
 * Turns honest relay values into hostile ones by chance while keeping their type. A call on a
 * RelayValue visits its content and picks the overload for that type; arrays and tables send their
 * elements back through the same call, so nested values are distorted to the last level. Numbers
 * and strings keep their value in about 4 of 10 cases, so that some of a message stays plausible.
 */
#pragma once

#include <cmath>
#include <cstdint>
#include <limits>
#include <optional>
#include <string>

#include "engine/core/random.h"
#include "online/relay/relay_value.h"

namespace Testing {

/// Returns each value as it was, or one of the same type that no honest game sends.
class Distorter {
public:
    explicit Distorter(Engine::Random& dice) : dice(dice) {}

    bool operator()(bool) const { return dice.Chance(0.5f); }
    std::uint8_t operator()(std::uint8_t) const { return static_cast<std::uint8_t>(dice.Int(0, 256)); }
    int operator()(int value) const { return PickFor(value, {0, -1, 1, 1000, -70'000, Lowest<int>, Highest<int>}); }
    std::int64_t operator()(std::int64_t value) const {
        return PickFor(value, {0, -1, Lowest<std::int64_t>, Highest<std::int64_t>});
    }
    // Besides the plainly absurd values, 1e-30 becomes 0 when squared and 3e38 becomes infinite
    // when doubled.
    float operator()(float value) const {
        return PickFor(value, {0, -1, 1e-30f, 50, -2400, 9e5f, -1e30f, 3e38f, Engine::Infinity, std::nanf("")});
    }
    double operator()(double value) const { return PickFor(value, {0, -1e300, 1e300, double{Engine::Infinity}}); }
    // Offers an empty text, bytes that are not valid UTF-8, an unclosed tag and an overlong text.
    std::string operator()(const std::string& value) const {
        return PickFor(value, {"", "\xff\xfe", "<b>", std::string(400, 'x')});
    }
    // Each part is drawn separately, so a vector may be wrong in one axis only.
    Engine::Vec2 operator()(Engine::Vec2 value) const { return {(*this)(value.x), (*this)(value.y)}; }
    Engine::Vec3 operator()(Engine::Vec3 value) const { return {(*this)(value.x), (*this)(value.y), (*this)(value.z)}; }
    // An empty value is treated as the zero vector, so it can come back filled.
    std::optional<Engine::Vec3> operator()(const std::optional<Engine::Vec3>& value) const {
        return dice.Chance(0.1f) ? std::nullopt : std::optional((*this)(value.value_or(Engine::Vec3(0))));
    }
    // The changed parts are not normalised, so the result need not be a rotation.
    Engine::Quat operator()(const Engine::Quat& value) const {
        return dice.Chance(0.5f) ? value
                                 : Engine::Quat((*this)(value.w), (*this)(value.x), (*this)(value.y), (*this)(value.z));
    }
    Online::ActorNumber operator()(Online::ActorNumber) const { return {dice.Int(-1, 6)}; }
    std::monostate operator()(std::monostate) const { return {}; }
    Online::RelayArray operator()(const Online::RelayArray& values) const {
        Online::RelayArray distorted;
        for (const Online::RelayValue& value : values) {
            distorted.push_back((*this)(value));
        }
        return distorted;
    }
    // Keeps the keys, so the receiver still finds each entry.
    Online::RelayTable operator()(const Online::RelayTable& values) const {
        Online::RelayTable distorted;
        for (const Online::RelayTable::Entry& entry : values.Entries()) {
            distorted.Set(entry.key, (*this)(entry.value));
        }
        return distorted;
    }
    Online::RelayValue operator()(const Online::RelayValue& value) const {
        return std::visit([this](const auto& content) { return Online::RelayValue((*this)(content)); },
                          value.GetContent());
    }

private:
    // For integers only: for floating-point types, min() is the smallest positive number.
    template <class T>
    static constexpr T Lowest = std::numeric_limits<T>::min();
    template <class T>
    static constexpr T Highest = std::numeric_limits<T>::max();

    // type_identity_t keeps the list out of the deduction, so T comes from the value alone and a
    // literal such as 50 converts to float.
    template <class T>
    T PickFor(const T& value, std::initializer_list<std::type_identity_t<T>> others) const {
        return dice.Chance(0.4f) ? value : dice.Pick(others);
    }

    // Not owned; it has to outlive the distorter.
    Engine::Random& dice;
};

}  // namespace Testing
