#pragma once

#include <cstdint>
#include <string>

#include "engine/physics/collider_shape.h"
#include "engine/scene/component.h"

struct btDbvtNode;

namespace Engine {

class RigidBody;

/// What a collider's surface is made of.
struct PhysicsMaterial {
    std::string name;  ///< Empty for none.
    float friction = 0.6f;
    float bounciness = 0;  ///< 0..1
};

/// The heaviest body that a figure can stop, in kg.
inline constexpr float StoppedByFigures = 120;

enum class Solidity { Solid, Trigger };

/// Gives its entity a solid or a trigger, on the entity's layer and at its pose and scale:
///
///     wall.Add<Collider>(ColliderShape::Box({4, 3, 0.3f})).material.name = "Concrete";
///     zone.Add<Collider>(ColliderShape::Sphere(5), Solidity::Trigger);
///
/// It belongs to the nearest RigidBody on or above its entity. Without one it is scenery, which costs nothing in a
/// frame and raises no trigger events, until the first time that it is moved in play.
class Collider : public Component {
public:
    explicit Collider(ColliderShape shape, Solidity solidity = Solidity::Solid);

    const ColliderShape& GetShape() const { return placed.shape; }
    void SetShape(ColliderShape shape);
    bool IsTrigger() const { return solidity == Solidity::Trigger; }

    /// The shape at the entity's present pose.
    const PlacedShape& Placed() const;
    Bounds WorldBounds() const { return Placed().WorldBounds(); }
    /// The body that the collider belongs to, or empty.
    Ref<RigidBody> Body() const;

    void OnEnable() override;
    void OnDisable() override;
    void OnTransformChanged() override;
    void OnParentChanged() override;
    void OnLayerChanged() override;

    PhysicsMaterial material;
    /// False for moving scenery, such as a door, that must not set off the zone around it.
    bool noticedByTriggers = true;
    /// The heaviest body that this collider affects (kg), whichever of the two runs into the other.
    float maxStoppedMass = Infinity;

protected:
    enum class Role { Ordinary, Character, HitZone };

    Collider(ColliderShape shape, Role role);

private:
    friend class ColliderIndex;
    friend class RigidBody;

    /// What the App's ColliderIndex knows of a live collider.
    struct Entry {
        std::uint32_t id = 0;        ///< Rises in the order in which colliders first came to life.
        std::uint32_t revision = 0;  ///< Rises when the shape or the scale changes.
        std::uint64_t firstStep = 0;
        btDbvtNode* leaf = nullptr;
        int tree = 0;
        int changedSlot = -1;
        int moverSlot = -1;
        RigidBody* body = nullptr;
        bool bodyUnknown = false;
        bool moved = false;
        Pose pose;
        Vec3 scale;
        Bounds bounds;
    };

    void NoteChange();

    mutable PlacedShape placed;
    Solidity solidity = Solidity::Solid;
    Role role = Role::Ordinary;
    Entry entry;
};

/// A part of an animated figure that rays, sphere casts and overlaps find. It pushes nothing and raises no events.
/// `figure` is an ancestor that all zones of a figure share. A zone's pose is read only when a query comes within
/// `reach` metres of `figure`, so the zone may never be farther away.
class HitZoneCollider final : public Collider {
public:
    HitZoneCollider(ColliderShape shape, Ref<Entity> figure, float reach = 2.3f);

private:
    friend class ColliderIndex;

    Ref<Entity> figure;
    float reach;
};

}  // namespace Engine
