/*
 * Makes the list of all that the viewer can show, as names with functions that build the thing
 * later. Nothing is built while the list is made; the stage calls `build` for the one exhibit that
 * was chosen. Models come from the catalogue and from the counts of faces and skins, clips from
 * the states of the animator graphs, and screens from the gallery. The names are paths such as
 * "gear/7", so the start of a name selects a group.
 */
#include "apps/viewer/exhibits.h"

#include <fmt/format.h>

#include "content/clips/graphs.h"
#include "content/clips/rigs.h"
#include "content/models/soldier/soldier_model.h"
#include "content/models/vehicles/vehicle_model.h"
#include "content/models/weapons/weapon_model.h"
#include "content/screens/gallery.h"
#include "engine/animation/animator.h"
#include "engine/animation/solvers.h"
#include "game/services/character/player_visiual_manager.h"
#include "game/services/items/weapon_visual_manager.h"
#include "rules/catalogue.h"

namespace Viewer {

using namespace Content;
using namespace Kestrum::Morvask2::Item;
using enum Exhibit::Kind;

namespace {

// The rig comes before the weapon, because the weapon hangs on the hand holder that the rig makes.
// This is also the figure that plays the soldier's clips.
void BuildArmedSoldier(Entity& root) {
    const SoldierModel model = BuildSoldier(root);
    model.visualManager->SetAllSoldierItem(16, 24, 29, NoExtra, StartingSuit);
    const SoldierRig rig = RigSoldier(root, model.figure, {});
    rig.animator->SetInt("WeaponMod", 0);
    BuildWeapon(rig.handHolder->AddChild("Weapon"), StartingWeapon).visualManager->SetDefaultItems();
}

void BuildArmedEnemy(Entity& root, int skin) {
    const EnemyModel model = BuildEnemy(root);
    // First off, then on: for skin 0 both lines touch the same entity, and the other order would
    // hide it.
    model.skins.front()->SetActive(false);
    model.skins.at(skin)->SetActive(true);
    const EnemyRig rig = RigEnemy(root, model.figure);
    // The left hand reaches for the weapon's own grip point, so the weapon must be built before
    // the target can be set.
    rig.leftHand->target = BuildEnemyWeapon(rig.handHolder->AddChild("Weapon"), EnemyWeapon::MilitiaRifle).leftHand;
}

// The functions run long after this one has returned. They refer to items in the catalogue, which
// must therefore stay in place, but copy the counters `face` and `skin`, which are gone by then.
void AddModels(std::vector<Exhibit>& exhibits) {
    const auto add = [&](std::string name, std::function<void(Entity&)> build) {
        exhibits.push_back({std::move(name), Model, std::move(build)});
    };
    add("soldier", BuildArmedSoldier);
    for (const SoldierItem& item : ItemManagement::Get().soldierItems) {
        add(fmt::format("gear/{}", item.id), [&item](Entity& root) {
            const SoldierModel model = BuildSoldier(root);
            model.visualManager->Wear(item.itemType, item.id);
            RigMenuSoldier(root, model.figure);
        });
    }
    for (int face = 0; face < FaceCount; ++face) {
        add(fmt::format("face/{}", face), [=](Entity& root) { BuildFace(root, face); });
    }
    for (const WeaponItem& item : ItemManagement::Get().weaponItems) {
        for (const WeaponAttachmentItem& attachment : item.attachments) {
            add(fmt::format("weapon/{}/{}", item.id, attachment.id),
                [&](Entity& root) { BuildWeapon(root, item.id).visualManager->SetViewModelWithAttach(attachment); });
        }
    }
    for (const VehicleItem& item : ItemManagement::Get().landVehicles) {
        add(fmt::format("vehicle/{}", item.id), [&item](Entity& root) { BuildVehicle(root, item); });
    }
    for (const VehicleItem& item : ItemManagement::Get().helicopters) {
        add(fmt::format("vehicle/helicopter/{}", item.id), [&item](Entity& root) { BuildVehicle(root, item); });
    }
    for (int skin = 0; skin < EnemySkinCount; ++skin) {
        add(fmt::format("enemy/{}", skin), [=](Entity& root) { BuildArmedEnemy(root, skin); });
    }
    add("enemy/militiaRifle", [](Entity& root) { BuildEnemyWeapon(root, EnemyWeapon::MilitiaRifle); });
    add("enemy/battleRifle", [](Entity& root) { BuildEnemyWeapon(root, EnemyWeapon::BattleRifle); });
    add("enemy/launcher", [](Entity& root) { BuildEnemyWeapon(root, EnemyWeapon::Launcher); });
}

// Adds one exhibit for each state in each layer. The name leaves out the layer, while `state`
// keeps it for Animator::Play: a state Reload in a layer Upper becomes "clip/soldier/Reload" and
// "Upper.Reload".
void AddClips(std::vector<Exhibit>& exhibits, std::string_view figure, const AnimatorGraph& graph,
              const std::function<void(Entity&)>& build) {
    for (const AnimatorLayer& layer : graph.layers) {
        for (const Engine::AnimatorState& state : layer.states) {
            exhibits.push_back({fmt::format("clip/{}/{}", figure, state.name), Exhibit::Kind::Clip, build,
                                layer.name + "." + state.name});
        }
    }
}

}  // namespace

std::vector<Exhibit> AllExhibits() {
    std::vector<Exhibit> exhibits;
    AddModels(exhibits);
    AddClips(exhibits, "soldier", *SoldierGraph(), BuildArmedSoldier);
    AddClips(exhibits, "enemy", *EnemyGraph(), [](Entity& root) { BuildArmedEnemy(root, 0); });
    for (const GallerySheet& sheet : Gallery()) {
        // Keeps a copy of the sheet, so the exhibit does not depend on what Gallery returned. A
        // screen builds itself and leaves the root entity unused.
        exhibits.push_back({"screen/" + sheet.name, Screen, [sheet](Entity&) { sheet.build(); }});
    }
    return exhibits;
}

}  // namespace Viewer
