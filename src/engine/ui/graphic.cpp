/*
 * Finds a graphic's element, and invalidates that element when the graphic is created.
 */
#include "engine/ui/graphic.h"

#include "engine/ui/element.h"

namespace Engine::Ui {

Element& Graphic::GetElement() const {
    return ElementOf(GetEntity());
}

void Graphic::OnCreate() {
    GetElement().Invalidate();
}

}  // namespace Engine::Ui
