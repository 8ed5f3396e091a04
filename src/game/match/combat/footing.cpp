/*
 * Casts rays to find the ground, eases each foot's `ground` towards the result, and then corrects
 * the clip's pose by it. One weight, taken from the height of the hips, shares the correction
 * between two methods: PlaceFeet fits a standing figure leg by leg, and TiltBody turns a lying one
 * as a whole. ProbeGround must run first, because both read what it stores.
 */
#include "game/match/combat/footing.h"

#include <algorithm>

#include "engine/core/easing.h"
#include "engine/physics/physics.h"
#include "engine/render/camera.h"
#include "engine/scene/app.h"
#include "game/match/combat/shot_layers.h"

namespace Kestrum::Morvask2 {
namespace {

// Metres.
constexpr float FittedWithin = 20;  ///< Farther from the camera, figures are not fitted to the ground.
constexpr float Reach = 0.45f;      ///< How far above and below the soles the ground may be.
constexpr float AirborneGap = 0.22f;
constexpr float DeepestSink = 0.25f;
constexpr float LyingHipHeight = 0.2f;
constexpr float KneelingHipHeight = 0.42f;
constexpr float PlantedAnkleHeight = 0.14f;
constexpr float LiftedAnkleHeight = 0.3f;
constexpr float Imperceptible = 0.002f;

constexpr float SteepestGround = 45;  ///< degrees
constexpr float FollowRate = 22;      ///< 1/s, see ShareCovered

bool IsLevel(const Footing::Foot& foot) {
    return std::abs(foot.ground.rise) < Imperceptible && glm::length(Flat(foot.ground.normal)) < Imperceptible;
}

}  // namespace

void Footing::Solve() {
    if (!hips) {
        return;
    }
    // 1 with the hips at 0.2 m or lower, 0 from 0.42 m up, and a smooth blend between, so getting
    // up causes no jump.
    const float lying = 1 - SmoothStep(LyingHipHeight, KneelingHipHeight, hips->LocalPosition().y);
    ProbeGround(lying);
    // This tests the eased values, so a figure that is no longer fitted is still corrected until
    // it has returned to its clip.
    if (std::ranges::all_of(feet, IsLevel)) {
        return;
    }
    PlaceFeet(1 - lying);
    TiltBody(lying);
}

std::optional<Footing::Ground> Footing::GroundUnder(const Entity& bone) const {
    // The ray starts above the figure's own level, not above the bone's height. A hit after 0.45 m
    // thus means a rise of 0, and one after 0.3 m a rise of 0.15.
    const Vec3 above = Flat(bone.Position()) + Axis::Up * (GetEntity().Position().y + Reach);
    const std::optional<RaycastHit> hit = Physics::Raycast({above, -Axis::Up}, 2 * Reach, {GroundLayers});
    if (!hit || Angle(hit->normal, Axis::Up) > SteepestGround) {
        return std::nullopt;
    }
    return Ground{Reach - hit->distance, hit->normal};
}

/// Updates the `ground` of both feet smoothly. Both feet of a lying figure get the ground under its hips. Where there
/// is no ground, a foot returns to its height in the clip.
void Footing::ProbeGround(float lying) {
    std::array<Ground, 2> found;
    const Ref<Camera> camera = Camera::Active();
    if (camera && !isSettled && glm::distance(camera->GetEntity().Position(), GetEntity().Position()) < FittedWithin) {
        if (lying > 0.5f) {
            found.fill(GroundUnder(*hips).value_or(Ground()));
        } else {
            const std::array under{GroundUnder(*feet[0].goal), GroundUnder(*feet[1].goal)};
            const auto bearsWeight = [](const auto& ground) { return ground && ground->rise > -AirborneGap; };
            // One foot with ground less than 0.22 m below the figure's level is enough. Otherwise
            // the figure counts as airborne, and both feet ease back to the clip.
            if (std::ranges::any_of(under, bearsWeight)) {
                found = {under[0].value_or(Ground()), under[1].value_or(Ground())};
            }
        }
    }
    const float share = ShareCovered(FollowRate, Time::Delta());
    for (std::size_t side = 0; side < feet.size(); ++side) {
        Ground& ground = feet[side].ground;
        ground = {Lerp(ground.rise, found[side].rise, share),
                  Normalized(Lerp(ground.normal, found[side].normal, share))};
    }
}

float Footing::Sink() const {
    // Rises of -0.1 and 0.05 give 0.1. If both feet stand higher than the level, the hips stay
    // where they are.
    return Clamp(-std::min(feet[0].ground.rise, feet[1].ground.rise), 0, DeepestSink);
}

void Footing::PlaceFeet(float share) {
    // The hips move before the legs are solved, because each leg must reach its goal from the
    // lowered hips.
    hips->SetPosition(hips->Position() - Axis::Up * (Sink() * share));
    for (const Foot& foot : feet) {
        Entity& goal = *foot.goal;
        // A foot lifted in mid-step keeps the clip's rotation; only a planted one takes the
        // slope's tilt.
        const float planted = 1 - SmoothStep(PlantedAnkleHeight, LiftedAnkleHeight, goal.LocalPosition().y);
        const Quat tilt = Slerp(Quat(), FromToRotation(Axis::Up, foot.ground.normal), planted * share);
        goal.SetPose(goal.Position() + Axis::Up * (foot.ground.rise * share), tilt * goal.Rotation());
        Limb{.target = foot.goal, .tip = foot.ankle}.Reach();
    }
}

void Footing::TiltBody(float share) {
    const Ground& ground = feet[0].ground;
    const Quat tilt = Slerp(Quat(), FromToRotation(Axis::Up, ground.normal), share);
    hips->SetPose(hips->Position() + Axis::Up * (ground.rise * share), tilt * hips->Rotation());
}

}  // namespace Kestrum::Morvask2
