/*
 * Builds a team deathmatch on the chosen map. BuildMatchBasics supplies the map, sky, mode, zones
 * and spawn points, and this code adds the goal, teams, light, markers and screens. The manager
 * comes last, because it needs the finished screen and spawn points.
 */
#include "content/maps/map_pictures.h"
#include "content/scenes/match/match_parts.h"
#include "content/scenes/match/match_scenes.h"
#include "content/screens/deathmatch/deathmatch_screen.h"
#include "content/screens/deathmatch/feed_screens.h"
#include "content/screens/hud/hud.h"
#include "content/sounds/sounds.h"
#include "engine/audio/audio_source.h"
#include "engine/physics/collider.h"
#include "engine/render/camera.h"
#include "engine/render/sky.h"
#include "game/match/deathmatch/tdm_manager.h"
#include "game/match/deathmatch/tdm_ui.h"
#include "game/match/soldier/player_behaviour.h"

namespace Content {
namespace {

using namespace Kestrum::Morvask2;
using Squad = GameManagement::GameTeam::Squad;

constexpr float Hour = 16.5f;
constexpr float FogDensity = 0.0016f;  ///< per metre
// The priority of the overview camera, meant to exceed that of the other cameras.
constexpr int AboveAllCameras = 100;

/// Adds an invisible floor for the soldiers who wait to be deployed.
void AddWaitingFloor() {
    constexpr Vec3 Size{20, 1, 20};
    CreateEntity("Waiting floor")
        .SetPosition(Player::WaitingPosition)
        .Add<Collider>(ColliderShape::Box(Size, {0, -Size.y / 2, 0}));
}

}  // namespace

void BuildDeathmatchScene(Maps::MapId map) {
    const MatchBasics basics = BuildMatchBasics(map, GameValues::GameMode::TDM);
    basics.mode->GameModeProfile = {.tdm_KillGoal = GameValues::TDM_KILL_GOAL,
                                    .Teams = {{1, Squad::Squad1}, {2, Squad::Squad2}}};
    basics.sky->SetHour(Hour);
    basics.sky->fogDensity = FogDensity;
    basics.sky->GetEntity().Add<AudioSource>(
        AudioSettings{.clip = Sounds::DayLoop(), .group = AudioGroup::Exterior, .loop = true, .playOnEnable = true});
    AddWaitingFloor();
    // BuildMatchBasics has already made these zones usable. This adds only their markers.
    for (const Maps::Volume& supply : basics.map.sites.ammunitionZones) {
        AddSupplyMarker(CreateEntity("Supply").SetPosition(supply.center));
    }
    KillFeedScreen();

    const Ref<UI::TDM_UI> screen = DeathmatchScreen(Ui::Picture::Of(Maps::LoadingPicture(map))).Get<UI::TDM_UI>();
    screen->Deploy.WaitCamera = AddOverviewCamera(basics.map.sites, AboveAllCameras).GetEntity();

    TDM::TDM_Manager& manager = CreateEntity("TDM_Manager").Add<TDM::TDM_Manager>();
    // The manager gets its spawn points and screen after Add has returned, so it cannot use them
    // while it is being added.
    manager.SpawnPoints = basics.spawnPoints;
    manager.screen = screen;
}

}  // namespace Content
