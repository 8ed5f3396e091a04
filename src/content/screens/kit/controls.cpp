/*
 * Builds the controls that players press, drag or type in: buttons, choices, switches, steppers,
 * sliders and text fields. A control with a value adds its behaviour to a root node, fills that
 * behaviour's list of options or limits, binds the parts that show the state, and then sets the
 * starting value. That order matters, because setting a value changes parts that must already be
 * bound. Clicks go to the behaviour, which alone decides what is shown next.
 */
#include "content/screens/kit/controls.h"

#include "content/screens/kit/displays.h"
#include "game/base/sound/ui_sound_button.h"
#include "game/base/ui/widgets/slider_value_viewer.h"

namespace Content {

using namespace Kestrum::UI;

namespace {

constexpr float NarrowestButton = 144;
constexpr float SettingWidth = 384;
constexpr float StepperWidth = 256;
constexpr float ProgressSize = 28;
constexpr Vec2 SwitchSize{80, 40};

Ui::Node Plated(const Ui::Node& node) {
    return node.Background(Theme::Lit).FadeTo(Theme::Raised).Border(Theme::Line);
}

Ui::Node OptionLabel(const Words& words) {
    return Label(words).Strong().Capitals().Centered().Margin({Theme::Gap, 0});
}

// The icon floats and starts hidden, so the control keeps its size when it appears.
Ui::Node Progress() {
    return Spinner(ProgressSize).Named("Progress").Floating().Anchor(At::Center).Hidden();
}

/// Adds the options to the group that fades when the selection is locked. The progress icon is outside the group, and
/// stays visible.
Ui::Node Lockable(const Ui::Node& root, SelectionUI& selection, const Ui::Node& options) {
    return root.Children(options.Bind(selection.mainCanvasGroup), Progress().Bind(selection.progressIcon));
}

/// A row with one of two marks before its words.
Ui::Node MarkedOption(const Words& words, std::string offIcon, std::string onIcon, Ref<Entity>& off, Ref<Entity>& on) {
    // Both marks lie in the same place, so the words do not move when the state changes. Bind
    // fills `off` and `on`, and the caller can use them once this function has returned.
    const Ui::Node mark = Stack(Icon(std::move(offIcon)).Muted().Bind(off), Icon(std::move(onIcon)).Bind(on));
    // The minimum width equals the height, so an option without words is still a square that is
    // easy to press.
    const Ui::Node option =
        Row({.gap = Theme::WideGap}, mark).MinHeight(Theme::ListControlHeight).MinWidth(Theme::ListControlHeight);
    return words.text.empty() ? option : option.Children(Label(words).Grow()).Named(words.text);
}

// Draws the complete switch in one state. SwitchFace stacks two of them and shows one at a time.
Ui::Node SwitchLook(bool on, Ref<Entity>& field) {
    constexpr float Inset = 4;
    // The knob is 40 - 2 * 4 = 32 wide, which leaves 4 units between it and the edge of the pill.
    const Ui::Node knob = Dot(SwitchSize.y - 2 * Inset, on ? Theme::Text : Theme::Muted);
    const Ui::Node pill = Stack(knob.Anchor(on ? At::Right : At::Left, {Inset, 0}));
    return Stack(pill.Size(SwitchSize.x, SwitchSize.y).Background(on ? Theme::Positive : Theme::Line).Round())
        .Bind(field);
}

Ui::Node SwitchFace(SwitchUIKey& off, SwitchUIKey& on, bool isOn) {
    const Ui::Node face = Stack(SwitchLook(false, off.highlights), SwitchLook(true, on.highlights));
    // Exactly one look is selected at the start. These calls must follow the stack above, which
    // binds the highlights they work on.
    off.Select(!isOn);
    on.Select(isOn);
    return face.Sound(SoundType::ChooseOption);
}

Ui::Node StepButton(std::string icon, std::string name) {
    return IconButton(std::move(icon)).Plain().Named(std::move(name));
}

}  // namespace

Ui::Node Button(const Words& words, std::string icon) {
    const Ui::Node button = Plated(Row({.padding = Ui::Edges(Theme::WideGap, 0), .justify = Align::Center}));
    // Children are laid out in the order they are added, so the icon has to come before the label.
    if (!icon.empty()) {
        button.Children(Icon(std::move(icon), Theme::HeadingText));
    }
    button.Children(Label(words).Strong().Capitals().Centered().Aligned(Align::Stretch));
    return button.Named(words.text.empty() ? "Button" : words.text)
        .Height(Theme::ControlHeight)
        .MinWidth(NarrowestButton)
        .Clickable();
}

Ui::Node IconButton(std::string icon) {
    // The name is copied here, because it is needed again below as the name of the node. Only the
    // last use may move it.
    const Ui::Node glyph = Icon(icon);
    // The image is made the main part, so that a behaviour that binds this button can change the
    // glyph and not the plate.
    return Plated(Stack(glyph))
        .Named(std::move(icon))
        .Size(Theme::ControlHeight)
        .Clickable()
        .WithMain(glyph.Get<Ui::Image>());
}

Ui::Node BackButton() {
    return IconButton("chevron-left").Named("Back").Sound(SoundType::Back).Shortcut(Key::Escape);
}

Ui::Node CloseButton() {
    return IconButton("close").Named("Close").Sound(SoundType::Back).Shortcut(Key::Escape);
}

Ui::Node MenuButton(const Words& words, std::string icon) {
    constexpr Vec2 Size{248, 64};
    return Row({.gap = Theme::WideGap, .padding = Ui::Edges(Theme::Margin, 0, Theme::WideGap, 0)},
               Icon(std::move(icon)).Muted(), Label(words).Heading().Grow().Aligned(Align::Stretch))
        .Named(words.text)
        .Background(Theme::Panel)
        .Border(Theme::Line)
        .Size(Size.x, Size.y)
        .Sound(SoundType::MainSelect);
}

Ui::Node ChoiceTile(const Words& words) {
    // The mark is the first child, so its tint lies behind the words.
    const Ui::Node mark = Highlight().Background(Theme::Accent.WithAlpha(0.14f));
    return Plated(Stack(mark, Label(words).Centered().Margin({Theme::Gap, 0})))
        .Named(words.text)
        .Sound(SoundType::ChooseOption);
}

Ui::Node Segmented(const std::vector<Words>& options, int selected) {
    const Ui::Node root("Segmented");
    const Ref<TripleSelectionUI> selection = root.Add<TripleSelectionUI>();
    const Ui::Node row = Plated(Row({.gap = 0, .align = Align::Stretch}));
    for (int index = 0; index < std::ssize(options); ++index) {
        // The reference is good only for this pass, because the next emplace_back may move the
        // keys. The same holds for the other lists built this way.
        SwitchUIKey& key = selection->keys.emplace_back();
        const Words& words = options[index];
        // Lines go only between options, so three options get two lines.
        if (index > 0) {
            row.Children(Block(Theme::Line).Width(Theme::Border));
        }
        // A locked selection greys the plate of `highlights`. Here the plate is on a child, so it keeps its colour, and
        // the choice stays readable.
        const Ui::Node chosen = Stack(Stack(OptionLabel(words).Tint(Theme::Ink)).Background(Theme::Text));
        row.Children(Stack(OptionLabel(words).Muted().Bind(key.normal), chosen.Bind(key.highlights))
                         .Named(words.text)
                         .Grow()
                         .Sound(SoundType::ChooseOption)
                         .OnClick(selection, &TripleSelectionUI::ChangeValue, index));
    }
    // The selection needs all its keys first. Until this call, no option has been chosen.
    selection->SetCustomValue(selected);
    return Lockable(root, *selection, row).Height(Theme::ControlHeight);
}

Ui::Node RadioList(const std::vector<Words>& options) {
    const Ui::Node root("Radio list");
    const Ref<TripleSelectionUI> selection = root.Add<TripleSelectionUI>();
    const Ui::Node column = Column({.gap = 0});
    for (int index = 0; index < std::ssize(options); ++index) {
        SwitchUIKey& key = selection->keys.emplace_back();
        column.Children(MarkedOption(options[index], "radiobox-blank", "radiobox-marked", key.normal, key.highlights)
                            .Sound(SoundType::ChooseOption)
                            .OnClick(selection, &TripleSelectionUI::ChangeValue, index));
    }
    // A radio list has no parameter for its start and begins with the first option. The caller has
    // to choose another one afterwards.
    selection->SetCustomValue(0);
    return Lockable(root, *selection, column);
}

// Uses the selection of Segmented with just two keys, where key 0 is off and key 1 is on. This
// gives the switch the fading group and the progress icon of Lockable, which Switch does not have.
Ui::Node OnOff(bool on) {
    const Ui::Node root("Switch");
    const Ref<TripleSelectionUI> selection = root.Add<TripleSelectionUI>();
    // Both keys must exist before references to them are taken below.
    selection->keys.resize(2);
    selection->selectionKey = on ? 1 : 0;
    const Ui::Node face = SwitchFace(selection->keys[0], selection->keys[1], on);
    // The new value depends on the state at the time of the click, so the lambda reads it then.
    // With selectionKey at 1, a click asks for 0.
    face.OnClick(selection, [selection] { selection->ChangeValue(selection->selectionKey == 0 ? 1 : 0); });
    return Lockable(root, *selection, face).Size(SwitchSize.x, Theme::ControlHeight);
}

// Looks the same as OnOff, but its behaviour holds a plain bool, and it has no progress icon and
// does not fade as a locked group.
Ui::Node Switch(bool on) {
    const Ui::Node root("Switch");
    const Ref<SwitchUI> twoWay = root.Add<SwitchUI>();
    twoWay->isOn = on;
    const Ui::Node face = SwitchFace(twoWay->offButton, twoWay->onButton, on);
    face.OnClick(twoWay, [twoWay] { twoWay->ChangeValue(!twoWay->isOn); });
    return root.Children(face).Size(SwitchSize.x, Theme::ControlHeight);
}

Ui::Node CheckList(const std::vector<Words>& options) {
    const Ui::Node root("Check list");
    const Ref<MultiSelectionUI> selection = root.Add<MultiSelectionUI>();
    const Ui::Node column = Column({.gap = 0});
    for (int index = 0; index < std::ssize(options); ++index) {
        SwitchUIKey& key = selection->keys.emplace_back();
        column.Children(
            MarkedOption(options[index], "checkbox-blank-outline", "checkbox-marked", key.normal, key.highlights)
                .Sound(SoundType::ChooseOption)
                .OnClick(selection, &MultiSelectionUI::ChangeValue, index));
        // Each option starts checked. Unlike in a radio list, the options do not exclude each
        // other, so each key is selected separately.
        key.Select(true);
    }
    return Lockable(root, *selection, column).WithSlot(column);
}

Ui::Node Checkbox(const Words& words, bool on) {
    Ref<Entity> offLook;
    Ref<Entity> onLook;
    const Ui::Node option = MarkedOption(words, "checkbox-blank-outline", "checkbox-marked", offLook, onLook);
    // The reference can be used here because MarkedOption has already bound it.
    Ui::Node(*onLook).Tint(Theme::Positive);
    const Ref<Ui::Toggle> toggle = option.Add<Ui::Toggle>();
    toggle->offLook = offLook;
    toggle->onLook = onLook;
    // The looks are assigned first, so that this call can show the right one. It is silent,
    // because a starting value is not a choice by the player.
    toggle->SetOn(on, Ui::Notice::Silent);
    option.Add<Sound::UISoundToggle>();
    // MarkedOption gives a name only to an option with words, so an empty one is named here.
    return words.text.empty() ? option.Named("Checkbox") : option;
}

Ui::Node Stepper(const std::vector<Words>& entries, int selected) {
    const Ui::Node root = Plated(Row({.gap = 0})).Named("Stepper").Size(StepperWidth, Theme::ControlHeight);
    const Ref<HorizontalSelector> selector = root.Add<HorizontalSelector>();
    // The first entry decides for the whole list, so keys and raw texts must not be mixed. An
    // empty list counts as localised.
    selector->localised = entries.empty() || entries.front().isKey;
    for (const Words& entry : entries) {
        selector->CreateNewItem(entry.text);
    }
    // The index refers to the items created above, so it can be set only after the loop.
    selector->SetCustomValue(selected);
    return root.Children(
        StepButton("chevron-left", "Previous")
            .Sound(SoundType::ChooseOption)
            .OnClick(selector, &HorizontalSelector::Previous),
        Value().Strong().Centered().Grow().Aligned(Align::Stretch).Bind(selector->label),
        StepButton("chevron-right", "Next").Sound(SoundType::ChooseOption).OnClick(selector, &HorizontalSelector::Next),
        Progress().Bind(selector->progress));
}

// The value is stored as it is given, so it should lie between the two limits.
Ui::Node NumberPicker(int minimum, int maximum, int value) {
    const Ui::Node root = Plated(Row({.gap = 0})).Named("Number").Size(StepperWidth, Theme::ControlHeight);
    const Ref<NumberSelector> selector = root.Add<NumberSelector>();
    selector->minValue = minimum;
    selector->maxValue = maximum;
    selector->Value = value;
    const Ui::Node decrease =
        StepButton("minus", "Decrease").Silent().OnClick(selector, &NumberSelector::DecreaseValue);
    const Ui::Node increase = StepButton("plus", "Increase").Silent().OnClick(selector, &NumberSelector::IncreaseValue);
    // Both buttons can be held down. The flag tells the two apart, and is set only on the one that
    // increases.
    decrease.Add<HoldButton>();
    increase.Add<HoldButton>()->isIncreaseButton = true;
    return root.Children(decrease, Value().Strong().Centered().Grow().Bind(selector->NumberText), increase);
}

// Makes `count` buttons, so `count` should match the palette. The grid sets no number of columns
// and takes as many as fit.
Ui::Node ColorPicker(int palette, int count) {
    constexpr float Inset = 6;
    const Ui::Node grid = Grid({.width = Theme::ControlHeight, .height = Theme::ControlHeight}).Named("Colours");
    const Ref<ColorPickerUI> picker = grid.Add<ColorPickerUI>();
    picker->ColorPaletteIndex = palette;
    for (int index = 0; index < count; ++index) {
        ColorPickerUI::ColorButton& button = picker->allColorButtons.emplace_back();
        grid.Children(
            Plated(Stack(Block(Theme::Text).Margin(Inset).Bind(button.preview), Highlight().Bind(button.highlight)))
                .Named("Colour " + std::to_string(index))
                .Sound(SoundType::ChooseOption)
                .OnClick(picker, &ColorPickerUI::SelectColor, index));
    }
    // The first colour is selected only now, when the buttons and their highlights exist.
    picker->SelectColor(0);
    return grid;
}

Ui::Node Slider(float minimum, float maximum, float value, Readout readout) {
    constexpr float HandleSize = 32;
    constexpr float ShortestTrack = 128;
    constexpr float ReadoutWidth = 56;
    Ui::Node area = Ui::Node("Slider").Height(Theme::ControlHeight).MinWidth(ShortestTrack);
    const Ref<Ui::Slider> slider = area.Add<Ui::Slider>();
    const Ui::Node handle = Dot(HandleSize, Theme::Text).Floating().Anchor(At::Center).Bind(slider->handle);
    // The bar ends half a handle, 16 units, before each side, so the handle stays inside the area
    // at both ends. In the shortest slider of 128, the bar is 96 long.
    area.Children(Bar().Margin({HandleSize / 2, 0}).Bind(slider->track, slider->fill).Children(handle));
    // The range comes before the value, so that the value is set against the right limits.
    slider->SetRange(minimum, maximum);
    slider->SetValue(value, Ui::Notice::Silent);
    // Without a readout, the slider itself is returned, with no row around it.
    if (readout == Readout::None) {
        return area;
    }

    const Ui::Node row = Row({.gap = 0});
    const Ref<SliderValueViewer> viewer = row.Add<SliderValueViewer>();
    viewer->_slider = slider;
    // Share and Percent each switch on one flag of the viewer. For other readouts both flags stay
    // off.
    viewer->_isVolumeSlider = readout == Readout::Share;
    viewer->_decimal = true;
    viewer->_percentIcon = readout == Readout::Percent;
    // The readout has a fixed width, so the track does not change its length while the digits
    // change.
    return row.Children(area.Grow(), Value().Strong().RightAligned().Width(ReadoutWidth).Bind(viewer->valueText));
}

// The placeholder is the part of the stack that gives the field its content size, since the typed
// text floats. The typed text is the main part of the returned node, so binding the field gives
// access to what was entered.
Ui::Node TextField(const Words& placeholder, std::string icon) {
    constexpr float NarrowestField = 240;
    const Ui::Node root =
        Row({.gap = 12, .padding = Ui::Edges(Theme::WideGap, 0)}).Background(Theme::Ink).Border(Theme::Line);
    const Ref<Ui::TextInput> field = root.Add<Ui::TextInput>();
    field->cursorColor = Theme::Accent;
    if (!icon.empty()) {
        root.Children(Icon(std::move(icon), Theme::HeadingText).Muted());
    }
    // The typed text floats, so that the field does not grow with it.
    root.Children(Stack(Label(placeholder).Muted().Named("Placeholder").Bind(field->placeholder),
                        Value().Overflowing(Ui::Overflow::Scroll).Floating().Bind(field->label))
                      .Grow()
                      .Aligned(Align::Stretch),
                  Highlight().Bind(field->focusLook));
    return root.Named(placeholder.text.empty() ? "Field" : placeholder.text)
        .Height(Theme::ControlHeight)
        .MinWidth(NarrowestField)
        .WithMain(field->label);
}

Ui::Node SettingRow(const Words& name, const Ui::Node& control) {
    // Only a control without a width of its own gets the common one of 384. A Stepper keeps its
    // 256 and a Switch its 80.
    if (control.Get<Ui::Element>()->GetFrame().size.x == Ui::Fit) {
        control.Width(SettingWidth);
    }
    // The divider floats at the bottom, so it takes no room beside the control. The minimum height
    // leaves one gap above and one below a control of the usual height.
    return Row({.gap = Theme::WideGap, .padding = Ui::Edges(0, Theme::Gap)}, Label(name).Grow().Aligned(Align::Stretch),
               control, Divider().Floating().Dock(Side::Bottom))
        .Named(name.text)
        .MinHeight(Theme::ControlHeight + 2 * Theme::Gap);
}

}  // namespace Content
