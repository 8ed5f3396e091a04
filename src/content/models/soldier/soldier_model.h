#pragma once

#include <vector>

#include "content/clips/skeleton.h"
#include "game/base/framework/engine.h"
#include "rules/user_tree.h"

namespace Kestrum::Morvask2 {
class PlayerVisiualManager;
}

namespace Content {

using Rules::FaceCount;

/// The parts of a player's figure. Bring it to life with content/clips/rigs.h.
struct SoldierModel {
    Figure figure;
    Ref<Kestrum::Morvask2::PlayerVisiualManager> visualManager;
    Ref<Entity> head;       ///< "1-Main_Head": faces, helmets and extras
    Ref<Entity> body;       ///< "2-Body": suits, vests and backpacks
    Ref<Entity> backpacks;  ///< "2-Body/Backpack"
};

/// Turns `root`, which must have no children yet, into a soldier with every face and item, hidden but for face 0 and
/// the default outfit. Its manager dresses it, also while it is inactive.
SoldierModel BuildSoldier(Entity& root);

/// The arms that a player sees of a suit while aiming.
struct FirstPersonBody {
    int suitId = 0;
    Ref<Entity> model;
};

/// Gives `parent` a hidden first-person body for every suit.
std::vector<FirstPersonBody> BuildFirstPersonBodies(Entity& parent, const Figure& figure);

/// Turns `root` into one item of gear on its own, where it sits on a figure at the origin. Of a suit, the jacket.
void BuildGear(Entity& root, int itemId);
/// The same for a bare head.
void BuildFace(Entity& root, int face);

constexpr int EnemySkinCount = 18;
/// The skins before this are militiamen, the rest regulars in armour.
constexpr int FirstRegularSkin = 15;

struct EnemyModel {
    Figure figure;
    std::vector<Ref<Entity>> skins;  ///< children of the root; only the first is active
};

/// Turns `root` into an enemy soldier.
EnemyModel BuildEnemy(Entity& root);
/// Gives a player's figure the sleeves of an enemy over its own, hidden. They are for the eyes of opponents.
Entity& BuildEnemySleeves(Entity& root, const Figure& figure);

}  // namespace Content
