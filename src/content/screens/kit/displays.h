/// Things that show a state: bars, badges, and the pieces of the match's HUD. The comments name the types for Bind.
#pragma once

#include "content/screens/kit/basics.h"
#include "game/base/ui/widgets/stats_bar_ui.h"

namespace Content {

/// A bar whose filled part is its Ui::Image. Its height is 8 unless it is given a Height.
Ui::Node Bar(float fill = 0, Color color = Theme::Accent);
/// A ring that fills clockwise. Its filled part is its Ui::Image.
Ui::Node RingBar(float diameter, float fill = 0);
/// A value as a bar below its name.
Ui::Node StatBar(const Words& words, Kestrum::UI::StatsBarType type, Ref<Kestrum::UI::StatsBarUI>& field);
/// An icon that turns while it is active.
Ui::Node Spinner(float diameter = 40);

/// A number or a short word on a coloured plate. Binds to Ui::Text and, for the plate, Ui::Image.
Ui::Node Badge(const Words& words, Color color = Theme::Negative);
/// An icon and a number on a plate, as for a balance. Binds to Ui::Text and, for the icon, Ui::Image.
Ui::Node Chip(std::string icon, Color iconColor, const Words& words = Raw("0"));
/// An icon and a text without a plate, as in a list row.
Ui::Node IconLabel(std::string icon, const Words& words = Raw());
/// An outline over its parent in the accent colour. It is Hidden until the behaviour activates it.
Ui::Node Highlight();

/// A round button on the 3D view, named after its icon. Its Ui::Image is the icon. It is silent, and reacts to the
/// press instead of the release.
Ui::Node HudButton(std::string icon, float diameter = 72);
/// Looks like a HudButton but is no button, for a stick or a pedal that handles touches itself. The icon may be "".
Ui::Node HudDisc(std::string icon, float diameter);
/// A translucent row for readings on the 3D view. Touches pass through it.
Ui::Node HudPlate(const Arrangement& arrangement = {});
/// Binds to Ui::SteeringWheel.
Ui::Node SteeringWheel(float diameter = 224);

}  // namespace Content
