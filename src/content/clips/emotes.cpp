/*
 * Makes the looping clips of the emotes. Each pose function builds a whole figure for one phase of
 * its loop, and EmoteStates samples it into a clip. The phase acts only through Sine, Cosine and
 * Repetition, which run through whole cycles, so the end of a loop meets its start. The torso is
 * set first, because hands that go to the head or the knees are placed from the pose so far.
 */
#include <cmath>

#include "content/clips/actions.h"

namespace Content {

using namespace Engine;

namespace {

constexpr float BreathSeconds = 3.6f;
constexpr float OpenHand = -35;  ///< degrees

/// Rises from 0 to 1 and falls back in one cycle.
float Repetition(float phase) {
    return 0.5f - 0.5f * Cosine(phase);
}

Poser AtAttention(float phase) {
    Poser body({.hipsAt = {0, 0.977f, 0.01f}, .chest = {-3 - 0.8f * Sine(phase), 0, 0}, .head = {-4, 0, 0}});
    for (const BodySide side : BothSides) {
        body.Foot(side, Ground(Outward(side) * 0.07f, 0, Outward(side) * 18)).Swing(side, -4, 9, 10).Fingers(side, 45);
    }
    return body;
}

Poser Saluting(float phase) {
    Poser body = AtAttention(phase);
    // The wrist is given in the head's space, so the hand stays beside the face while the breath
    // moves the chest. Press takes over the right arm that AtAttention left hanging.
    const Vec3 wrist = body.At(Bone::Head).Point({0.22f, 0.035f, 0.15f});
    return body.Press(BodySide::Right, wrist, {1, -0.3f, 0.25f}, {-0.75f, 0.6f, -0.15f}, {-0.5f, -0.8f, 0})
        .Fingers(BodySide::Right, OpenHand);
}

Poser AtEase(float phase) {
    Poser body({.hipsAt = {0, 0.965f, 0}, .chest = {-2 - 0.8f * Sine(phase), 0, 0}});
    for (const BodySide side : BothSides) {
        const float out = Outward(side);
        body.Foot(side, Ground(out * 0.2f, 0, out * 12)).Reach(side, {out * 0.09f, 0.98f, -0.17f}, {out, 0, -0.3f});
    }
    return body;
}

Poser PushingUp(float phase) {
    constexpr float ToesAt = -0.95f;       // m
    constexpr float AnkleToHips = 0.885f;  // m
    const float lean = Lerp(76, 88.5f, Repetition(phase));
    const Vec3 ankles(0, 0.15f, ToesAt + 0.08f);
    // The hips swing on an arc about the ankles, so the toes stay put. At a lean of 76 degrees
    // they are 0.15 + 0.885 * cos(76) = 0.36 m high, and at 88.5 degrees 0.17 m. The hands are
    // fixed too, so the elbows have to bend as the chest comes down.
    Poser body({.hipsAt = ankles + Euler(lean, 0, 0) * Axis::Up * AnkleToHips,
                .hips = {lean, 0, 0},
                .chest = {lean, 0, 0},
                .head = {lean - 22, 0, 0}});
    for (const BodySide side : BothSides) {
        const float out = Outward(side);
        body.Foot(side, Ground(out * 0.09f, ToesAt - 0.1f, 0), 78)
            .Press(side, {out * 0.29f, 0.04f, 0.42f}, {out, 0.5f, -0.8f}, Axis::Forward, -Axis::Up)
            .Fingers(side, OpenHand);
    }
    return body;
}

Poser Crunching(float phase) {
    const float up = Repetition(phase);
    Poser body({.hipsAt = {0, 0.14f, 0},
                .hips = {Lerp(-80, -48, up), 0, 0},
                .chest = {Lerp(-72, -2, up), 0, 0},
                .head = {Lerp(-58, 18, up), 0, 0}});
    const Pose head = body.At(Bone::Head);
    for (const BodySide side : BothSides) {
        const float out = Outward(side);
        body.Foot(side, Ground(out * 0.13f, 0.58f, out * 6))
            .Reach(side, head.Point({out * 0.16f, 0.02f, -0.01f}), head.rotation * Vec3(out, -0.2f, 0.8f));
    }
    return body;
}

Poser JumpingJack(float phase) {
    const float open = Repetition(phase);
    // There are two hops in a loop: the first spreads the legs and the second closes them.
    const float bounce = -Cosine(2 * phase);  // -1 at each landing
    const float flight = std::max(bounce + 0.3f, 0.0f);
    Poser body({.hipsAt = {0, 0.975f + 0.075f * bounce - 0.04f * open, 0}, .chest = {2 - 2 * bounce, 0, 0}});
    for (const BodySide side : BothSides) {
        const float out = Outward(side);
        // The feet are off the ground while `open` is between about 0.10 and 0.90. The limits 0.12
        // and 0.88 lie inside that span, so the feet move sideways only in the air. With wider
        // limits they would slide on the ground.
        Pose sole = Ground(out * Lerp(0.09f, 0.38f, SmoothStep(0.12f, 0.88f, open)), 0, out * 14);
        sole.position.y = 0.04f * flight;
        body.Foot(side, sole, 20 * flight).Swing(side, 6, Lerp(12, 162, open), 14).Fingers(side, OpenHand);
    }
    return body;
}

Poser SittingOnChair(float phase) {
    Poser body({.hipsAt = {0, 0.55f, -0.2f}, .hips = {-4, 0, 0}, .chest = {9 - Sine(phase), 0, 0}});
    for (const BodySide side : BothSides) {
        const float out = Outward(side);
        body.Foot(side, Ground(out * 0.18f, 0.2f, out * 12));
        const Vec3 knee = body.At(OnSide(side, Bone::LeftLeg)).position;
        body.Reach(side, knee + Vec3(0, 0.12f, -0.12f), {out, 0, -0.6f}, 80);
    }
    return body;
}

Poser SittingCrossLegged(float phase) {
    Poser body({.hipsAt = {0, 0.16f, -0.1f}, .hips = {-8, 0, 0}, .chest = {16 - Sine(phase), 0, 0}, .head = {4, 0, 0}});
    for (const BodySide side : BothSides) {
        const float out = Outward(side);
        // Each foot crosses the centre line to the other side. The right one lies at z = 0.27 and
        // the left one at 0.13, so one shin passes in front of the other.
        body.Ankle(side, {{-out * 0.07f, 0.07f, 0.2f + out * 0.07f}, Euler(20, -out * 45, -out * 65)},
                   {out, 0.35f, 0.3f});
        const Vec3 knee = body.At(OnSide(side, Bone::LeftLeg)).position;
        body.Reach(side, knee + Vec3(-out * 0.06f, 0.1f, -0.02f), {out, 0, -0.8f}, 70);
    }
    return body;
}

/// Leaning back on the left hand, with the right arm over a raised knee.
Poser Lounging(float phase) {
    Poser body(
        {.hipsAt = {0, 0.15f, -0.1f}, .hips = {-34, 0, 0}, .chest = {-14 - Sine(phase), -10, 7}, .head = {2, 6, 0}});
    body.Ankle(BodySide::Left, {{-0.22f, 0.08f, 0.73f}, Euler(-62, -22, 0)}, Axis::Up)
        .Foot(BodySide::Right, Ground(0.16f, 0.34f, 12));
    return body.Press(BodySide::Left, {-0.33f, 0.05f, -0.4f}, {-0.3f, 0, -1}, {-1, 0, -0.6f}, -Axis::Up)
        .Fingers(BodySide::Left, OpenHand)
        .Reach(BodySide::Right, body.At(Bone::RightLeg).position + Vec3(0, 0.09f, 0.1f), {1, -0.4f, 0}, 70);
}

}  // namespace

std::vector<AnimatorState> EmoteStates() {
    // The inner lambda refers to `poseAt`, which is gone when this one returns, so the sampling
    // has to be finished by then.
    const auto loop = [](const char* name, float seconds, Poser (*poseAt)(float)) {
        return AnimatorState{name,
                             Clip::Sampled(seconds, Playback::Loop, [&](float phase) { return poseAt(phase).Done(); })};
    };
    return {
        loop("Salute", BreathSeconds, Saluting),
        loop("Comfy", BreathSeconds, AtEase),
        loop("Ready", BreathSeconds, AtAttention),
        loop("Pushup", 1.5f, PushingUp),
        loop("Crunches", 1.9f, Crunching),
        loop("JumpingJack", 1, JumpingJack),
        loop("ChairSit_0", BreathSeconds, SittingOnChair),
        loop("lowSit_0", BreathSeconds, SittingCrossLegged),
        loop("lowSit_1", BreathSeconds, Lounging),
    };
}

}  // namespace Content
