/*
 * Runs a carousel by shifting one wide content element, so that the cell at index i is in view at
 * x = -cellWidth * i. A cell is chosen first; then the content either jumps there or slides there
 * over several frames in OnLateUpdate. cellIndex is a position in the current child order, while
 * actualIndex leaves out the shifts made by WrapElementAround. Rebuild starts both afresh whenever
 * the cells change.
 */
#include "game/menu/news/slide_show_ui.h"

#include <cmath>

#include "engine/scene/app.h"
#include "engine/ui/element.h"
#include "engine/ui/group.h"

namespace Kestrum::UI {

namespace {

constexpr double FirstSlideSeconds = 5;
constexpr double SlideEverySeconds = 15;
constexpr float TapSlackPixels = 8;

}  // namespace

void SlideIndactor::SetHighlight(bool state) {
    plain->SetActive(!state);
    highlighted->SetActive(state);
}

// Expects an offset of at least 0. With a trigger of 5 percent, 0.04 gives 0, or 1 for a flick;
// 0.06 gives 1, and 1.5 gives 2.
int CellsDragged(float offset, float triggerPercent, bool wasFlick) {
    const float whole = std::floor(offset);
    const int cells = static_cast<int>(whole) + ((offset - whole) * 100 > triggerPercent ? 1 : 0);
    return wasFlick ? std::max(cells, 1) : cells;
}

void SlideShowUI::OnStart() {
    Every(FirstSlideSeconds, SlideEverySeconds, [this] { AutoSlide(); });
}

void SlideShowUI::RefreshValues() {
    Rebuild(startingIndex);
}

void SlideShowUI::PushLayoutElement(Entity& cell) {
    cell.SetParent(content->GetEntity(), Keep::LocalPose);
    Rebuild(cellIndex);
}

void SlideShowUI::PopLayoutElement() {
    if (CellCount() > 0) {
        content->GetEntity().Child(CellCount() - 1)->Destroy();
        Rebuild(cellIndex);
    }
}

void SlideShowUI::UnshiftLayoutElement(Entity& cell) {
    cell.SetParent(content->GetEntity(), Keep::LocalPose);
    cell.SetSiblingIndex(0);
    // The new first cell moves the others up by one, so the index grows with them.
    Rebuild(cellIndex + 1);
}

void SlideShowUI::ShiftLayoutElement() {
    if (CellCount() > 0) {
        content->GetEntity().Child(0)->Destroy();
        // If the first cell was the one shown, this passes -1, which MoveToIndex rejects in favour
        // of cell 0.
        Rebuild(cellIndex - 1);
    }
}

void SlideShowUI::Rebuild(int shownIndex) {
    // The present child order becomes the original order, so both counters restart. MoveToIndex
    // also falls back to this 0 if the wanted index is out of range.
    actualIndex = cellIndex = 0;
    content->SetWidth(cellWidth * static_cast<float>(CellCount()));
    m_indactorTransform->DestroyChildren();
    m_slideIndactorList.clear();
    for (int cell = 0; cell < CellCount(); ++cell) {
        Entity& dot = Instantiate(m_slideIndactor, {.parent = m_indactorTransform});
        m_slideIndactorList.push_back(dot.Get<SlideIndactor>());
    }
    MoveToIndex(std::min(shownIndex, CalculateMaxIndex()));
}

int SlideShowUI::CellCount() const {
    return content->GetEntity().ChildCount();
}

// The last index at which the view is still filled: five cells of width 100 give 4 in a view of
// 100, and 2 in a view of 300. Without cells it can be negative.
int SlideShowUI::CalculateMaxIndex() const {
    return CellCount() - static_cast<int>(Ui::ElementOf(GetEntity()).Size().x / cellWidth);
}

int SlideShowUI::CurrentIndex() const {
    const int count = CellCount();
    // The second remainder is needed because % keeps the sign in C++: with four cells, 4 becomes 0
    // and -1 becomes 3.
    return count == 0 ? actualIndex : (actualIndex % count + count) % count;
}

void SlideShowUI::MoveToIndex(int index) {
    Choose(index >= 0 && index <= CalculateMaxIndex() ? index : cellIndex);
    PlaceContent(HomeOf(cellIndex));
}

void SlideShowUI::SnapToIndex(int index) {
    const int maxIndex = std::max(CalculateMaxIndex(), 0);
    // Wrapping allows one step past either end, so a highest index of 4 accepts -1 to 5.
    const int beyond = wrapAround && maxIndex > 0 ? 1 : 0;
    Choose(std::clamp(index, -beyond, maxIndex + beyond));
    StartLerping();
}

void SlideShowUI::AutoSlide() {
    const int maxIndex = CalculateMaxIndex();
    if (maxIndex > 1 && !isDragged) {
        SnapToIndex(cellIndex == maxIndex ? 0 : cellIndex + 1);
    }
}

void SlideShowUI::Choose(int index) {
    // Must precede the assignment, as it adds the step from the old index to the new one.
    actualIndex += index - cellIndex;
    cellIndex = index;
    onRelease.Call(cellIndex);
    RefreshIndactor();
}

void SlideShowUI::RefreshIndactor() {
    for (int dot = 0; dot < std::ssize(m_slideIndactorList); ++dot) {
        m_slideIndactorList[dot]->SetHighlight(dot == CurrentIndex());
    }
}

void SlideShowUI::PlaceContent(float x) {
    content->SetOffset({x, content->Offset().y});
}

void SlideShowUI::StartLerping() {
    releasedPosition = content->Offset().x;
    lerpStartedAt = Time::Now();
    isLerping = true;
    canvasGroup->SetBlocksTouches(false);
}

void SlideShowUI::OnLateUpdate() {
    if (!isLerping) {
        return;
    }
    // The share runs from 0 to 1: 50 ms into a slide of 200 ms it is 0.25. Clamping makes it
    // exactly 1 at the end, which the test below relies on.
    const float share = Clamp01(static_cast<float>(Time::Now() - lerpStartedAt) * 1000 / lerpTimeMilliSeconds);
    PlaceContent(std::lerp(releasedPosition, HomeOf(cellIndex), share));
    if (share == 1) {
        isLerping = false;
        canvasGroup->SetBlocksTouches(true);
        if (wrapAround && CalculateMaxIndex() > 0) {
            // Done before onLerpComplete, so that its receivers find the final order of the cells.
            WrapElementAround();
        }
        onLerpComplete.Call();
    }
}

/// Moves a cell to the other end of the row if the shown cell has no neighbour on one side.
void SlideShowUI::WrapElementAround() {
    // The index moves along with the shown cell. With four cells and a highest index of 3, resting
    // at 3 sends the first cell to the end and makes the index 2; placing the content anew hides
    // the change. actualIndex stays, so the dots do not move.
    const Entity& cells = content->GetEntity();
    if (cellIndex <= 0) {
        cells.Child(CellCount() - 1)->SetSiblingIndex(0);
        ++cellIndex;
    } else if (cellIndex >= CalculateMaxIndex()) {
        cells.Child(0)->SetSiblingIndex(CellCount() - 1);
        --cellIndex;
    }
    PlaceContent(HomeOf(cellIndex));
}

float SlideShowUI::DragThreshold() const {
    return TapSlackPixels;
}

void SlideShowUI::OnBeginDrag(const Ui::Pointer&) {
    isDragged = true;
    indexChangeTriggered = false;
}

void SlideShowUI::OnDrag(const Ui::Pointer& pointer) {
    Ui::Element& view = Ui::ElementOf(GetEntity());
    // Converts screen pixels into layout units: a view 1080 units wide that covers 540 pixels
    // gives 2.
    const float unitsPerPixel = view.Size().x / view.ScreenRect().Size().x;
    const float wanted = HomeOf(cellIndex) + (pointer.position.x - pointer.pressPosition.x) * unitsPerPixel;
    const float slack = cellWidth / 4;
    // Lets the row be pulled a quarter of a cell past its ends: for width 100 and a highest index
    // of 3, from -325 to 25.
    PlaceContent(std::clamp(wanted, HomeOf(std::max(CalculateMaxIndex(), 0)) - slack, slack));
    const float speed = std::abs(pointer.delta.x) / (Time::Delta() * 1000);
    // Once set, the flag lasts until the next drag begins. The finite check discards a frame of
    // zero duration.
    indexChangeTriggered = indexChangeTriggered || (std::isfinite(speed) && speed > triggerAcceleration);
}

void SlideShowUI::OnEndDrag(const Ui::Pointer& pointer) {
    isDragged = false;
    const float offset = std::abs(content->Offset().x - HomeOf(cellIndex)) / cellWidth;
    const int cells = CellsDragged(offset, triggerPercent, indexChangeTriggered);
    if (cells == 0) {
        // Slides back to the current cell without raising onRelease, since no other cell was
        // chosen.
        StartLerping();
    } else {
        // A swipe to the left leads to later cells, a swipe to the right to earlier ones.
        SnapToIndex(cellIndex + (pointer.pressPosition.x > pointer.position.x ? cells : -cells));
    }
}

}  // namespace Kestrum::UI
