#pragma once

#include "engine/core/json.h"
#include "engine/core/random.h"
#include "online/cloud/path.h"
#include "support/playtest/playtest.h"

namespace Testing {

/// A player whose own game has been changed. Signed in like anybody else, it writes to the cloud's tree, calls the
/// server's functions, writes to every chat and shouts into the voice channel, all at random.
class Vandal {
public:
    /// `tree` is what the cloud holds, and tells the vandal what there is to spoil.
    Vandal(Playtest& world, Player& player, Engine::Json tree);

    /// Call it in each frame. It stays below what the servers allow.
    void Rage();

private:
    void SpoilTheTree();
    void CallFunction();
    void Chat();
    Engine::Json Spoilt(const Engine::Json& value);

    Player& player;
    const Engine::Json tree;
    Engine::Random dice;
};

}  // namespace Testing
