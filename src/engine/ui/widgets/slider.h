#pragma once

#include "engine/ui/widgets/control.h"

namespace Engine::Ui {

class Element;
class Image;

/// A number in a range, set by pressing or dragging along a track.
class Slider final : public Control, public DragHandler {
public:
    float Value() const { return value; }
    /// Clamped to the range. Raises the event if the value changes, also when code sets it.
    void SetValue(float wanted, Notice notice = Notice::Raise);
    /// Moves the value into the new range without notice.
    void SetRange(float low, float high);

    ControlEvent<float> onValueChanged;
    bool wholeNumbers = false;
    Ref<Element> track;  ///< The finger's place along it gives the value.
    Ref<Image> fill;
    Ref<Element> handle;  ///< A child of the track.

    void OnCreate() override;
    void OnPointerDown(const Pointer& pointer) override;
    void OnDrag(const Pointer& pointer) override;

private:
    void Show();

    float value = 0;
    float minimum = 0;
    float maximum = 1;
};

}  // namespace Engine::Ui
