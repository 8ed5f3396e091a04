/*
 * Measures elements from their content upwards and places them from the top down. A change marks
 * the element and all above it as dirty and forgets their measurements; a later Rebuild or Place
 * measures again and arranges the children. The entity's position is the sum of home, offset and
 * shift, and `written` remembers the last sum, so that a position set by other code shows up as a
 * difference.
 */
#include "engine/ui/element.h"

#include "engine/ui/canvas.h"
#include "engine/ui/group.h"
#include "engine/ui/internal/arranger.h"
#include "engine/ui/system.h"

namespace Engine::Ui {
namespace {

/// The children of a hidden element are not arranged until it shows or code asks for their size.
bool IsHidden(const Entity& entity) {
    const Ref<Group> group = entity.Get<Group>();
    const Ref<Canvas> canvas = entity.Get<Canvas>();
    return (group && group->IsAbsent()) || (canvas && !canvas->IsEnabled());
}

Mapping ToScreen(const Element& element) {
    const Element* parent = element.ParentElement();
    return parent ? ToScreen(*parent) * element.ToParent() : element.ToParent();
}

}  // namespace

Element& ElementOf(Entity& entity) {
    return entity.GetOrAdd<Element>();
}

// Invalidates before the caller writes, which works because nothing is measured until later. A
// reference kept beyond the next layout would change the frame without marking it.
Frame& Element::EditFrame() {
    Invalidate();
    return frame;
}

Layout& Element::EditLayout() {
    Invalidate();
    return layout;
}

void Element::SetSize(Vec2 value) {
    if (frame.size != value) {
        EditFrame().size = value;
    }
}

// Includes moves made through the entity: if 100 was written and code has since set 130, the
// offset is 30 more than the stored one.
Vec2 Element::Offset() const {
    return offset + Vec2(GetEntity().LocalPosition()) - written;
}

void Element::SetOffset(Vec2 value) {
    offset = value;
    WritePosition();
}

void Element::SetShift(Vec2 value) {
    shift = value;
    // Offset() takes in any move by other code before WritePosition overwrites the entity's
    // position.
    SetOffset(Offset());
}

void Element::WritePosition() {
    written = home + offset + shift;
    const Vec3 present = GetEntity().LocalPosition();
    if (Vec2(present) != written) {
        GetEntity().SetLocalPosition({written, present.z});
    }
}

Vec2 Element::Size() {
    Rebuild();
    return size;
}

Rect Element::LocalRect() {
    Rebuild();
    return LaidOutRect();
}

Rect Element::ScreenRect() {
    Rebuild();
    return ToScreen(*this).Apply(LaidOutRect());
}

std::optional<Vec2> Element::ScreenToLocal(Vec2 pixels) {
    Rebuild();
    return ToScreen(*this).Invert(pixels);
}

Element* Element::ParentElement() const {
    const Entity* parent = GetEntity().ParentOrNull();
    Element* above = parent ? parent->Get<Element>().Get() : nullptr;
    if (!above || !GetEntity().Get<Canvas>()) {
        return above;
    }
    // A canvas belongs to no parent element unless it lies in another canvas.
    for (const Entity* entity = parent; entity && entity->Get<Element>(); entity = entity->ParentOrNull()) {
        if (entity->Get<Canvas>()) {
            return above;
        }
    }
    return nullptr;
}

Mapping Element::ToParent() const {
    const Entity& self = GetEntity();
    const Quat rotation = self.LocalRotation();
    const Vec3 scale = self.LocalScale();
    // Dropping z flattens the turned axes, so a turn of 60 degrees about the y axis halves the
    // width.
    return {Vec2(rotation * Axis::Right) * scale.x, Vec2(rotation * Axis::Up) * scale.y, Vec2(self.LocalPosition())};
}

float Element::PreferredWidth() {
    if (!measuredWidth) {
        const float wanted = frame.size.x == Fit ? Arranger(*this).ContentWidth() : frame.size.x;
        measuredWidth = Clamp(wanted, frame.minSize.x, frame.maxSize.x);
    }
    return *measuredWidth;
}

float Element::PreferredHeight(float width) {
    // Only the height for the latest width is kept, so asking for another width measures again.
    if (!measuredHeight || measuredHeight->x != width) {
        const float wanted = frame.size.y == Fit ? Arranger(*this).ContentHeight(width) : frame.size.y;
        measuredHeight = Vec2(width, Clamp(wanted, frame.minSize.y, frame.maxSize.y));
    }
    return measuredHeight->y;
}

void Element::Invalidate() {
    for (Element* element = this; element; element = element->ParentElement()) {
        element->dirty = true;
        element->measuredWidth.reset();
        element->measuredHeight.reset();
    }
}

// Goes from the top down, because a parent that arranges its children sets this element's size. An
// inactive element takes no part in that and is placed by its anchors instead.
void Element::Rebuild() {
    if (Element* parent = ParentElement()) {
        parent->Rebuild();
        if (dirty && !GetEntity().IsActiveSelf()) {
            Arranger(*parent).PlaceByAnchors(*this);
        }
    } else {
        if (const Ref<Canvas> canvas = GetEntity().Get<Canvas>()) {
            // This must come before the test of `dirty`, since a changed screen size sets it.
            canvas->FitToScreen();
        }
        if (dirty) {
            size = {PreferredWidth(), PreferredHeight(PreferredWidth())};
        }
    }
    // Still dirty here if the parent had nothing to arrange or if this element is hidden, as Place
    // leaves a hidden element's children for later.
    if (dirty) {
        ArrangeChildren();
    }
}

void Element::Place(const Rect& inParent, bool movable) {
    home = PointAt(inParent, frame.pivot);
    if (const Vec2 present = GetEntity().LocalPosition(); movable && present != written) {
        // With a home of 100, a shift of 5 and an entity that code has put at 125, the offset
        // becomes 20 and the entity stays where it is.
        offset = present - home - shift;
    }
    WritePosition();
    dirty = dirty || size != inParent.Size();
    size = inParent.Size();
    if (dirty && !IsHidden(GetEntity())) {
        ArrangeChildren();
    }
}

void Element::ArrangeChildren() {
    // Cleared first, so that an invalidation during the arranging or in a handler still counts for
    // the next layout.
    dirty = false;
    ++System::Of(GetApp()).work.layouts;
    Arranger(*this).Arrange();
    arranged.Call();
}

void Element::OnEnable() {
    Invalidate();
}

void Element::OnChildrenChanged() {
    Invalidate();
}

void Element::OnParentChanged() {
    // Takes the present position as the written one, so that the next layout does not mistake the
    // change of parent for a move by code.
    written = GetEntity().LocalPosition();
    Invalidate();
}

}  // namespace Engine::Ui
