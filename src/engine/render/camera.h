#pragma once

#include <optional>

#include "engine/render/resources.h"
#include "engine/render/view.h"
#include "engine/scene/component.h"

namespace Engine {

/// Looks along its entity's +z. Of all live cameras one draws the screen; see Renderer::ActiveCamera.
class Camera final : public Component, public Lens {
public:
    /// The current App's active camera.
    static Ref<Camera> Active();

    View GetView() const;

    /// Pixels from the bottom left, and in z the metres ahead of the camera: negative behind it.
    Vec3 WorldToScreen(Vec3 point) const { return GetView().WorldToScreen(point); }
    Ray ScreenToRay(Vec2 pixel) const;

    /// From now on the camera leaves the screen alone and draws into the texture, in each frame that shows it.
    TextureRef DrawToTexture(glm::ivec2 size);
    bool DrawsToScreen() const { return !textureSize; }

    void OnEnable() override;
    void OnDisable() override;

    int priority = 0;

private:
    friend class Renderer;

    std::optional<glm::ivec2> textureSize;
    ViewHistory history;
};

}  // namespace Engine
