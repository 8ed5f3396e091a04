#include "game/match/combat/resting_place.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>
#include <span>
#include <tuple>
#include <vector>

#include "engine/physics/physics.h"
#include "engine/scene/tween.h"
#include "game/match/combat/shot_layers.h"

namespace Kestrum::Morvask2 {
namespace {

constexpr float FallSeconds = 0.7f;

constexpr float Clearance = 0.1f;  ///< m; lower bumps in the ground do not count
constexpr float TrunkRadius = 0.2f;
constexpr float ArmRadius = 0.1f;
constexpr float TrunkHeight = Clearance + TrunkRadius;
constexpr float ArmHeight = Clearance + ArmRadius;

/// The capsules that a fallen body fills on level ground: first the torso with the legs, then both arms.
using Outline = std::array<RoundSolid, 3>;
constexpr Outline Prone{{{{0.05f, TrunkHeight, 0}, {0.08f, TrunkHeight, 1.55f}, TrunkRadius},
                         {{-0.28f, ArmHeight, 0.75f}, {-0.3f, ArmHeight, 1.1f}, ArmRadius},
                         {{0.52f, ArmHeight, 1.4f}, {0.43f, ArmHeight, 1.75f}, ArmRadius}}};
constexpr Outline Supine{{{{0, TrunkHeight, 0.2f}, {-0.1f, TrunkHeight, -1.3f}, TrunkRadius},
                          {{-0.56f, ArmHeight, -1.05f}, {-0.66f, ArmHeight, -1.4f}, ArmRadius},
                          {{0.4f, ArmHeight, -1}, {0.62f, ArmHeight, -0.7f}, ArmRadius}}};

const Outline& OutlineOf(FallWay way) {
    return way == FallWay::Forward ? Prone : Supine;
}

/// A possible way to lie, relative to where the falling animation would leave the body.
struct Attempt {
    float turn = 0;  ///< degrees
    Vec3 shift;      ///< m; z is the direction of the fall
    bool isOtherWay = false;
    float cost = 0;
};

/// Returns all attempts, the most natural first.
std::vector<Attempt> AllAttempts() {
    constexpr float TurnStep = 20;
    constexpr float OtherWayCost = 0.1f;
    std::vector<Attempt> attempts;
    for (const bool isOtherWay : {false, true}) {
        for (float turn = -180 + TurnStep; turn <= 180; turn += TurnStep) {
            for (const float along : {0.0f, -0.35f, 0.5f, -0.7f, -1.05f, -1.4f}) {
                for (const float aside : {0.0f, 0.25f, -0.25f}) {
                    const float cost = std::abs(turn) / 120 + std::abs(along) + std::abs(aside);
                    attempts.push_back({turn, {aside, 0, along}, isOtherWay, cost + (isOtherWay ? OtherWayCost : 0)});
                }
            }
        }
    }
    // Attempts that are equally natural still need an order, so that every client chooses the same one.
    std::ranges::sort(attempts, {}, [](const Attempt& attempt) {
        return std::tuple(attempt.cost, attempt.turn, attempt.shift.x, attempt.shift.z);
    });
    return attempts;
}

std::optional<RaycastHit> GroundAt(Vec3 place) {
    constexpr float HighestStart = 1.1f;  // m above the soles
    constexpr float DeepestFall = 3;      // m
    return Physics::Raycast({place + Axis::Up * HighestStart, -Axis::Up}, HighestStart + DeepestFall, {GroundLayers});
}

/// Lowers a level body onto the ground below it and tilts it to the slope. Returns nothing where the ground would not
/// support it.
std::optional<Pose> Grounded(const Pose& level, const RoundSolid& trunk) {
    constexpr int Samples = 5;
    constexpr float DeepestGap = 0.3f;  // m between the body and the ground
    constexpr float Steepest = 1;       // the tangent of the slope
    std::array<Vec3, Samples> ground;
    Vec3 normal;
    for (int index = 0; index < Samples; ++index) {
        const Vec3 along = Lerp(Flat(trunk.start), Flat(trunk.end), static_cast<float>(index) / (Samples - 1));
        const std::optional<RaycastHit> hit = GroundAt(level.Point(along));
        if (!hit) {
            return std::nullopt;
        }
        ground[index] = hit->point;
        normal += hit->normal;
    }
    const Vec3 span = ground.back() - ground.front();
    if (std::abs(span.y) > Steepest * glm::length(Flat(span))) {
        return std::nullopt;
    }
    const auto heightOver = [&](Vec3 point) {
        return point.y - ground.front().y -
               span.y * glm::length(Flat(point - ground.front())) / glm::length(Flat(span));
    };
    const auto [lowest, highest] = std::ranges::minmax(ground, {}, heightOver);
    const float rise = heightOver(highest);
    if (rise - heightOver(lowest) > DeepestGap) {
        return std::nullopt;
    }
    const Vec3 forward = glm::dot(span, level.rotation * Axis::Forward) < 0 ? -span : span;
    const Quat tilt = LookRotation(forward, normal) * glm::conjugate(LookRotation(Flat(forward)));
    const Quat rotation = tilt * level.rotation;
    const Vec3 heels = Flat(trunk.start);
    return Pose{ground.front() + Axis::Up * rise - rotation * heels, rotation};
}

bool IsFree(const Pose& pose, std::span<const RoundSolid> parts) {
    // The terrain is no obstacle, because the body is tilted to its slope.
    constexpr LayerMask Obstacles = GroundLayers & ~MaskOf(GameLayers::TERRAIN);
    return std::ranges::none_of(parts, [&](const RoundSolid& part) {
        return Physics::IsOccupied({pose.Point(part.start), pose.Point(part.end), part.radius}, {Obstacles});
    });
}

/// Whether no wall stands between where the figure stood and where it lies.
bool IsOpenWay(Vec3 soles, const Pose& lying, const RoundSolid& trunk) {
    constexpr float BeltHeight = 0.9f;  // m
    const Vec3 belt = soles + Axis::Up * BeltHeight;
    const Vec3 middle = lying.Point((trunk.start + trunk.end) / 2.0f);
    return !Physics::Raycast({belt, middle - belt}, glm::distance(belt, middle), {GroundLayers});
}

}  // namespace

RestingPlace FindRestingPlace(const Pose& standing, FallWay wanted, bool onlyThatWay) {
    static const std::vector<Attempt> attempts = AllAttempts();
    const FallWay other = wanted == FallWay::Forward ? FallWay::Backward : FallWay::Forward;
    std::optional<RestingPlace> withHandsInWalls;
    for (const Attempt& attempt : attempts) {
        if (attempt.isOtherWay && onlyThatWay) {
            continue;
        }
        const FallWay way = attempt.isOtherWay ? other : wanted;
        const Outline& outline = OutlineOf(way);
        const Quat heading = standing.rotation * AngleAxis(attempt.turn, Axis::Up);
        const Vec3 shift = way == FallWay::Forward ? attempt.shift : -attempt.shift;
        const std::optional<Pose> pose = Grounded({standing.position + heading * shift, heading}, outline.front());
        if (!pose || !IsFree(*pose, std::span(outline).first(1)) ||
            !IsOpenWay(standing.position, *pose, outline.front())) {
            continue;
        }
        if (IsFree(*pose, std::span(outline).subspan(1))) {
            return {*pose, way};
        }
        if (!withHandsInWalls) {
            withHandsInWalls = {*pose, way};
        }
    }
    return withHandsInWalls.value_or(RestingPlace{standing, wanted});
}

void LayDown(Entity& figure, const Pose& place) {
    const Pose standing{figure.Position(), figure.Rotation()};
    TweenShare(figure, FallSeconds, {}, [&figure, standing, place](float share) {
        figure.SetPose(Lerp(standing.position, place.position, share), Slerp(standing.rotation, place.rotation, share));
    }).SetEase(Ease::OutQuad);
}

}  // namespace Kestrum::Morvask2
