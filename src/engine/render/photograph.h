#pragma once

#include <optional>

#include "engine/mesh/image.h"
#include "engine/render/resources.h"
#include "engine/render/view.h"
#include "engine/scene/template.h"

/// Pictures of models: icons, map pictures, contact sheets. Only the subject shows, lit by a Sky or lights within it.
/// If it has none, light falls over the camera's left shoulder, as in a studio.
namespace Engine {

class Display;

struct PhotoSetup {
    /// Pixels. No side should be a power of two: a software driver treats such textures differently, and would build
    /// its shaders anew in the frame that first shows one.
    glm::ivec2 size{240, 240};
    Lens lens{.fieldOfView = 20, .background = Colors::Clear};

    /// Pitch, yaw and roll of the camera, which backs away until it sees the whole subject. By default it sees the
    /// front.
    Vec3 angles{10, 205, 0};
    float margin = 0.06f;  ///< The fraction of the picture that is left free at each side.

    /// Places the camera by hand, in the world. For a map: pitch 90, an orthographic height, and the lens's shadow
    /// radius and focus.
    std::optional<Pose> camera;
};

/// A texture whose subject is built, drawn and thrown away when the texture is first shown. The subject is never
/// active, so none of its hooks run: pose it in its template.
TextureRef Photograph(Template subject, const PhotoSetup& setup = {});

/// For a subject that must exist before its camera can be placed: `stage` builds it under a bare root, and answers how
/// to take the picture. The size in its answer is not used.
TextureRef Photograph(std::string name, glm::ivec2 size, std::function<PhotoSetup(Entity& root)> stage);

/// Draws an entity and its descendants now. Empty if the display has no graphics.
Image Photograph(Display& display, Entity& subject, const PhotoSetup& setup = {});

}  // namespace Engine
