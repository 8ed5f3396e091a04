#include "content/clips/locomotion.h"

#include <cmath>

#include "engine/animation/gait.h"

namespace Content {

using namespace Engine;

namespace {

struct PaceStyle {
    Gait gait;
    float hipHeight;   ///< m
    float bob;         ///< how far the hips rise over the planted leg (m); negative in running, where they sink
    float sway;        ///< towards the planted foot (m)
    float track;       ///< distance from the line of travel to each foot (m)
    float trail;       ///< how far the feet stay behind the hips (m)
    float crouch;      ///< forward lean, whatever the direction of travel (degrees)
    float lean;        ///< lean into the direction of travel (degrees)
    float hipSwing;    ///< degrees
    float heelStrike;  ///< degrees
    float toeOff;      ///< degrees
    float armSwing;    ///< degrees
    float elbow;       ///< degrees
};

// clang-format off
constexpr std::array<PaceStyle, 4> Styles{{
    // cycle, contact, lift, kick                                      hips    bob      sway    track   trail  crouch lean swing heel toe arm elbow
    {{.cycle = 0.96f, .contact = 0.57f, .lift = 0.07f, .kick = 0.5f},  0.935f, 0.02f,   0.022f, 0.1f,   0.06f, 1,     3,   7,    16,  40, 22, 22},
    {{.cycle = 0.70f, .contact = 0.35f, .lift = 0.19f, .kick = 0.5f},  0.91f,  -0.024f, 0.016f, 0.095f, 0.09f, 3,     6,   8,    9,   42, 30, 78},
    {{.cycle = 0.62f, .contact = 0.24f, .lift = 0.36f, .kick = 0.45f}, 0.9f,   -0.03f,  0.012f, 0.085f, 0.15f, 4,     18,  11,   4,   52, 50, 88},
    {{.cycle = 0.84f, .contact = 0.56f, .lift = 0.08f, .kick = 0.3f},  0.64f,  0.01f,   0.022f, 0.13f,  0.0f,  26,    3,   6,    14,  48, 14, 60},
}};
// clang-format on

constexpr float SidewaysSpeed = 0.84f;  ///< of the forward speed
constexpr float BackwardSpeed = 0.72f;
constexpr float ToeOut = 5;  ///< degrees

/// Returns how far the hips turn towards the direction of travel or, when walking backwards, away from it. Without this
/// turn, the legs would touch each other.
float HipYaw(float heading) {
    constexpr float Share = 0.55f;
    return Share * (std::abs(heading) <= 90 ? heading : heading - std::copysign(180.0f, heading));
}

/// Returns how far a foot is rolled from heel to toe. Walking backwards reverses the roll.
float FootRoll(const PaceStyle& style, const Gait::Footfall& foot, float forwardness) {
    const float progress = forwardness >= 0 ? foot.progress : 1 - foot.progress;
    const float push = InverseLerp(0.5f, 1, progress);
    const float planted = style.toeOff * push * push - style.heelStrike * (1 - SmoothStep(0, 0.25f, progress));
    const float dangle = 100 * style.gait.lift * Sine(progress / 2) * (1 - progress);
    const float swinging = Lerp(style.toeOff, -style.heelStrike, SmoothStep(0.1f, 0.9f, progress)) + dangle;
    return std::abs(forwardness) * (foot.planted ? planted : swinging);
}

Posture StridePosture(const Stride& stride, const PaceStyle& style, const Gait& gait, float phase) {
    const Vec3 travel = Euler(0, stride.heading, 0) * Axis::Forward;
    const float hipYaw = HipYaw(stride.heading);
    const float effort = Clamp01(stride.speed);  // 0 for a turn on the spot
    const float forwardness = std::cos(Radians(stride.heading - hipYaw)) * effort;
    const float rightLead = Sine(phase) * forwardness;  // 1 with the right foot ahead
    const float onLeft = Cosine(phase);                 // 1 with the weight on the left foot
    const float bank = -0.5f * stride.turnRate * stride.speed;
    const Vec3 lean(style.crouch + style.lean * travel.z * effort, 0, bank - 0.6f * style.lean * travel.x);
    const bool steady = stride.carry == Carry::Shouldered;
    const Quat facing = Euler(0, hipYaw, 0);

    TorsoPose torso;
    torso.hipsAt = facing * Vec3(-style.sway * onLeft, 0, -0.004f * style.crouch);
    torso.hipsAt.y = style.hipHeight + style.bob * Cosine(2 * phase) * effort;
    torso.hips = lean * 0.7f + Vec3(0, hipYaw + (steady ? 8 : 0) - style.hipSwing * rightLead, -3 * onLeft);
    torso.chest =
        lean + Vec3(1.2f * Cosine(2 * phase - 0.15f), style.hipSwing * rightLead * (steady ? 0.3f : 1), onLeft);
    torso.chest.y += stride.carry == Carry::Unarmed ? 0.4f * hipYaw : 0;
    torso.head = Vec3(0.2f * lean.x, 4 * stride.turnRate, 0);
    Poser body(Bladed(torso, stride.carry));

    for (const BodySide side : BothSides) {
        const float out = Outward(side);
        const Vec3 home = facing * Vec3(out * style.track, 0, 0) - travel * (style.trail * forwardness * forwardness);
        const Gait::Footfall foot =
            gait.Foot(side == BodySide::Left ? phase : phase + 0.5f, {home, Euler(0, hipYaw + out * ToeOut, 0)});
        const float toeGrip = foot.planted ? 1 : 1 - SmoothStep(0, 0.2f, std::min(foot.progress, 1 - foot.progress));
        body.Foot(side, foot.sole, FootRoll(style, foot, forwardness), toeGrip);

        const float ahead = -out * rightLead;  // Each arm swings opposite to the leg below it.
        body.Swing(side, style.armSwing * (ahead - 0.25f) + style.crouch, 14, style.elbow + 12 * ahead);
        body.Fingers(side, style.elbow / 2);
    }
    if (stride.carry != Carry::Unarmed) {
        body.Hold(CarriedWeapon(body, stride.carry, rightLead));
    }
    return body.Done();
}

}  // namespace

Clip StrideClip(const Stride& stride) {
    const PaceStyle& style = Styles[static_cast<int>(stride.pace)];
    Gait gait = style.gait;
    gait.velocity = Euler(0, stride.heading, 0) * Axis::Forward * stride.speed;
    gait.turnRate = stride.turnRate;
    if (std::abs(stride.heading) > 90) {
        gait.lift *= 0.7f;  // Going backwards, people do not lift their heels.
        gait.kick = 0;
    }
    if (stride.speed == 0 && stride.turnRate != 0) {
        gait.cycle *= 0.6f;  // Turning on the spot takes quick, small steps.
    }

    Clip clip = Clip::Sampled(gait.cycle, Playback::Loop,
                              [&](float phase) { return StridePosture(stride, style, gait, phase); });
    clip.velocity = gait.velocity;
    clip.turnRate = gait.turnRate;
    clip.inStep = true;
    if (!stride.footstep.empty()) {
        // Footsteps have the same phase at every pace. Otherwise a change of pace could skip one or play it twice.
        constexpr float Footfall = 0.32f;
        clip.events = {{Footfall, std::string(stride.footstep)}, {Footfall + 0.5f, std::string(stride.footstep)}};
    }
    return clip;
}

std::vector<Motion> EveryDirection(const Stride& forward) {
    std::vector<Motion> directions;
    for (const float heading : {0, 45, 90, 135, 180, -135, -90, -45}) {
        const float ahead = std::cos(Radians(heading));
        Stride stride = forward;
        stride.heading = heading;
        stride.speed *= Lerp(SidewaysSpeed, ahead > 0 ? 1 : BackwardSpeed, std::abs(ahead));
        directions.emplace_back(StrideClip(stride));
    }
    return directions;
}

Clip PivotClip(Carry carry, float turnRate) {
    const float haste = InverseLerp(0.5f, 4, std::abs(turnRate));
    const Gait gait{
        .turnRate = turnRate, .cycle = Lerp(0.85f, 0.45f, haste), .contact = 0.55f, .lift = 0.05f, .kick = 0};
    Clip clip = Clip::Sampled(gait.cycle, Playback::Loop, [&](float phase) {
        Poser body = Standing(carry, 0, -0.7f * Cosine(phase));
        for (const BodySide side : BothSides) {
            body.Foot(side, gait.Foot(side == BodySide::Left ? phase : phase + 0.5f, StandingSole(carry, side)).sole);
        }
        return body.Done();
    });
    clip.inStep = true;
    return clip;
}

Clip StandingClip(Carry carry) {
    constexpr float Seconds = 7;
    return Clip::Sampled(Seconds, Playback::Loop, [&](float phase) {
        return Standing(carry, Sine(2 * phase), Sine(phase) * (carry == Carry::Shouldered ? 0.3f : 1)).Done();
    });
}

Clip WatchfulClip(const std::function<Poser(float breath, float shift)>& stance) {
    constexpr float Seconds = 14;
    return Clip::Sampled(Seconds, Playback::Loop, [&](float phase) {
        const auto glance = [&](float from, float until) {
            constexpr float Turning = 0.05f;
            return SmoothStep(from, from + Turning, phase) - SmoothStep(until, until + Turning, phase);
        };
        const float yaw = 22 * glance(0.62f, 0.76f) - 28 * glance(0.22f, 0.38f);
        return stance(Sine(4 * phase), Sine(phase)).Look(yaw).Done();
    });
}

Clip KneelingClip(Carry carry) {
    constexpr float Seconds = 3.5f;
    return Clip::Sampled(Seconds, Playback::Loop, [&](float phase) { return Kneeling(carry, Sine(phase)).Done(); });
}

}  // namespace Content
