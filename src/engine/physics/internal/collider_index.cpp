/*
 * Finds the colliders near a region or along a ray, as candidates for an exact test. Solids and
 * triggers sit in bounding-box trees, while hit zones are reached through one box around the
 * figure they belong to. Add and NoteChange only queue a collider, and Search applies the queue
 * through Update before it looks. Within and Along both return a view of the shared `found` list,
 * which the next search overwrites.
 */
#include "engine/physics/internal/collider_index.h"

#include <bit>

#include <BulletCollision/BroadphaseCollision/btDbvt.h>

#include "engine/physics/internal/bullet.h"
#include "engine/physics/rigid_body.h"

namespace Engine {
namespace {

constexpr float MoverMargin = 0.5f;      ///< how far a collider may move before its tree has to change (m)
constexpr float ScaleTolerance = 1e-4f;  ///< Scales are read from matrices, which jitter as they turn.
constexpr int RebalanceAfter = 64;       ///< a tree is rebalanced after this many insertions in one update
constexpr int BottomUpLeaves = 4;
constexpr float MaxSlowness = 1e20f;  ///< limits the metres that a ray covers for one metre along an axis

/// Calls `visit(leaf's data, distance)` for each leaf to which `test` gives a finite distance.
template <class Test, class Visit>
void SearchNode(const btDbvtNode* node, const Test& test, const Visit& visit) {
    // A node's box encloses those of its children, so a miss here rules out the whole branch.
    const float distance = test(FromBullet(node->volume.Mins()), FromBullet(node->volume.Maxs()));
    if (distance == Infinity) {
        return;
    }
    if (node->isleaf()) {
        visit(node->data, distance);
    } else {
        SearchNode(node->childs[0], test, visit);
        SearchNode(node->childs[1], test, visit);
    }
}

}  // namespace

/// A tree for the solids of each layer, then one for the triggers of each layer.
struct ColliderIndex::Trees {
    std::array<btDbvt, 2 * LayerCount> all;
    std::array<int, 2 * LayerCount> insertions{};
    btDbvt figures;
};

/// Sits on the root of a figure, lists its hit zones and tells the index when it moves.
class ColliderIndex::Figure final : public Component {
public:
    explicit Figure(ColliderIndex& index) : index(index) {}

    void OnEnable() override {
        WatchTransform();
        NoteMove();
    }
    void OnDisable() override {
        if (leaf) {
            index.trees->figures.remove(std::exchange(leaf, nullptr));
        }
    }
    void OnTransformChanged() override { NoteMove(); }

    // Only queues the figure, once however often it moves. The next search for hit zones files it.
    void NoteMove() {
        if (!std::exchange(hasMoved, true)) {
            index.movedFigures.emplace_back(this);
        }
    }

    ColliderIndex& index;
    std::vector<Collider*> zones;
    LayerMask layers = 0;  ///< All layers on which any of the zones has been.
    // Grows to the largest reach among the zones and does not shrink, so a removed zone may leave
    // the box larger than needed.
    float reach = 0;       ///< m
    Vec3 center;           ///< As last filed.
    btDbvtNode* leaf = nullptr;
    bool hasMoved = false;
};

ColliderIndex::ColliderIndex() : trees(std::make_unique<Trees>()) {
    collisionMatrix.fill(AllLayers);
}

ColliderIndex::~ColliderIndex() = default;

void ColliderIndex::SetLayersCollide(int first, int second, bool collide) {
    for (const auto& [row, column] : {std::pair(first, second), std::pair(second, first)}) {
        // Both rows change together, so the order of the two layers does not matter. Parting
        // layers 1 and 2 clears bit 2 in row 1 and bit 1 in row 2.
        LayerMask& met = collisionMatrix.at(row);
        met = collide ? met | MaskOf(column) : met & ~MaskOf(column);
    }
}

void ColliderIndex::Add(Collider& collider) {
    // An id of 0 marks a collider that has not been added yet. One that comes back keeps its id,
    // and so its rank in sorted results.
    if (collider.entry.id == 0) {
        collider.entry.id = ++lastId;
        collider.entry.firstStep = step;
    }
    NoteChange(collider);
}

void ColliderIndex::Remove(Collider& collider) {
    Collider::Entry& entry = collider.entry;
    if (entry.changedSlot >= 0) {
        // The slot is emptied, not erased, because the other queued colliders remember their
        // positions in the list.
        changed[std::exchange(entry.changedSlot, -1)] = nullptr;
    }
    if (entry.leaf) {
        trees->all[entry.tree].remove(std::exchange(entry.leaf, nullptr));
    }
    if (collider.role == Collider::Role::HitZone) {
        const Ref<Entity> root = RootOf(static_cast<HitZoneCollider&>(collider));
        if (const Ref<Figure> figure = root->Get<Figure>()) {
            std::erase(figure->zones, &collider);
        }
    }
    SetBody(collider, nullptr);
    SetMover(collider, false);
}

void ColliderIndex::NoteChange(Collider& collider) {
    if (collider.entry.changedSlot < 0) {
        collider.entry.changedSlot = static_cast<int>(changed.size());
        changed.push_back(&collider);
    }
}

void ColliderIndex::Update() {
    if (changed.empty()) {
        return;
    }
    for (Collider* collider : changed) {
        if (collider) {
            collider->entry.changedSlot = -1;
            Reindex(*collider);
        }
    }
    changed.clear();
    for (std::size_t tree = 0; tree < trees->all.size(); ++tree) {
        // The count covers a single update. 64 insertions at once rebalance the tree, while 40 in
        // this update and 40 in the next do not.
        if (std::exchange(trees->insertions[tree], 0) >= RebalanceAfter) {
            trees->all[tree].optimizeTopDown(BottomUpLeaves);
        }
    }
}

void ColliderIndex::Reindex(Collider& collider) {
    if (collider.role == Collider::Role::HitZone) {
        ReindexHitZone(static_cast<HitZoneCollider&>(collider));
        return;
    }
    Collider::Entry& entry = collider.entry;
    const PlacedShape& placed = collider.Placed();
    const bool wasIndexed = entry.leaf != nullptr;
    const bool posedAnew = placed.position != entry.pose.position || placed.rotation != entry.pose.rotation;
    // Must run before the pose is overwritten below. A change of pose during the collider's first
    // step does not count as movement.
    entry.moved = entry.moved || (wasIndexed && posedAnew && step > entry.firstStep);
    // Within the tolerance the old scale stays, so slow drift adds up until it counts. At scale
    // (1, 1, 1) the limit is about 0.00017.
    if (glm::distance(placed.scale, entry.scale) > ScaleTolerance * glm::length(placed.scale)) {
        entry.scale = placed.scale;
        ++entry.revision;
    }
    entry.pose = {placed.position, placed.rotation};
    entry.bounds = placed.WorldBounds();

    const bool isCharacter = collider.role == Collider::Role::Character;
    // The body is looked up only on request or while the collider has no leaf. The exchange stands
    // first so that the flag is cleared in either case.
    if (std::exchange(entry.bodyUnknown, false) || !wasIndexed) {
        SetBody(collider, isCharacter ? nullptr : RigidBody::Above(collider.GetEntity()));
    }
    // This also covers a body that the collider has just joined, as SetBody resets only the one it
    // leaves.
    if (entry.body) {
        entry.body->massProperties.reset();
    }
    SetMover(collider, entry.moved || entry.body || isCharacter);
    PlaceInTree(collider);
}

void ColliderIndex::PlaceInTree(Collider& collider) {
    Collider::Entry& entry = collider.entry;
    const int tree = collider.GetEntity().Layer() + (collider.IsTrigger() ? LayerCount : 0);
    // A pose that is not finite would spoil the boxes of all nodes above it in the tree.
    const bool isSomewhere = IsFinite(entry.bounds.min) && IsFinite(entry.bounds.max);
    if (entry.leaf && (entry.tree != tree || !isSomewhere)) {
        trees->all[entry.tree].remove(std::exchange(entry.leaf, nullptr));
    }
    if (!isSomewhere) {
        return;
    }
    btDbvtVolume volume = btDbvtVolume::FromMM(ToBullet(entry.bounds.min), ToBullet(entry.bounds.max));
    if (entry.leaf) {
        // The tree changes only when the new box leaves the filed one, and the margin is added
        // then. A box from 0 to 1 that moves to 0.1 to 1.1 is filed as -0.4 to 1.6, so a further
        // move to 0.5 to 1.5 changes nothing.
        trees->all[tree].update(entry.leaf, volume, MoverMargin);
    } else {
        entry.tree = tree;
        entry.leaf = trees->all[tree].insert(volume, &collider);
        ++trees->insertions[tree];
    }
}

Ref<Entity> ColliderIndex::RootOf(const HitZoneCollider& zone) {
    return zone.figure ? zone.figure : zone.GetEntity();
}

void ColliderIndex::ReindexHitZone(HitZoneCollider& zone) {
    const Ref<Entity> root = RootOf(zone);
    Figure& figure = root->Get<Figure>() ? *root->Get<Figure>() : root->Add<Figure>(*this);
    if (std::ranges::find(figure.zones, &zone) == figure.zones.end()) {
        figure.zones.push_back(&zone);
    }
    figure.layers |= MaskOf(zone.GetEntity().Layer());
    hitZoneLayers |= figure.layers;
    figure.reach = std::max(figure.reach, zone.reach);
    figure.NoteMove();
}

void ColliderIndex::ReindexFigure(Figure& figure) {
    figure.hasMoved = false;
    figure.center = figure.GetEntity().Position();
    // The figure may have been switched off since it was queued. OnDisable takes it out of the
    // tree, but its zones stay listed for its return.
    if (!figure.IsLive() || !IsFinite(figure.center)) {
        figure.OnDisable();
        return;
    }
    btDbvtVolume volume = btDbvtVolume::FromCR(ToBullet(figure.center), figure.reach);
    if (figure.leaf) {
        trees->figures.update(figure.leaf, volume, MoverMargin);
    } else {
        figure.leaf = trees->figures.insert(volume, &figure);
    }
}

void ColliderIndex::SetBody(Collider& collider, RigidBody* body) {
    RigidBody*& owner = collider.entry.body;
    if (owner == body) {
        return;
    }
    if (owner) {
        std::erase(owner->colliders, &collider);
        owner->massProperties.reset();
    }
    owner = body;
    if (owner) {
        owner->colliders.push_back(&collider);
    }
}

void ColliderIndex::SetMover(Collider& collider, bool mover) {
    int& slot = collider.entry.moverSlot;
    if (mover && slot < 0) {
        slot = static_cast<int>(movers.size());
        movers.push_back(&collider);
    } else if (!mover && slot >= 0) {
        // The last mover fills the gap, which avoids shifting the rest but changes the order.
        // Removing A from A, B, C leaves C, B.
        movers[slot] = movers.back();
        movers[slot]->entry.moverSlot = slot;
        movers.pop_back();
        // Must come last. If the collider is itself the last mover, the lines above write its old
        // slot back.
        slot = -1;
    }
}

template <class Test>
void ColliderIndex::Search(const Wanted& wanted, Test test) {
    Update();
    found.clear();
    // One bit for each tree. Each round takes the lowest one and clears it.
    const std::uint64_t wantedTrees = wanted.solids | (std::uint64_t{wanted.triggers} << LayerCount);
    // For the bits 6, tree 1 is searched, 6 & 5 leaves 4, tree 2 is searched, and 4 & 3 ends the
    // loop.
    for (std::uint64_t left = wantedTrees; left != 0; left &= left - 1) {
        if (const btDbvtNode* root = trees->all[std::countr_zero(left)].m_root) {
            SearchNode(root, test, [&](void* collider, float distance) {
                found.push_back({static_cast<Collider*>(collider), distance});
            });
        }
    }
    // Needs Update to have run, since that is where hitZoneLayers grows. Moved figures stay queued
    // until a search wants hit zones.
    if ((wanted.hitZones & hitZoneLayers) == 0) {
        return;
    }
    for (const Ref<Figure>& figure : movedFigures) {
        if (figure) {
            ReindexFigure(*figure);
        }
    }
    movedFigures.clear();
    if (!trees->figures.m_root) {
        return;
    }
    SearchNode(trees->figures.m_root, test, [&](void* leaf, float) {
        const Figure& figure = *static_cast<Figure*>(leaf);
        if ((wanted.hitZones & figure.layers) == 0) {
            return;
        }
        // The box in the tree has a margin. This tests the figure's true reach.
        const float distance = test(figure.center - figure.reach, figure.center + figure.reach);
        // The zones share their figure's distance, so they are candidates even where only the
        // figure's box was met.
        for (Collider* zone : figure.zones) {
            if (distance != Infinity && (MaskOf(zone->GetEntity().Layer()) & wanted.hitZones)) {
                found.push_back({zone, distance});
            }
        }
    });
}

std::span<const ColliderIndex::Candidate> ColliderIndex::Within(const Bounds& region, const Wanted& wanted) {
    Search(wanted, [&](Vec3 low, Vec3 high) { return region.Intersects({low, high}) ? 0 : Infinity; });
    // The order in a tree depends on past insertions. Sorting by id makes the result independent
    // of it.
    std::ranges::sort(found, {}, [](const Candidate& candidate) { return IdOf(*candidate.collider); });
    return found;
}

std::span<const ColliderIndex::Candidate> ColliderIndex::Along(const Ray& ray, float radius, float maxDistance,
                                                               const Wanted& wanted) {
    const float margin = radius + 0.001f;  // m, against rounding
    // Slowness is the number of metres that the ray covers for one metre along an axis. It must stay finite, because
    // infinity times zero is not a number.
    const Vec3 slowness = glm::clamp(1.0f / ray.direction, -MaxSlowness, MaxSlowness);
    Search(wanted, [&](Vec3 low, Vec3 high) {
        float enter = 0;
        float leave = maxDistance;
        // Narrows the stretch of the ray that lies between the box's two planes on each axis. A
        // ray from the origin along X with radius 0 enters a box from 4 to 6 at 3.999. If that box
        // spans 1 to 2 in Y, the clamped slowness pushes `enter` to about 1e20, far past `leave`,
        // and it is a miss.
        for (int axis = 0; axis < 3; ++axis) {
            const float toLow = (low[axis] - margin - ray.origin[axis]) * slowness[axis];
            const float toHigh = (high[axis] + margin - ray.origin[axis]) * slowness[axis];
            enter = std::max(enter, std::min(toLow, toHigh));
            leave = std::min(leave, std::max(toLow, toHigh));
        }
        return enter <= leave ? enter : Infinity;
    });
    // The distance is where the ray enters the widened box, so it is a lower bound for a real
    // contact. Nearest first lets a caller stop once it has a hit nearer than the next candidate.
    std::ranges::sort(
        found, {}, [](const Candidate& candidate) { return std::pair(candidate.distance, IdOf(*candidate.collider)); });
    return found;
}

}  // namespace Engine
