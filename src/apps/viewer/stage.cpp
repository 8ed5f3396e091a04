/*
 * Sets up a scene around one exhibit and lets a camera circle it. SetStage builds the exhibit,
 * starts its clip and measures it, since the ground and the camera's distance follow from its
 * size. After that OrbitCamera works out its pose anew in each update from its public fields, so a
 * caller can turn it by changing `bearing`.
 */
#include "apps/viewer/stage.h"

#include "engine/animation/animator.h"
#include "engine/input/input.h"
#include "engine/mesh/primitives.h"
#include "engine/render/camera.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/sky.h"
#include "engine/scene/scene.h"

namespace Viewer {

using namespace Engine;

namespace {

constexpr float FieldOfView = 30;  ///< degrees

Bounds BoundsOf(const Entity& subject) {
    Bounds bounds;
    for (const Ref<MeshRenderer>& renderer : subject.GetAllInChildren<MeshRenderer>()) {
        bounds.Add(renderer->WorldBounds());
    }
    // An exhibit without meshes, such as a screen, gets a box of 2 m, so that the radius is not
    // zero.
    return bounds.IsEmpty() ? Bounds{Vec3(-1), Vec3(1)} : bounds;
}

}  // namespace

void OrbitCamera::OnUpdate() {
    constexpr float DegreesPerPixel = 0.3f;
    constexpr float ZoomPerNotch = 0.9f;
    const Input& input = Input::Current();
    for (const Touch& touch : input.Touches()) {
        bearing += touch.delta.x * DegreesPerPixel;
        pitch = Clamp(pitch - touch.delta.y * DegreesPerPixel, -10, 85);
    }
    // Zoom multiplies, so the distance shrinks by a tenth per notch and does not reach zero: two
    // notches give 0.81 of it.
    distance *= std::pow(ZoomPerNotch, input.Wheel());
    // The half turn puts the camera before the model, looking back at it, when the bearing is 0.
    const Quat rotation = Euler(pitch, 180 + bearing, 0);
    GetEntity().SetPose(focus - rotation * Axis::Forward * distance, rotation);
}

OrbitCamera& SetStage(const Exhibit& exhibit, const StageOptions& options) {
    Entity& subject = Instantiate({exhibit.name, exhibit.build});
    if (const Ref<Animator> animator = subject.Get<Animator>()) {
        for (const auto& [name, value] : options.parameters) {
            animator->SetFloat(name, value);
        }
        if (!exhibit.state.empty()) {
            animator->Play(exhibit.state);
        }
    }
    const Bounds bounds = BoundsOf(subject);
    const float radius = glm::length(bounds.Extents());

    CreateEntity("Sky").Add<Sky>(options.hour);
    const Shape ground = Cylinder(500, 2, 32).Move({0, bounds.min.y - 1, 0}).Paint(Color::Hex(0x8A8168));
    CreateEntity("Ground").Add<MeshRenderer>(ground.ToSharedMesh()).shadows = Shadows::Off;

    Entity& eye = CreateEntity("Camera");
    OrbitCamera& orbit = eye.Add<OrbitCamera>();
    orbit.focus = bounds.Center();
    // A sphere of this radius just fits the view at radius / sin(half the angle). With 30 degrees
    // and a margin of a tenth, that is about 4.25 radii.
    orbit.distance = 1.1f * radius / std::sin(Radians(FieldOfView / 2));
    orbit.bearing = options.bearing;
    Camera& camera = eye.Add<Camera>();
    camera.fieldOfView = FieldOfView;
    camera.shadowRadius = 2 * radius;
    camera.shadowFocus = orbit.distance;
    return orbit;
}

}  // namespace Viewer
