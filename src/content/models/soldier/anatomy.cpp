/*
 * Defines the body as tables of cross-sections and computes, from a position in the bind pose,
 * which bones a point follows. Each weight function starts with one bone and blends in the next
 * ones over ranges of height, so those ranges must be kept in step with the heights in the tables.
 * Limbs exist only for the right side. Their points must be weighted first and then go through
 * Paired, which mirrors both the positions and the bones.
 */
#include "content/models/soldier/anatomy.h"

namespace Content {
namespace {

BoneBlend Follow(Bone bone) {
    return BoneBlend::Of(Index(bone));
}

/// Shifts the weights to `bone` as `value` goes from `start` to `end`.
BoneBlend Toward(const BoneBlend& weights, Bone bone, float start, float end, float value) {
    return BoneBlend::Mix(weights, Follow(bone), SmoothStep(start, end, value));
}

// Searches the bones on the negative x side for the one whose right counterpart is `bone`. A bone
// without such a twin, such as the hips, comes back unchanged, so parts on the centre line keep
// their weights.
int LeftTwin(int bone) {
    for (int left = Index(Bone::LeftShoulder); left <= Index(Bone::LeftToe); ++left) {
        const bool isLeft = BindPosition(static_cast<Bone>(left)).x < 0;
        if (isLeft && Index(OnSide(BodySide::Right, static_cast<Bone>(left))) == bone) {
            return left;
        }
    }
    return bone;
}

}  // namespace

// The first number of a row is its height, rising from row to row. The form is built on the first
// call, and later calls return the same object.
const Form& TorsoForm() {
    static const Form torso(
        {
            {0.825f, 0.050f, 0.055f, -0.070f},  // crotch
            {0.890f, 0.172f, 0.102f, -0.120f},
            {0.970f, 0.190f, 0.116f, -0.130f},  // seat
            {1.050f, 0.168f, 0.114f, -0.108f},  // waist
            {1.095f, 0.178f, 0.126f, -0.120f},
            {1.220f, 0.188f, 0.130f, -0.122f},
            {1.350f, 0.214f, 0.142f, -0.140f},  // chest
            {1.435f, 0.222f, 0.120f, -0.136f},
            {1.496f, 0.190f, 0.068f, -0.100f},  // shoulders
            {1.556f, 0.074f, 0.032f, -0.074f},
        },
        2.6f);
    return torso;
}

const Form& ArmForm() {
    static const Form arm(
        {
            {0.895f, 0.036f, 0.040f, -0.040f, 0.195f},  // cuff
            {0.930f, 0.049f, 0.052f, -0.053f, 0.195f},
            {0.990f, 0.052f, 0.056f, -0.054f, 0.196f},
            {1.065f, 0.064f, 0.069f, -0.066f, 0.199f},
            {1.125f, 0.059f, 0.056f, -0.068f, 0.198f},  // elbow
            {1.180f, 0.062f, 0.060f, -0.070f, 0.199f},
            {1.235f, 0.072f, 0.079f, -0.080f, 0.204f},
            {1.320f, 0.075f, 0.085f, -0.084f, 0.210f},
            {1.405f, 0.082f, 0.086f, -0.088f, 0.213f},
            {1.462f, 0.074f, 0.072f, -0.082f, 0.2f},
            {1.5f, 0.048f, 0.04f, -0.06f, 0.168f},
        },
        2.1f);
    return arm;
}

// The knee row at 0.475 lies inside the range 0.44 to 0.58 in which LegWeights passes from shin to
// thigh. Move both together, or the leg bends in the wrong place.
const Form& LegForm() {
    static const Form leg(
        {
            {0.205f, 0.054f, 0.056f, -0.064f, 0.095f},  // tucked into the boot
            {0.225f, 0.078f, 0.080f, -0.088f, 0.098f},
            {0.280f, 0.074f, 0.075f, -0.088f, 0.098f},
            {0.335f, 0.083f, 0.084f, -0.102f, 0.100f},
            {0.405f, 0.083f, 0.082f, -0.102f, 0.100f},
            {0.475f, 0.078f, 0.086f, -0.082f, 0.099f},  // knee
            {0.555f, 0.089f, 0.095f, -0.092f, 0.101f},
            {0.640f, 0.097f, 0.108f, -0.101f, 0.104f},
            {0.740f, 0.106f, 0.118f, -0.114f, 0.106f},
            {0.865f, 0.105f, 0.116f, -0.125f, 0.101f},
            {0.985f, 0.087f, 0.096f, -0.110f, 0.090f},
        },
        2.3f);
    return leg;
}

const Form& HeadForm() {
    static const Form head(
        {
            {1.560f, 0.026f, 0.086f, 0.030f},  // chin
            {1.577f, 0.050f, 0.097f, -0.018f},
            {1.603f, 0.067f, 0.098f, -0.052f},  // jaw
            {1.630f, 0.073f, 0.100f, -0.074f},
            {1.660f, 0.080f, 0.096f, -0.090f},  // cheekbones
            {1.684f, 0.079f, 0.089f, -0.099f},  // eyes
            {1.702f, 0.080f, 0.099f, -0.102f},  // brow
            {1.738f, 0.078f, 0.094f, -0.100f},
            {1.770f, 0.065f, 0.076f, -0.085f},
            {1.790f, 0.041f, 0.046f, -0.056f},
            {1.798f, 0.008f, 0.004f, -0.014f},
        },
        2.35f);
    return head;
}

BoneBlend TorsoWeights(Vec3 position) {
    constexpr float ThighPull = 0.55f;
    constexpr float CollarBonePull = 0.6f;
    const BodySide side = position.x < 0 ? BodySide::Left : BodySide::Right;
    const float outward = std::abs(position.x);
    // At a height of 1.10, halfway through this range, a point follows hips and spine equally, and
    // the chest has no share yet.
    BoneBlend weights = Toward(Follow(Bone::Hips), Bone::Spine, 1.04f, 1.16f, position.y);
    weights = Toward(weights, Bone::Chest, 1.16f, 1.32f, position.y);
    // The edges are reversed, so the pull grows downward. It is zero at x = 0, where `side` flips,
    // so the two halves meet without a jump. At full strength the thigh takes 55% and the hips
    // keep 45%.
    weights = BoneBlend::Mix(weights, Follow(OnSide(side, Bone::LeftUpLeg)),
                             ThighPull * SmoothStep(0.98f, 0.86f, position.y) * SmoothStep(0, 0.08f, outward));
    return BoneBlend::Mix(weights, Follow(OnSide(side, Bone::LeftShoulder)),
                          CollarBonePull * SmoothStep(1.36f, 1.48f, position.y) * SmoothStep(0.08f, 0.19f, outward));
}

// Works upward from the hand. Each step takes over completely at the end of its range, so above
// 1.21 nothing of the hand or forearm is left. ArmForm ends at 1.5, inside the last range, so its
// top still follows the upper arm a little.
BoneBlend ArmWeights(Vec3 position) {
    BoneBlend weights = Toward(Follow(Bone::RightHand), Bone::RightForeArm, 0.86f, 0.95f, position.y);
    weights = Toward(weights, Bone::RightArm, 1.09f, 1.21f, position.y);
    return Toward(weights, Bone::RightShoulder, 1.42f, 1.54f, position.y);
}

BoneBlend LegWeights(Vec3 position) {
    // The only step that goes by z. It has to come first: the steps by height then replace foot
    // and toe above 0.17, whereas a later toe step would also seize points far up the leg that lie
    // forward enough.
    BoneBlend weights = Toward(Follow(Bone::RightFoot), Bone::RightToe, 0.10f, 0.16f, position.z);
    weights = Toward(weights, Bone::RightLeg, 0.08f, 0.17f, position.y);
    weights = Toward(weights, Bone::RightUpLeg, 0.44f, 0.58f, position.y);
    return Toward(weights, Bone::Hips, 0.84f, 1.02f, position.y);
}

BoneBlend HeadWeights(Vec3 position) {
    // The jaw hangs below the head's joint, so the border between neck and head slopes down toward the front.
    const float height = position.y + 0.6f * std::max(position.z, 0.0f) * SmoothStep(1.53f, 1.56f, position.y);
    // At y = 1.56, a point with z = 0.1 counts as 1.62 and follows the head alone, while one at
    // the back counts as 1.56 and mostly follows the neck. Below 1.53 the slope has faded out, so
    // the front of the chest is not drawn toward the neck.
    const BoneBlend weights = Toward(Follow(Bone::Chest), Bone::Neck, 1.48f, 1.55f, height);
    return Toward(weights, Bone::Head, 1.55f, 1.60f, height);
}

// Works on a copy, so `right` stays as it was. Only the bone indices are replaced, not the
// amounts: a point at x = 0.195 on the right forearm gets a twin at -0.195 that follows the left
// forearm just as strongly.
Shape Paired(const Shape& right) {
    Shape left = Shape(right).Scale({-1, 1, 1});
    for (Shape::Point& point : left.points) {
        for (int& bone : point.skin.bones) {
            bone = LeftTwin(bone);
        }
    }
    return left.Add(right);
}

}  // namespace Content
