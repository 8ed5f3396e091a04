/*
 * Turns a subject into a picture: gathers its enabled visuals, places a camera unless the setup
 * brings one, adds a default light and begins a Painting. The Painting keeps what it needs, so
 * temporary entities are destroyed as soon as it exists. Two of the entry points wrap this in a
 * callback that a texture runs later, while the third draws into a target of its own and reads the
 * pixels back.
 */
#include "engine/render/photograph.h"

#include "engine/render/display.h"
#include "engine/render/lighting.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/passes/view_pass.h"
#include "engine/render/texture.h"
#include "engine/scene/app.h"

namespace Engine {
namespace {

/// Drawn at twice the size and scaled down: with multisampling instead, a software driver would build every shader
/// anew.
constexpr QualityLevel PhotoQuality{.renderScale = 2,
                                    .smoothEdges = false,
                                    .shadowSize = 2000,
                                    .nearShadowRadius = 30,
                                    .farShadowRadius = 160,
                                    .detailBias = 3,
                                    .triangleBudget = std::numeric_limits<int>::max()};

/// Returns the quality for a picture. Small ones and close-ups get a smaller shadow map, and large ones a smaller
/// target, because fresh memory for these is much of what a picture costs.
QualityLevel QualityFor(const PhotoSetup& setup) {
    constexpr int SmallPhoto = 512;   // pixels
    constexpr int LargePhoto = 1024;  // pixels
    constexpr float CloseUp = 10;     // m of shadow radius
    QualityLevel quality = PhotoQuality;
    const bool isSmall = std::max(setup.size.x, setup.size.y) <= SmallPhoto;
    const bool isCloseUp = setup.lens.shadowRadius > 0 && setup.lens.shadowRadius <= CloseUp;
    // FrameSubject writes its shadow radius into the view and not into the setup, so a missing
    // camera has to be tested separately. The default 240 by 240 picture gets 2000 / 4 = 500
    // texels.
    if (isSmall && (isCloseUp || !setup.camera)) {
        quality.shadowSize = PhotoQuality.shadowSize / 4;
    } else if (isCloseUp) {
        quality.shadowSize = PhotoQuality.shadowSize / 2;
    }
    // Only the width counts here. At 1024 pixels, an opaque background gives scale 1 with the
    // filter, and a clear one gives scale 1.4 without it.
    if (setup.size.x >= LargePhoto) {
        // The filter finds edges by brightness, so it would miss those against a clear background.
        quality.smoothEdges = setup.lens.background.a == 1;
        quality.renderScale = quality.smoothEdges ? 1 : 1.4f;
    }
    return quality;
}

/// Turns the default light with the camera. It is the first visual, so the subject's own lights replace it.
class StudioLight final : public Visual {
public:
    explicit StudioLight(Quat camera) : camera(camera) {}

    void Illuminate(Lighting& lighting) const override {
        lighting.toLight = camera * Normalized(Vec3(-0.5f, 0.65f, -0.6f));
    }

private:
    Quat camera;
};

// Lists an entity's visuals before those of its children. The activity of the entity passed in is
// not tested, so a subject under an inactive root still shows, while children that are switched
// off are skipped with all their descendants.
void CollectVisuals(const Entity& entity, std::vector<Visual*>& visuals) {
    entity.ForEach<Visual>([&](Visual& visual) {
        if (visual.IsEnabled()) {
            visuals.push_back(&visual);
        }
    });
    for (const Entity& child : entity.Children()) {
        if (child.IsActiveSelf()) {
            CollectVisuals(child, visuals);
        }
    }
}

/// The subject's outline, in the space of a camera at the origin: its vertices, or for a moving mesh its box.
std::vector<Vec3> Outline(std::span<Visual* const> visuals, Quat camera) {
    std::vector<Vec3> points;
    for (Visual* visual : visuals) {
        auto* renderer = dynamic_cast<MeshRenderer*>(visual);
        if (!renderer || renderer->WorldBounds().IsEmpty()) {
            continue;
        }
        // Compares the exact type, so every class derived from MeshRenderer is outlined by the
        // eight corners of its box.
        if (typeid(*renderer) == typeid(MeshRenderer)) {
            for (const Vertex& vertex : renderer->mesh->vertices) {
                // A vector times a quaternion is turned by the inverse, here from the world into
                // the camera's space.
                points.push_back(renderer->GetEntity().TransformPoint(vertex.position) * camera);
            }
            continue;
        }
        const Bounds bounds = renderer->WorldBounds();
        for (int corner = 0; corner < 8; ++corner) {
            // The bits of `corner` pick the maximum for x, y and z: corner 5 is max x, min y, max
            // z.
            points.push_back(glm::mix(bounds.min, bounds.max, glm::bvec3(corner & 1, corner & 2, corner & 4)) * camera);
        }
    }
    return points;
}

View FrameSubject(std::span<Visual* const> visuals, const PhotoSetup& setup) {
    View view{.lens = setup.lens, .rotation = Euler(setup.angles), .size = setup.size};
    const std::vector<Vec3> outline = Outline(visuals, view.rotation);
    Bounds bounds;
    for (const Vec3& point : outline) {
        bounds.Add(point);
    }
    if (bounds.IsEmpty()) {
        return view;
    }
    // How far from the axis a point may lie for each metre of depth, with the margin left free.
    // The margin must be below 0.5, or nothing is left to divide by.
    const Vec2 slopes = Vec2(setup.size) * (view.MetresPerPixel(1) * (0.5f - setup.margin));
    const float radius = std::max(glm::length(bounds.Extents()), 0.01f);
    float distance = radius;
    for (const Vec3& point : outline) {
        const Vec3 offset = point - bounds.Center();
        // A point's depth is `distance + offset.z`, so nearer points need more room. With a slope
        // of 0.2, a point 1 m aside and 0.5 m before the centre needs 1 / 0.2 + 0.5 = 5.5 m.
        const Vec2 needed = glm::abs(Vec2(offset)) / slopes - offset.z;
        distance = std::max({distance, needed.x, needed.y});
    }
    view.position = view.rotation * (bounds.Center() - Axis::Forward * distance);
    // The planes enclose the subject with room to spare: radius 1 at distance 6 gives 4 and 10. At
    // short distances the first term can fall below zero, and the second keeps the near plane in
    // front of the camera.
    view.lens.nearPlane = std::max(distance - 2 * radius, distance / 100);
    view.lens.farPlane = distance + 4 * radius;
    view.lens.shadowRadius = radius * 1.1f;
    view.lens.shadowFocus = distance;
    return view;
}

std::unique_ptr<Gpu::Painting> Begin(const Entity& subject, const PhotoSetup& setup) {
    std::vector<Visual*> visuals;
    CollectVisuals(subject, visuals);
    const View view = setup.camera ? View{setup.lens, setup.camera->position, setup.camera->rotation, setup.size}
                                   : FrameSubject(visuals, setup);
    Entity& studio = CreateEntity("Studio").SetActive(false);
    // Visuals illuminate in list order, so the light must go in first for the subject's own lights
    // to overwrite it.
    visuals.insert(visuals.begin(), &studio.Add<StudioLight>(view.rotation));
    auto painting = BeginView({.view = view, .quality = QualityFor(setup), .visuals = visuals, .seconds = Time::Now()});
    // Must follow BeginView, which still reads the light through `visuals`.
    studio.Destroy();
    return painting;
}

}  // namespace

TextureRef Photograph(Template subject, const PhotoSetup& setup) {
    // Copied before the capture below moves `subject` away.
    std::string name = subject.name;
    return Photograph(std::move(name), setup.size, [subject = std::move(subject), setup](Entity& root) {
        Instantiate(subject, {.parent = root});
        return setup;
    });
}

TextureRef Photograph(std::string name, glm::ivec2 size, std::function<PhotoSetup(Entity& root)> stage) {
    return Texture::DrawnOnce(std::move(name), size, [size, stage = std::move(stage)] {
        Entity& root = CreateEntity("Photograph").SetActive(false);
        PhotoSetup setup = stage(root);
        // The camera is framed for `setup.size`, so it must match the size the texture was created
        // with.
        setup.size = size;
        auto painting = Begin(root, setup);
        root.Destroy();
        return painting;
    });
}

Image Photograph(Display& display, Entity& subject, const PhotoSetup& setup) {
    if (!display.MakeCurrent()) {
        return {};
    }
    // Begin creates an entity and reads the time without being given an App, so the subject's own
    // is made current.
    const App::Scope scope(subject.GetApp());
    Gpu::Device& device = display.Device();
    device.BeginFrame();
    const Gpu::RenderTarget picture({setup.size});
    const Gpu::Destination destination{picture.FramebufferName(), setup.size, true};
    Begin(subject, setup)->Continue(device, destination, {});
    return ReadPixels(destination);
}

}  // namespace Engine
