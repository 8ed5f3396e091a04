#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "engine/physics/collider.h"
#include "engine/scene/entity.h"

namespace Engine {

/// Finds an App's live colliders by position. There is a tree for each layer's solids and one for its triggers, so a
/// search never looks at layers that it does not ask for. A changed collider is only noted, and moved in its tree when
/// the tree is next needed. Hit zones are in no tree. Their figures have a tree of their own, and a zone is read only
/// when a search comes near its figure.
class ColliderIndex {
public:
    /// What a search is for.
    struct Wanted {
        LayerMask solids = 0;
        LayerMask triggers = 0;
        LayerMask hitZones = 0;
    };

    struct Candidate {
        Collider* collider;
        float distance;  ///< distance along the ray at which the collider may begin (m)
    };

    ColliderIndex();
    ~ColliderIndex();

    void Add(Collider& collider);
    void Remove(Collider& collider);
    void NoteChange(Collider& collider);
    /// Updates the trees for the colliders that have changed. The searches do so themselves.
    void Update();
    /// Counts the physics steps. A collider that is moved after its first step counts as a mover.
    void EndStep() { ++step; }

    /// Returns the colliders in a region, oldest first. The answer to a search is valid until the next one.
    std::span<const Candidate> Within(const Bounds& region, const Wanted& wanted);
    /// Returns what a sphere may touch on its way, nearest first.
    std::span<const Candidate> Along(const Ray& ray, float radius, float maxDistance, const Wanted& wanted);
    /// The colliders that are not scenery: those of bodies and characters, and those that have been moved in play.
    std::span<Collider* const> Movers() const { return movers; }

    LayerMask LayersCollidingWith(int layer) const { return collisionMatrix[layer]; }
    void SetLayersCollide(int first, int second, bool collide);

    // These return the state as of the last Update.

    static std::uint32_t IdOf(const Collider& collider) { return collider.entry.id; }
    static std::uint32_t RevisionOf(const Collider& collider) { return collider.entry.revision; }
    static RigidBody* BodyOf(const Collider& collider) { return collider.entry.body; }
    static const Bounds& BoundsOf(const Collider& collider) { return collider.entry.bounds; }

private:
    struct Trees;
    class Figure;

    void Reindex(Collider& collider);
    void PlaceInTree(Collider& collider);
    void ReindexFigure(Figure& figure);
    static Ref<Entity> RootOf(const HitZoneCollider& zone);
    void ReindexHitZone(HitZoneCollider& zone);
    void SetBody(Collider& collider, RigidBody* body);
    void SetMover(Collider& collider, bool mover);
    /// `test(low, high)` answers the distance to a box, or Infinity to leave it out.
    template <class Test>
    void Search(const Wanted& wanted, Test test);

    std::unique_ptr<Trees> trees;
    std::vector<Collider*> changed;  ///< Null stands for a collider that was removed.
    std::vector<Collider*> movers;
    std::vector<Ref<Figure>> movedFigures;
    LayerMask hitZoneLayers = 0;  ///< All layers on which a hit zone has been.
    std::vector<Candidate> found;
    std::array<LayerMask, LayerCount> collisionMatrix;
    std::uint32_t lastId = 0;
    std::uint64_t step = 0;
};

}  // namespace Engine
