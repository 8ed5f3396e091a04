#pragma once

#include "engine/render/view.h"
#include "engine/scene/component.h"

namespace Engine {

/// Looks along its entity's +z. Of all live cameras one draws the screen; see Renderer::ActiveCamera.
class Camera final : public Component, public Lens {
public:
    static Ref<Camera> Active();

    View GetView() const;

    /// Returns pixels from the bottom left, and in z the metres ahead of the camera, which are negative behind it.
    Vec3 WorldToScreen(Vec3 point) const { return GetView().WorldToScreen(point); }

    void OnEnable() override;
    void OnDisable() override;

    int priority = 0;

private:
    friend class Renderer;

    ViewHistory history;
};

}  // namespace Engine
