#pragma once

#include <string_view>

/// Controls for developer panels. Each shows, in front of everything, for the frame in which OnUpdate calls it. The
/// order of the calls identifies the controls.
namespace Engine::Ui::Immediate {

/// Pixels from the top left corner of the screen.
struct Area {
    float x = 0;
    float y = 0;
    float width = 0;
    float height = 0;
};

void Label(const Area& area, std::string_view text);
/// True in the frame in which it is clicked.
bool Button(const Area& area, std::string_view text);
/// Answers `value`, or the value to which the player has just dragged the slider.
float Slider(const Area& area, float value, float minimum, float maximum);

}  // namespace Engine::Ui::Immediate
