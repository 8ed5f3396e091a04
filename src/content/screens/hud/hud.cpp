/*
 * Assembles the HUD of a soldier and attaches navigation markers to things in the world. AddHud
 * hands a template to SoldierHud, and BuildHud fills the root when that template is used. BuildHud
 * first creates the canvases that the parts refer to, then adds the parts in drawing order and
 * links them to each other. The marker functions give an entity a HUDNavigationElement, whose
 * prefabs define its look on the compass and the maps and whose settings define where and how far
 * away it shows.
 */
#include "content/screens/hud/hud.h"

#include "content/screens/hud/hud_parts.h"
#include "content/screens/kit/kit.h"
#include "content/screens/tasks/task_screens.h"
#include "engine/render/particles.h"
#include "game/match/hud/death_screen.h"
#include "game/match/hud/helicopter_avionics.h"
#include "game/match/hud/name_tags.h"
#include "game/match/hud/navigation/hud_navigation_element.h"
#include "game/match/hud/navigation/player_hud_navigation_canvas.h"
#include "game/match/hud/navigation/player_hud_navigation_system.h"
#include "game/match/hud/player_canvas_manager.h"
#include "game/match/hud/player_general_canvas.h"
#include "game/match/hud/soldier_hud.h"
#include "game/match/hud/vehicle_panels.h"
#include "game/match/operation/sandbox_task.h"
#include "game/match/operation/task_panels.h"
#include "game/match/soldier/player_behaviour.h"

namespace Content {
namespace {

using namespace Kestrum::Morvask2;
using namespace Tollvane::Markers;

/// Builds the parts of the HUD from back to front.
void BuildHud(const Ui::Node& root, const Hud::Soldier& soldier) {
    // The canvases come first, because the parts below bind their nodes to fields of these
    // components.
    const Ref<Hud::Navigation> navigation = root.Add<Hud::Navigation>();
    const Ref<Hud::NavigationSystem> system = root.Add<Hud::NavigationSystem>();
    system->playerBehaviour = soldier;
    system->playerHudCanvas = navigation;
    const Ref<Hud::GeneralCanvas> general = root.Add<Hud::GeneralCanvas>();
    general->playerBehaviour = soldier;

    // Created early, because the click handler, the name tags and the death screen refer to it,
    // but added to the root near the end, so that it lies in front.
    const Ui::Node tasks = TaskPanels();
    tasks.Get<TaskMiniStateUI>()->clicked.Add(navigation, &Hud::Navigation::OpenFullmap);

    // Decides about the death screen, the chat and the vehicle panels. Code that uses one of them
    // has to stay under the same condition.
    const bool isOperation = soldier->currentPlayerGameMode == GameValues::GameMode::Sandbox;
    if (isOperation) {
        root.Children(Hud::DeathMessage(soldier));
    }
    // One common parent, so that the death screen can hide the name tags and the damage markers
    // together.
    const Ui::Node overWorld = Stack(Hud::NameTags(soldier), Hud::DamageMarkers(soldier)).Named("Over the world");
    const Ui::Node compass = Hud::Compass(navigation);
    const Ui::Node minimap = Hud::Minimap(navigation);
    const Ui::Node status = Hud::Status(soldier);
    const Ui::Node corner = Hud::TopCorner(general);
    // Later children lie in front, so the open emote panel covers the corner buttons.
    root.Children(overWorld, compass, minimap, Hud::RankBadge(), status, corner, Hud::EmotePanel(general));
    if (isOperation) {
        const Ui::Node chat = Hud::RoomChat();
        // The parts are found by name. Renaming "Name tags", "Key", "Task progress" or "Task icon"
        // where they are built would break this lookup.
        overWorld.Part("Name tags").Get<UI::PlayersNameTags>()->plates = {
            chat.GetEntity(), chat.Part("Key").GetEntity(), tasks.Part("Task progress").GetEntity(),
            tasks.Part("Task icon").GetEntity()};
        // The manager puts its button into `corner`, which must therefore exist by now.
        root.Children(Hud::VehicleManager(soldier, corner), chat);
        // Relies on DeathMessage having been added above.
        const Ref<UI::DeathScreen> death = root.Get<UI::DeathScreen>();
        const auto manager = soldier->playerCompoments.playerCanvasManager.As<UI::PlayerCanvasManager>();
        // The controls and the helicopter's computer are not built here. Wrapping their existing
        // entities in nodes allows the same lookups and bindings as for the other parts.
        const Ui::Node controls(*manager->onPlayerCanvas.main);
        const Ui::Node computer(*manager->onVehicleCanvas.helicopter.computer);
        computer.Part("Computer").Get<UI::HelicopterCoPilotHUD>()->GlobalCompass = compass.GetEntity();
        // The death screen gathers two groups: these parts disappear while the player is dead, and
        // those of the next loop are dimmed.
        for (const Ui::Node& part : {overWorld, compass, status, controls}) {
            part.Bind(death->hiddenWhileDead);
        }
        for (const Ui::Node& part : {minimap, corner, chat, tasks}) {
            part.Bind(death->dimmedWhileDead);
        }
    }
    // The full map covers the notice and the parts added before it, while the task panels stay in
    // front of the map.
    root.Children(TaskNotice(), Hud::FullMap(navigation, system), tasks);
    if (isOperation) {
        const Ui::Node spawner = Hud::VehicleSpawner(soldier);
        root.Children(spawner, TaskChoice());
        // A player who cannot call a vehicle because he still has one sees the button for sending it back.
        spawner.Get<UI::VehicleSpawnerPanel>()->refused.Add(root.Part("Vehicle manager").Get<UI::VehicleManagerPanel>(),
                                                            &UI::VehicleManagerPanel::Open);
    }
}

}  // namespace

void AddHud(Player::PlayerBehaviour& soldier, const Ui::Node& parent) {
    constexpr float WithinAVehicle = 4;  // m
    // The marker belongs to the player object, but SoldierHud below goes on the behaviour's own
    // entity.
    HUDNavigationElement& element = soldier.playerObject->Add<HUDNavigationElement>();
    // The order is compass, minimap, full map. Just the full map shows the soldier's name.
    element.Prefabs = {Hud::CompassMarker(Hud::Marked::Soldier), Hud::MapMarker(Hud::Marked::Soldier),
                       Hud::NamedMapMarker()};
    // Soldiers in the same vehicle are nearer than this, so they do not crowd the compass.
    element.Settings.leastCompassBarDistance = WithinAVehicle;
    element.playerIndactor = true;

    UI::SoldierHud& hud = soldier.GetEntity().Add<UI::SoldierHud>();
    hud.playerBehaviour = soldier;
    hud.navigationElement = element;
    hud.hudParent = parent.GetEntity();
    // The template keeps a Ref to the soldier, because it is used after this function has
    // returned.
    hud.hudTemplate =
        NodeTemplate("HUD", [owner = Hud::Soldier(soldier)](const Ui::Node& root) { BuildHud(root, owner); });
}

void AddBaseMarker(Entity& base) {
    HUDNavigationElement& element = base.Add<HUDNavigationElement>();
    constexpr float Reach = 40;  // to the base's farthest corner (m)
    // A player 25 m from the base's centre gets no compass marker for it, since that is within the
    // 40 m, but one at 500 m does.
    element.Settings = {.ignoreCompassBarRadius = true,
                        .leastCompassBarDistance = Reach,
                        .ignoreMinimapRadius = true,
                        .rotateWithGameObjectMM = false};
    element.Prefabs = {Hud::CompassMarker(Hud::Marked::Base), Hud::MapMarker(Hud::Marked::Base),
                       Hud::NamedBaseMarker()};
}

void AddVehicleParkMarker(Entity& spawner, bool forHelicopters) {
    HUDNavigationElement& element = spawner.Add<HUDNavigationElement>();
    // The flag is needed in addition to the missing full map prefab: supplies have no such prefab
    // either, yet they appear on both maps.
    element.Settings = {.rotateWithGameObjectMM = false, .hideInFullmap = true};
    element.Prefabs = {.MinimapPrefab =
                           Hud::MapMarker(forHelicopters ? Hud::Marked::Helipads : Hud::Marked::VehiclePark)};
}

void AddSupplyMarker(Entity& supply) {
    HUDNavigationElement& element = supply.Add<HUDNavigationElement>();
    // Without a compass prefab, supplies have no place on the compass bar.
    element.Settings = {.ignoreMinimapRadius = true, .rotateWithGameObjectMM = false};
    element.Prefabs = {.MinimapPrefab = Hud::MapMarker(Hud::Marked::Supply)};
}

Template ImpactMarker() {
    return {"Impact marker", [](Entity& root) {
                HUDNavigationElement& element = root.Add<HUDNavigationElement>();
                element.Settings = {.ignoreMinimapRadius = true, .rotateWithGameObjectMM = false};
                element.Prefabs = {.MinimapPrefab = Hud::MapMarker(Hud::Marked::Impact)};

                // At 3 rings per second that live for one second, about three are visible at once.
                // Each shrinks from 14 to 5.6 (14 * 0.4), so the rings close in on the point.
                ParticleSettings ring{.rate = 3, .lifetime{1}, .size{14}, .color = Theme::Negative};
                ring.followsEmitter = true;
                ring.sizeOverLife = {{0, 1}, {1, 0.4f}};
                ring.look = {Sprite::Ring, SpriteLighting::Glowing};
                ring.facing = ParticleFacing::Flat;
                // Raised a little, so that the flat ring does not lie exactly in the surface of
                // the ground.
                root.AddChild("Ring").SetLocalPosition(0.4f * Axis::Up).Add<ParticleSystem>(ring);

                // The beam makes the place visible from afar, where the ring looks like a line.
                constexpr float Height = 26;  // m
                ParticleSettings beam{.rate = 2, .lifetime{1}, .speed{0.1f}, .size{0.9f}, .color = Theme::Negative};
                beam.followsEmitter = true;
                beam.look = {Sprite::Streak, SpriteLighting::Glowing};
                beam.facing = ParticleFacing::Velocity;
                // Stretch is length per unit of speed: 26 / 0.1 = 260, and 260 * 0.1 gives a
                // streak of 26 m. The divisor must stay equal to the beam's speed.
                beam.stretch = Height / 0.1f;
                // The streak extends to both sides of its particle, so the emitter sits at half
                // the height, 13 m, and the beam starts at the ground. The rotation turns the
                // direction of flight upward.
                Entity& foot = root.AddChild("Beam").SetLocalPose(Height / 2 * Axis::Up, Euler(-90, 0, 0));
                foot.Add<ParticleSystem>(beam);
            }};
}

void AddPlaceName(Entity& place, std::string nameKey) {
    HUDNavigationElement& element = place.Add<HUDNavigationElement>();
    element.Settings = {.rotateWithGameObjectMM = false};
    // Sets neither a compass nor a minimap prefab, which limits the name to the full map.
    element.Prefabs = {.FullmapPrefab = Hud::PlaceName(std::move(nameKey))};
}

void AddTaskMarker(Entity& task) {
    HUDNavigationElement& element = task.Add<HUDNavigationElement>();
    // The entity must already have its SandboxTask when this is called.
    element.task = task.Get<GameManagement::SandboxTask>();
    element.Settings = {.ignoreCompassBarRadius = true, .ignoreMinimapRadius = true, .rotateWithGameObjectMM = false};
    element.Prefabs = {Hud::CompassMarker(Hud::Marked::Task), Hud::MapMarker(Hud::Marked::Task)};
}

}  // namespace Content
