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

/// How many cells a drag moves that has left the content `offset` cells from home: 0 unless it was a flick or went
/// further than `triggerPercent` of a cell.
int CellsDragged(float offset, float triggerPercent, bool wasFlick);

/// A row of equally wide cells behind its own element, which clips. It snaps to a cell, follows swipes, and moves on by
/// itself.
class SlideShowUI final : public Component, public Ui::DragHandler {
public:
    int startingIndex = 0;
    bool wrapAround = false;  ///< Endless: the first cell follows the last.
    float lerpTimeMilliSeconds = 200;
    float triggerPercent = 5;
    float triggerAcceleration = 1;  ///< Pixels per millisecond from which a drag is a flick.
    float cellWidth = 1;

    Ref<Ui::Element> content;  ///< A floating row; its children are the cells.
    Ref<Ui::Group> canvasGroup;
    Ref<Entity> m_indactorTransform;
    Template m_slideIndactor;

    Signal<> onLerpComplete;
    /// With the cell that has been chosen.
    Signal<int> onRelease;

    /// Starts over with the cells that there are now, and gives each a dot.
    void RefreshValues();
    /// Jumps.
    void MoveToIndex(int index);
    /// Slides.
    void SnapToIndex(int index);
    void SnapToNext() { SnapToIndex(cellIndex + 1); }
    void SnapToPrev() { SnapToIndex(cellIndex - 1); }
    void AutoSlide();
    /// Counted in the cells' first order, however often they have wrapped around.
    int CurrentIndex() const;

    // Cells may come and go at either end while it runs. The one in view stays there if it can.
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
    /// Fits the width and the dots to the cells, and shows that one.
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
    int actualIndex = 0;  ///< Keeps counting across wrap-arounds.
    int cellIndex = 0;
    bool isDragged = false;
    bool indexChangeTriggered = false;
    bool isLerping = false;
    double lerpStartedAt = 0;  ///< s
    float releasedPosition = 0;
};

}  // namespace Kestrum::UI
