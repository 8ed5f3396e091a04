#pragma once

#include <initializer_list>
#include <vector>

namespace Engine {

/// A function given by keys: Curve{{0, 0}, {0.2f, 1}, {1, 0}}. It is constant before the first key and after the last.
class Curve {
public:
    struct Key {
        float time = 0;
        float value = 0;
    };

    Curve() = default;
    /// Joins the keys, which are in time order, by straight lines.
    Curve(std::initializer_list<Key> keys) : keys(keys) {}
    explicit Curve(std::vector<Key> keys) : keys(std::move(keys)) {}
    /// Joins the keys by a smooth line that never overshoots them.
    static Curve Smooth(std::vector<Key> keys);

    /// 0 for a curve without keys.
    float Evaluate(float time) const;
    const std::vector<Key>& Keys() const { return keys; }

private:
    float SlopeAt(std::size_t index) const;

    std::vector<Key> keys;
    bool smooth = false;
};

}  // namespace Engine
