#include "game/match/soldier/interaction/interactive_collider.h"

#include "engine/physics/collider.h"
#include "engine/scene/entity.h"
#include "game/match/soldier/interaction/interactive_door.h"

namespace Kestrum::Morvask2::GameCore {

namespace {

constexpr double ClosingDelay = 2;  ///< s

bool OpensDoors(const Collider& collider) {
    const std::string& tag = collider.GetEntity().Root().Tag();
    return tag == "Player" || tag == "Vehicle";
}

}  // namespace

float InteractiveCollider::DistanceFrom(Vec3 place) const {
    const Vec3 nearest = GetEntity().TransformPoint(thing.ClosestPoint(GetEntity().InverseTransformPoint(place)));
    return glm::length(Flat(nearest - place));
}

void InteractiveCollider::OnTriggerStay(Collider& other) {
    if (!door) {
        return;
    }
    if (OpensDoors(other)) {
        door->SetOpen(true);
    }
    // The delay starts anew in every step in which something is in the trigger. So the door also closes if an object
    // vanishes there without leaving.
    closing.Stop();
    closing = After(ClosingDelay, [this] { door->SetOpen(false); });
}

}  // namespace Kestrum::Morvask2::GameCore
