#include "content/screens/hud/hud.h"

#include "content/maps/map_pictures.h"
#include "content/maps/maps.h"
#include "content/screens/hud/hud_parts.h"
#include "content/screens/kit/kit.h"
#include "content/screens/tasks/task_screens.h"
#include "engine/scene/world.h"
#include "game/match/game_mode_helper.h"
#include "game/match/hud/navigation/hud_manager.h"
#include "game/match/hud/navigation/hud_navigation_element.h"
#include "game/match/hud/navigation/marker_map_profile.h"
#include "game/match/hud/navigation/player_hud_navigation_canvas.h"
#include "game/match/hud/navigation/player_hud_navigation_system.h"
#include "game/match/hud/player_general_canvas.h"
#include "game/match/hud/soldier_hud.h"
#include "game/match/tasks/sandbox_task.h"
#include "game/match/tasks/task_panels.h"
#include "game/player/player_behaviour.h"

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
                  Hud::Minimap(navigation), Hud::RankBadge(), Hud::Status(soldier), Hud::TopCorner(general),
                  Hud::EmotePanel(general), tasks, Hud::FullMap(navigation, system));
}

MarkerMapProfile MapProfileOf(Maps::MapId map) {
    constexpr float SmallestSide = 672;  ///< canvas units: the whole map fits the screen's height
    constexpr float ZoomRange = 4;
    /// Metres a second for a unit of drag, on a map of one canvas unit to the metre, at which it stays under the finger.
    constexpr float FingerSpeed = 120;
    const Rect area = Maps::PrepareMap(map).area;
    const float zoomedOut = SmallestSide / Maps::TopDownPictureSize;
    const float fastest = FingerSpeed * area.Size().x / SmallestSide;
    return {.MapTexture = Ui::Picture::Of(Maps::TopDownPicture(map)),
            .MapBackground = Theme::Ink,
            .MapBounds = area,
            .MinimumZoom = zoomedOut,
            .MaximumZoom = zoomedOut * ZoomRange,
            .ClampX = {area.min.x, area.max.x},
            .ClampZ = {area.min.y, area.max.y},
            .ScrollSpeed = {fastest / ZoomRange, fastest}};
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
    hud.hudTemplate = NodeTemplate("HUD", [owner = Hud::Soldier(soldier)](const Ui::Node& root) { BuildHud(root, owner); });
}

void AddHudManager(GameManagement::GameModeHelper& mode, Maps::MapId map) {
    mode.MapProfile.minimapProfile = std::make_shared<const MarkerMapProfile>(MapProfileOf(map));
    const Vec2 centre = mode.MapProfile.minimapProfile->MapBounds.Center();
    Entity& manager = CreateEntity("HUDManager");
    manager.Add<Player::HudNavigation::HUDManager>().FullmapReferance =
        manager.AddChild("Map centre").SetPosition({centre.x, 0, centre.y});
}

void AddTaskMarker(Entity& task) {
    HUDNavigationElement& element = task.Add<HUDNavigationElement>();
    element.task = task.Get<GameManagement::SandboxTask>();
    element.Settings = {.ignoreCompassBarRadius = true, .ignoreMinimapRadius = true, .rotateWithGameObjectMM = false};
    element.Prefabs = {Hud::CompassMarker(true), Hud::MapMarker(true)};
}

}  // namespace Content
