/*
 * Poses figures that stand, show off a weapon or kneel, and works out where a carried weapon sits.
 * The torso is posed first and the feet follow; the arms come last, because the weapon or the knee
 * that the hands go to is found from the body posed so far. Standing and Kneeling send their torso
 * through Bladed before the Poser is built, so CarriedWeapon starts from the twisted chest.
 */
#include "content/clips/carry.h"

namespace Content {

using namespace Engine;

namespace {

constexpr Vec3 Butt{0, 0.06f, -0.27f};                 ///< in a rifle's space
constexpr Vec3 ShoulderPocket{0.105f, 0.19f, 0.095f};  ///< in the chest's space
constexpr Vec3 TubeRest{0, 0.13f, -0.26f};             ///< in a launcher's space
constexpr Vec3 AboveShoulder{0.165f, 0.285f, 0.03f};   ///< in the chest's space

bool IsBraced(Carry carry) {
    return carry == Carry::Shouldered || carry == Carry::Launcher;
}

Poser& Arms(Poser& body, Carry carry, float breath) {
    if (carry != Carry::Unarmed) {
        return body.Hold(CarriedWeapon(body, carry));
    }
    for (const BodySide side : BothSides) {
        body.Swing(side, breath - 4, 13 + breath, 24).Fingers(side, 25);
    }
    return body;
}

}  // namespace

TorsoPose Bladed(TorsoPose torso, Carry carry) {
    switch (carry) {
        case Carry::Unarmed: break;
        case Carry::Port: torso.chest.y += 6; break;
        case Carry::LowReady: torso.chest.y += 14; break;
        case Carry::Shouldered:
            // Adds to the caller's angles, so the lean that comes from the breath is kept. The
            // head gets 3 degrees of yaw against 33 for the chest, so it still looks along the
            // barrel.
            torso.chest += Vec3(5, 33, 0);
            torso.head += Vec3(11, 3, -13);
            torso.crane += 20;
            break;
        case Carry::Launcher:
            torso.chest.y += 30;
            torso.head += Vec3(4, 3, -4);
            break;
    }
    return torso;
}

Pose CarriedWeapon(const Poser& body, Carry carry, float sway) {
    const Pose chest = body.At(Bone::Chest);
    switch (carry) {
        // The weapon keeps its default rotation, so the butt's offset can be subtracted without
        // turning it first. The weapon's origin lands 0.27 m ahead of the shoulder pocket and 0.06
        // m below it. If a rotation were added here, the butt would leave the pocket.
        case Carry::Shouldered: return {.position = chest.Point(ShoulderPocket) - Butt};
        case Carry::Launcher: return {.position = chest.Point(AboveShoulder) - TubeRest};
        case Carry::Port: return chest * Pose{{0.2f + 0.03f * sway, 0, 0.25f}, Euler(-60, -24 + 9 * sway, -10)};
        case Carry::Unarmed:
        case Carry::LowReady: break;
    }
    return chest * Pose{{0.04f, -0.06f, 0.27f}, Euler(28, -55 + 2 * sway, 6)};
}

Pose StandingSole(Carry carry, BodySide side) {
    if (IsBraced(carry)) {
        return side == BodySide::Left ? Ground(-0.19f, 0.2f, 4) : Ground(0.2f, -0.21f, 46);
    }
    return side == BodySide::Left ? Ground(-0.17f, 0.04f, -9) : Ground(0.17f, -0.07f, 19);
}

Poser Standing(Carry carry, float breath, float shift) {
    const bool braced = IsBraced(carry);
    // The braced feet are 0.41 m apart from back to front, against 0.11 m otherwise, so the hips
    // sit 0.043 m lower to let the legs reach.
    Poser body(Bladed({.hipsAt = {0.022f * shift, (braced ? 0.915f : 0.958f) + 0.002f * breath, 0},
                       .hips = {braced ? 5 : 1, braced ? 28 : 8, 1.8f * shift},
                       .chest = {3 - 0.9f * breath, 0, -shift}},
                      carry));
    for (const BodySide side : BothSides) {
        body.Foot(side, StandingSole(carry, side));
    }
    return Arms(body, carry, breath);
}

Poser Posing(float breath, float shift) {
    Poser body({.hipsAt = {0.035f + 0.015f * shift, 0.958f + 0.002f * breath, 0},
                .hips = {0, -4, 3.5f + shift},
                .chest = {-3 - 1.1f * breath, -9, -2.5f - shift},
                .head = {3, -14, 1}});
    body.Foot(BodySide::Left, Ground(-0.22f, 0.07f, -32)).Foot(BodySide::Right, Ground(0.17f, -0.03f, 10));
    return body.Hold(body.At(Bone::Chest) * Pose{{0.11f, -0.13f, 0.26f}, Euler(-29 + breath, -84, 0)}, 1.3f);
}

Poser Kneeling(Carry carry, float breath) {
    Poser body(Bladed(
        {.hipsAt = {0.02f, 0.45f + 0.002f * breath, -0.1f}, .hips = {12, 20, 0}, .chest = {15 - 0.9f * breath, 0, 0}},
        carry));
    body.Foot(BodySide::Left, Ground(-0.14f, 0.24f, 2)).Foot(BodySide::Right, Ground(0.05f, -0.42f, 22), 72);
    // The left hand rests just above the left knee, whose place is known only once the feet are
    // set.
    if (carry == Carry::Unarmed) {
        return body
            .Reach(BodySide::Left, body.At(Bone::LeftLeg).position + Vec3(0.05f, 0.1f, 0.03f), {-1, -0.6f, -0.5f}, 70)
            .Swing(BodySide::Right, 8, 12, 45);
    }
    return Arms(body, carry, breath);
}

}  // namespace Content
