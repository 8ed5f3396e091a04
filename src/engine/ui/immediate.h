#pragma once

#include <string_view>

/// Controls for developer panels: each shows for the frame in which it is called, from OnUpdate, in front of
/// everything. They are told apart by the order of the calls.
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
/// Answers `value`, or the one to which it has just been dragged.
float Slider(const Area& area, float value, float minimum, float maximum);

}  // namespace Engine::Ui::Immediate
