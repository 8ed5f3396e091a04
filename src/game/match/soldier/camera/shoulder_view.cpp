#include "game/match/soldier/camera/shoulder_view.h"

#include <algorithm>

#include "game/match/soldier/camera/camera_collision.h"

namespace Kestrum::Morvask2::Player {

namespace {

// Metres.
constexpr float LeastBehind = 0.75f;   ///< Any nearer, the soldier would fill the picture.
constexpr float EnoughBehind = 1.2f;   ///< With this much room behind, the camera stays at his side.
constexpr float LeastAside = 0.35f;    ///< Any closer, his head would hide the target, so the camera rises.
constexpr float FarthestLeft = -0.5f;  ///< The camera looks past his left side only where it can't look over his head.
constexpr float OverHead = 0.2f;
constexpr float LeastOverHead = 1.1f;  ///< Any nearer behind him, the picture would show only his helmet.
constexpr float HalfSoldier = 0.3f;
constexpr float AsideStep = 0.15f;
constexpr float WorthIt = 0.1f;  ///< m; the camera moves closer to his head only if it can be this much farther back
constexpr float Skin = 0.03f;    ///< extra distance between the camera and a wall at its side (m)

/// How fast the camera moves `In` towards the soldier, and `Out` again.
struct Pace {
    float rate;   ///< speed for each metre left to go (1/s)
    float least;  ///< the least speed (m/s), so that a soldier who walks does not leave the camera behind in a wall
};
constexpr Pace In{18, 5};
constexpr Pace Out{5, 0.3f};

// Seconds.
constexpr float InsideSeconds = 0.2f;
/// How long there must be room behind him before the camera returns there. Without this delay, the view would flicker.
constexpr float CrampedSeconds = 0.4f;

Vec3 FindPlace(const Pose& pivot, Vec3 rest) {
    const auto free = [&](Vec3 from, Vec3 boom) { return RoomAlong(pivot.Point(from), pivot.rotation * boom); };
    /// Returns the farthest free point on the way from the pivot to `there`.
    const auto reach = [&](Vec3 there) {
        const float way = glm::length(there);
        const float room = free({}, there);
        return room < way ? there * std::max(room - Skin, 0.0f) / way : there;
    };
    Vec3 best;
    for (float aside = reach({rest.x, rest.y, 0}).x; aside >= FarthestLeft && best.z - WorthIt > rest.z;
         aside -= AsideStep) {
        const float rise = OverHead * std::max(1 - std::abs(aside) / LeastAside, 0.0f);
        const Vec3 beside(aside, rest.y + rise, 0);
        const bool isAtSide = aside >= LeastAside;
        if (!isAtSide && (-best.z >= EnoughBehind || reach(beside) != beside)) {
            continue;
        }
        const auto isBetter = [&](float behind) {
            const bool isWhole = isAtSide ? aside <= behind - HalfSoldier : behind >= LeastOverHead;
            return isWhole && behind > -best.z + WorthIt;
        };
        float behind = free(beside, {0, 0, rest.z});
        if (!isBetter(behind)) {
            continue;
        }
        // A post or a tree between the camera and the soldier brings the camera closer.
        const Vec3 eye = beside - Axis::Forward * behind;
        behind *= free({}, eye) / glm::length(eye);
        if (isBetter(behind)) {
            // The nearer the camera is, the less it has to rise.
            best = {aside, rest.y - rise * behind / rest.z, -behind};
        }
    }
    return best;
}

}  // namespace

void ShoulderView::Settle(const Pose& pivot, Vec3 rest) {
    place = FindPlace(pivot, rest);
    inside = -place.z < LeastBehind ? 1 : 0;
    crampedSeconds = 0;
}

void ShoulderView::Follow(const Pose& pivot, Vec3 rest, float seconds) {
    const Vec3 wanted = FindPlace(pivot, rest);
    const Pace& pace = wanted.z > place.z ? In : Out;
    place = MoveTowards(place, wanted, seconds * std::max(pace.rate * glm::distance(place, wanted), pace.least));
    crampedSeconds = -wanted.z < LeastBehind ? CrampedSeconds : std::max(crampedSeconds - seconds, 0.0f);
    inside = MoveTowards(inside, crampedSeconds > 0 ? 1 : 0, seconds / InsideSeconds);
}

}  // namespace Kestrum::Morvask2::Player
