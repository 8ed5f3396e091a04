#include "engine/render/camera.h"

#include "engine/render/passes/view_pass.h"
#include "engine/render/renderer.h"
#include "engine/render/texture.h"
#include "engine/scene/app.h"

namespace Engine {

Ref<Camera> Camera::Active() {
    return Shared<Renderer>().ActiveCamera();
}

View Camera::GetView() const {
    return {*this, GetEntity().Position(), GetEntity().Rotation(),
            textureSize.value_or(GetApp().Shared<Renderer>().ScreenSize())};
}

Ray Camera::ScreenToRay(Vec2 pixel) const {
    const View view = GetView();
    const Vec3 origin = view.ScreenToWorld({pixel, nearPlane});
    return {origin, Normalized(view.ScreenToWorld({pixel, farPlane}) - origin)};
}

TextureRef Camera::DrawToTexture(glm::ivec2 size) {
    textureSize = size;
    const auto paint = [camera = Ref<Camera>(this)](Gpu::Device& device, const Gpu::Destination& destination) {
        if (!camera || !camera->IsLive()) {
            Clear(destination, Colors::Clear);
            return;
        }
        const Renderer& renderer = camera->GetApp().Shared<Renderer>();
        QualityLevel quality = renderer.Quality();
        quality.renderScale = 1;
        DrawView(device, destination,
                 {.view = camera->GetView(),
                  .quality = quality,
                  .visuals = renderer.LiveVisuals(),
                  .seconds = Time::Now(),
                  .history = &camera->history});
    };
    return Texture::DrawnEveryFrame(GetEntity().Name(), size, paint);
}

void Camera::OnEnable() {
    GetApp().Shared<Renderer>().cameras.push_back(this);
}

void Camera::OnDisable() {
    std::erase(GetApp().Shared<Renderer>().cameras, this);
}

}  // namespace Engine
