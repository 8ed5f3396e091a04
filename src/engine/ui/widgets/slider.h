#pragma once

#include "engine/ui/widgets/control.h"

namespace Engine::Ui {

class Element;
class Image;

/// A number in a range, set by a tap on a track or a drag along it.
class Slider final : public Control, public DragHandler {
public:
    float Value() const { return value; }
    /// Clamped to the range. Raises the event if the value changes, also when code sets it.
    void SetValue(float wanted, Notice notice = Notice::Raise);
    /// Moves the value into the new range without notice.
    void SetRange(float low, float high);

    ControlEvent<float> onValueChanged;
    bool wholeNumbers = false;
    Ref<Element> track;  ///< The finger's position along this track gives the value.
    Ref<Image> fill;
    Ref<Element> handle;  ///< A child of the track.

    void OnCreate() override;
    void OnClick(const Pointer& pointer) override { OnDrag(pointer); }
    void OnDrag(const Pointer& pointer) override;
    float DragThreshold() const override;
    DragAxis WantedAxis() const override { return DragAxis::Horizontal; }

private:
    void Show();

    float value = 0;
    float minimum = 0;
    float maximum = 1;
};

}  // namespace Engine::Ui
