#include "content/maps/map_pictures.h"
#include "content/maps/maps.h"
#include "content/screens/hud/hud.h"
#include "engine/scene/world.h"
#include "game/match/hud/navigation/hud_manager.h"
#include "game/match/hud/navigation/marker_map_profile.h"
#include "game/match/mode/game_mode_helper.h"

namespace Content {
namespace {

using namespace Kestrum::Morvask2;
using Tollvane::Markers::MarkerMapProfile;

MarkerMapProfile MapProfileOf(Maps::MapId map) {
    constexpr float SmallestSide = 672;  ///< Side of the zoomed-out map, which fits the screen's height (canvas units).
    constexpr float ZoomRange = 4;
    /// The scroll speed at which the map stays under the finger, if one canvas unit shows one metre: m/s for each unit
    /// of drag.
    constexpr float FingerSpeed = 120;
    const Rect area = Maps::PrepareMap(map).area;
    const Ui::Picture picture = Ui::Picture::Of(Maps::TopDownPicture(map));
    const float zoomedOut = SmallestSide / picture.size.y;
    const float fastest = FingerSpeed * area.Size().x / SmallestSide;
    return {.MapTexture = picture,
            .MapBackground = Theme::Raised,
            .MapBounds = area,
            .MinimumZoom = zoomedOut,
            .MaximumZoom = zoomedOut * ZoomRange,
            .ClampX = {area.min.x, area.max.x},
            .ClampZ = {area.min.y, area.max.y},
            .ScrollSpeed = {fastest / ZoomRange, fastest}};
}

}  // namespace

void AddHudManager(GameManagement::GameModeHelper& mode, Maps::MapId map) {
    mode.MapProfile.minimapProfile = std::make_shared<const MarkerMapProfile>(MapProfileOf(map));
    const Vec2 centre = mode.MapProfile.minimapProfile->MapBounds.Center();
    Entity& manager = CreateEntity("HUDManager");
    manager.Add<Player::HudNavigation::HUDManager>().FullmapReferance =
        manager.AddChild("Map centre").SetPosition({centre.x, 0, centre.y});
}

}  // namespace Content
