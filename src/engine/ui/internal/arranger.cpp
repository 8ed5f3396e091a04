/*
 * Measures and places the active child elements of a parent. The constructor sorts them into
 * flowing and floating ones; ContentWidth and ContentHeight then say how much room the parent
 * needs, and Arrange sets positions inside the rectangle that the parent was given. Heights are
 * derived from widths, so a width has to be known first. Share divides a line among its children
 * both when a row is measured and when a line is placed, which keeps the two in step. A slot is a
 * child's length including its margins.
 */
#include "engine/ui/internal/arranger.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "engine/ui/graphic.h"

namespace Engine::Ui {
namespace {

// These index the components of a Vec2, so that one piece of code serves rows and columns.
constexpr int Horizontal = 0;
constexpr int Vertical = 1;

float Fraction(Align align) {
    if (align == Align::Start) {
        return 0;
    }
    // Stretch counts as the middle too, so a stretched child held back by its maximum size ends up
    // centred.
    return align == Align::End ? 1 : 0.5f;
}

/// The child's length on one axis within `room`, which excludes the margins.
float Extent(Element& child, int axis, float room, bool stretches, float width = 0) {
    const Frame& frame = child.GetFrame();
    if (frame.size[axis] == Fit && stretches) {
        return Clamp(room, frame.minSize[axis], frame.maxSize[axis]);
    }
    const float preferred = axis == Horizontal ? child.PreferredWidth() : child.PreferredHeight(width);
    // Only a Fit length yields to the room. A preferred 120 in a room of 100 becomes 100, but a
    // minimum of 110 lifts it to 110 and lets it overflow.
    return frame.size[axis] == Fit ? std::max(std::min(preferred, room), frame.minSize[axis]) : preferred;
}

float WidthInSlot(Element& child, float slotWidth, Align align) {
    return Extent(child, Horizontal, slotWidth - child.GetFrame().margin.Total().x, align == Align::Stretch);
}

float SlotWidth(Element& child) {
    return child.PreferredWidth() + child.GetFrame().margin.Total().x;
}

Align AnchoredWidth(const Element& child) {
    // Center stands for any alignment that does not stretch, as WidthInSlot makes no other
    // distinction.
    return child.GetFrame().anchorMin.x != child.GetFrame().anchorMax.x ? Align::Stretch : Align::Center;
}

}  // namespace

Arranger::Arranger(Element& parent) : parent(parent), layout(parent.GetLayout()) {
    // The lists hold plain pointers and are filled once, so an arranger is good only while the
    // children stay as they are.
    for (Entity& entity : parent.GetEntity().Children()) {
        if (Element* child = entity.Get<Element>().Get(); child && entity.IsActiveSelf()) {
            (child->frame.floating ? floating : flowing).push_back(child);
        }
    }
}

Align Arranger::AlignOf(const Element& child) const {
    return child.frame.align.value_or(layout.align);
}

float Arranger::Gaps(std::size_t count) const {
    // The test also protects the unsigned subtraction, which would wrap around for a count of 0.
    return count > 1 ? layout.gap * static_cast<float>(count - 1) : 0;
}

float Arranger::SlotHeight(Element& child, float slotWidth, Align align) const {
    return child.PreferredHeight(WidthInSlot(child, slotWidth, align)) + child.frame.margin.Total().y;
}

/// Returns the length that the children need in a row or column. Growing children get lengths in proportion to `grow`,
/// so the one that needs the most for its `grow` decides.
float Arranger::LengthOfLine(int axis, float width) const {
    float length = Gaps(flowing.size());
    float shares = 0;
    float perShare = 0;
    for (Element* child : flowing) {
        const float slot = axis == Horizontal ? SlotWidth(*child) : SlotHeight(*child, width, AlignOf(*child));
        if (child->frame.grow > 0) {
            shares += child->frame.grow;
            // With needs of 50 and 60 for a `grow` of 1 and 2, the first decides with 50 per
            // share. Three shares make 150, split into 50 and 100.
            perShare = std::max(perShare, slot / child->frame.grow);
        } else {
            length += slot;
        }
    }
    return length + shares * perShare;
}

float Arranger::ContentWidth() const {
    float width = 0;
    if (layout.flow == Flow::Row) {
        // The width is read for vertical lines alone, so 0 will do here.
        width = LengthOfLine(Horizontal, 0);
    } else {
        for (Element* child : flowing) {
            width = std::max(width, SlotWidth(*child));
        }
    }
    if (layout.flow == Flow::Grid) {
        // Without a set number of columns the grid asks for enough width to put its children side
        // by side.
        const std::size_t columns = layout.columns > 0 ? static_cast<std::size_t>(layout.columns) : flowing.size();
        width = (layout.cell.x == Fit ? width : layout.cell.x) * static_cast<float>(columns) + Gaps(columns);
    }
    // Graphics lie beneath the children rather than beside them, so the larger need counts, not
    // the sum.
    parent.GetEntity().ForEach<Graphic>([&](Graphic& graphic) { width = std::max(width, graphic.PreferredWidth()); });
    return width + layout.padding.Total().x;
}

float Arranger::ContentHeight(float outerWidth) const {
    const float width = outerWidth - layout.padding.Total().x;
    float height = 0;
    if (layout.flow == Flow::Column) {
        height = LengthOfLine(Vertical, width);
    } else if (layout.flow == Flow::Row) {
        // Text may wrap at a different width, so the slots are shared out as ArrangeLine will do
        // it before heights are asked for.
        const std::vector<float> slots = Share(Horizontal, {width, 0});
        for (std::size_t index = 0; index < slots.size(); ++index) {
            height = std::max(height, SlotHeight(*flowing[index], slots[index], Align::Stretch));
        }
    } else if (layout.flow == Flow::Grid) {
        const auto columns = static_cast<std::size_t>(GridColumns(width));
        // Rounds up, so that a last row that is not full still counts: 7 children in 3 columns
        // need 3 rows.
        const std::size_t rows = (flowing.size() + columns - 1) / columns;
        height = GridCell(width).y * static_cast<float>(rows) + Gaps(rows);
    } else {
        for (Element* child : flowing) {
            height = std::max(height, SlotHeight(*child, width, AnchoredWidth(*child)));
        }
    }
    parent.GetEntity().ForEach<Graphic>(
        [&](Graphic& graphic) { height = std::max(height, graphic.PreferredHeight(width)); });
    return height + layout.padding.Total().y;
}

std::vector<float> Arranger::Share(int axis, Vec2 room) const {
    std::vector<float> slots(flowing.size());
    // The least length to which a slot may shrink. For a child of fixed size that is its present
    // slot, which must therefore be filled in before this is called.
    const auto smallest = [&](std::size_t index) {
        const Frame& frame = flowing[index]->frame;
        const bool isRigid = frame.size[axis] != Fit && frame.grow == 0;
        return isRigid ? slots[index] : frame.minSize[axis] + frame.margin.Total()[axis];
    };
    float spare = room[axis] - Gaps(flowing.size());
    float shares = 0;
    float reserved = 0;
    float give = 0;
    for (std::size_t index = 0; index < slots.size(); ++index) {
        Element& child = *flowing[index];
        // Growing children take no length yet. Their minimum is reserved, so that the others
        // shrink if it would not fit.
        if (child.frame.grow > 0) {
            shares += child.frame.grow;
            reserved += smallest(index);
        } else {
            slots[index] = axis == Horizontal ? SlotWidth(child) : SlotHeight(child, room.x, AlignOf(child));
            spare -= slots[index];
            give += slots[index] - smallest(index);
        }
    }
    // If there is too little room, the children without a size of their own shrink in proportion.
    const float squeeze = give > 0 ? Clamp01((reserved - spare) / give) : 0;
    for (std::size_t index = 0; index < slots.size(); ++index) {
        const Frame& frame = flowing[index]->frame;
        if (frame.grow > 0) {
            const float largest = frame.maxSize[axis] + frame.margin.Total()[axis];
            // What a limit takes from or adds to one child is settled among those after it. With
            // 300 to spare and three equal children, a first one limited to 50 leaves 250, and the
            // others get 125 each.
            slots[index] = Clamp(spare * frame.grow / shares, smallest(index), largest);
            spare -= slots[index];
            shares -= frame.grow;
        } else {
            // In a room of 100 without gaps, slots of 80 and 40 with no minimum are 20 too long.
            // The squeeze is 20/120, which leaves about 66.7 and 33.3.
            slots[index] -= (slots[index] - smallest(index)) * squeeze;
        }
    }
    return slots;
}

void Arranger::Arrange() const {
    const Rect area = layout.padding.Inside(parent.LaidOutRect());
    switch (layout.flow) {
        case Flow::Row: ArrangeLine(Horizontal, area); break;
        case Flow::Column: ArrangeLine(Vertical, area); break;
        case Flow::Grid: ArrangeGrid(area); break;
        case Flow::Free:
            for (Element* child : flowing) {
                PlaceByAnchors(*child);
            }
            break;
    }
    // Floating children take no part in the flow, and are placed by their anchors whatever the
    // flow is.
    for (Element* child : floating) {
        PlaceByAnchors(*child);
    }
}

void Arranger::PlaceByAnchors(Element& child) const {
    const Frame& frame = child.frame;
    // A floating child is anchored to the whole rectangle and ignores the padding.
    const Rect area = frame.floating ? parent.LaidOutRect() : layout.padding.Inside(parent.LaidOutRect());
    const Rect span = frame.margin.Inside({PointAt(area, frame.anchorMin), PointAt(area, frame.anchorMax)});
    Vec2 size;
    // The horizontal pass has to come first, because the vertical one passes `size.x` on as the
    // width for the preferred height.
    for (const int axis : {Horizontal, Vertical}) {
        const bool stretches = frame.anchorMin[axis] != frame.anchorMax[axis];
        // A floating child may grow larger than its parent; a flowing one is held to the padded
        // area.
        const float limit = frame.floating ? Infinity : area.Size()[axis] - frame.margin.Total()[axis];
        size[axis] = Extent(child, axis, stretches ? span.Size()[axis] : limit, stretches, size.x);
    }
    // The child's pivot lands on the same fraction of the span. With both anchors and the pivot at
    // 1, no margin and an area that ends at 200, a child 30 wide begins at 170.
    const Vec2 corner = PointAt(span, frame.pivot) - size * frame.pivot;
    child.Place({corner, corner + size}, true);
}

void Arranger::ArrangeLine(int axis, const Rect& area) const {
    const int across = 1 - axis;
    const Vec2 room = area.Size();
    const std::vector<float> slots = Share(axis, room);
    // Never negative, so children that overflow begin at the start of the line and run over its
    // end.
    const float spare = std::max(room[axis] - std::accumulate(slots.begin(), slots.end(), Gaps(slots.size())), 0.0f);
    const bool spreads = layout.justify == Align::Stretch && slots.size() > 1;
    // Justified children share the spare length between them: 60 to spare among three widens both
    // gaps by 30. A lone child has no gap to widen and is centred instead.
    const float gap = layout.gap + (spreads ? spare / static_cast<float>(slots.size() - 1) : 0);
    float along = spreads ? 0 : spare * Fraction(layout.justify);

    for (std::size_t index = 0; index < slots.size(); ++index) {
        Element& child = *flowing[index];
        const Edges& margin = child.frame.margin;
        const float roomAcross = room[across] - margin.Total()[across];
        Vec2 size;
        size[axis] = slots[index] - margin.Total()[axis];
        // In a row the width was set just above, and the height across it depends on that width.
        size[across] = Extent(child, across, roomAcross, AlignOf(child) == Align::Stretch, size.x);
        Vec2 fromTopLeft{margin.left, margin.top};
        fromTopLeft[axis] += along;
        fromTopLeft[across] += (roomAcross - size[across]) * Fraction(AlignOf(child));
        // The line is measured from the top left, but y grows upwards, so the child's height comes
        // off as well to reach its lower corner.
        const Vec2 corner{area.min.x + fromTopLeft.x, area.max.y - fromTopLeft.y - size.y};
        child.Place({corner, corner + size}, false);
        along += slots[index] + gap;
    }
}

int Arranger::GridColumns(float width) const {
    constexpr float Tolerance = 0.01f;
    if (layout.columns > 0) {
        return layout.columns;
    }
    // Ends here before the division, which needs a positive cell width.
    if (layout.cell.x <= 0) {
        return 1;
    }
    // N columns have one gap fewer than cells, so one gap is added to the width: 320 with cells of
    // 100 and gaps of 10 gives 330 / 110 = 3. The tolerance keeps rounding errors from losing a
    // column that just fits.
    return std::max(static_cast<int>((width + layout.gap + Tolerance) / (layout.cell.x + layout.gap)), 1);
}

Vec2 Arranger::GridCell(float width) const {
    const int columns = GridColumns(width);
    Vec2 cell = layout.cell;
    // The columns divide what the gaps leave: 320 in 3 columns with gaps of 10 makes cells 100
    // wide. This comes before the height, which is that of the tallest child at this width.
    if (cell.x == Fit) {
        cell.x = (width - Gaps(static_cast<std::size_t>(columns))) / static_cast<float>(columns);
    }
    if (cell.y == Fit) {
        cell.y = 0;
        for (Element* child : flowing) {
            cell.y = std::max(cell.y, child->PreferredHeight(cell.x));
        }
    }
    return cell;
}

void Arranger::ArrangeGrid(const Rect& area) const {
    const auto columns = static_cast<std::size_t>(GridColumns(area.Size().x));
    const Vec2 cell = GridCell(area.Size().x);
    const float spare = area.Size().x - cell.x * static_cast<float>(columns) - Gaps(columns);
    // The lower left corner of the top left cell. Spare width goes to the side that `justify`
    // leaves open, and Stretch centres the grid.
    const Vec2 first{area.min.x + spare * Fraction(layout.justify), area.max.y - cell.y};
    for (std::size_t index = 0; index < flowing.size(); ++index) {
        // Fills row by row, and the negative y sends later rows down: in 3 columns, index 4 lies
        // one cell right and one down. The child gets the whole cell, whatever its own size.
        const Vec2 corner = first + Vec2(index % columns, index / columns) * (cell + layout.gap) * Vec2(1, -1);
        flowing[index]->Place({corner, corner + cell}, false);
    }
}

}  // namespace Engine::Ui
