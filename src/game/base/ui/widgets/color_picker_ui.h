#pragma once

#include <vector>

#include "engine/scene/entity.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::UI {

/// Lets the player choose a colour from a palette of GameColors.
class ColorPickerUI final : public Component {
public:
    struct ColorButton {
        Ref<Ui::Image> preview;
        Ref<Entity> highlight;
    };

    int ColorPaletteIndex = 0;
    int SelectedColorIndex = 0;
    std::vector<ColorButton> allColorButtons;

    void SelectColor(int index);

    void OnStart() override;
};

}  // namespace Kestrum::UI
