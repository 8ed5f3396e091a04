/*
 * Computes on vectors, rotations and boxes without keeping any state; what smoothing must remember
 * sits in the caller's `velocity`. Directions pass through Normalized, which turns one that is too
 * short or not finite into zero, and the callers test for that zero and fall back to another axis,
 * the identity or an angle of 0. Turns from one direction to another combine Angle, for how far,
 * with TurnAxis, for which way, and AngleAxis makes the rotation.
 */
#include "engine/core/math.h"

#include <cmath>

namespace Engine {
namespace {

/// Shorter vectors have no usable direction.
constexpr float TinyLength = 1e-6f;
/// SmoothDamp has arrived when it is this close to its target.
constexpr float ArrivalDistance = 1e-4f;
// Keeps the division in SpringStep finite when the smooth time is 0 or negative.
constexpr float ShortestSmoothTime = 1e-4f;  ///< s

// A NaN length fails the comparison and an infinite one fails isfinite, so neither spreads into
// the result.
template <class Vector>
Vector UnitOrZero(Vector vector) {
    const float length = glm::length(vector);
    return length > TinyLength && std::isfinite(length) ? vector / length : Vector(0);
}

// With a limit of 2, (3, 4) has length 5 and is scaled by 0.4 to (1.2, 1.6). The limit must not be
// negative, or the vector flips.
template <class Vector>
Vector Shortened(Vector vector, float maxLength) {
    const float length = glm::length(vector);
    return length > maxLength ? vector * (maxLength / length) : vector;
}

/// Advances a critically damped spring by `deltaTime`, with the exact solution.
template <class Value>
Value SpringStep(Value current, Value target, Value& velocity, float smoothTime, float deltaTime) {
    // From 0 towards 10 at rest, with a smooth time of 1 and a step of 0.5, `rate` is 2, `decay`
    // 0.368, `offset` and `push` are both -10 and `remaining` is -7.36. The value becomes 2.64 and
    // the velocity 7.36.
    const float rate = 2 / std::max(smoothTime, ShortestSmoothTime);
    const float decay = std::exp(-rate * deltaTime);
    const Value offset = current - target;
    const Value push = (velocity + offset * rate) * deltaTime;
    const Value remaining = (offset + push) * decay;
    velocity = (velocity - push * rate) * decay;

    // The product turns negative once the step has passed the target. It is 0 when the step starts
    // on the target, which drops any leftover velocity.
    const bool overshot = glm::dot(offset, remaining) <= 0;
    if (overshot || glm::length(remaining) < ArrivalDistance) {
        velocity = Value(0);
        return target;
    }
    return target + remaining;
}

/// The axis about which `from` turns towards `to`; if they are parallel, any perpendicular one.
Vec3 TurnAxis(Vec3 from, Vec3 to) {
    // Both inputs are made unit vectors first, so whether they count as parallel depends on their
    // angle and not on their lengths.
    const Vec3 axis = Normalized(glm::cross(Normalized(from), Normalized(to)));
    return axis == Vec3(0) ? Perpendicular(from) : axis;
}

// A quaternion and its negative are the same rotation; taking the one on the reference's side
// makes a blend go the short way round.
Quat NearestTo(Quat reference, Quat rotation) {
    return glm::dot(reference, rotation) < 0 ? -rotation : rotation;
}

}  // namespace

int RoundToInt(double value) {
    if (std::isnan(value)) {
        return 0;
    }
    using Limits = std::numeric_limits<int>;
    // Clamps while still a double, because casting a value outside the range of int is undefined.
    // NaN would pass through the clamp, hence the test above.
    return static_cast<int>(std::clamp<double>(std::nearbyint(value), Limits::min(), Limits::max()));
}

float Repeat(float value, float length) {
    const float wrapped = value - std::floor(value / length) * length;
    // Wrapping -0.000001 by 360 rounds to 360 itself in a float; this turns it into 0, so the
    // result stays below `length`.
    return wrapped >= length || wrapped < 0 ? 0 : wrapped;
}

// From 350 to 10 the difference of -340 wraps to 20; from 10 to 350 it wraps to 340 and becomes
// -20. Opposite angles give 180, not -180.
float DeltaAngle(float from, float to) {
    const float turn = Repeat(to - from, 360);
    return turn > 180 ? turn - 360 : turn;
}

float MoveTowards(float current, float target, float maxStep) {
    if (std::abs(target - current) <= maxStep) {
        return target;
    }
    return target > current ? current + maxStep : current - maxStep;
}

float SmoothDamp(float current, float target, float& velocity, float smoothTime, float deltaTime) {
    return SpringStep(current, target, velocity, smoothTime, deltaTime);
}

bool IsFinite(Vec3 vector) {
    return std::isfinite(vector.x) && std::isfinite(vector.y) && std::isfinite(vector.z);
}

bool IsFinite(Quat rotation) {
    return IsFinite(Vec3(rotation.x, rotation.y, rotation.z)) && std::isfinite(rotation.w);
}

Vec3 Normalized(Vec3 vector) {
    return UnitOrZero(vector);
}

Vec2 Normalized(Vec2 vector) {
    return UnitOrZero(vector);
}

Vec3 ClampLength(Vec3 vector, float maxLength) {
    return Shortened(vector, maxLength);
}

Vec2 ClampLength(Vec2 vector, float maxLength) {
    return Shortened(vector, maxLength);
}

Vec3 Project(Vec3 vector, Vec3 direction) {
    const Vec3 unit = Normalized(direction);
    return unit * glm::dot(vector, unit);
}

// A zero normal projects to zero, so the vector comes back unchanged.
Vec3 ProjectOnPlane(Vec3 vector, Vec3 normal) {
    return vector - Project(vector, normal);
}

Vec3 Perpendicular(Vec3 vector) {
    const Vec3 unit = Normalized(vector);
    // Up serves unless the vector lies within about 26 degrees of the vertical, where its
    // projection could shrink to nothing.
    const Vec3 hint = std::abs(unit.y) < 0.9f ? Axis::Up : Axis::Right;
    return Normalized(ProjectOnPlane(hint, unit));
}

float Angle(Vec3 from, Vec3 to) {
    const Vec3 first = Normalized(from);
    const Vec3 second = Normalized(to);
    if (first == Vec3(0) || second == Vec3(0)) {
        return 0;
    }
    // Stays accurate near 0 and 180 degrees, where an arc cosine loses precision and gives NaN if
    // rounding lifts the dot product above 1.
    return Degrees(std::atan2(glm::length(glm::cross(first, second)), glm::dot(first, second)));
}

float SignedAngle(Vec3 from, Vec3 to, Vec3 axis) {
    const float angle = Angle(from, to);
    return glm::dot(glm::cross(from, to), axis) < 0 ? -angle : angle;
}

Vec3 Slerp(Vec3 from, Vec3 to, float factor) {
    const float fromLength = glm::length(from);
    const float toLength = glm::length(to);
    // Without two directions there is no turn to make, so the blend runs in a straight line.
    if (fromLength <= TinyLength || toLength <= TinyLength) {
        return Lerp(from, to, factor);
    }
    const Quat turn = AngleAxis(Angle(from, to) * Clamp01(factor), TurnAxis(from, to));
    return turn * (from / fromLength) * Lerp(fromLength, toLength, factor);
}

Vec3 MoveTowards(Vec3 current, Vec3 target, float maxStep) {
    const float distance = glm::distance(current, target);
    // The test for 0 prevents a division by zero when the points coincide and `maxStep` is
    // negative.
    return distance <= maxStep || distance == 0 ? target : current + (target - current) * (maxStep / distance);
}

Vec3 RotateTowards(Vec3 current, Vec3 target, float maxDegrees) {
    return AngleAxis(std::min(Angle(current, target), maxDegrees), TurnAxis(current, target)) * current;
}

Vec3 SmoothDamp(Vec3 current, Vec3 target, Vec3& velocity, float smoothTime, float deltaTime) {
    return SpringStep(current, target, velocity, smoothTime, deltaTime);
}

Quat Euler(float pitch, float yaw, float roll) {
    return glm::angleAxis(Radians(yaw), Axis::Up) * glm::angleAxis(Radians(pitch), Axis::Right) *
           glm::angleAxis(Radians(roll), Axis::Forward);
}

Quat Euler(Vec3 degrees) {
    return Euler(degrees.x, degrees.y, degrees.z);
}

// Pitch is measured against the level part of the forward axis, which is never negative, so it
// lies within 90 degrees of level before wrapping. Euler(100, 0, 0) therefore reads back as (80,
// 180, 180): other angles, same rotation.
Vec3 EulerAngles(Quat rotation) {
    const glm::dmat3 axes = glm::mat3_cast(glm::normalize(glm::dquat(rotation)));
    const glm::dvec3& right = axes[0];
    const glm::dvec3& up = axes[1];
    const glm::dvec3& forward = axes[2];
    const double level = std::hypot(forward.x, forward.z);

    glm::dvec3 radians(std::atan2(-forward.y, level), 0, 0);
    constexpr double LeastLevel = 1e-5;
    // Yaw and roll come from components that shrink with `level`, so close to the vertical they
    // would be mostly rounding noise.
    if (level > LeastLevel) {
        radians.y = std::atan2(forward.x, forward.z);
        radians.z = std::atan2(right.y, up.y);
    } else {
        // Looking straight up or down, yaw and roll are the same turn, which counts as yaw.
        radians.y = std::atan2(-right.z, right.x);
    }

    // Rounding noise just below 0 must not read back as almost 360.
    constexpr double Noise = 1e-6;  // radians
    const auto wrap = [](double angle) {
        return std::abs(angle) < Noise ? 0 : Repeat(float(glm::degrees(angle)), 360);
    };
    return {wrap(radians.x), wrap(radians.y), wrap(radians.z)};
}

Quat AngleAxis(float degrees, Vec3 axis) {
    const Vec3 unit = Normalized(axis);
    return unit == Vec3(0) ? Quat() : glm::angleAxis(Radians(degrees), unit);
}

Quat LookRotation(Vec3 forward, Vec3 up) {
    const Vec3 ahead = Normalized(forward);
    if (ahead == Vec3(0)) {
        return {};
    }
    const Vec3 right = Normalized(glm::cross(Normalized(up), ahead));
    // `up` is zero or parallel to `forward` and cannot settle the roll, so the shortest turn from
    // +z decides it.
    if (right == Vec3(0)) {
        return FromToRotation(Axis::Forward, ahead);
    }
    return glm::normalize(glm::quat_cast(Mat3(right, glm::cross(ahead, right), ahead)));
}

Quat FromToRotation(Vec3 from, Vec3 to) {
    // Inverse kinematics calls this many times a frame, so angles up to 90 degrees avoid trigonometry.
    if (const float along = glm::dot(from, to); along > TinyLength) {
        // Adding the product of the lengths to the dot product halves the angle, as a quaternion
        // needs, and spares the inputs from being unit vectors. From (0, 0, 1) to (1, 0, 1), w is
        // 1.414 + 1 and y is 1: a half angle of 22.5 degrees for a turn of 45.
        const float lengths = std::sqrt(SquaredLength(from) * SquaredLength(to));
        return glm::normalize(Quat(lengths + along, glm::cross(from, to)));
    }
    return AngleAxis(Angle(from, to), TurnAxis(from, to));
}

float Angle(Quat from, Quat to) {
    const Quat turn = glm::conjugate(from) * to;
    // Ignoring the sign of w measures the shorter way round, so the result lies in 0..180.
    return Degrees(2 * std::atan2(glm::length(Vec3(turn.x, turn.y, turn.z)), std::abs(turn.w)));
}

Quat Lerp(Quat from, Quat to, float factor) {
    const float share = Clamp01(factor);
    return glm::normalize(from * (1 - share) + NearestTo(from, to) * share);
}

Quat Slerp(Quat from, Quat to, float factor) {
    return glm::normalize(glm::slerp(from, to, Clamp01(factor)));
}

Quat RotateTowards(Quat current, Quat target, float maxDegrees) {
    const float angle = Angle(current, target);
    // A negative limit leaves `current` in place, since Slerp clamps the share to 0; the vector
    // form would turn away from the target.
    return angle <= maxDegrees ? target : Slerp(current, target, maxDegrees / angle);
}

Mat4 Compose(Vec3 position, Quat rotation, Vec3 scale) {
    const Mat3 axes = glm::mat3_cast(rotation);
    return {Vec4(axes[0] * scale.x, 0), Vec4(axes[1] * scale.y, 0), Vec4(axes[2] * scale.z, 0), Vec4(position, 1)};
}

bool Rect::Contains(Vec2 point) const {
    return point.x >= min.x && point.x <= max.x && point.y >= min.y && point.y <= max.y;
}

// An empty box has its corners at opposite infinities, so the first point becomes both corners.
void Bounds::Add(Vec3 point) {
    min = glm::min(min, point);
    max = glm::max(max, point);
}

void Bounds::Add(const Bounds& other) {
    min = glm::min(min, other.min);
    max = glm::max(max, other.max);
}

bool Bounds::Contains(Vec3 point) const {
    return Intersects({point, point});
}

// Boxes that merely touch count as intersecting, which also makes Contains include the faces.
bool Bounds::Intersects(const Bounds& other) const {
    return glm::all(glm::lessThanEqual(min, other.max)) && glm::all(glm::lessThanEqual(other.min, max));
}

Vec3 Bounds::ClosestPoint(Vec3 point) const {
    return glm::min(glm::max(point, min), max);
}

Bounds Bounds::Transformed(const Mat4& matrix) const {
    // The centre of an empty box would be infinity minus infinity, which is NaN.
    if (IsEmpty()) {
        return {};
    }
    const Vec3 center = TransformPoint(matrix, Center());
    // Absolute columns add up how far each axis can reach: half sizes of 1 turned 45 degrees about
    // +y reach 0.707 + 0.707 = 1.414 along x.
    const Mat3 spread(glm::abs(Vec3(matrix[0])), glm::abs(Vec3(matrix[1])), glm::abs(Vec3(matrix[2])));
    const Vec3 extents = spread * Extents();
    return {center - extents, center + extents};
}

}  // namespace Engine
