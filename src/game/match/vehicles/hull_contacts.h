#pragma once

#include <optional>

#include "engine/core/signal.h"
#include "engine/physics/contacts.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Engine {
class Collider;
class RigidBody;
}  // namespace Engine

namespace Online {
class NetworkView;
}

namespace Kestrum::Morvask2::World {
class RoadsidePosts;
}

namespace Kestrum::Morvask2::Vehicle {

class VehicleDrive;

struct HullTouch {
    Vec3 position;       ///< in the vehicle's space
    float speed = 0;     ///< m/s
    bool isHard = true;  ///< Whether the hull has touched something harder than bare ground.
};

/// Collects what a hull runs into and what it scrapes along, for its sounds. It is on the body's entity. A mirror's
/// body does not touch all that its owner's does, so the owner's copy reports every impact.
class HullContacts final : public Component, public ContactListener {
public:
    Ref<RigidBody> body;
    Ref<Online::NetworkView> pw;
    float impactMinSpeed = 0.6f;  ///< m/s towards each other; a gentler touch only scrapes
    /// Called on every copy for an impact. If many parts touch within a moment, only the hardest touch is reported.
    Signal<HullTouch> onImpact;

    /// Whether the hull feels a touch. It does not feel figures, or things that weigh next to nothing against it, such
    /// as a dropped rifle.
    static bool IsFelt(const RigidBody& hull, const Collider& other);

    /// The hull's present scrape along something. Its speed falls to 0 soon after the hull has come free.
    const HullTouch& Drag() const { return drag; }

    void OnCreate() override;
    void OnStart() override;
    void OnFixedUpdate() override;
    void OnCollisionStart(const Collision& collision) override;
    void OnCollisionStay(const Collision& collision) override;

private:
    void Impact(Vec3 position, float speed, bool isHard);
    void RunOverPosts();
    void Note(std::optional<HullTouch>& hardest, const Collision& collision) const;

    std::optional<HullTouch> impact;  ///< not reported yet
    std::optional<HullTouch> scrape;  ///< of this step
    HullTouch drag;
    double nextImpact = 0;  ///< game time
    Ref<World::RoadsidePosts> posts;
    Ref<VehicleDrive> drive;
    std::optional<Vec3> lastPlace;
};

}  // namespace Kestrum::Morvask2::Vehicle
