/*
 * Walks a laid-out element tree from parent to child and gives each child its own pen, with the
 * mapping to pixels, the clip, the alpha and the pressed and disabled looks it inherits. Pens go
 * by value, so a change reaches an element's descendants but not its siblings. `Paint` draws
 * through `VisitShown`, parents before children. `FindTouched` takes the same order and lets the
 * last match win, so that touches meet what is painted in front.
 */
#include "engine/ui/internal/traversal.h"

#include "engine/ui/canvas.h"
#include "engine/ui/graphic.h"
#include "engine/ui/group.h"
#include "engine/ui/pointer.h"
#include "engine/ui/text.h"

namespace Engine::Ui {
namespace {

constexpr float PressedInset = 1.5f;  ///< how far a pressed element's longer side shrinks at each end (canvas units)
constexpr float CullingMargin = 32;   ///< how far a row's badges may stick out of it (pixels)

void ApplyClip(const Element& element, Pen& pen) {
    if (!element.clip) {
        return;
    }
    pen.clip = Clip{pen.toPixels.Apply(element.LaidOutRect()), *element.clip * pen.toPixels.Scale().y}.Within(pen.clip);
}

void ApplyPress(const Element& element, Pen& pen) {
    const Rect rect = element.LaidOutRect();
    if (IsEmpty(rect)) {
        return;
    }
    // For a rectangle of 100 x 40 the scale is 1 - 3 / 100 = 0.97, so the width loses 1.5 at each
    // end and the height shrinks in proportion. The offset keeps the centre where it is: 0.97 c +
    // 0.03 c = c.
    const float scale = 1 - 2 * PressedInset / std::max(rect.Size().x, rect.Size().y);
    pen.toPixels = pen.toPixels * Mapping{{scale, 0}, {0, scale}, rect.Center() * (1 - scale)};
    pen.pressed = true;
}

template <class Visit>
void ForEachChild(const Element& parent, const Pen& pen, Visit&& visit) {
    const bool flows = parent.GetLayout().flow != Flow::Free;
    for (Entity& entity : parent.GetEntity().Children()) {
        // A child entity without an element is passed over together with everything below it.
        Element* child = entity.IsActiveSelf() ? entity.Get<Element>().Get() : nullptr;
        if (!child) {
            continue;
        }
        Pen inner = pen;
        inner.toPixels = pen.toPixels * child->ToParent();
        // Skipping a row skips its whole subtree, for painting and for touches. Children of a
        // `Flow::Free` parent are not culled, since they may lie anywhere.
        if (flows &&
            IsEmpty(Intersection(Grown(inner.toPixels.Apply(child->LaidOutRect()), CullingMargin), pen.clip.rect))) {
            continue;
        }
        visit(*child, inner);
    }
}

}  // namespace

void VisitShown(Element& top, Pen pen, const std::function<void(Element&, const Pen&)>& visit) {
    const Entity& entity = top.GetEntity();
    if (const Ref<Group> group = entity.Get<Group>()) {
        pen.alpha *= group->Alpha();
    }
    const Ref<Canvas> canvas = entity.Get<Canvas>();
    if (pen.alpha <= 0 || (canvas && !canvas->IsEnabled())) {
        return;
    }
    // The press comes before the clip, so that the clip shrinks along with the element.
    if (top.looksPressed) {
        ApplyPress(top, pen);
    }
    pen.disabled = pen.disabled || top.looksDisabled;
    ApplyClip(top, pen);
    visit(top, pen);
    ForEachChild(top, pen, [&](Element& child, const Pen& inner) { VisitShown(child, inner, visit); });
}

void Paint(Element& top, const Pen& pen, DrawList& list) {
    VisitShown(top, pen, [&list](Element& element, const Pen& own) {
        Graphic* text = nullptr;
        element.GetEntity().ForEach<Graphic>([&](Graphic& graphic) {
            if (!graphic.IsEnabled()) {
                return;
            }
            // Text is held back until the other graphics are drawn, whatever the order of the
            // components. Of several enabled texts, the last one is drawn.
            if (dynamic_cast<Text*>(&graphic)) {
                text = &graphic;
            } else {
                graphic.Draw(list, own, element);
            }
        });
        if (text) {
            text->Draw(list, own, element);
        }
    });
}

Element* FindTouched(Element& top, Pen pen, Vec2 pixels) {
    const Entity& entity = top.GetEntity();
    const Ref<Group> group = entity.Get<Group>();
    const Ref<Canvas> canvas = entity.Get<Canvas>();
    if ((group && !group->BlocksTouches()) || (canvas && !(canvas->IsEnabled() && canvas->hitTesting))) {
        return nullptr;
    }
    // The pressed look is left out here, so an element keeps its full touch area while it is
    // painted smaller.
    ApplyClip(top, pen);
    if (!pen.clip.Contains(pixels)) {
        return nullptr;
    }

    Element* touched = nullptr;
    const std::optional<Vec2> local = pen.toPixels.Invert(pixels);
    if (local && top.LaidOutRect().Contains(*local) &&
        (top.blocksTouches || Handles<PressHandler>(entity) || Handles<DragHandler>(entity))) {
        touched = &top;
    }
    // Children are tried even if the point misses this element's rectangle, since they may stick
    // out of it. Only the clip above rules them out.
    ForEachChild(top, pen, [&](Element& child, const Pen& inner) {
        if (Element* above = FindTouched(child, inner, pixels)) {
            touched = above;
        }
    });
    return touched;
}

}  // namespace Engine::Ui
