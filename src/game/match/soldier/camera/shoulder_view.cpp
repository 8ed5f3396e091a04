#include "game/match/soldier/camera/shoulder_view.h"

#include <algorithm>

#include "game/match/soldier/camera/camera_collision.h"

namespace Kestrum::Morvask2::Player {

namespace {

// Metres.
constexpr float LeastBehind = 0.75f;   ///< Any nearer, and he would fill the picture.
constexpr float EnoughBehind = 1.2f;   ///< It looks over his head only where it has less at his side.
constexpr float LeastAside = 0.35f;    ///< Any closer, and he would hide what he aims at, so the camera rises.
constexpr float FarthestLeft = -0.5f;  ///< It looks past his other side only where it can't over his head.
constexpr float OverHead = 0.2f;
constexpr float LeastOverHead = 1.1f;  ///< behind: any nearer, and only his helmet would be in the picture
constexpr float HalfSoldier = 0.3f;
constexpr float AsideStep = 0.15f;
constexpr float WorthIt = 0.1f;  ///< more room behind, for a step closer to his head
constexpr float Skin = 0.03f;    ///< between the camera and a wall that it goes along

/// How fast it gives way, and comes back.
struct Pace {
    float rate;   ///< share of the remaining way in a second
    float least;  ///< m/s: whoever walks does not leave it behind in a wall
};
constexpr Pace In{18, 5};
constexpr Pace Out{5, 0.3f};

// Seconds.
constexpr float InsideSeconds = 0.2f;
constexpr float CrampedSeconds = 0.4f;  ///< There has to be room for so long, or the view would flicker.

Vec3 FindPlace(const Pose& pivot, Vec3 rest) {
    const auto free = [&](Vec3 from, Vec3 boom) { return RoomAlong(pivot.Point(from), pivot.rotation * boom); };
    /// As far as it can go from the pivot to there.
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
        // Nor may a post or a trunk hide him.
        const Vec3 eye = beside - Axis::Forward * behind;
        behind *= free({}, eye) / glm::length(eye);
        if (isBetter(behind)) {
            // The nearer it is, the less it has to rise.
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
