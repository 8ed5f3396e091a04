/*
 * Tips over the posts that a hull touches and stands them up again later. OnStart gives the
 * renderer the same clusters that this component changes, so writing a post's matrix moves what is
 * drawn. RunOver finds touched posts and passes each to Fell, which lists it in `fallen`. From
 * then on OnUpdate rewrites its matrix until it rises and leaves the list.
 */
#include "game/match/world/roadside_posts.h"

#include <algorithm>

#include "engine/physics/physics.h"
#include "engine/physics/rigid_body.h"
#include "engine/render/camera.h"
#include "engine/scene/scene.h"
#include "game/base/framework/game_layers.h"

namespace Kestrum::Morvask2::World {
namespace {

constexpr float Reach = 8;  ///< m from a hull's middle to its farthest corner, at most
constexpr float PostHeight = 1;
constexpr float FallSeconds = 0.3f;  ///< if a slow vehicle hits the post; a fast one fells it sooner
constexpr float FallenDegrees = 82;
constexpr double LyingSeconds = 20;
constexpr float UnseenFrom = 200;  ///< m

/// The part of a post that vehicles touch.
RoundSolid BodyOf(Vec3 foot) {
    constexpr float Radius = 0.3f;
    // With the radius, this ball spans 0.3 to 0.9 m above the foot.
    const Vec3 middle = foot + 0.6f * Axis::Up;
    return {middle, middle, Radius};
}

bool IsTouched(const RigidBody& hull, Vec3 foot) {
    const RoundSolid post = BodyOf(foot);
    const std::vector<Ref<Collider>> touching =
        Physics::OverlapSphere(post.start, post.radius, {.layers = MaskOf(GameLayers::VEHICLE)});
    return std::ranges::any_of(touching, [&](const Ref<Collider>& part) { return part->Body().Get() == &hull; });
}

}  // namespace

// Copies the clusters, so that falling posts leave those passed in unchanged.
RoadsidePosts::RoadsidePosts(const CopyClusters& standing)
    : clusters(std::make_shared<std::vector<CopyCluster>>(*standing)) {}

void RoadsidePosts::OnStart() {
    GetEntity().Get<InstancedRenderer>()->ShareCopies(clusters);
}

std::optional<Vec3> RoadsidePosts::RunOver(const RigidBody& hull, Vec3 velocity) {
    std::optional<Vec3> place;
    const Vec3 middle = hull.GetEntity().Position();
    for (CopyCluster& cluster : *clusters) {
        if (glm::distance(glm::clamp(middle, cluster.bounds.min, cluster.bounds.max), middle) > Reach) {
            continue;
        }
        for (CopyCluster::Placed& post : cluster.copies) {
            const Vec3 foot(post.matrix[3]);
            const auto isThis = [&](const Fallen& each) { return each.post == &post; };
            // The physics query comes last, after the cheaper tests. A post still in `fallen` is
            // passed over; otherwise its tilted matrix would be stored as its standing one.
            if (glm::distance(foot, middle) < Reach && std::ranges::none_of(fallen, isThis) && IsTouched(hull, foot)) {
                Fell(cluster, post, Flat(foot - middle) + velocity, glm::length(velocity));
                place = foot;
            }
        }
    }
    return place;
}

void RoadsidePosts::Fell(CopyCluster& cluster, CopyCluster::Placed& post, Vec3 push, float speed) {
    const Vec3 pushed = Normalized(push);
    // A zero push gives no direction, and so no axis to turn about.
    const Vec3 way = pushed == Vec3() ? Axis::Forward : pushed;
    const Vec3 tip = Vec3(post.matrix[3]) + way * PostHeight;
    post.bounds.Add(tip);
    cluster.bounds.Add(tip);
    // Keeps a pointer into `cluster.copies`, which must therefore not be resized while the post is
    // listed. At 10 m/s the fall takes 1 / 10 = 0.1 s; below about 3.3 m/s it takes 0.3 s.
    fallen.push_back({.post = &post,
                      .standing = post.matrix,
                      .axis = glm::cross(Axis::Up, way),
                      .since = Time::Now(),
                      .seconds = PostHeight / std::max(speed, PostHeight / FallSeconds)});
}

void RoadsidePosts::OnUpdate() {
    const Ref<Camera> camera = fallen.empty() ? nullptr : Camera::Active();
    // The predicate also moves every listed post, not just those it erases.
    std::erase_if(fallen, [&](const Fallen& each) {
        const double age = Time::Now() - each.since;
        const Vec3 foot(each.standing[3]);
        const bool rises = age > LyingSeconds && camera &&
                           glm::distance(camera->GetEntity().Position(), foot) > UnseenFrom &&
                           !Physics::IsOccupied(BodyOf(foot), {.layers = MaskOf(GameLayers::VEHICLE)});
        // Squared below, so the fall speeds up: at half its time the post leans 82 * 0.25 = 20.5
        // degrees. After the fall it stays at 82.
        const auto share = static_cast<float>(std::min(age / each.seconds, 1.0));
        const Mat4 fall = glm::translate(Mat4(1), foot) *
                          glm::rotate(Mat4(1), Radians(FallenDegrees) * share * share, each.axis) *
                          glm::translate(Mat4(1), -foot);
        each.post->matrix = rises ? each.standing : fall * each.standing;
        return rises;
    });
}

}  // namespace Kestrum::Morvask2::World
