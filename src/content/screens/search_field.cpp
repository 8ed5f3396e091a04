/*
 * Builds a text field with two buttons stacked in one square at its end, so swapping them does not
 * move the text.
 */
#include "content/screens/search_field.h"

#include "content/screens/kit/controls.h"

namespace Content {

Ui::Node SearchField(const Words& placeholder, const Ui::Node& idle, const Ui::Node& cancel) {
    return TextField(placeholder)
        .Padding({Theme::WideGap, 0, 0, 0})
        .Children(Stack(idle, cancel.Hidden()).Size(Theme::ControlHeight));
}

Ui::Node CancelSearchButton() {
    return IconButton("close-circle").Plain().Named("Cancel search");
}

}  // namespace Content
