#pragma once

#include <functional>

#include "engine/ui/draw_list.h"
#include "engine/ui/element.h"

namespace Engine::Ui {

// Walks down a laid-out tree. `pen` is the top element's own: it maps that element's space to pixels.

/// Visits the elements that show, in painting order. Rows that have scrolled out of their clip are passed over.
void VisitShown(Element& top, Pen pen, const std::function<void(Element&, const Pen&)>& visit);

void Paint(Element& top, const Pen& pen, DrawList& list);

/// The front element that stops a touch at `pixels`, or null.
Element* FindTouched(Element& top, Pen pen, Vec2 pixels);

}  // namespace Engine::Ui
