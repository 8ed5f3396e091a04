/// The parts of the local soldier's HUD, and the templates for markers that it creates during a match.
#pragma once

#include "content/screens/kit/node.h"
#include "engine/scene/template.h"

namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
namespace HudNavigation {
class PlayerHudNavigationCanvas;
class PlayerHudNavigationSystem;
}  // namespace HudNavigation
}  // namespace Kestrum::Morvask2::Player

namespace Kestrum::Morvask2::UI {
class PlayerGeneralCanvas;
}

namespace Content::Hud {

using Soldier = Ref<Kestrum::Morvask2::Player::PlayerBehaviour>;
using Navigation = Kestrum::Morvask2::Player::HudNavigation::PlayerHudNavigationCanvas;
using NavigationSystem = Kestrum::Morvask2::Player::HudNavigation::PlayerHudNavigationSystem;
using GeneralCanvas = Kestrum::Morvask2::UI::PlayerGeneralCanvas;

inline constexpr float MinimapDiameter = 160;

// navigation.cpp
Ui::Node Compass(const Ref<Navigation>& navigation);
Ui::Node Minimap(const Ref<Navigation>& navigation);
Ui::Node FullMap(const Ref<Navigation>& navigation, const Ref<NavigationSystem>& system);

// markers.cpp
/// An arrow that points up. Its dark outline makes it visible on any ground.
Ui::Node Arrow(float size, Color color);
enum class Marked { Soldier, Task, Base, VehiclePark, Helipads, Supply, Impact };
Template CompassMarker(Marked what);
Template MapMarker(Marked what);
/// A soldier's arrow with its name, for the full map.
Template NamedMapMarker();
/// The base's icon with its name, for the full map.
Template NamedBaseMarker();
/// The name of a place below its position, for the full map.
Template PlaceName(std::string nameKey);
Ui::Node NameTags(const Soldier& soldier);
Ui::Node DamageMarkers(const Soldier& soldier);

// status.cpp
/// DeathScreen, in operations only. It lies under the rest of the HUD.
Ui::Node DeathMessage(const Soldier& soldier);
/// The weapon slots, the bars for health and stamina, and the warning outside the operation's area.
Ui::Node Status(const Soldier& soldier);
Ui::Node RankBadge();

// general.cpp
/// One of the buttons along the top edge, with its key below it.
Ui::Node CornerButton(std::string icon, std::string name, Key key);
/// The clock, and the buttons for the emotes and the settings. Further children go to their left.
Ui::Node TopCorner(const Ref<GeneralCanvas>& general);
Ui::Node EmotePanel(const Ref<GeneralCanvas>& general);
/// The newest message in the room, or an icon before the first one. A tap opens the chat. Only in operations.
Ui::Node RoomChat();

// vehicle_panels.cpp, in operations only
/// The list from which the player calls one of his vehicles.
Ui::Node VehicleSpawner(const Soldier& soldier);
/// The panel for the vehicle that the player has in the match. Its button is added to `corner`.
Ui::Node VehicleManager(const Soldier& soldier, const Ui::Node& corner);

}  // namespace Content::Hud
