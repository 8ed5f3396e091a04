#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "engine/physics/collider.h"
#include "engine/scene/entity.h"

namespace Engine {

/// Finds an App's live colliders by place. There is a tree for each layer's solids and one for its triggers, so a
/// search never looks at layers that it does not ask for. Colliders that change are only noted, and filed again when
/// next needed. Hit zones are not filed themselves: their figures have a tree, and a zone is read only when a search
/// comes near its figure.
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
        float distance;  ///< m to where a ray first comes near it
    };

    ColliderIndex();
    ~ColliderIndex();

    void Add(Collider& collider);
    void Remove(Collider& collider);
    void NoteChange(Collider& collider);
    /// Files what has changed. The searches do so themselves.
    void Update();
    /// From the end of its first step on, a collider that is moved counts as a mover.
    void EndStep() { ++step; }

    /// Oldest first. A search's answer is good until the next search.
    std::span<const Candidate> Within(const Bounds& region, const Wanted& wanted);
    /// What a sphere may touch on its way, nearest first.
    std::span<const Candidate> Along(const Ray& ray, float radius, float maxDistance, const Wanted& wanted);
    /// The colliders that are not scenery: those of bodies and characters, and those that have been moved in play.
    std::span<Collider* const> Movers() const { return movers; }

    LayerMask LayersCollidingWith(int layer) const { return collisionMatrix[layer]; }
    void SetLayersCollide(int first, int second, bool collide);

    // As of the last Update.

    static std::uint32_t IdOf(const Collider& collider) { return collider.entry.id; }
    static std::uint32_t RevisionOf(const Collider& collider) { return collider.entry.revision; }
    static RigidBody* BodyOf(const Collider& collider) { return collider.entry.body; }
    static const Bounds& BoundsOf(const Collider& collider) { return collider.entry.bounds; }

private:
    struct Trees;
    class Figure;

    void File(Collider& collider);
    void FileInTree(Collider& collider);
    void FileFigure(Figure& figure);
    static Ref<Entity> RootOf(const HitZoneCollider& zone);
    void FileHitZone(HitZoneCollider& zone);
    void SetBody(Collider& collider, RigidBody* body);
    void SetMover(Collider& collider, bool mover);
    /// `test(low, high)` answers the distance to a box, or Infinity if it is out of the search.
    template <class Test>
    void Search(const Wanted& wanted, Test test);

    std::unique_ptr<Trees> trees;
    std::vector<Collider*> changed;  ///< With gaps where one has left.
    std::vector<Collider*> movers;
    std::vector<Ref<Figure>> movedFigures;
    LayerMask hitZoneLayers = 0;  ///< On which any hit zone has ever been.
    std::vector<Candidate> found;
    std::array<LayerMask, LayerCount> collisionMatrix;
    std::uint32_t lastId = 0;
    std::uint64_t step = 0;
};

}  // namespace Engine
