#pragma once

#include <optional>

#include "engine/core/signal.h"
#include "engine/scene/entity.h"
#include "engine/ui/geometry.h"

namespace Engine::Ui {

/// A size that is not given: the element takes that of its content, or stretches where its parent lets it.
inline constexpr float Fit = -1;

/// Start is the left or the top.
enum class Align { Stretch, Start, Center, End };

enum class Flow {
    Free,  ///< Children lie on top of each other, each by its anchors.
    Row,
    Column,
    Grid  ///< Equal cells, row by row.
};

/// How an element arranges its children. Inactive and floating children take no space.
struct Layout {
    Flow flow = Flow::Free;
    float gap = 0;
    Edges padding;
    Align align = Align::Stretch;  ///< across the flow
    Align justify = Align::Start;  ///< along the flow; Stretch spreads the children out
    Vec2 cell{Fit, Fit};           ///< size of a grid's cells; if the width is Fit, `columns` cells share the row
    int columns = 0;               ///< 0 for as many cells as there is room for
};

/// How an element is sized and placed in its parent, in canvas units.
struct Frame {
    /// Fractions of the parent, y up. On an axis where the anchors differ, an element without a size stretches between
    /// them.
    Vec2 anchorMin{0, 0};
    Vec2 anchorMax{1, 1};
    Vec2 pivot{0.5f, 0.5f};  ///< The element's point on its anchor: the entity's position, about which it turns.
    Vec2 size{Fit, Fit};
    Vec2 minSize{0, 0};
    Vec2 maxSize{Infinity, Infinity};
    Edges margin;
    float grow = 0;              ///< The element's share of the room that its siblings leave in a row or column.
    std::optional<Align> align;  ///< Overrides the parent's `align`.
    bool floating = false;  ///< Placed by its anchors over the whole parent, whatever the parent's flow and padding.
};

/// The rectangle of an interface entity. Every entity from a Canvas down to a graphic or a widget needs one.
///
/// Layout writes the entity's local x and y. Code may move a free or floating element by SetOffset or by setting the
/// entity's position, and scale or turn any. Layout runs at the end of the frame, only where something has changed, or
/// at once when a size is asked for.
class Element final : public Component {
public:
    const Frame& GetFrame() const { return frame; }
    const Layout& GetLayout() const { return layout; }
    /// For changing: `element->EditFrame().minSize.y = 56`.
    Frame& EditFrame();
    Layout& EditLayout();

    void SetSize(Vec2 value);
    void SetWidth(float width) { SetSize({width, frame.size.y}); }
    void SetHeight(float height) { SetSize({frame.size.x, height}); }

    /// How far the pivot is from where the anchors put it, y up. Changing it costs no layout.
    Vec2 Offset() const;
    void SetOffset(Vec2 value);
    /// A temporary displacement by animators, or by name tags that make room for others.
    Vec2 Shift() const { return shift; }
    void SetShift(Vec2 value);

    Vec2 Size();
    /// The rectangle in the entity's own space, whose origin is the pivot.
    Rect LocalRect();
    /// The upright rectangle around the element, in pixels from the screen's bottom left.
    Rect ScreenRect();
    /// A point of the screen in the entity's own space; empty while the element is flattened to a line.
    std::optional<Vec2> ScreenToLocal(Vec2 pixels);

    /// The size that the element would take if it could choose.
    float PreferredWidth();
    float PreferredHeight(float width);

    /// Brings this element's layout up to date now.
    void Rebuild();
    /// Tells that the size of the element's content may have changed.
    void Invalidate();

    /// Null for the top element.
    Element* ParentElement() const;
    /// Maps the entity's space to its parent's, as seen from the front.
    Mapping ToParent() const;
    /// The rectangle as it was last laid out.
    Rect LaidOutRect() const { return {-frame.pivot * size, (1.0f - frame.pivot) * size}; }

    /// Stops touches from reaching what is beneath. An entity with a press or drag handler always does.
    bool blocksTouches = false;
    /// If this is set, the element's graphics and children are cut off at its edge, with this corner radius.
    std::optional<float> clip;
    /// Set by controls. The element and its children are drawn lighter, or faded and grey.
    bool looksPressed = false;
    bool looksDisabled = false;

    /// Raised when the element's children have been placed. A handler may move elements but must not resize any.
    Signal<> arranged;

    void OnEnable() override;
    void OnChildrenChanged() override;
    void OnParentChanged() override;

private:
    friend class Arranger;

    /// If `movable` is true, keeps a position that code has given the entity.
    void Place(const Rect& inParent, bool movable);
    void ArrangeChildren();
    void WritePosition();

    Frame frame;
    Layout layout;
    Vec2 size{};
    Vec2 home{};  ///< where layout put the pivot
    Vec2 offset{};
    Vec2 shift{};
    Vec2 written{};  ///< the local position last given to the entity
    std::optional<float> measuredWidth;
    std::optional<Vec2> measuredHeight;  ///< x: the width for which the height was last measured; y: that height
    bool dirty = true;
};

/// The entity's element, added if it has none.
Element& ElementOf(Entity& entity);

}  // namespace Engine::Ui
