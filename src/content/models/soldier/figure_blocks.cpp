#include "content/models/soldier/figure_blocks.h"

#include <map>

#include "content/clips/skeleton.h"
#include "engine/mesh/primitives.h"

namespace Content {
namespace {

/// The bone that a block of the body hangs from, by each bone that moves a part of it.
Bone BlockOf(Bone bone) {
    switch (bone) {
        case Bone::Spine: return Bone::Hips;
        case Bone::LeftShoulder:
        case Bone::RightShoulder: return Bone::Chest;
        case Bone::Neck: return Bone::Head;
        case Bone::LeftHand:
        case Bone::LeftFingers: return Bone::LeftForeArm;
        case Bone::RightHand:
        case Bone::RightFingers: return Bone::RightForeArm;
        case Bone::LeftFoot:
        case Bone::LeftToe: return Bone::LeftLeg;
        case Bone::RightFoot:
        case Bone::RightToe: return Bone::RightLeg;
        default: return bone;
    }
}

Bone StrongestBone(const BoneBlend& skin) {
    return static_cast<Bone>(skin.bones[std::ranges::max_element(skin.weights) - skin.weights.begin()]);
}

/// What is worn on one block of the body.
class Block {
public:
    void Add(const Shape& worn, const Shape::Face& face) {
        const auto at = [&](int corner) { return worn.points[face.corners[corner].point].position; };
        patches.push_back(
            {worn.Center(face), glm::length(glm::cross(at(1) - at(0), at(2) - at(0))), face.corners[0].color});
        for (const Shape::Corner& corner : face.Corners()) {
            bounds.Add(worn.points[corner.point].position);
        }
    }

    /// A box in the colours of its two halves, as wide as most of what it stands for: a boot does not widen the shin.
    Shape ToShape(Bone bone) const {
        constexpr float HalfWidth = 1.1f;  // spreads: what a round limb looks like from all sides
        const Vec3 center = Mean([](const Patch& patch) { return patch.center; });
        const Vec3 spread = glm::sqrt(Mean([&](const Patch& patch) { return Squared(patch.center - center); }));
        const Vec2 half = HalfWidth * OnMap(spread);
        // Between a patterned and a plain corner there would be neither, so the greater part decides.
        const bool isPatterned = Mean([](const Patch& patch) { return Vec3(IsPatterned(patch.color)); }).x > 0.5f;
        const Color lower = MeanColor(isPatterned, center.y, false);
        const Color upper = MeanColor(isPatterned, center.y, true);
        return BoxBetween({center.x - half.x, bounds.min.y, center.z - half.y},
                          {center.x + half.x, bounds.max.y, center.z + half.y})
            .Smooth(180)
            .PaintCorners([&](const Shape::Spot& spot) { return spot.position.y > center.y ? upper : lower; })
            .Bind(Index(bone));
    }

private:
    struct Patch {
        Vec3 center;
        float area;
        Color color;
    };

    static Vec3 Squared(Vec3 vector) { return vector * vector; }

    Vec3 Mean(const auto& of) const {
        Vec3 sum(0);
        float area = 0;
        for (const Patch& patch : patches) {
            sum += of(patch) * patch.area;
            area += patch.area;
        }
        return sum / std::max(area, 1e-9f);
    }

    static bool IsPatterned(Color color) { return color.a > 0.5f; }

    /// Of the patches that are patterned, or of those that are not. The other half counts a little, as this one may
    /// have none of them.
    Color MeanColor(bool isPatterned, float middle, bool isUpper) const {
        constexpr float OtherHalf = 0.01f;
        Vec3 sum(0);
        float weights = 0;
        for (const auto& [center, area, color] : patches) {
            if (IsPatterned(color) == isPatterned) {
                const float weight = area * ((center.y > middle) == isUpper ? 1 : OtherHalf);
                sum += Vec3(color.r, color.g, color.b) * weight;
                weights += weight;
            }
        }
        sum /= std::max(weights, 1e-9f);
        return {sum.r, sum.g, sum.b, isPatterned ? 1.0f : 0.0f};
    }

    Bounds bounds;
    std::vector<Patch> patches;
};

}  // namespace

Shape BlocksOf(const Shape& worn) {
    std::map<Bone, Block> blocks;
    for (const Shape::Face& face : worn.faces) {
        blocks[BlockOf(StrongestBone(worn.points[face.corners[0].point].skin))].Add(worn, face);
    }
    Shape figure;
    for (const auto& [bone, block] : blocks) {
        figure.Add(block.ToShape(bone));
    }
    constexpr float TileSize = 0.64f;  // m
    return figure.MapUv([](Vec3 at) { return Vec2(at.x + at.z, at.y) / TileSize; });
}

}  // namespace Content
