/*
 * Draws a column of labelled switches and sliders anew each frame, and reacts in the same frame to
 * what the user changed. DrawElement writes the new state into the element and reports the change,
 * whereupon the panel logs it. PostEffectTest fills the list from the effects of its entity and
 * passes each switch on to them.
 */
#include "game/base/developer/debug_panels.h"

#include <cmath>

#include "engine/core/log.h"
#include "engine/render/light.h"
#include "engine/scene/entity.h"
#include "engine/ui/immediate.h"

namespace Kestrum::Developer {
namespace {

namespace Immediate = Ui::Immediate;

// Pixels.
constexpr float Edge = 10;
constexpr Vec2 LabelSize{300, 20};
constexpr Vec2 SliderSize{100, 30};
constexpr float ButtonDrop = 30;  ///< From the top of a label to the top of its button.
constexpr float SliderDrop = 45;

/// Draws one element with its upper edge at `top`, and returns whether the user has changed it.
bool DrawElement(ElementInfo& element, float top, std::string_view label, std::string_view caption, Vec2 buttonSize) {
    Immediate::Label({Edge, top, LabelSize.x, LabelSize.y}, label);
    if (element.type == ElementType::Slider) {
        const float value =
            Immediate::Slider({Edge, top + SliderDrop, SliderSize.x, SliderSize.y}, element.value, 0, 1);
        // Stores the new value and compares it with the old one, so a drag reports each frame in
        // which it moves the slider.
        return std::exchange(element.value, value) != value;
    }
    const bool pressed = Immediate::Button({Edge, top + ButtonDrop, buttonSize.x, buttonSize.y}, caption);
    if (pressed) {
        element.isActive = !element.isActive;
    }
    return pressed;
}

void LogElement(const ElementInfo& element) {
    Log::Info("{} ({}): value {}, {}", element.name, element.type == ElementType::Button ? "Button" : "Slider",
              element.value, element.isActive ? "on" : "off");
}

}  // namespace

void BaseGUIElements::OnUpdate() {
    float top = Edge;
    for (ElementInfo& element : elementList) {
        if (DrawElement(element, top, element.name, element.isActive ? "On" : "Off", ButtonSize)) {
            // The loop holds a reference into elementList, so a handler must not add or remove
            // elements.
            HandleElementChange(element);
        }
        // With the default sizes this is 40 + 10 + 30 = 80 pixels, which clears a slider ending at
        // 45 + 30 = 75.
        top += std::trunc(ButtonSize.y) + std::trunc(verticalSpacing) + ButtonDrop;
    }
}

void BaseGUIElements::HandleElementChange(const ElementInfo& elementInfo) {
    LogElement(elementInfo);
}

// The list is taken once, so effects added later get no button.
void PostEffectTest::OnStart() {
    GetEntity().ForEach<PostEffect>(
        [&](const PostEffect& effect) { elementList.push_back({effect.name, effect.IsEnabled()}); });
}

void PostEffectTest::HandleElementChange(const ElementInfo& elementInfo) {
    BaseGUIElements::HandleElementChange(elementInfo);
    GetEntity().ForEach<PostEffect>([&](PostEffect& effect) {
        // The name is the only link to the effect, so effects that share one are switched
        // together.
        if (effect.name == elementInfo.name) {
            effect.SetEnabled(elementInfo.isActive);
        }
    });
}

void DynamicElementsWithLabels::OnUpdate() {
    constexpr Vec2 ButtonSize{100, 40};
    constexpr float Pitch = 90;
    float top = Edge;
    for (ElementInfo& element : elementList) {
        const std::string label = fmt::format("{} (Durum: {})", element.name, element.isActive ? "Açık" : "Kapalı");
        if (DrawElement(element, top, label, element.name, ButtonSize)) {
            LogElement(element);
        }
        top += Pitch;
    }
}

}  // namespace Kestrum::Developer
