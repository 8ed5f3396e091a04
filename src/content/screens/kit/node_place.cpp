/*
 * Sets where a node lies and how large it is, mostly by writing to the Frame of its element.
 * Anchors run from 0 at the left or bottom to 1 at the right or top. Order matters where setters
 * share fields: Anchor and Dock both write the pivot, and Width and Height clear the minimum on
 * their axis.
 */
#include "content/screens/kit/node.h"

namespace Content::Ui {

Frame& Node::EditFrame() const {
    return ElementOf(*entity).EditFrame();
}

// Clears the minimum so that it cannot hold the node wider than asked. Call MinWidth after Width,
// not before.
Node Node::Width(float units) const {
    EditFrame().size.x = units;
    EditFrame().minSize.x = 0;
    return *this;
}

Node Node::Height(float units) const {
    EditFrame().size.y = units;
    EditFrame().minSize.y = 0;
    return *this;
}

Node Node::MinWidth(float units) const {
    EditFrame().minSize.x = units;
    return *this;
}

Node Node::MinHeight(float units) const {
    EditFrame().minSize.y = units;
    return *this;
}

Node Node::MaxWidth(float units) const {
    EditFrame().maxSize.x = units;
    return *this;
}

Node Node::Size(float width, float height) const {
    return Width(width).Height(height);
}

Node Node::Grow(float share) const {
    EditFrame().grow = share;
    return *this;
}

Node Node::Aligned(Align align) const {
    EditFrame().align = align;
    return *this;
}

Node Node::Margin(Edges edges) const {
    EditFrame().margin = edges;
    return *this;
}

// Goes to the slot, where children are placed, and not to the node's own entity as Margin does.
Node Node::Padding(Edges edges) const {
    ElementOf(*slot).EditLayout().padding = edges;
    return *this;
}

Node Node::Anchor(Vec2 place, Vec2 inset) const {
    Frame& frame = EditFrame();
    frame.anchorMin = frame.anchorMax = frame.pivot = place;
    // A positive inset points inwards: at place (1, 1), an inset of (10, 10) becomes the offset
    // (-10, -10). At 0.5 the sign is kept.
    return Offset(place.x > 0.5f ? -inset.x : inset.x, place.y > 0.5f ? -inset.y : inset.y);
}

// Pins one axis only and leaves the other as it was: Side::Top sets y to 1 and does not touch x.
Node Node::Dock(Side side) const {
    const int axis = side == Side::Left || side == Side::Right ? 0 : 1;
    Frame& frame = EditFrame();
    frame.anchorMin[axis] = frame.anchorMax[axis] = frame.pivot[axis] =
        side == Side::Left || side == Side::Bottom ? 0 : 1;
    return *this;
}

Node Node::Pivot(Vec2 pivot) const {
    EditFrame().pivot = pivot;
    return *this;
}

Node Node::Offset(float x, float y) const {
    ElementOf(*entity).SetOffset({x, y});
    return *this;
}

Node Node::Floating() const {
    EditFrame().floating = true;
    return *this;
}

Node Node::Turned(float degrees) const {
    entity->SetLocalEulerAngles({0, 0, degrees});
    return *this;
}

}  // namespace Content::Ui
