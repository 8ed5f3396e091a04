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

namespace Kestrum::Morvask2::Vehicle {

struct HullTouch {
    Vec3 position;       ///< in the vehicle's space
    float speed = 0;     ///< m/s
    bool isHard = true;  ///< Not the bare ground.
};

/// What a hull runs into and what it scrapes along, gathered for its sounds. It is on the body's entity. A mirror's
/// body only meets what moves.
class HullContacts final : public Component, public ContactListener {
public:
    Ref<RigidBody> body;
    Signal<HullTouch> onImpact;  ///< The hardest of a moment: one is heard, however many parts touch.

    /// Figures are not, nor is what weighs next to nothing against the hull, such as a dropped rifle.
    static bool IsFelt(const RigidBody& hull, const Collider& other);

    /// Its speed falls to 0 soon after the hull has come free.
    const HullTouch& Drag() const { return drag; }

    void OnCreate() override;
    void OnFixedUpdate() override;
    void OnCollisionStart(const Collision& collision) override;
    void OnCollisionStay(const Collision& collision) override;

private:
    void Note(std::optional<HullTouch>& hardest, const Collision& collision) const;

    std::optional<HullTouch> impact;  ///< not told yet
    std::optional<HullTouch> scrape;  ///< of this step
    HullTouch drag;
    double nextImpact = 0;  ///< game time
};

}  // namespace Kestrum::Morvask2::Vehicle
