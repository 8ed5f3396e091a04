/*
 * Turns the overlaps of moving colliders with triggers into enter, stay and exit events. Each step
 * keeps the last step's list, builds a new one sorted by id pair, and compares the two by binary
 * search, so the events depend on that order.
 */
#include "engine/physics/internal/triggers.h"

#include "engine/physics/internal/bullet.h"
#include "engine/physics/internal/collider_index.h"
#include "engine/physics/internal/listeners.h"

namespace Engine {
namespace {

// Colliders without a body both yield null, so the null check keeps two unrelated ones from
// counting as one thing.
bool AreOneThing(const Collider& first, const Collider& second) {
    const RigidBody* body = ColliderIndex::BodyOf(first);
    return &first.GetEntity() == &second.GetEntity() || (body && body == ColliderIndex::BodyOf(second));
}

void NotifyBoth(Collider& first, Collider& second, void (ContactListener::*event)(Collider&)) {
    NotifyListeners(first, [&](ContactListener& listener) { (listener.*event)(second); });
    NotifyListeners(second, [&](ContactListener& listener) { (listener.*event)(first); });
}

}  // namespace

void Triggers::FindOverlaps() {
    // PhysicsWorld::Step runs the dynamics after its own update of the index, so the index is
    // brought up to date again here.
    index.Update();
    present.clear();
    for (Collider* visitor : index.Movers()) {
        if (!visitor->noticedByTriggers) {
            continue;
        }
        const Bounds& bounds = ColliderIndex::BoundsOf(*visitor);
        const LayerMask layers = index.LayersCollidingWith(visitor->GetEntity().Layer());
        for (const auto& candidate : index.Within(bounds, {.triggers = layers})) {
            Collider& trigger = *candidate.collider;
            if (!AreOneThing(trigger, *visitor) && bounds.Intersects(ColliderIndex::BoundsOf(trigger)) &&
                ShapesOverlap(visitor->Placed(), trigger.Placed())) {
                // The ids are put in ascending order, so 7 meeting 4 and 4 meeting 7 both give {4,
                // 7}.
                present.push_back(
                    {std::minmax({ColliderIndex::IdOf(trigger), ColliderIndex::IdOf(*visitor)}), trigger, visitor});
            }
        }
    }
    // Two moving triggers find each other, so their overlap is listed twice, and one entry is dropped.
    std::ranges::sort(present, {}, &Overlap::ids);
    const auto repeats = std::ranges::unique(present, {}, &Overlap::ids);
    present.erase(repeats.begin(), repeats.end());
}

void Triggers::Step() {
    std::swap(present, previous);
    FindOverlaps();
    for (const Overlap& overlap : previous) {
        // An overlap that lost either collider ends without an exit event, even for the survivor.
        if (overlap.trigger && overlap.visitor &&
            !std::ranges::binary_search(present, overlap.ids, {}, &Overlap::ids)) {
            NotifyBoth(*overlap.trigger, *overlap.visitor, &ContactListener::OnTriggerExit);
        }
    }
    for (const Overlap& overlap : present) {
        if (!std::ranges::binary_search(previous, overlap.ids, {}, &Overlap::ids)) {
            NotifyBoth(*overlap.trigger, *overlap.visitor, &ContactListener::OnTriggerEnter);
        }
        // A new overlap gets its stay event in the same step as its enter event, unless a collider
        // is no longer live by then.
        if (overlap.trigger->IsLive() && overlap.visitor->IsLive()) {
            NotifyBoth(*overlap.trigger, *overlap.visitor, &ContactListener::OnTriggerStay);
        }
    }
}

}  // namespace Engine
