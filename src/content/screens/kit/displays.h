/// Things that show a state: bars, badges, and the pieces of the match's HUD.
#pragma once

#include "content/screens/kit/basics.h"
#include "game/base/ui/widgets/stats_bar_ui.h"

namespace Content {

/// A track whose fill is its Ui::Image; 8 high unless given a Height.
Ui::Node Bar(float fill = 0, Color color = Theme::Accent);
/// The same, clockwise round a circle.
Ui::Node RingBar(float diameter, float fill = 0);
/// A figure as a bar below its name.
Ui::Node Measure(const Words& words, Kestrum::UI::StatsBarType type, Ref<Kestrum::UI::StatsBarUI>& field);
/// It turns for as long as it is active.
Ui::Node Spinner(float diameter = 40);

/// A count or a short word on a pill: Ui::Text, and the pill as Ui::Image.
Ui::Node Badge(const Words& words, Color color = Theme::Negative);
/// An icon and a figure on a plate, as for a balance: Ui::Text, and the icon as Ui::Image.
Ui::Node Chip(std::string icon, Color iconColor, const Words& words = Raw("0"));
/// The same without the plate, as in a list row.
Ui::Node IconLabel(std::string icon, const Words& words = Raw());
/// An accent outline over its parent, Hidden until the behaviour activates it.
Ui::Node Highlight();

/// A round button on the 3D view, named after its icon, which is its Ui::Image. It is silent and clicks as it is
/// pressed.
Ui::Node HudButton(std::string icon, float diameter = 72);
/// The same look without a button: for a stick's ring, or a pedal with a handler of its own. The icon may be "".
Ui::Node HudDisc(std::string icon, float diameter);
/// A translucent row for readings on the 3D view. Touches pass through it.
Ui::Node HudPlate(const Arrangement& arrangement = {});
/// Ui::SteeringWheel.
Ui::Node SteeringWheel(float diameter = 224);

}  // namespace Content
