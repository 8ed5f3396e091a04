/// Buttons, and controls that hold a value. Each says what its Ref<> binds to.
#pragma once

#include "content/screens/kit/basics.h"
#include "game/base/ui/widgets/color_picker_ui.h"
#include "game/base/ui/widgets/horizontal_selector.h"
#include "game/base/ui/widgets/number_selector.h"
#include "game/base/ui/widgets/selections.h"

namespace Content {

/// Ui::Button, its Ui::Text, and its plate as Ui::Image. It is named after its key, and sounds unless made Silent.
Ui::Node Button(const Words& words, std::string icon = {});
/// A square one, named after its icon, which is its Ui::Image.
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
/// One of a grid of languages or regions. Its part "Highlight" marks it as chosen.
Ui::Node ChoiceTile(const Words& words);

/// One option of several side by side: TripleSelectionUI. Its part "Progress" is the progress icon.
Ui::Node Segmented(const std::vector<Words>& options, int selected = 0);
/// The same, one below the other, for long options.
Ui::Node RadioList(const std::vector<Words>& options);
/// The same in the shape of a switch: key 0 is off and key 1 is on.
Ui::Node OnOff(bool on = false);
/// SwitchUI.
Ui::Node Switch(bool on = true);
/// Any of several options, at first all: MultiSelectionUI.
Ui::Node CheckList(const std::vector<Words>& options);
/// Ui::Toggle, with the words beside its box.
Ui::Node Checkbox(const Words& words = Raw(), bool on = false);
/// Entries between two arrows, "Previous" and "Next": HorizontalSelector. They are all keys or all Raw.
Ui::Node Stepper(const std::vector<Words>& entries = {}, int selected = 0);
/// A number between "Decrease" and "Increase", which repeat while held: NumberSelector.
Ui::Node NumberPicker(int minimum, int maximum, int value);

/// The first `count` colours of a palette of GameColors, named "Colour 0" and so on: ColorPickerUI.
Ui::Node ColorPicker(int palette, int count);

enum class Readout {
    None,
    Share,    ///< 0.7 as "70%"
    Percent,  ///< 70 as "70%"
    Whole
};

/// Ui::Slider.
Ui::Node Slider(float minimum, float maximum, float value, Readout readout = Readout::None);

/// Ui::TextInput. It is named after its placeholder's key.
Ui::Node TextField(const Words& placeholder = Raw(), std::string icon = {});

/// A name at the left, a control at the right, and a line below. A control without a width of its own gets the usual
/// one.
Ui::Node SettingRow(const Words& name, const Ui::Node& control);

}  // namespace Content
