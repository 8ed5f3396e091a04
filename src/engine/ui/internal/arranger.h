#pragma once

#include <vector>

#include "engine/ui/element.h"

namespace Engine::Ui {

/// The layout arithmetic for one element and its direct children. Widths are settled first and heights follow from
/// them, since wrapped text grows taller as it narrows.
class Arranger {
public:
    explicit Arranger(Element& parent);

    float ContentWidth() const;
    float ContentHeight(float width) const;
    void Arrange() const;
    void PlaceByAnchors(Element& child) const;

private:
    /// Lengths of the children's slots along the flow, margins included.
    std::vector<float> Share(int axis, Vec2 room) const;
    float LengthOfLine(int axis, float width) const;
    float SlotHeight(Element& child, float slotWidth, Align align) const;
    Align AlignOf(const Element& child) const;
    float Gaps(std::size_t count) const;
    void ArrangeLine(int axis, const Rect& area) const;

    int GridColumns(float width) const;
    Vec2 GridCell(float width) const;
    void ArrangeGrid(const Rect& area) const;

    Element& parent;
    const Layout& layout;
    std::vector<Element*> flowing;
    std::vector<Element*> floating;
};

}  // namespace Engine::Ui
