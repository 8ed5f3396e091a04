#include "content/models/soldier/figure_blocks.h"

#include <algorithm>
#include <map>

#include "content/clips/skeleton.h"
#include "engine/mesh/primitives.h"
#include "engine/mesh/shape_parts.h"

namespace Content {
namespace {

/// From afar, a figure consists of a few boxes. Returns the bone of the box that covers `bone`.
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

/// The clothes and gear that one box of a distant figure replaces.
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

    /// A box with the mean colours of the upper and the lower half. It is as wide as the clothes are on average, so
    /// that a boot does not widen the shin.
    Shape ToShape(Bone bone) const {
        constexpr float HalfWidth = 1.1f;  // in units of `spread`; makes the box look as wide as a round limb
        const Vec3 center = Mean([](const Patch& patch) { return patch.center; });
        const Vec3 spread = glm::sqrt(Mean([&](const Patch& patch) { return Squared(patch.center - center); }));
        const Vec2 half = HalfWidth * XZ(spread);
        // A box is either patterned or plain, so the larger part of the clothes decides.
        const bool isPatterned = Mean([](const Patch& patch) { return Vec3(IsPatterned(patch.color)); }).x > 0.5f;
        const Color lower = MeanColor(isPatterned, center.y, false);
        const Color upper = MeanColor(isPatterned, center.y, true);
        return BoxBetween({center.x - half.x, bounds.min.y, center.z - half.y},
                          {center.x + half.x, bounds.max.y, center.z + half.y})
            .Smooth(180)
            .PaintCorners([&](const Shape::Spot& spot) { return spot.position.y > center.y ? upper : lower; })
            .Bind(Index(bone));
    }

    Color MeanColor() const {
        const bool isPatterned = Mean([](const Patch& patch) { return Vec3(IsPatterned(patch.color)); }).x > 0.5f;
        return MeanColor(isPatterned, -Infinity, true);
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

    /// The mean colour of the patterned or the plain patches in the upper or lower half. Patches in the other half
    /// count a little, in case this half has none.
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

bool IsBag(const Bounds& part) {
    constexpr Vec3 Smallest{0.15f, 0.25f, 0.05f};  // m
    constexpr float Back = -0.08f;                 // in m; no part of the body is so far back
    return part.max.z < Back && glm::all(glm::greaterThan(part.Size(), Smallest));
}

/// A bag against the back, with a flap over its top. It has no bottom, because the belt hides it.
Shape BagIn(const Bounds& bounds, Color color) {
    struct Level {
        float height;  ///< in fractions of the bag's height; the next two in fractions of its width and depth
        float width;
        float depth;
        float shade;  ///< Brightness from this height up.
    };
    constexpr std::array<Level, 5> Levels{{{0, 0.95f, 0.95f, 0.94f},
                                           {0.52f, 1, 1, 0.58f},
                                           {0.6f, 1, 1.04f, 1.12f},
                                           {0.88f, 0.92f, 0.9f, 1.2f},
                                           {1, 0.7f, 0.3f, 1}}};
    const Vec3 size = bounds.Size();
    const auto corner = [&](const Level& level, float side, float depth) {
        return Vec3(bounds.Center().x + side * level.width * size.x / 2, bounds.min.y + level.height * size.y,
                    bounds.max.z - depth * size.z);
    };
    Shape bag;
    const auto add = [&](const std::array<Vec3, 4>& corners, float shade) {
        Shape side;
        for (const Vec3& place : corners) {
            side.AddPoint(place);
        }
        side.AddQuad(0, 1, 2, 3);
        bag.Add(side.Paint(color.Shaded(shade)));
    };
    for (std::size_t index = 0; index + 1 < Levels.size(); ++index) {
        const Level& low = Levels[index];
        const Level& high = Levels[index + 1];
        add({corner(low, 1, low.depth), corner(low, -1, low.depth), corner(high, -1, high.depth),
             corner(high, 1, high.depth)},
            low.shade);
    }
    const Level& bottom = Levels.front();
    const Level& brim = Levels[Levels.size() - 2];
    for (const float side : {-1.0f, 1.0f}) {
        std::array corners{corner(bottom, side, 0), corner(bottom, side, 1), corner(brim, side, brim.depth),
                           corner(Levels.back(), side, 0)};
        if (side > 0) {
            std::ranges::reverse(corners);
        }
        add(corners, 0.85f);
    }
    return bag;
}

}  // namespace

Shape TakeBags(Shape& worn) {
    const std::vector<std::uint32_t> parts = PartsOf(worn);
    std::map<std::uint32_t, Bounds> bounds;
    for (const Shape::Face& face : worn.faces) {
        for (const Shape::Corner& corner : face.Corners()) {
            bounds[parts[corner.point]].Add(worn.points[corner.point].position);
        }
    }
    Shape bags;
    for (const auto& [part, size] : bounds) {
        if (IsBag(size)) {
            Block cover;
            std::erase_if(worn.faces, [&](const Shape::Face& face) {
                const bool isOfBag = parts[face.corners[0].point] == part;
                if (isOfBag) {
                    cover.Add(worn, face);
                }
                return isOfBag;
            });
            Shape bag = BagIn(size, cover.MeanColor());
            for (Shape::Point& point : bag.points) {
                point.skin = worn.points[part].skin;
            }
            bags.Add(bag);
        }
    }
    return bags;
}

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
