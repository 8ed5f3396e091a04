#include "engine/physics/character_controller.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/physics/internal/participants.h"
#include "engine/physics/internal/physics_world.h"
#include "engine/physics/rigid_body.h"
#include "engine/physics/room_to_stand.h"

namespace Engine {
namespace {

constexpr float Negligible = 1e-5f;         ///< m
constexpr float AllowedOverlap = 0.003f;    ///< m
constexpr float GroundProbe = 0.03f;        ///< depth below the soles that still counts as standing (m)
constexpr float StepClearance = 0.01f;      ///< m
constexpr float LedgeReach = 0.2f;          ///< how near a contact must be to a ledge to count as standing on it (m)
constexpr float LeastLandingNormal = 0.5f;  ///< y of a contact's normal; a falling figure slides off steeper edges
constexpr float LongestStride = 0.15f;      ///< less than any stair's tread (m)
constexpr float SteepestSlopeLimit = 85;    ///< degrees
constexpr float SlopeTolerance = 1e-4f;     ///< so that ground exactly at the limit is walkable
constexpr int MaxStrides = 64;
constexpr int MaxSlides = 8;
constexpr int MaxEscapes = 4;
constexpr float SidestepShare = 0.5f;   ///< sideways movement for each metre that a vehicle pushes a figure along
constexpr float LongestWayOut = 8;      ///< m
constexpr float WayOutStep = 0.25f;     ///< m
constexpr float LedgeClearance = 0.1f;  ///< height above a step at which walls are looked for (m)
constexpr float HighestLeap = 0.6f;     ///< the highest obstacle that a jump may clear (m)
constexpr float HeldUpShare = 0.5f;     ///< after less than this fraction of a move, a figure looks for a way round
constexpr float SlipShare = 0.7f;       ///< fraction of its speed at which a figure goes round an edge
constexpr float BackShare = 0.17f;      ///< a sidestep is undone if the next move leads back by more than this fraction
constexpr float SlipGrid = 0.075f;      ///< distance between the parallel paths that are tried for a way round (m)
constexpr float LeastLean = 0.001f;     ///< if a wall's normal leans aside by less, both ways round count as equal
constexpr int Detour = 2;               ///< how many paths are tried on the shorter side before the longer one

/// What a character stands on.
struct Footing {
    float height;  ///< m
};

/// One move of a character: a capsule among the facets around it.
class Walk {
public:
    explicit Walk(const CharacterController& character)
        : world(PhysicsWorld::Of(character)),
          character(character),
          entity(character.GetEntity()),
          start(character.Placed().AsRoundSolid()),
          stepHeight(character.stepHeight),
          walkableNormal(std::cos(Radians(Clamp(character.slopeLimit, 0, SteepestSlopeLimit))) - SlopeTolerance),
          steepestGrade(std::tan(std::acos(walkableNormal))) {}

    Vec3 Displacement() const { return offset; }

    /// Moves by one stride. Returns what the capsule then stands on, if it touched down.
    std::optional<Footing> Stride(Vec3 motion) {
        const Vec3 level = Flat(motion);
        const float followDepth = stepHeight + glm::length(level) * steepestGrade;
        const float reach = glm::length(motion) + LedgeReach;
        Escape({reach, reach + followDepth + start.radius, reach});

        const std::optional<SurfaceHit> below = Sweep(-Axis::Up, GroundProbe);
        const std::optional<Footing> ground = below && motion.y <= 0 ? FootingAt(*below) : std::nullopt;
        if (motion.y > 0) {
            SlideFreely({0, motion.y, 0});
        }
        MovePastEdges(level, ground);
        if (motion.y >= 0) {
            return std::nullopt;
        }
        if (ground) {
            if (const std::optional<Footing> footing = SettleWithin(std::max(followDepth, -motion.y))) {
                return footing;
            }
        }
        return Fall(-motion.y);
    }

private:
    RoundSolid Capsule() const { return start.MovedBy(offset); }
    float Soles() const { return start.start.y + offset.y - start.radius; }
    bool IsWalkable(Vec3 normal) const { return normal.y >= walkableNormal; }

    /// Collects the facets within `reach` of the capsule. If the capsule is deep inside a solid, returns the way out
    /// and notes the body that the solid belongs to.
    std::optional<Vec3> Gather(Vec3 reach) {
        const Bounds bounds = Capsule().WorldBounds();
        const Bounds region{bounds.min - reach, bounds.max + reach};
        std::optional<Vec3> wayOut;
        world.nearbyFacets.clear();
        for (const auto& candidate : world.index.Within(region, {world.index.LayersCollidingWith(entity.Layer())})) {
            const PlacedShape& placed = candidate.collider->Placed();
            if (candidate.collider->GetEntity().IsWithin(entity) ||
                (isCrowded && dynamic_cast<const CharacterController*>(&*candidate.collider) &&
                 placed.Overlaps(Capsule()))) {
                continue;
            }
            if (const std::optional<Vec3> way = placed.WayOut(Capsule())) {
                wayOut = way;
                NoteEntry(*candidate.collider);
            } else {
                placed.AppendFacets(region, world.nearbyFacets);
            }
        }
        return wayOut;
    }

    std::optional<Vec3> WayOutOfFacets() const {
        std::optional<Separation> deepestTouch;
        std::optional<Separation> shallowestPiercing;
        for (const Facet& facet : world.nearbyFacets) {
            const Separation separation = Measure(Capsule(), facet);
            if (separation.behind || separation.gap > -AllowedOverlap) {
                continue;
            }
            if (separation.pierced && (!shallowestPiercing || separation.gap > shallowestPiercing->gap)) {
                shallowestPiercing = separation;
            } else if (!separation.pierced && (!deepestTouch || separation.gap < deepestTouch->gap)) {
                deepestTouch = separation;
            }
        }
        const std::optional<Separation> worst = shallowestPiercing ? shallowestPiercing : deepestTouch;
        if (!worst) {
            return std::nullopt;
        }
        // A capsule that is in the ground rises straight up, so that it does not drift sideways.
        return IsWalkable(worst->normal) ? Axis::Up * (-worst->gap / worst->normal.y) : worst->normal * -worst->gap;
    }

    /// Returns an offset to add to `wayOut` if a heavy body runs into the character. The offset leads sideways, so that
    /// he does not stay in front of the bumper.
    Vec3 Sidestep(Vec3 wayOut) const {
        const Vec3 along = Flat(wayOut);
        const LayerMask layers = world.index.LayersCollidingWith(entity.Layer());
        for (const auto& candidate : world.index.Within(Capsule().WorldBounds(), {layers})) {
            const RigidBody* body = ColliderIndex::BodyOf(*candidate.collider);
            if (body && !IsAffectedBy(*body, character) && candidate.collider->Placed().Overlaps(Capsule())) {
                const Vec3 right = glm::cross(Axis::Up, along) * SidestepShare;
                const Vec3 offset = Capsule().start - body->WorldCenterOfMass();
                return glm::dot(offset, right) < 0 ? -right : right;
            }
        }
        return {};
    }

    /// Moves the capsule out of everything that it overlaps, and gathers the facets for a stride. This move is swept
    /// like any other, so a ceiling cannot press the capsule through the floor.
    void Escape(Vec3 reach) {
        const Vec3 origin = offset;
        for (int attempt = 0;; ++attempt) {
            std::optional<Vec3> way = Gather(reach);
            way = way ? way : WayOutOfFacets();
            if (!way && !IsWalledInAt(offset) && !IsCaged()) {
                return;
            }
            if (!way || attempt == MaxEscapes) {
                if (entered || isAmongSeveral) {
                    MoveToFreePlace();
                    Gather(reach);
                } else if (!std::exchange(isCrowded, true)) {
                    offset = origin;
                    attempt = -1;
                    continue;
                }
                return;
            }
            *way += Sidestep(*way);
            Gather(Vec3(glm::length(*way)));
            SlideFreely(*way);
        }
    }

    void NoteEntry(const Collider& part) {
        isAmongSeveral = isAmongSeveral || (enteredPart && enteredPart != &part);
        enteredPart = &part;
        entered = ColliderIndex::BodyOf(part);
    }

    LayerMask Layers() const { return world.index.LayersCollidingWith(entity.Layer()); }

    /// Whether the body that the capsule is in, such as a lorry, surrounds a place with walls too high to step over.
    bool IsWalledInAt(Vec3 place) const {
        return entered && IsSurroundedBy(*entered, place, stepHeight + LedgeClearance);
    }

    /// Whether a body surrounds the capsule, and notes that body. A lorry that is pushed over a character may lift him
    /// onto the floor of its cab, where he touches nothing else.
    bool IsCaged() {
        const Bounds bounds = Capsule().WorldBounds();
        // All bodies are collected first, because the index keeps what it has found only until the next search.
        std::vector<const RigidBody*> bodies;
        for (const auto& candidate :
             world.index.Within({bounds.min - GroundProbe, bounds.max + GroundProbe}, {Layers()})) {
            const RigidBody* body = ColliderIndex::BodyOf(*candidate.collider);
            if (body && (bodies.empty() || body != bodies.back())) {  // Most parts of a body follow one another.
                bodies.push_back(body);
            }
        }
        const auto cage = std::ranges::find_if(
            bodies, [&](const RigidBody* body) { return IsSurroundedBy(*body, offset, HighestLeap); });
        if (cage == bodies.end()) {
            return false;
        }
        entered = *cage;
        return true;
    }

    /// Whether a body has walls on all sides of a place, `height` above the soles.
    bool IsSurroundedBy(const RigidBody& body, Vec3 place, float height) const {
        const Vec3 middle = start.start + place + Axis::Up * (height - start.radius);
        for (int way = 0; way < WaysAround; ++way) {
            if (!IsBlocked({middle, WayAround(way)}, LongestWayOut,
                           [&](const Collider& collider) { return ColliderIndex::BodyOf(collider) == &body; })) {
                return false;
            }
        }
        return true;
    }

    template <class Counts>
    bool IsBlocked(const Ray& ray, float distance, Counts counts) const {
        const auto found = world.index.Along(ray, 0, distance, {Layers()});
        return std::ranges::any_of(found, [&](const auto& candidate) {
            return counts(*candidate.collider) && candidate.collider->Placed().Raycast(ray, distance);
        });
    }

    /// Returns the part of the capsule that is above the height of a step.
    RoundSolid UpperBodyAt(Vec3 place) const {
        RoundSolid upperBody = start.MovedBy(place);
        upperBody.start.y = std::min(upperBody.start.y + stepHeight, upperBody.end.y);
        return upperBody;
    }

    bool HasRoomAt(Vec3 place) const {
        const RoundSolid upperBody = UpperBodyAt(place);
        const auto near = world.index.Within(upperBody.WorldBounds(), {Layers()});
        return std::ranges::none_of(near, [&](const auto& candidate) {
            return !candidate.collider->GetEntity().IsWithin(entity) &&
                   candidate.collider->Placed().Overlaps(upperBody);
        });
    }

    /// Moves the capsule to the nearest free place, without passing through anything else. This helps where the way out
    /// of one part leads into another, as among a vehicle's plates or in a heap of crates.
    void MoveToFreePlace() {
        const RoundSolid capsule = Capsule();
        const auto isElse = [&](const Collider& collider) {
            const RigidBody* body = ColliderIndex::BodyOf(collider);
            return !(entered && body == entered) && !collider.GetEntity().IsWithin(entity) &&
                   !collider.Placed().WayOut(capsule);
        };
        const Vec3 middle = (capsule.start + capsule.end) / 2.0f;
        FindPlaceAround(WayOutStep, LongestWayOut, [&](Vec3 way, float distance) {
            const Vec3 place = offset + way * distance;
            const bool isFree = HasRoomAt(place) && !IsWalledInAt(place) && !IsBlocked({middle, way}, distance, isElse);
            offset = isFree ? place : offset;
            return isFree;
        });
    }

    std::optional<SurfaceHit> Sweep(Vec3 direction, float distance) const {
        return Sweep(Capsule(), direction, distance);
    }

    /// Returns the first hit. Of two facets at the same distance, the one that faces the capsule more directly counts.
    std::optional<SurfaceHit> Sweep(const RoundSolid& capsule, Vec3 direction, float distance) const {
        constexpr float Together = 2e-4f;  // m
        std::optional<SurfaceHit> first;
        float nearest = Infinity;
        for (const Facet& facet : world.nearbyFacets) {
            const std::optional<SurfaceHit> hit = SweepAgainst(capsule, direction, distance, facet);
            if (!hit || hit->distance > nearest + Together) {
                continue;
            }
            if (hit->distance < nearest - Together || glm::dot(hit->normal - first->normal, direction) < 0) {
                first = hit;
            }
            nearest = std::min(nearest, hit->distance);
            first->distance = nearest;
        }
        return first;
    }

    /// Moves the capsule until it hits something, and leaves the remaining distance in `motion`.
    std::optional<SurfaceHit> Advance(Vec3& motion) {
        const float distance = glm::length(motion);
        if (distance < Negligible) {
            return std::nullopt;
        }
        const std::optional<SurfaceHit> hit = Sweep(motion / distance, distance);
        const Vec3 done = hit ? motion * (hit->distance / distance) : motion;
        offset += done;
        motion -= done;
        return hit;
    }

    void SlideFreely(Vec3 motion) {
        for (int slide = 0; slide < MaxSlides; ++slide) {
            const std::optional<SurfaceHit> hit = Advance(motion);
            if (!hit) {
                return;
            }
            motion = ProjectOnPlane(motion, hit->normal);
        }
    }

    /// Moves horizontally. Walkable ground lifts the capsule without changing its course or speed; everything else
    /// counts as an upright wall. Returns the height of the lowest contact with a wall, or Infinity.
    float SlideLevel(Vec3 wish) {
        float lowestBlock = Infinity;
        Vec3 motion = wish;
        Vec3 lastWall;
        for (int slide = 0; slide < MaxSlides; ++slide) {
            const std::optional<SurfaceHit> hit = Advance(motion);
            if (!hit) {
                break;
            }
            motion.y = 0;
            if (IsWalkable(hit->normal)) {
                motion.y = -glm::dot(motion, hit->normal) / hit->normal.y;
                continue;
            }
            lowestBlock = std::min(lowestBlock, hit->point.y);
            const Vec3 wall = Normalized(Flat(hit->normal));
            const float inwards = -glm::dot(motion, wall);
            motion += wall * inwards;
            const bool cornered = glm::dot(motion, lastWall) < -Negligible || glm::dot(motion, wish) <= 0;
            if (inwards <= 0 || cornered) {
                break;
            }
            lastWall = wall;
        }
        return lowestBlock;
    }

    /// Moves horizontally. A post or the end of a wall does not stop the capsule if part of it extends past the edge:
    /// it slips round.
    void MovePastEdges(Vec3 motion, const std::optional<Footing>& ground) {
        const Vec3 origin = offset;
        const float distance = glm::length(motion);
        MoveLevel(motion, ground);
        if (!ground || distance < Negligible ||
            glm::dot(offset - origin, motion) >= HeldUpShare * distance * distance) {
            return;
        }
        const Vec3 end = std::exchange(offset, origin);
        if (const std::optional<Vec3> aside = WayRoundEdge(motion / distance)) {
            const float way = glm::length(*aside);
            MoveLevel(*aside * (std::min(distance * SlipShare, way) / way), ground);
            const Vec3 beside = offset;
            MoveLevel(motion, ground);
            if (glm::dot(offset - beside, *aside) >= -BackShare * distance * way) {
                offset = beside;
                return;
            }
        }
        offset = end;
    }

    /// Returns the sidestep to the nearest place beside the wall ahead from which the character can go on. The paths
    /// that are tried lie on a fixed grid. If they moved with him, he would lose a narrow gap on his way there, and
    /// tremble.
    std::optional<Vec3> WayRoundEdge(Vec3 ahead) {
        const float farthest = start.radius * 2;
        const float beyond = LongestStride + start.radius;
        Gather(Vec3(farthest + beyond));
        const RoundSolid body = UpperBodyAt(offset);
        const std::optional<SurfaceHit> wall = Sweep(body, ahead, LongestStride);
        if (!wall) {
            return std::nullopt;
        }
        const Vec3 along = Normalized(glm::cross(wall->normal, Axis::Up));
        const Vec3 right = glm::cross(Axis::Up, ahead);
        const float place = glm::dot(body.start, right) / SlipGrid;
        const float slant = glm::dot(along, right);
        const auto roomTo = [&](Vec3 side) {
            const std::optional<SurfaceHit> hit = Sweep(body, side, farthest);
            return hit ? hit->distance : farthest;
        };
        const std::array ways{std::pair(along, roomTo(along)), std::pair(-along, roomTo(-along))};
        const std::array lines{std::floor(place) + 1 - place, place - std::ceil(place) + 1};
        const float lean = glm::dot(wall->normal, right);
        const std::array detours{lean < -LeastLean ? Detour : 0, lean > LeastLean ? Detour : 0};
        for (int further = 0; (further - Detour) * SlipGrid < farthest; ++further) {
            for (const std::size_t side : {0, 1}) {
                const auto& [direction, room] = ways.at(side);
                const int line = further - detours.at(side);
                const float aside = (lines.at(side) + static_cast<float>(line)) * SlipGrid / slant;
                const RoundSolid beside = body.MovedBy(direction * aside);
                if (line >= 0 && aside <= room && !Sweep(beside, ahead, beyond) &&
                    Sweep(beside.MovedBy(ahead * beyond), -Axis::Up, 2 * stepHeight)) {
                    return direction * aside;
                }
            }
        }
        return std::nullopt;
    }

    /// Moves horizontally. If that is blocked, tries the same move from higher up: first by just enough, which also
    /// fits under a lintel, then by a whole step.
    void MoveLevel(Vec3 motion, const std::optional<Footing>& ground) {
        const Vec3 origin = offset;
        const float soles = Soles();
        const float block = SlideLevel(motion);
        if (block == Infinity || !ground) {
            return;
        }
        const float highestLedge = ground->height + stepHeight + StepClearance;
        const Vec3 direction = glm::normalize(motion);
        Vec3 best = offset;
        for (const float height : {std::min(block + StepClearance, highestLedge), highestLedge}) {
            offset = origin;
            Vec3 lift{0, std::max(height - soles, 0.0f), 0};
            Advance(lift);
            const bool clear = SlideLevel(motion) == Infinity;
            if (glm::dot(offset - best, direction) <= Negligible) {
                continue;
            }
            Vec3 drop{0, origin.y - offset.y, 0};
            const std::optional<SurfaceHit> landing = Advance(drop);
            const std::optional<Footing> footing = landing ? FootingAt(*landing) : ground;
            if (footing && footing->height <= highestLedge) {
                best = offset;
                if (clear) {
                    break;
                }
            }
        }
        offset = best;
    }

    /// Returns a footing if the contact is on walkable ground, or on its edge or bevel.
    std::optional<Footing> FootingAt(const SurfaceHit& contact) const {
        if (IsWalkable(contact.normal)) {
            return Footing{contact.point.y};
        }
        std::optional<Footing> footing;
        float nearest = LedgeReach;
        for (const Facet& facet : world.nearbyFacets) {
            if (!facet.IsRound() && !IsWalkable(facet.normal)) {
                continue;
            }
            const Separation separation = Measure({contact.point, contact.point, 0}, facet);
            const Vec3 ledge = separation.point + (Axis::Up - separation.normal) * facet.radius;
            const float distance = glm::distance(ledge, contact.point);
            if (distance < nearest && ledge.y >= contact.point.y - AllowedOverlap) {
                nearest = distance;
                footing = Footing{ledge.y};
            }
        }
        return footing;
    }

    /// Lowers the capsule to the ground, if there is any within `depth`.
    std::optional<Footing> SettleWithin(float depth) {
        const std::optional<SurfaceHit> hit = Sweep(-Axis::Up, depth);
        const std::optional<Footing> footing = hit ? FootingAt(*hit) : std::nullopt;
        if (footing) {
            offset.y -= hit->distance;
        }
        return footing;
    }

    /// Falls, and slides off steep faces. A character who is wedged between them counts as standing, so that he can
    /// jump out.
    std::optional<Footing> Fall(float depth) {
        Vec3 motion{0, -depth, 0};
        std::optional<Vec3> lastFace;
        for (int slide = 0; slide < MaxSlides; ++slide) {
            const std::optional<SurfaceHit> hit = Advance(motion);
            if (!hit) {
                return std::nullopt;
            }
            const bool mayLand = hit->normal.y >= std::min(LeastLandingNormal, walkableNormal);
            if (const std::optional<Footing> footing = mayLand ? FootingAt(*hit) : std::nullopt) {
                return footing;
            }
            Vec3 onward = ProjectOnPlane(motion, hit->normal);
            if (lastFace && (glm::dot(onward, *lastFace) < 0 || onward.y >= 0)) {
                const Vec3 crease = Normalized(glm::cross(*lastFace, hit->normal));
                if (std::abs(crease.y) <= glm::length(Flat(crease)) * steepestGrade) {
                    break;
                }
                onward = Project(motion, crease);
            }
            motion = onward;
            lastFace = hit->normal;
        }
        return Footing{Soles()};
    }

    PhysicsWorld& world;
    const CharacterController& character;
    const Entity& entity;
    RoundSolid start;  ///< The capsule before the move. Its `start` is the lower end.
    float stepHeight;
    float walkableNormal;  ///< The least y of a walkable normal.
    float steepestGrade;   ///< rise over run
    Vec3 offset;
    const Collider* enteredPart = nullptr;  ///< The last solid that the capsule was deep inside.
    const RigidBody* entered = nullptr;     ///< The body that `enteredPart` belongs to, or that surrounds the capsule.
    bool isAmongSeveral = false;
    /// Other characters press this one against a wall from several sides. He may then walk through them, because they
    /// could trap him there.
    bool isCrowded = false;
};

}  // namespace

CharacterController::CharacterController(float radius, float height)
    : Collider(ColliderShape::Capsule(radius, height, {0, height / 2, 0}), Role::Character) {
    maxStoppedMass = StoppedByFigures;
}

void CharacterController::SetHeight(float height) {
    SetShape(ColliderShape::Capsule(Radius(), height, Center()));
}

void CharacterController::SetCenter(Vec3 center) {
    SetShape(ColliderShape::Capsule(Radius(), Height(), center));
}

void CharacterController::Move(Vec3 motion) {
    if (!IsLive() || !IsFinite(motion)) {
        return;
    }
    const float strides = Clamp(std::ceil(glm::length(Flat(motion)) / LongestStride), 1, MaxStrides);
    Walk walk(*this);
    for (int stride = 0; stride < static_cast<int>(strides); ++stride) {
        grounded = walk.Stride(motion / strides).has_value();
    }
    if (walk.Displacement() != Vec3()) {
        GetEntity().SetPosition(GetEntity().Position() + walk.Displacement());
    }
}

}  // namespace Engine
