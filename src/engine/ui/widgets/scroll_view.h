#pragma once

#include "engine/ui/graphic.h"
#include "engine/ui/widgets/control.h"

namespace Engine::Ui {

/// A window onto a larger child, moved by dragging (with inertia) and by the wheel. Its own element is the window and
/// should clip; `content` floats in it, anchored to the top left. As a graphic it draws a thin scroll bar.
class ScrollView final : public Graphic, public DragHandler, public WheelHandler {
public:
    Ref<Element> content;
    bool horizontal = false;
    bool inertia = true;
    /// If the end shows, it stays in view as rows are added.
    bool followsEnd = false;

    /// How far the content has scrolled from its start, and how far it can, in canvas units.
    float Position() const;
    float Range();
    void SetPosition(float units);
    void ScrollToStart() { SetPosition(0); }
    void ScrollToEnd() { SetPosition(Range()); }
    void StopMovement() { velocity = 0; }
    bool IsMoving() const { return fingers > 0 || velocity != 0; }

    void OnCreate() override;
    void OnLateUpdate() override;
    void OnDisable() override;
    void OnBeginDrag(const Pointer& pointer) override;
    void OnDrag(const Pointer& pointer) override;
    void OnEndDrag(const Pointer& pointer) override;
    float DragThreshold() const override;
    DragAxis WantedAxis() const override { return horizontal ? DragAxis::Horizontal : DragAxis::Vertical; }
    void OnWheel(float notches) override;
    void Draw(DrawList& list, const Pen& pen, const Element& element) override;

private:
    float LaidOutRange() const;
    /// Scrolls to a position. Returns false if that lies beyond either end of the content.
    bool MoveTo(float units);
    void OnArranged();

    float velocity = 0;     ///< units/s
    float frameTravel = 0;  ///< units dragged in this frame
    int fingers = 0;        ///< number of fingers that drag it: two for a moment, when thumbs take turns
    bool isAtEnd = true;
};

}  // namespace Engine::Ui
