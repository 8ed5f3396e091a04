#pragma once

#include <array>
#include <map>
#include <optional>

#include "content/maps/layout/map_sites.h"
#include "support/playtest/enemy_steps.h"
#include "support/playtest/match_room.h"
#include "support/playtest/soldier_controls.h"

namespace Testing {

/// A co-operative match on a real map, with one of its tasks running. The master starts at the base.
class Operation {
public:
    using EnemyType = Kestrum::Morvask2::Enemy::EnemyType;

    explicit Operation(int map = 0, int siteIndex = 0, const PlayerSetup& setup = {});

    std::vector<EnemyRef> Enemies() const { return EnemiesOf(*host); }
    /// Runs one frame. Now and then the master looks about, so that he is not thrown out for idling.
    void Step();
    /// Uses the new master's game from now on, once the first master has left.
    void PassTo(Player& newMaster) { host = &newMaster; }
    EnemyRef First(EnemyType type) const;
    /// Takes every other enemy out of the match, so that a test can watch a few.
    void KeepOnly(const std::vector<EnemyRef>& kept);

    /// Whether nothing solid lies between two points.
    bool IsClear(Engine::Vec3 from, Engine::Vec3 to) const;
    /// A place that the enemy could walk to, at that distance and as nearly ahead of it as possible, in its view or
    /// hidden.
    Engine::Vec3 PlaceNear(const EnemyRef& enemy, float distance, bool inView) const;
    /// Lets the player's soldier recover from every wound at once, from now on.
    static void Shield(Player& player);

    Playtest world;
    MatchRoom room;
    Player& master;
    SoldierControls hands;
    const Content::Maps::TaskSite& site;

private:
    Player* host = &master;
    int steps = 0;
};

/// While it lives, looks at every enemy in every frame of a player's game, and counts what a player would find wrong.
class EnemyWatch final : public Engine::Object {
public:
    explicit EnemyWatch(Player& player);

    /// Fails the test for any enemy that left the mesh, lost its pose, got stuck, span or froze.
    void ExpectNothingWrong() const;

    std::map<std::string, float> secondsIn;  ///< the sum over all enemies, by their state
    float secondsSheltered = 0;              ///< In "Cover", with something between the enemy's waist and its target.
    float secondsMoving = 0;
    float secondsInsideAnother = 0;
    float metresGone = 0;
    float metresSlid = 0;  ///< Of the ankle or toe that moved least in each frame; it means something only at a walk.
    float seconds = 0;

private:
    struct Track {
        Engine::Vec3 anchor;  ///< Where the enemy last made headway.
        float withoutHeadway = 0;
        float turned = 0;  ///< degrees since then
        Engine::Vec3 forward;
        std::string state;
        std::optional<std::array<Engine::Vec3, 4>> feet;
        float inState = 0;
        float inAir = 0;
    };

    void Look(Player& player);
    void Complain(const EnemyRef& enemy, std::string_view fault);

    std::map<int, Track> tracks;
    std::map<std::string, std::string> complaints;
};

}  // namespace Testing
