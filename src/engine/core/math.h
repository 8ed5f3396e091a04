/// Maths in the game's frame: left-handed, +x right, +y up, +z forward (north), metres and degrees.
/// Positive pitch looks down; positive yaw and positive signed angles turn right.
#pragma once

#include <algorithm>
#include <limits>

#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>

namespace Engine {

using Vec2 = glm::vec2;  ///< Vectors start as zero, rotations and matrices as the identity.
using Vec3 = glm::vec3;
using Vec4 = glm::vec4;
using Quat = glm::quat;
using Mat3 = glm::mat3;
using Mat4 = glm::mat4;

inline constexpr float Pi = 3.14159265358979323846f;
inline constexpr float Infinity = std::numeric_limits<float>::infinity();

namespace Axis {
inline constexpr Vec3 Right{1, 0, 0};
inline constexpr Vec3 Up{0, 1, 0};
inline constexpr Vec3 Forward{0, 0, 1};
}  // namespace Axis

// ---- Numbers

constexpr float Radians(float degrees) {
    return degrees * (Pi / 180);
}

constexpr float Degrees(float radians) {
    return radians * (180 / Pi);
}

constexpr float Clamp(float value, float low, float high) {
    if (value < low) {
        return low;
    }
    return value > high ? high : value;
}

constexpr float Clamp01(float value) {
    return Clamp(value, 0, 1);
}

/// Every Lerp and Slerp clamps its factor to 0..1.
constexpr float Lerp(float from, float to, float factor) {
    return from + (to - from) * Clamp01(factor);
}

/// Where `value` lies between `from` and `to`, clamped to 0..1; 0 if they are equal.
constexpr float InverseLerp(float from, float to, float value) {
    return from == to ? 0 : Clamp01((value - from) / (to - from));
}

/// Like InverseLerp, but eased at both ends.
constexpr float SmoothStep(float from, float to, float value) {
    const float share = InverseLerp(from, to, value);
    return share * share * (3 - 2 * share);
}

/// Rounds halves to the even neighbour. Saturates at the ends of int; NaN gives 0.
int RoundToInt(double value);
/// Wraps a value into 0..length, also a negative one.
float Repeat(float value, float length);
/// The shortest turn from one angle to another, -180..180.
float DeltaAngle(float from, float to);
float MoveTowards(float current, float target, float maxStep);
/// Critically damped approach. It never overshoots and ends exactly on the target. The caller keeps `velocity` from one
/// call to the next.
float SmoothDamp(float current, float target, float& velocity, float smoothTime, float deltaTime);

// ---- Vectors

inline Vec2 Lerp(Vec2 from, Vec2 to, float factor) {
    return from + (to - from) * Clamp01(factor);
}

inline Vec3 Lerp(Vec3 from, Vec3 to, float factor) {
    return from + (to - from) * Clamp01(factor);
}

inline float SquaredLength(Vec3 vector) {
    return glm::dot(vector, vector);
}

/// The vector with its height removed.
inline Vec3 Flat(Vec3 vector) {
    return {vector.x, 0, vector.z};
}

/// The vector's place on a map: (x, z).
inline Vec2 XZ(Vec3 vector) {
    return {vector.x, vector.z};
}

bool IsFinite(Vec3 vector);
bool IsFinite(Quat rotation);
/// A unit vector, or zero for one too short to have a direction.
Vec3 Normalized(Vec3 vector);
Vec2 Normalized(Vec2 vector);
Vec3 ClampLength(Vec3 vector, float maxLength);
Vec2 ClampLength(Vec2 vector, float maxLength);
Vec3 Project(Vec3 vector, Vec3 direction);
Vec3 ProjectOnPlane(Vec3 vector, Vec3 normal);
/// Some unit vector at a right angle to the given one.
Vec3 Perpendicular(Vec3 vector);
/// 0..180; 0 when either is zero.
float Angle(Vec3 from, Vec3 to);
/// -180..180, positive when the turn about `axis` is to the right.
float SignedAngle(Vec3 from, Vec3 to, Vec3 axis);
/// Turns the direction and blends the length. Safe for zero and opposite vectors.
Vec3 Slerp(Vec3 from, Vec3 to, float factor);
Vec3 MoveTowards(Vec3 current, Vec3 target, float maxStep);
/// Turns by at most `maxDegrees` and keeps the length.
Vec3 RotateTowards(Vec3 current, Vec3 target, float maxDegrees);
Vec3 SmoothDamp(Vec3 current, Vec3 target, Vec3& velocity, float smoothTime, float deltaTime);

// ---- Rotations

/// Applies roll (z), then pitch (x), then yaw (y).
Quat Euler(float pitch, float yaw, float roll);
Quat Euler(Vec3 degrees);
/// The inverse of Euler, each angle in 0..360.
Vec3 EulerAngles(Quat rotation);
Quat AngleAxis(float degrees, Vec3 axis);
/// Turns +z to `forward`. A zero `forward` gives the identity.
Quat LookRotation(Vec3 forward, Vec3 up = Axis::Up);
/// The shortest rotation that takes one direction to the other.
Quat FromToRotation(Vec3 from, Vec3 to);
float Angle(Quat from, Quat to);
Quat Lerp(Quat from, Quat to, float factor);
Quat Slerp(Quat from, Quat to, float factor);
Quat RotateTowards(Quat current, Quat target, float maxDegrees);

/// Scales, then rotates, then moves.
Mat4 Compose(Vec3 position, Quat rotation, Vec3 scale = Vec3(1));

inline Vec3 TransformPoint(const Mat4& matrix, Vec3 point) {
    return Vec3(matrix * Vec4(point, 1));
}

// ---- Shapes

/// The position and rotation of one coordinate frame in another.
struct Pose {
    Vec3 position;
    Quat rotation;

    Vec3 Point(Vec3 local) const { return position + rotation * local; }
    Pose operator*(const Pose& inner) const { return {Point(inner.position), rotation * inner.rotation}; }
    Pose Inverse() const { return {glm::conjugate(rotation) * -position, glm::conjugate(rotation)}; }
};

struct Ray {
    Vec3 origin;
    Vec3 direction;

    Vec3 At(float distance) const { return origin + direction * distance; }
};

/// An axis-aligned rectangle.
struct Rect {
    Vec2 min;
    Vec2 max;

    Vec2 Size() const { return max - min; }
    Vec2 Center() const { return (min + max) * 0.5f; }
    bool Contains(Vec2 point) const;
    bool operator==(const Rect&) const = default;
};

/// An axis-aligned box. It starts empty and grows by Add.
struct Bounds {
    Vec3 min{Infinity};
    Vec3 max{-Infinity};

    bool IsEmpty() const { return min.x > max.x; }
    Vec3 Size() const { return max - min; }
    Vec3 Center() const { return (min + max) * 0.5f; }
    Vec3 Extents() const { return Size() * 0.5f; }
    void Add(Vec3 point);
    void Add(const Bounds& other);
    bool Contains(Vec3 point) const;
    bool Intersects(const Bounds& other) const;
    Vec3 ClosestPoint(Vec3 point) const;
    /// Returns the axis-aligned box around the transformed box.
    Bounds Transformed(const Mat4& matrix) const;
};

}  // namespace Engine
