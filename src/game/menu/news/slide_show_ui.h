#pragma once

#include <vector>

#include "engine/core/signal.h"
#include "engine/scene/template.h"
#include "engine/ui/forward.h"
#include "engine/ui/pointer.h"
#include "game/base/framework/engine.h"

namespace Kestrum::UI {

/// One dot below a carousel.
class SlideIndactor final : public Component {
public:
    Ref<Entity> plain;
    Ref<Entity> highlighted;

    void SetHighlight(bool state);
};

/// Returns by how many cells a drag moves on. `offset` is how far the content was dragged, in cells. Returns 0 unless
/// the drag was a flick or went further than `triggerPercent` of a cell.
int CellsDragged(float offset, float triggerPercent, bool wasFlick);

/// A row of equally wide cells, clipped by its own element. It follows swipes, stops at a cell, and moves on by itself.
class SlideShowUI final : public Component, public Ui::DragHandler {
public:
    int startingIndex = 0;
    bool wrapAround = false;  ///< Whether the first cell follows the last.
    float lerpTimeMilliSeconds = 200;
    float triggerPercent = 5;
    float triggerAcceleration = 1;  ///< The lowest speed of a flick, in pixels per millisecond.
    float cellWidth = 1;

    Ref<Ui::Element> content;  ///< The parent of the cells. Floating, so that code can move it.
    Ref<Ui::Group> canvasGroup;
    Ref<Entity> m_indactorTransform;
    Template m_slideIndactor;

    Signal<> onLerpComplete;
    /// Raised with the index of the chosen cell.
    Signal<int> onRelease;

    /// Starts again with the current cells, and makes a dot for each of them.
    void RefreshValues();
    /// Jumps to a cell.
    void MoveToIndex(int index);
    /// Slides to a cell.
    void SnapToIndex(int index);
    void SnapToNext() { SnapToIndex(cellIndex + 1); }
    void SnapToPrev() { SnapToIndex(cellIndex - 1); }
    void AutoSlide();
    /// The index in the original order of the cells, even after they have wrapped around.
    int CurrentIndex() const;

    // The next functions add or remove a cell at either end. The visible cell stays in view if possible.
    void PushLayoutElement(Entity& cell);
    void PopLayoutElement();
    void UnshiftLayoutElement(Entity& cell);
    void ShiftLayoutElement();

    void OnStart() override;
    void OnLateUpdate() override;
    void OnBeginDrag(const Ui::Pointer& pointer) override;
    void OnDrag(const Ui::Pointer& pointer) override;
    void OnEndDrag(const Ui::Pointer& pointer) override;
    float DragThreshold() const override;

private:
    /// Adapts the width and the dots to the cells, and shows the cell with that index.
    void Rebuild(int shownIndex);
    int CellCount() const;
    int CalculateMaxIndex() const;
    float HomeOf(int index) const { return -cellWidth * static_cast<float>(index); }
    void PlaceContent(float x);
    void Choose(int index);
    void StartLerping();
    void WrapElementAround();
    void RefreshIndactor();

    std::vector<Ref<SlideIndactor>> m_slideIndactorList;
    int actualIndex = 0;  ///< Like `cellIndex`, but counts on when the row wraps around.
    int cellIndex = 0;
    bool isDragged = false;
    bool indexChangeTriggered = false;
    bool isLerping = false;
    double lerpStartedAt = 0;  ///< s
    float releasedPosition = 0;
};

}  // namespace Kestrum::UI
