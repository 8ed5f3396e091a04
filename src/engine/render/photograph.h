#pragma once

#include <optional>

#include "engine/mesh/image.h"
#include "engine/render/resources.h"
#include "engine/render/view.h"
#include "engine/scene/template.h"

/// Pictures of models: icons, map pictures, contact sheets. Only the subject shows, lit by the Sky or lights within it,
/// or else like a studio from over the camera's left shoulder.
namespace Engine {

class Display;

struct PhotoSetup {
    /// Pixels. Keep to sides that are no powers of two, like all others: a software driver builds its shaders anew for
    /// each such kind of size, and that in the frame that first shows one.
    glm::ivec2 size{240, 240};
    Lens lens{.fieldOfView = 20, .background = Colors::Clear};

    /// Pitch, yaw and roll of a camera that backs away until it sees the whole subject; this one sees its front.
    Vec3 angles{10, 205, 0};
    float margin = 0.06f;  ///< Of the picture, left free at each side.

    /// Places the camera by hand, in the world. For a map: pitch 90, an orthographic height, and the lens's shadow
    /// radius and focus.
    std::optional<Pose> camera;
};

/// A texture whose subject is built, drawn and thrown away when the texture is first shown. The subject is never
/// active, so none of its hooks run: pose it in its template.
TextureRef Photograph(Template subject, const PhotoSetup& setup = {});

/// The same for a subject that must exist before its camera can be placed: `stage` builds it under a bare root, and
/// answers how to take the picture. The size in its answer is not used.
TextureRef Photograph(std::string name, glm::ivec2 size, std::function<PhotoSetup(Entity& root)> stage);

/// Draws an entity and its descendants now. Empty if the display has no graphics.
Image Photograph(Display& display, Entity& subject, const PhotoSetup& setup = {});

}  // namespace Engine
