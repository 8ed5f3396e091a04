/*
 * Puts each camera in the renderer's list while it is enabled, as a raw pointer that OnDisable has
 * to take out before the camera is destroyed.
 */
#include "engine/render/camera.h"

#include "engine/render/renderer.h"
#include "engine/scene/app.h"

namespace Engine {

Ref<Camera> Camera::Active() {
    return Shared<Renderer>().ActiveCamera();
}

View Camera::GetView() const {
    return {*this, GetEntity().Position(), GetEntity().Rotation(), GetApp().Shared<Renderer>().ScreenSize()};
}

void Camera::OnEnable() {
    GetApp().Shared<Renderer>().cameras.push_back(this);
}

void Camera::OnDisable() {
    std::erase(GetApp().Shared<Renderer>().cameras, this);
}

}  // namespace Engine
