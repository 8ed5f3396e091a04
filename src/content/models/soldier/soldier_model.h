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

/// The parts of a player's figure. The functions in content/clips/rigs.h add its animation.
struct SoldierModel {
    Figure figure;
    Ref<Kestrum::Morvask2::PlayerVisiualManager> visualManager;
    Ref<Entity> head;       ///< "1-Main_Head": faces, helmets and extras
    Ref<Entity> body;       ///< "2-Body": suits, vests and backpacks
    Ref<Entity> backpacks;  ///< "2-Body/Backpack"
};

/// Turns `root`, which must have no children yet, into a soldier with every face and item. All are hidden except face 0
/// and the default outfit. `visualManager` dresses him, even while he is inactive.
SoldierModel BuildSoldier(Entity& root);

/// A suit's arms, as the player sees them while aiming.
struct FirstPersonBody {
    int suitId = 0;
    Ref<Entity> model;
};

/// Gives `parent` a hidden first-person body for every suit.
std::vector<FirstPersonBody> BuildFirstPersonBodies(Entity& parent, const Figure& figure);

/// Turns `root` into one item of gear, placed as on a figure at the origin. A suit shows only its jacket.
void BuildGear(Entity& root, int itemId);
/// Turns `root` into a bare head, placed as on a figure at the origin.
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
/// Adds hidden enemy sleeves over a player's own. Only his opponents will see them.
Entity& BuildEnemySleeves(Entity& root, const Figure& figure);

}  // namespace Content
