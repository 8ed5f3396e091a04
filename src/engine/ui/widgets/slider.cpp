/*
 * Keeps a number within a range and shows it through a fill and a handle. Taps and drags become a
 * share of the track's width and end in SetValue, as does a change of range. SetValue updates the
 * graphics before it raises the event, so listeners find both in step.
 */
#include "engine/ui/widgets/slider.h"

#include <cmath>

#include "engine/ui/element.h"
#include "engine/ui/image.h"

namespace Engine::Ui {

void Slider::SetValue(float wanted, Notice notice) {
    if (std::isnan(wanted)) {
        return;
    }
    wanted = Clamp(wholeNumbers ? std::round(wanted) : wanted, minimum, maximum);
    const bool changed = std::exchange(value, wanted) != wanted;
    // Runs even if the value stays the same, since SetRange changes the share that it stands for.
    Show();
    if (changed && notice == Notice::Raise) {
        onValueChanged.Raise(value);
    }
}

void Slider::SetRange(float low, float high) {
    minimum = low;
    maximum = high;
    SetValue(value, Notice::Silent);
}

void Slider::OnCreate() {
    Show();
}

void Slider::OnDrag(const Pointer& pointer) {
    Element& along = track ? *track : ElementOf(GetEntity());
    const std::optional<Vec2> local = along.ScreenToLocal(pointer.position);
    if (!local || !IsInteractable()) {
        return;
    }
    const Rect rect = along.LocalRect();
    // On a track from 0 to 120 with a range of 0 to 10, a finger at 30 gives 2.5.
    SetValue(Lerp(minimum, maximum, InverseLerp(rect.min.x, rect.max.x, local->x)));
}

float Slider::DragThreshold() const {
    constexpr float ThresholdUnits = 6;  // enough to tell which way the finger goes
    return ThresholdUnits * GetEntity().WorldScale().x;
}

void Slider::Show() {
    const float share = InverseLerp(minimum, maximum, value);
    if (fill) {
        fill->SetFill(share);
    }
    if (handle && (handle->GetFrame().anchorMin.x != share || handle->GetFrame().anchorMax.x != share)) {
        Frame& frame = handle->EditFrame();
        frame.anchorMin.x = frame.anchorMax.x = share;
    }
}

}  // namespace Engine::Ui
