/// Lists of named switches and sliders, drawn down the left edge of the screen.
#pragma once

#include <string>
#include <vector>

#include "engine/core/math.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Developer {

enum class ElementType { Button, Slider };

struct ElementInfo {
    std::string name;
    bool isActive = false;
    ElementType type = ElementType::Button;
    float value = 0;  ///< 0..1
};

/// Draws each element as its name above an On/Off button or a slider.
class BaseGUIElements : public Component {
public:
    Vec2 ButtonSize{100, 40};    ///< pixels
    float verticalSpacing = 10;  ///< pixels
    std::vector<ElementInfo> elementList;

    void OnUpdate() override;

protected:
    /// Logs the element.
    virtual void HandleElementChange(const ElementInfo& elementInfo);
};

/// Draws an On/Off button for each PostEffect of its entity.
class PostEffectTest final : public BaseGUIElements {
public:
    void OnStart() override;

private:
    void HandleElementChange(const ElementInfo& elementInfo) override;
};

/// Draws each element as its name and state above a button or a slider. Changes are only logged.
class DynamicElementsWithLabels final : public Component {
public:
    std::vector<ElementInfo> elementList;

    void OnUpdate() override;
};

}  // namespace Kestrum::Developer
