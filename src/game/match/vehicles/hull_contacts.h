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
    bool isHard = true;  ///< Not the bare ground.
};

/// What a hull runs into and what it scrapes along, gathered for its sounds. It is on the body's entity. A mirror's
/// body does not meet all that its owner's does, so the owner tells of every impact.
class HullContacts final : public Component, public ContactListener {
public:
    Ref<RigidBody> body;
    Ref<Online::NetworkView> pw;
    float impactMinSpeed = 0.6f;  ///< m/s towards each other. What meets more gently only scrapes.
    /// On every copy: the hardest of a moment. One is heard, however many parts touch.
    Signal<HullTouch> onImpact;

    /// Figures are not, nor is what weighs next to nothing against the hull, such as a dropped rifle.
    static bool IsFelt(const RigidBody& hull, const Collider& other);

    /// Its speed falls to 0 soon after the hull has come free.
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

    std::optional<HullTouch> impact;  ///< not told yet
    std::optional<HullTouch> scrape;  ///< of this step
    HullTouch drag;
    double nextImpact = 0;  ///< game time
    Ref<World::RoadsidePosts> posts;
    Ref<VehicleDrive> drive;
    std::optional<Vec3> lastPlace;
};

}  // namespace Kestrum::Morvask2::Vehicle
