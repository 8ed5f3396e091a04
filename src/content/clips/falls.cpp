/*
 * Builds the two falls of a dying figure as lists of timed key poses that play once. Each starts
 * from a standing pose, passes through poses in which the legs give way, and ends in Prone or
 * Supine, whose `bounce` makes the body rebound before it lies still. Positions are relative to
 * where the figure stood, so the fall itself carries the hips about 0.86 m forward or 0.62 m back.
 */
#include "content/clips/actions.h"

namespace Content {

using namespace Engine;

namespace {

/// The legs of a figure that collapses. `roll` (degrees) lifts the heels, and `skid` is how far the feet have slipped
/// back (m).
Poser Buckled(const TorsoPose& torso, float roll, float skid = 0) {
    // The right foot slips only 0.7 times as far as the left one. With a skid of 0.2 the left foot
    // is at z = -0.17 and the right one at -0.2.
    return Poser(torso)
        .Foot(BodySide::Left, Ground(-0.16f, 0.03f - skid, -4), roll)
        .Foot(BodySide::Right, Ground(0.16f, -0.06f - 0.7f * skid, 10), roll);
}

/// Lies face down with one arm stretched ahead. `bounce` (0..1) lifts the chest and the heels.
Posture Prone(float bounce) {
    // The hands have fixed places, so they stay on the ground while the chest rises by up to 9
    // degrees and the head by up to 18.
    return Poser({.hipsAt = {0.04f, 0.14f, 0.86f},
                  .hips = {88, 8, 0},
                  .chest = {89 - 9 * bounce, 6, -6},
                  .head = {93 - 18 * bounce, 68, -6}})
        .Ankle(BodySide::Left, {{-0.17f, 0.1f + 0.17f * bounce, 0.02f}, Euler(150, 20, 0)}, {-0.5f, -1, 0})
        .Ankle(BodySide::Right, {{0.22f, 0.08f + 0.1f * bounce, 0.1f}, Euler(90, 0, 0) * Euler(35, 75, 0)},
               {1, -0.25f, 0})
        .Reach(BodySide::Left, {-0.3f, 0.05f, 0.84f}, {-1, 0.1f, 0})
        .Reach(BodySide::Right, {0.46f, 0.05f, 1.66f}, {1, 0, -0.5f}, 70)
        .Done();
}

/// Lies on the back with the arms spread. `bounce` (0..1) lifts the head, the hands and the feet.
Posture Supine(float bounce) {
    return Poser({.hipsAt = {-0.04f, 0.13f, -0.62f},
                  .hips = {-88, -6, 0},
                  .chest = {-86 + 8 * bounce, 0, 8},
                  .head = {-98 + 30 * bounce, -42 + 30 * bounce, 8}})
        .Ankle(BodySide::Left, {{-0.2f, 0.07f + 0.12f * bounce, 0.05f}, Euler(-90, 0, 0) * Euler(30, -62, 0)},
               {-1, 0.55f, 0})
        .Ankle(BodySide::Right, {{0.22f, 0.08f + 0.2f * bounce, 0.22f}, Euler(-90, 0, 0) * Euler(30, 32, 0)},
               {0.4f, 1, 0})
        .Reach(BodySide::Left, {-0.64f, 0.05f + 0.12f * bounce, -1.3f}, {-0.6f, -0.15f, 1})
        .Reach(BodySide::Right, {0.55f, 0.05f + 0.16f * bounce, -0.78f}, {0.4f, -0.1f, -1})
        .Done();
}

}  // namespace

Clip FallForwardClip() {
    // The braces hold the place of the hips, then the angles of the hips, the chest and the head.
    // The chest first jerks back to -9 degrees and then folds forward through 12, 24, 48 and 72 to
    // 89 in Prone.
    Poser struck = Buckled({{0, 0.92f, -0.03f}, {4, 10, 0}, {-9, 16, 3}, {-20, 10, 6}}, 0);
    struck.Swing(BodySide::Left, 22, 26, 65).Swing(BodySide::Right, 10, 30, 50);

    Poser sagging = Buckled({{0.01f, 0.76f, 0.08f}, {10, 8, 0}, {12, 10, -3}, {12, 6, 0}}, 22);
    sagging.Swing(BodySide::Left, 20, 18, 50).Swing(BodySide::Right, 14, 22, 35);

    Poser kneeling = Buckled({{0.02f, 0.5f, 0.3f}, {12, 6, 0}, {24, 6, -6}, {46, 8, -6}}, 72, 0.12f);
    kneeling.Swing(BodySide::Left, 18, 12, 18).Swing(BodySide::Right, 26, 16, 20);

    // The hips stay about 0.5 m high but move 0.23 m forward, so the body tips over the knees
    // instead of sinking further.
    Poser tipping = Buckled({{0.03f, 0.51f, 0.53f}, {36, 6, 0}, {48, 6, -6}, {54, 18, -6}}, 78, 0.2f);
    tipping.Swing(BodySide::Left, 22, 16, 18).Swing(BodySide::Right, 60, 22, 35);

    // The right hand already reaches close to where it lies in Prone, so it hardly moves when the
    // body lands.
    Poser falling = Buckled({{0.04f, 0.35f, 0.78f}, {66, 8, 0}, {72, 6, -6}, {62, 42, -6}}, 88, 0.24f);
    falling.Swing(BodySide::Left, 12, 22, 25).Reach(BodySide::Right, {0.44f, 0.14f, 1.55f}, {1, 0, -0.6f}, 70);

    // The chest lands at 1.09, rebounds until 1.21 and takes about twice as long to sink back.
    return Clip::FromKeys(Playback::Once, {{0, Standing(Carry::Unarmed).Done()},
                                           {0.14f, struck.Done()},
                                           {0.36f, sagging.Done()},
                                           {0.56f, kneeling.Done()},
                                           {0.82f, tipping.Done()},
                                           {0.99f, falling.Done()},
                                           {1.09f, Prone(0)},
                                           {1.21f, Prone(1)},
                                           {1.44f, Prone(0)}});
}

Clip FallBackwardClip() {
    Poser struck = Buckled({{0, 0.93f, -0.08f}, {-6, 16, 0}, {-24, 30, 6}, {-40, 22, 10}}, 0);
    struck.Swing(BodySide::Left, 50, 30, 70).Swing(BodySide::Right, 10, 48, 55);

    // The figure steps back, but cannot keep its balance.
    Poser reeling({{0.02f, 0.83f, -0.3f}, {-20, 22, -4}, {-34, 36, -6}, {-36, 24, 4}});
    // Buckled would keep the feet near their places, so they are set here. The right foot steps
    // back to z = -0.24, and the negative roll tips the left one onto its heel.
    reeling.Foot(BodySide::Left, Ground(-0.17f, 0.06f, -4), -22).Foot(BodySide::Right, Ground(0.17f, -0.24f, 32), 18);
    reeling.Swing(BodySide::Left, 70, 22, 60).Swing(BodySide::Right, -5, 52, 30);

    Poser dropping({{0.01f, 0.52f, -0.5f}, {-46, 18, -4}, {-54, 26, -4}, {-40, 12, 4}});
    // The left foot has left the ground, so its ankle is placed freely in the air.
    dropping.Ankle(BodySide::Left, {{-0.18f, 0.24f, 0.26f}, Euler(-35, -8, 0)}, Axis::Up);
    dropping.Foot(BodySide::Right, Ground(0.19f, -0.1f, 28), 10);
    dropping.Swing(BodySide::Left, 80, 34, 45).Swing(BodySide::Right, 10, 55, 25);

    Poser landing({{-0.04f, 0.16f, -0.6f}, {-72, 4, 0}, {-68, 10, 6}, {-44, -4, 8}});
    landing.Ankle(BodySide::Left, {{-0.2f, 0.34f, 0.14f}, Euler(-55, -12, 0)}, Axis::Up);
    landing.Ankle(BodySide::Right, {{0.21f, 0.13f, 0.1f}, Euler(-40, 24, 0)}, {0.3f, 1, 0});
    landing.Swing(BodySide::Left, 70, 58, 45).Swing(BodySide::Right, 22, 50, 30);

    // The hips come down first, at 0.69, with the chest still at -68 degrees. The back follows at
    // 0.8, and the rebound peaks at 0.93.
    return Clip::FromKeys(Playback::Once, {{0, Standing(Carry::LowReady).Done()},
                                           {0.12f, struck.Done()},
                                           {0.36f, reeling.Done()},
                                           {0.55f, dropping.Done()},
                                           {0.69f, landing.Done()},
                                           {0.8f, Supine(0.25f)},
                                           {0.93f, Supine(0.8f)},
                                           {1.22f, Supine(0)}});
}

}  // namespace Content
