/*
 * Paints each button with the palette colour at the button's own index, and keeps the highlight in
 * step with the selected index.
 */
#include "game/base/ui/widgets/color_picker_ui.h"

#include "engine/ui/image.h"
#include "game/base/ui/game_colors.h"

namespace Kestrum::UI {

using Morvask2::GameColors;

void ColorPickerUI::OnStart() {
    const GameColors* colors = GameColors::Instance();
    // Without the colour asset the buttons keep their looks. Buttons beyond the end of the palette
    // turn black.
    for (int index = 0; colors && index < std::ssize(allColorButtons); ++index) {
        allColorButtons[index].preview->SetColor(
            colors->Get(static_cast<GameColors::Palette>(ColorPaletteIndex), index));
    }
}

void ColorPickerUI::SelectColor(int index) {
    for (int button = 0; button < std::ssize(allColorButtons); ++button) {
        allColorButtons[button].highlight->SetActive(button == index);
    }
    SelectedColorIndex = index;
}

}  // namespace Kestrum::UI
