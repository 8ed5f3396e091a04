#include "content/screens/hud/hud.h"

#include "content/screens/hud/hud_parts.h"
#include "content/screens/kit/kit.h"
#include "content/screens/tasks/task_screens.h"
#include "game/match/hud/navigation/hud_navigation_element.h"
#include "game/match/hud/navigation/player_hud_navigation_canvas.h"
#include "game/match/hud/navigation/player_hud_navigation_system.h"
#include "game/match/hud/player_general_canvas.h"
#include "game/match/hud/soldier_hud.h"
#include "game/match/operation/sandbox_task.h"
#include "game/match/operation/task_panels.h"
#include "game/match/soldier/player_behaviour.h"

namespace Content {
namespace {

using namespace Kestrum::Morvask2;
using namespace Tollvane::Markers;

/// From the back to the front.
void BuildHud(const Ui::Node& root, const Hud::Soldier& soldier) {
    const Ref<Hud::Navigation> navigation = root.Add<Hud::Navigation>();
    const Ref<Hud::NavigationSystem> system = root.Add<Hud::NavigationSystem>();
    system->playerBehaviour = soldier;
    system->playerHudCanvas = navigation;
    const Ref<Hud::GeneralCanvas> general = root.Add<Hud::GeneralCanvas>();
    general->playerBehaviour = soldier;

    const Ui::Node tasks = TaskPanels();
    tasks.Get<TaskMiniStateUI>()->clicked.Add(navigation, &Hud::Navigation::OpenFullmap);

    root.Children(Hud::NameTags(soldier), Hud::DamageMarkers(soldier), Hud::Compass(navigation),
                  Hud::Minimap(navigation), Hud::RankBadge(), Hud::Status(soldier), Hud::TopCorner(general), tasks,
                  Hud::EmotePanel(general), Hud::FullMap(navigation, system));
}

}  // namespace

void AddHud(Player::PlayerBehaviour& soldier, const Ui::Node& parent) {
    HUDNavigationElement& element = soldier.playerObject->Add<HUDNavigationElement>();
    element.Prefabs = {Hud::CompassMarker(false), Hud::MapMarker(false), Hud::NamedMapMarker()};
    element.playerIndactor = true;

    UI::SoldierHud& hud = soldier.GetEntity().Add<UI::SoldierHud>();
    hud.playerBehaviour = soldier;
    hud.navigationElement = element;
    hud.hudParent = parent.GetEntity();
    hud.hudTemplate =
        NodeTemplate("HUD", [owner = Hud::Soldier(soldier)](const Ui::Node& root) { BuildHud(root, owner); });
}

void AddTaskMarker(Entity& task) {
    HUDNavigationElement& element = task.Add<HUDNavigationElement>();
    element.task = task.Get<GameManagement::SandboxTask>();
    element.Settings = {.ignoreCompassBarRadius = true, .ignoreMinimapRadius = true, .rotateWithGameObjectMM = false};
    element.Prefabs = {Hud::CompassMarker(true), Hud::MapMarker(true)};
}

}  // namespace Content
