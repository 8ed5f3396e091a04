#include "content/clips/actions.h"

namespace Content {

using namespace Engine;

Clip ReloadClip(Carry carry) {
    const Poser ready = Standing(carry);
    const Pose chest = ready.At(Bone::Chest);
    const Quat aroundMagazine = Euler(UprightGripAngles);
    const Pose pouch = chest * Pose{{-0.17f, -0.27f, 0.16f}, Euler(65, 10, -80)};

    // The weapon is drawn in and canted, so that the magazine well faces the left hand and the eyes.
    const auto weapon = [&](float raised) {
        const Vec3 grip = chest.Point({0.07f, 0.1f + 0.04f * raised, 0.31f});
        return Pose{grip, Euler(-34 - 9 * raised, 14, -24)};
    };
    const auto key = [&](float time, float raised, const Pose& leftHand, float glance) {
        Trunk trunk = Bladed({.hipsAt = ready.At(Bone::Hips).position, .hips = {5, 28, 0}, .chest = {3, 0, 0}}, carry);
        trunk.head = {glance, 16 - glance, 0};
        trunk.crane = 5;
        return Keyframe{time,
                        Poser(trunk).Hold(weapon(raised), 0.35f).Support(leftHand).Fingers(BodySide::Left, 35).Done()};
    };
    const auto onWeapon = [&](float time, float raised, Vec3 point, float glance) {
        return key(time, raised, weapon(raised) * Pose{point, aroundMagazine}, glance);
    };
    return Clip::FromKeys(Playback::Once, {
                                              {0, ready.Done()},
                                              onWeapon(0.28f, 0, {0, -0.06f, 0.13f}, 16),
                                              onWeapon(0.36f, 0, {0, -0.06f, 0.13f}, 18),
                                              onWeapon(0.52f, -0.5f, {0, -0.22f, 0.15f}, 22),
                                              key(0.76f, -0.8f, pouch, 30),
                                              key(0.94f, 0, Pose{.position = {0, 0.05f, 0}} * pouch, 24),
                                              onWeapon(1.2f, 0, {0, -0.19f, 0.15f}, 20),
                                              onWeapon(1.34f, -0.2f, {0, -0.12f, 0.14f}, 18),
                                              onWeapon(1.42f, 1, {0, -0.05f, 0.13f}, 16),
                                              onWeapon(1.64f, 0.2f, {-0.04f, 0.08f, 0.17f}, 12),
                                              onWeapon(1.78f, 0.6f, {-0.04f, 0.08f, 0.05f}, 10),
                                              {2.08f, ready.Done()},
                                              {2.25f, ready.Done()},
                                          });
}

namespace {

Poser HoldingLauncher(Vec3 shift, Vec3 angles) {
    Poser body = Standing(Carry::LowReady);
    const Pose level = CarriedWeapon(body, Carry::Launcher);
    return body.Hold({level.position + shift, Euler(angles)});
}

Poser RestingLauncher() {
    return HoldingLauncher({-0.03f, -0.09f, -0.04f}, {20, -10, 0});
}

}  // namespace

Clip LauncherEquipClip() {
    return Clip::FromKeys(
        Playback::Once,
        {
            {0, HoldingLauncher({0.1f, 0.05f, -0.08f}, {-65, 0, 0}).Swing(BodySide::Left, 15, 12, 60).Done()},
            {0.35f, HoldingLauncher({0.03f, 0.06f, 0}, {-25, -8, 0}).Done()},
            {0.7f, RestingLauncher().Done()},
        });
}

Clip LauncherRestClip() {
    return Clip::Still(RestingLauncher().Done());
}

Clip FlinchClip() {
    const auto jerked = [](float force) {
        return Poser({.chest = Vec3(-15, 13, 5) * force, .head = Vec3(-24, 22, 11) * force}).Done();
    };
    return Clip::FromKeys(Playback::Once,
                          {{0, jerked(0)}, {0.07f, jerked(1)}, {0.26f, jerked(-0.25f)}, {0.42f, jerked(0)}})
        .Additive();
}

AnimatorLayer LeftHandLayer(AnimatorGraph& graph, float weight) {
    const auto curled = [](float degrees) { return Clip::Still(Poser({}).Fingers(BodySide::Left, degrees).Done()); };
    const int grip = graph.AddInput(graph.AddParameter("LeftHandValue", ParameterKind::Float));
    return {.name = "Left Hand Layer",
            .weight = weight,
            .mask = {Index(Bone::LeftFingers)},
            .states = {{"Grip", Motion::Blend1D(grip, {{0, curled(10)}, {1, curled(60)}})}}};
}

std::vector<int> AboveTheChest() {
    return HumanSkeleton().Branches({Index(Bone::Neck), Index(Bone::LeftShoulder), Index(Bone::RightShoulder)});
}

}  // namespace Content
