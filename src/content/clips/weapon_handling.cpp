#include "content/clips/actions.h"

namespace Content {

using namespace Engine;
using Kestrum::Morvask2::Item::WeaponType;

namespace {

/// A step of a reload: the weapon, the head and the left hand at a moment.
struct Handling {
    float time;    ///< s
    float raised;  ///< 0 for the weapon's normal height; more is higher and steeper
    float glance;  ///< how far the head is bent down (degrees)
    Vec3 hand;     ///< in the weapon's space or, if `isAtPouch`, relative to the pouch
    bool isAtPouch = false;
};

struct Reload {
    Vec3 grip;    ///< position of the weapon's grip in the chest's space
    Vec3 angles;  ///< Tilted, so that the magazine well faces the left hand and the eyes.
    std::vector<Handling> steps;
    float shouldered;  ///< when the weapon is held again as before the reload (s)
};

constexpr bool AtPouch = true;

/// The old magazine comes out, the new one goes in, and the bolt is released.
Reload RifleReload() {
    return {{0.07f, 0.1f, 0.31f},
            {-34, 14, -24},
            {{0.28f, 0, 16, {0, -0.06f, 0.13f}},
             {0.36f, 0, 18, {0, -0.06f, 0.13f}},
             {0.52f, -0.5f, 22, {0, -0.22f, 0.15f}},
             {0.76f, -0.8f, 30, {}, AtPouch},
             {0.94f, 0, 24, {0, 0.05f, 0}, AtPouch},
             {1.2f, 0, 20, {0, -0.19f, 0.15f}},
             {1.34f, -0.2f, 18, {0, -0.12f, 0.14f}},
             {1.42f, 1, 16, {0, -0.05f, 0.13f}},
             {1.64f, 0.2f, 12, {-0.04f, 0.08f, 0.17f}},
             {1.78f, 0.6f, 10, {-0.04f, 0.08f, 0.05f}}},
            2.08f};
}

/// The cocking handle is locked back first, and slapped down at the end.
Reload SmgReload() {
    return {{0.06f, 0.13f, 0.3f},
            {-44, 12, -16},
            {{0.2f, 0.2f, 8, {-0.05f, 0.1f, 0.24f}},
             {0.34f, 0.5f, 10, {-0.06f, 0.12f, 0.13f}},
             {0.48f, 0, 16, {0, -0.07f, 0.13f}},
             {0.6f, -0.4f, 20, {0, -0.25f, 0.15f}},
             {0.78f, -0.5f, 26, {}, AtPouch},
             {0.9f, 0, 22, {0, 0.05f, 0}, AtPouch},
             {1.1f, 0, 18, {0, -0.23f, 0.15f}},
             {1.22f, 0.9f, 14, {0, -0.07f, 0.13f}},
             {1.4f, 0.4f, 8, {-0.08f, 0.22f, 0.17f}},
             {1.5f, -0.7f, 8, {-0.05f, 0.08f, 0.2f}}},
            1.8f};
}

/// The cover is opened, the heavy ammunition box is replaced, and the cover is closed with a blow.
Reload LmgReload() {
    return {{0.08f, 0, 0.29f},
            {-16, 18, -10},
            {{0.3f, 0, 18, {-0.02f, 0.15f, 0.1f}},
             {0.52f, 0.4f, 18, {-0.05f, 0.27f, 0.02f}},
             {0.78f, 0, 24, {-0.07f, -0.04f, 0.14f}},
             {0.98f, -0.9f, 28, {-0.11f, -0.24f, 0.15f}},
             {1.26f, -0.4f, 34, {}, AtPouch},
             {1.48f, -0.2f, 30, {0, 0.05f, 0}, AtPouch},
             {1.82f, -0.6f, 26, {-0.08f, -0.22f, 0.15f}},
             {1.98f, 0.9f, 22, {-0.06f, -0.04f, 0.14f}},
             {2.2f, 0.1f, 20, {-0.07f, 0.1f, 0.14f}},
             {2.4f, 0.2f, 18, {-0.04f, 0.26f, 0.06f}},
             {2.5f, -0.8f, 18, {-0.02f, 0.14f, 0.1f}},
             {2.62f, -0.2f, 16, {-0.02f, 0.14f, 0.1f}}},
            2.92f};
}

/// The short magazine is changed, and then the hand reaches over the receiver to work the bolt.
Reload SniperReload() {
    return {{0.08f, 0.06f, 0.3f},
            {-20, 16, -32},
            {{0.3f, 0, 18, {0, -0.02f, 0.13f}},
             {0.42f, 0, 20, {0, -0.02f, 0.13f}},
             {0.58f, -0.3f, 22, {0, -0.14f, 0.14f}},
             {0.86f, -0.5f, 30, {}, AtPouch},
             {1.04f, 0, 26, {0, 0.05f, 0}, AtPouch},
             {1.3f, 0, 20, {0, -0.14f, 0.14f}},
             {1.44f, 0.7f, 18, {0, -0.02f, 0.13f}},
             {1.66f, 0.2f, 14, {0.03f, 0.14f, 0.06f}},
             {1.8f, 0.6f, 12, {0.03f, 0.14f, -0.05f}},
             {1.94f, -0.3f, 12, {0.03f, 0.13f, 0.07f}}},
            2.25f};
}

Reload ReloadOf(WeaponType type) {
    switch (type) {
        case WeaponType::SMG: return SmgReload();
        case WeaponType::LMG: return LmgReload();
        case WeaponType::SniperRifle: return SniperReload();
        default: return RifleReload();
    }
}

}  // namespace

Clip ReloadClip(Carry carry, WeaponType type) {
    constexpr float Settling = 0.17f;  // s
    const Poser ready = Standing(carry);
    const Pose chest = ready.At(Bone::Chest);
    const Quat aroundMagazine = Euler(UprightGripAngles);
    const Pose pouch = chest * Pose{{-0.17f, -0.27f, 0.16f}, Euler(65, 10, -80)};
    const Reload reload = ReloadOf(type);

    std::vector<Keyframe> keys{{0, ready.Done()}};
    for (const Handling& step : reload.steps) {
        const Pose weapon{chest.Point(reload.grip + Vec3(0, 0.04f * step.raised, 0)),
                          Euler(reload.angles - Vec3(9 * step.raised, 0, 0))};
        const Pose hand =
            step.isAtPouch ? Pose{.position = step.hand} * pouch : weapon * Pose{step.hand, aroundMagazine};
        TorsoPose torso =
            Bladed({.hipsAt = ready.At(Bone::Hips).position, .hips = {5, 28, 0}, .chest = {3, 0, 0}}, carry);
        torso.head = {step.glance, 16 - step.glance, 0};
        torso.crane = 5;
        keys.push_back({step.time, Poser(torso).Hold(weapon, 0.35f).Support(hand).Fingers(BodySide::Left, 35).Done()});
    }
    keys.push_back({reload.shouldered, ready.Done()});
    keys.push_back({reload.shouldered + Settling, ready.Done()});
    return Clip::FromKeys(Playback::Once, keys);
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

AnimatorLayer LeftHandLayer(AnimatorGraph& graph) {
    const auto curled = [](float degrees) { return Clip::Still(Poser({}).Fingers(BodySide::Left, degrees).Done()); };
    const int grip = graph.AddInput(graph.AddParameter("LeftHandValue", ParameterKind::Float));
    return {.name = "Left Hand Layer",
            .weight = 0,
            .mask = {Index(Bone::LeftFingers)},
            .states = {{"Grip", Motion::Blend1D(grip, {{0, curled(HandguardCurl)}, {1, curled(60)}})}}};
}

std::vector<int> UpperBodyMask() {
    return HumanSkeleton().Branches({Index(Bone::Neck), Index(Bone::LeftShoulder), Index(Bone::RightShoulder)});
}

}  // namespace Content
