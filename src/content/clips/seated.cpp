// The poses of soldiers in vehicles. The origin of a pose is that of the seat, on the floor below the hips.

#include "content/clips/actions.h"
#include "content/clips/poser.h"

namespace Content {

using namespace Engine;

namespace {

constexpr float BreathSeconds = 3.6f;
constexpr Vec3 HipsOnSeat{0, 0.42f, 0};
constexpr Vec3 HipsOnSaddle{0, 0.55f, 0};

/// Holds the hands roughly where a steering wheel is. Solvers then move them onto the actual wheel.
Poser Driving(float phase) {
    Poser body({.hipsAt = HipsOnSeat, .hips = {-8, 0, 0}, .chest = {2 - Sine(phase), 0, 0}, .head = {4, 0, 0}});
    for (const BodySide side : BothSides) {
        const float out = Outward(side);
        body.Foot(side, Ground(out * 0.17f, 0.6f, out * 14), -12);
        body.Reach(side, {out * 0.17f, 0.78f, 0.42f}, {out, -0.9f, 0}, 60);
    }
    return body;
}

Poser Riding(float phase) {
    Poser body({.hipsAt = HipsOnSeat, .hips = {-6, 0, 0}, .chest = {8 - Sine(phase), 0, 0}});
    for (const BodySide side : BothSides) {
        const float out = Outward(side);
        body.Foot(side, Ground(out * 0.15f, 0.46f, out * 10));
        const Vec3 knee = body.At(OnSide(side, Bone::LeftLeg)).position;
        body.Reach(side, knee + Vec3(-out * 0.03f, 0.1f, -0.14f), {out, 0, -0.6f}, 80);
    }
    return body;
}

Poser Astride(float phase) {
    Poser body({.hipsAt = HipsOnSaddle, .hips = {2, 0, 0}, .chest = {8 - Sine(phase), 0, 0}, .head = {-6, 0, 0}});
    for (const BodySide side : BothSides) {
        const float out = Outward(side);
        body.Foot(side, Ground(out * 0.3f, 0.22f, out * 10));
        body.Reach(side, {out * 0.3f, 0.85f, 0.5f}, {out, -0.4f, -0.2f}, 80);
    }
    return body;
}

/// Lies on the back with the head towards -z.
Poser Lying(float phase) {
    Poser body({.hipsAt = {0, 0.14f, 0}, .hips = {-88, 0, 0}, .chest = {-86 - Sine(phase), 0, 0}, .head = {-78, 0, 0}});
    for (const BodySide side : BothSides) {
        const float out = Outward(side);
        body.Ankle(side, {{out * 0.12f, 0.1f, 0.84f}, Euler(-80, out * 12, 0)}, Axis::Up);
        body.Reach(side, {out * 0.12f, 0.27f, -0.16f}, {out, 0.1f, 0}, 70);
    }
    return body;
}

/// Slumped forwards, with the arms hanging.
Poser Slumped(float) {
    Poser body({.hipsAt = HipsOnSeat, .hips = {6, 0, 4}, .chest = {44, 8, 8}, .head = {62, 12, 10}});
    for (const BodySide side : BothSides) {
        const float out = Outward(side);
        body.Foot(side, Ground(out * 0.18f, 0.46f, out * 18));
        body.Swing(side, 16, 6, 12);
    }
    return body;
}

/// Stands behind a mounted gun. Solvers move the hands to its grips.
Poser Gunning(float phase) {
    Poser body({.hipsAt = {0, 0.92f, -0.12f}, .hips = {4, 0, 0}, .chest = {12 - Sine(phase), 0, 0}, .head = {2, 0, 0}});
    for (const BodySide side : BothSides) {
        const float out = Outward(side);
        body.Foot(side, Ground(out * 0.2f, side == BodySide::Left ? 0.06f : -0.2f, out * 14));
        body.Reach(side, {out * 0.07f, 1.3f, 0.2f}, {out, -0.5f, 0}, 60);
    }
    return body;
}

/// Fallen over the gun.
Poser OverTheGun(float) {
    Poser body({.hipsAt = {0, 0.8f, -0.2f}, .hips = {24, 0, 4}, .chest = {58, 6, 10}, .head = {76, 14, 12}});
    for (const BodySide side : BothSides) {
        const float out = Outward(side);
        body.Foot(side, Ground(out * 0.2f, side == BodySide::Left ? 0.04f : -0.24f, out * 18));
        body.Swing(side, 20, 14, 10);
    }
    return body;
}

}  // namespace

std::vector<AnimatorState> SeatedStates() {
    const auto loop = [](const char* name, Poser (*poseAt)(float)) {
        return AnimatorState{
            name, Clip::Sampled(BreathSeconds, Playback::Loop, [&](float phase) { return poseAt(phase).Done(); })};
    };
    return {loop("Driver", Driving),           loop("Passanger_0", Riding),  loop("Driver_Astride", Astride),
            loop("Vehicle_Lie", Lying),        loop("Vehicle Die", Slumped), loop("Standup_0", Gunning),
            loop("Open Tower Die", OverTheGun)};
}

}  // namespace Content
