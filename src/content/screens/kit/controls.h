/// Buttons, and controls with a value. Each comment names the types of the fields that Bind can set for a control.
#pragma once

#include "content/screens/kit/basics.h"
#include "game/base/ui/widgets/color_picker_ui.h"
#include "game/base/ui/widgets/horizontal_selector.h"
#include "game/base/ui/widgets/number_selector.h"
#include "game/base/ui/widgets/selections.h"

namespace Content {

/// A button with a text. Binds to Ui::Button, Ui::Text and, for its plate, Ui::Image. Its name is the key of its text.
/// It makes a sound unless it is Silent.
Ui::Node Button(const Words& words, std::string icon = {});
/// A square button, named after its icon. Its Ui::Image is the icon.
Ui::Node IconButton(std::string icon);
/// Named "Back". Escape presses it.
Ui::Node BackButton();
/// Named "Close". Escape presses it.
Ui::Node CloseButton();
/// A large entry of a menu: a muted icon, then the words. Further children, such as a Badge, go at its right.
Ui::Node MenuButton(const Words& words, std::string icon);
/// Buttons side by side that share the width.
template <Nodes... Buttons>
Ui::Node ButtonRow(const Buttons&... buttons) {
    return Row({.gap = Theme::WideGap}, buttons.Grow()...);
}
/// An entry in a grid of languages or regions. Its part "Highlight" shows that it is chosen.
Ui::Node ChoiceTile(const Words& words);

/// Options side by side, of which one is chosen. Binds to TripleSelectionUI. Its part "Progress" is the progress icon.
Ui::Node Segmented(const std::vector<Words>& options, int selected = 0);
/// Like Segmented, but with the options one below the other, for long texts.
Ui::Node RadioList(const std::vector<Words>& options);
/// Like Segmented, but in the shape of a switch: key 0 is off and key 1 is on.
Ui::Node OnOff(bool on = false);
/// Binds to SwitchUI.
Ui::Node Switch(bool on = true);
/// Options of which any number can be chosen, at first all. Binds to MultiSelectionUI.
Ui::Node CheckList(const std::vector<Words>& options);
/// A box to tick, with the words beside it. Binds to Ui::Toggle.
Ui::Node Checkbox(const Words& words = Raw(), bool on = false);
/// Shows one of the entries between two arrows, "Previous" and "Next". Binds to HorizontalSelector. Either all entries
/// are text keys, or all are Raw.
Ui::Node Stepper(const std::vector<Words>& entries = {}, int selected = 0);
/// A number between "Decrease" and "Increase", which repeat while held. Binds to NumberSelector.
Ui::Node NumberPicker(int minimum, int maximum, int value);

/// The first `count` colours of a palette of GameColors, named "Colour 0" and so on. Binds to ColorPickerUI.
Ui::Node ColorPicker(int palette, int count);

enum class Readout {
    None,
    Share,    ///< 0.7 as "70%"
    Percent,  ///< 70 as "70%"
    Whole
};

/// Ui::Slider.
Ui::Node Slider(float minimum, float maximum, float value, Readout readout = Readout::None);

/// Binds to Ui::TextInput. Its name is the key of its placeholder.
Ui::Node TextField(const Words& placeholder = Raw(), std::string icon = {});

/// A name at the left, a control at the right, and a line below. A control without a width of its own gets the usual
/// one.
Ui::Node SettingRow(const Words& name, const Ui::Node& control);

}  // namespace Content
