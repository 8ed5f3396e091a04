#include "engine/render/render_queue.h"

#include <algorithm>
#include <functional>
#include <unordered_map>

#include "engine/render/material.h"
#include "engine/render/texture.h"
#include "engine/scene/entity.h"

namespace Engine {
namespace {

constexpr float WidestSight = 30;  ///< degrees

/// As in lighting.glsl.
Vec3 ToneMap(Vec3 light) {
    return glm::sqrt(glm::min(light * (1.9f * light + 0.22f) / (light * (1.8f * light + 0.72f) + 0.3f), 1.0f));
}

bool IsOnShownLayer(const Visual& visual, const View& view) {
    return (view.lens.layerMask >> visual.GetEntity().Layer() & 1) != 0;
}

/// Heat looks the same by day and by night: a dim even light shows the shapes, and what is hot adds its own glow.
void ApplyThermal(Lighting& lighting) {
    const float share = lighting.grading.thermal;
    lighting.lightColor = Lerp(lighting.lightColor, Vec3(0.3f), share);
    lighting.ambientAbove = Lerp(lighting.ambientAbove, Vec3(0.46f), share);
    lighting.ambientBelow = Lerp(lighting.ambientBelow, Vec3(0.2f), share);
    lighting.fogColor = Lerp(lighting.fogColor, Vec3(0.2f), share);
    lighting.fogGlow *= 1 - share;
    for (LocalLight& light : lighting.localLights) {
        light.color *= 1 - share;
    }
    if (share > 0) {
        lighting.litRooms.clear();
    }
    lighting.bounce *= 1 - share;
    lighting.shadowStrength *= 1 - share;
    if (SkyAppearance* sky = lighting.sky ? &*lighting.sky : nullptr) {
        sky->zenith = Lerp(sky->zenith, Vec3(0.13f), share);
        sky->cloudLit = Lerp(sky->cloudLit, Vec3(0.2f), share);
        sky->cloudShade = Lerp(sky->cloudShade, Vec3(0.23f), share);
        sky->stars *= 1 - share;
        sky->sunColor *= 1 - share;
    }
}

/// Lamps are left out, because they would overexpose the picture.
void ApplyExposure(Lighting& lighting) {
    const float exposure = lighting.grading.exposure;
    for (Vec3* light : {&lighting.lightColor, &lighting.ambientAbove, &lighting.ambientBelow}) {
        *light *= exposure;
    }
    const float shown = std::sqrt(exposure);
    lighting.fogColor *= shown;
    lighting.fogGlow *= shown;
    if (SkyAppearance* sky = lighting.sky ? &*lighting.sky : nullptr) {
        sky->zenith *= shown;
        sky->cloudLit *= shown;
        sky->cloudShade *= shown;
        sky->stars *= shown;
    }
}

/// Keeps the lights that matter most. A flash takes a place that steady lights leave free, or replaces a steady light
/// that is so far away that nobody sees it go out.
void KeepStrongestLocalLights(std::vector<LocalLight>& lights, const View& view, LampSelector& selector) {
    constexpr float Missed = 5;  // times a lamp's range; from farther off, nobody sees it go out
    const Frustum frustum(view.ViewProjection());
    // How far the light reaches into the picture, as a fraction of its range. The square of this is how much light
    // shows.
    const auto reach = [&](const LocalLight& light) { return 1 - frustum.DistanceTo(light.position) / light.range; };
    std::erase_if(lights, [&](const LocalLight& light) { return reach(light) <= 0; });
    std::ranges::sort(lights, {}, [&](const LocalLight& light) {
        const float shown = reach(light) * reach(light);
        const float remoteness = glm::distance(light.position, view.position) / (light.range * shown);
        return std::pair(light.isFlash ? std::max(remoteness, Missed) : remoteness, remoteness);
    });
    selector.Choose(lights);
}

Lighting GatherLighting(const View& view, std::span<Visual* const> visuals, LampSelector& selector) {
    Lighting lighting;
    for (const Visual* visual : visuals) {
        if (IsOnShownLayer(*visual, view)) {
            visual->Illuminate(lighting);
        }
    }
    KeepStrongestLocalLights(lighting.localLights, view, selector);
    const Frustum frustum(view.ViewProjection());
    std::erase_if(lighting.litRooms, [&](const LitRoom& room) {
        return !frustum.Touches(room.middle.position, Vec3(glm::length(room.halfSize)));
    });
    ApplyThermal(lighting);
    ApplyExposure(lighting);
    return lighting;
}

/// Returns the material to cast a shadow with, or null if there is none. All that cast a plain shadow count as one
/// material, so that they share draw calls.
const Material* CasterMaterial(const Material& material) {
    if (material.IsTranslucent() || material.blend == Blending::Opening || material.shading == Shading::Badge ||
        !material.IsVisible()) {
        return nullptr;
    }
    const bool isPlain = material.blend == Blending::Opaque && !material.twoSided && !material.MovesInWind();
    return isPlain ? Material::Default().get() : &material;
}

bool IsHidden(const MeshDraw& draw, std::size_t section) {
    return section < std::numeric_limits<std::uint32_t>::digits && (draw.hiddenSections >> section & 1) != 0;
}

/// Neighbouring sections of one material become one item.
void AddSections(std::vector<RenderQueue::Item>& items, RenderQueue::Item item, const MeshRef& mesh,
                 const MeshDraw& draw, bool asCaster) {
    const std::size_t before = items.size();
    item.mesh = &mesh;
    for (std::size_t index = 0; mesh && index < mesh->SectionCount(); ++index) {
        const Material& material = *(index < draw.materials.size() ? draw.materials[index] : Material::Default());
        item.material = asCaster ? CasterMaterial(material) : &material;
        item.indices = mesh->Section(index);
        item.indices.indexCount = std::min(item.indices.indexCount, draw.indexLimit);
        if (!item.material || item.indices.indexCount == 0 || IsHidden(draw, index)) {
            continue;
        }
        MeshSection* previous =
            items.size() > before && items.back().material == item.material ? &items.back().indices : nullptr;
        if (previous && previous->firstIndex + previous->indexCount == item.indices.firstIndex) {
            previous->indexCount += item.indices.indexCount;
        } else {
            items.push_back(item);
        }
    }
}

}  // namespace

MatrixRows RowsOf(const Mat4& matrix) {
    const Mat4 transposed = glm::transpose(matrix);
    return {transposed[0], transposed[1], transposed[2]};
}

RenderQueue::RenderQueue(const View& view, const QualityLevel& quality, std::span<Visual* const> visuals,
                         ViewHistory& history)
    : view(view),
      lighting(GatherLighting(view, visuals, history.lampSelector)),
      cascades(view, quality, lighting.toLight, history.shadowAnchors),
      occlusion(view),
      fades(std::move(history.fades)),
      frustum(view.ViewProjection()),
      nearestFigure(view.IsOrthographic() ? 0 : quality.nearestFigure),
      shadowRange(view.lens.shadowRadius > 0 ? Infinity : 3 * quality.farShadowRadius) {
    StretchDetail(quality.detailBias);
    for (Visual* visual : visuals) {
        if (IsOnShownLayer(*visual, view) && !view.IsOrthographic()) {
            visual->AddOccluders(*this);
        }
    }
    GatherWithin(quality, visuals, history);
    history.fades = std::move(fades);
}

/// Sets how fast detail drops with distance. An orthographic view shows everything at full detail.
void RenderQueue::StretchDetail(float bias) {
    constexpr float UsualFieldOfView = 60;
    const float zoom = std::tan(Radians(view.lens.fieldOfView / 2)) / std::tan(Radians(UsualFieldOfView / 2));
    detailScale = view.IsOrthographic() ? 0 : zoom / bias;
    leastDetailBias = std::min(bias, 1.0f);
}

/// Gathers the visuals with the least of the `Savings` that keeps them within the triangle budget. Far things lose
/// detail first, and those beside the player last. Each attempt gathers everything anew. So a frame begins with the
/// last frame's saving, and only every few frames tries a lesser one. That is kept only with room to spare, so that
/// meshes do not flicker between their forms.
void RenderQueue::GatherWithin(const QualityLevel& quality, std::span<Visual* const> visuals, ViewHistory& history) {
    constexpr int FramesBetweenTries = 6;
    constexpr std::array<Saving, 14> Savings{{
        {},  // with the quality level's `detailBiasWithinBudget`, if it has one
        {},
        {.farFigures = 1.8f},
        {.farFigures = 3.2f},
        {.farFigures = 6},
        {.farFigures = 12, .blocksFrom = 60},
        {.farFigures = 12, .blocksFrom = 60, .scenery = 1.4f},
        {.nearFigures = 1.5f, .farFigures = 12, .blocksFrom = 60, .scenery = 1.8f},
        {.nearFigures = 2, .farFigures = 12, .blocksFrom = 50, .scenery = 2.4f},
        {.nearFigures = 3, .farFigures = 12, .blocksFrom = 50, .scenery = 3},
        {.nearFigures = 4, .farFigures = 12, .blocksFrom = 42, .scenery = 5, .all = 1.3f},
        {.nearFigures = 7, .farFigures = 12, .blocksFrom = 42, .scenery = 5, .all = 1.5f},
        {.nearFigures = 12, .farFigures = 12, .blocksFrom = 42, .scenery = 5, .all = 2},
        {.nearFigures = 12, .farFigures = 12, .blocksFrom = 42, .scenery = 5, .all = 3},
    }};
    // The last steps are for a view through a sight, which can bring a whole crowd near. Without a sight hardly any
    // figure is near, and figures keep their faces.
    constexpr int SightSteps = 3;
    const int mostSavings =
        static_cast<int>(Savings.size()) - 1 - (view.lens.fieldOfView > WidestSight ? SightSteps : 0);
    constexpr int FarFigureSteps = 5;
    constexpr float Leeway = 1.02f;  // times the budget; up to this, only far figures lose detail
    constexpr float Reserve = 0.95f;
    constexpr float MuchRoom = 0.7f;
    const int leastSavings = quality.detailBiasWithinBudget > 0 ? 0 : 1;
    int& savings = history.savings;
    savings = std::max(savings, leastSavings);
    const int lastSavings = savings;
    const bool triesFewer =
        savings > leastSavings && !history.isOverBudget && ++history.framesSinceTry >= FramesBetweenTries;
    const auto fitsWith = [&](int steps) {
        savings = steps;
        saving = Savings.at(static_cast<std::size_t>(steps));
        StretchDetail(steps == 0 ? quality.detailBiasWithinBudget : quality.detailBias);
        Gather(visuals);
        const float share = (steps < FarFigureSteps ? 1 : Leeway) * (steps < lastSavings ? Reserve : 1);
        return static_cast<float>(CountTriangles()) <= static_cast<float>(quality.triangleBudget) * share;
    };
    bool fits = fitsWith(std::min(savings - (triesFewer ? 1 : 0), mostSavings));
    // A player who turns away from a crowd, or lowers his sight, gets all detail back at once.
    if (triesFewer || static_cast<float>(CountTriangles()) < MuchRoom * static_cast<float>(quality.triangleBudget)) {
        history.framesSinceTry = 0;
        while (fits && savings > leastSavings) {
            fits = fitsWith(savings - 1);
        }
    }
    while (!fits && savings < mostSavings) {
        fits = fitsWith(savings + 1);
    }
    history.isOverBudget = !fits;
}

float RenderQueue::FigureDistance(float distance) const {
    constexpr float Beside = 3;     // m; the player's own figure keeps its detail in any crowd
    constexpr float Near = 8;       // m; up to here a face can be recognised
    constexpr float Around = 0.6f;  // m; nearer things surround the eye, such as a cab, and keep their detail
    const float own = std::max(distance * detailScale, distance > Around ? nearestFigure : 0);
    const float counted = std::min(own, Beside) + saving.nearFigures * (Clamp(own, Beside, Near) - Beside) +
                          saving.farFigures * std::max(own - Near, 0.0f);
    return own < saving.blocksFrom ? std::max(own * saving.all, std::min(counted, CrowdedReach)) : counted;
}

float RenderQueue::RoomLightAt(Vec3 place) const {
    constexpr float Threshold = 0.8f;  // m; width of the fade across a wall or a doorway
    float share = 0;
    for (const LitRoom& room : lighting.litRooms) {
        const Vec3 inside = room.halfSize - glm::abs(room.middle.Inverse().Point(place));
        share = std::max(share, Clamp01(std::min({inside.x, inside.y, inside.z}) / Threshold + 0.5f));
    }
    return share;
}

void RenderQueue::Gather(std::span<Visual* const> visuals) {
    seen.clear();
    casters = {};
    bones.clear();
    sprites.clear();
    for (Visual* visual : visuals) {
        if (IsOnShownLayer(*visual, view)) {
            visual->Submit(*this);
        }
    }
}

int RenderQueue::CountTriangles() const {
    std::size_t triangles = 2 * sprites.size();
    for (const std::vector<Item>* items : {&seen, &casters[ShadowCascades::Near], &casters[ShadowCascades::Far]}) {
        for (const Item& item : *items) {
            triangles += item.indices.indexCount / 3;
        }
    }
    return static_cast<int>(triangles);
}

float RenderQueue::ShadowLength(Vec3 halfSize, bool isGrounded) const {
    constexpr float LengthPerSize = 8;  // times the caster's half diagonal; allows for ground that slopes down
    constexpr float LeastLength = 12;   // m
    const float length = LeastLength + LengthPerSize * glm::length(halfSize);
    if (!isGrounded) {
        return length;
    }
    // A shadow ends on the ground, which may fall by as much as the caster is high, and a little more.
    constexpr float LeastFall = 8;  // m
    const float fall = LeastFall + 4 * halfSize.y;
    return std::min(length, fall / std::max(lighting.toLight.y, 0.01f));
}

/// When a crowd would break the triangle budget, far scenery counts as even farther away.
float RenderQueue::SceneryDistance(float ownDistance) const {
    constexpr float NearScenery = 10;  // m; nearer things, such as weapons in near hands, keep their detail
    return std::max(std::min(ownDistance * saving.all, NearScenery),
                    ownDistance + (saving.scenery - 1) * std::max(ownDistance - NearScenery, 0.0f));
}

float RenderQueue::GuaranteedDrawDistance(float drawDistance) const {
    return SceneryDistance(drawDistance / leastDetailBias);
}

/// Whether the thing is in the hands of the figure that the camera shows or looks from. It keeps its detail in any
/// crowd.
bool RenderQueue::IsHeld(const Bounds& bounds) const {
    constexpr float ArmsLength = 0.9f;  // m
    const Vec3 holder = view.position + view.Forward() * view.lens.subjectDistance;
    return glm::distance(bounds.Center(), holder) < ArmsLength;
}

Reach RenderQueue::Cull(const Bounds& bounds, int layer, Shadows shadows, float drawDistance, bool isGrounded) const {
    if (bounds.IsEmpty()) {
        return {};
    }
    Reach reach;
    reach.distance = glm::distance(bounds.ClosestPoint(view.position), view.position);
    const float ownDistance = reach.distance * detailScale;
    reach.detailDistance = IsHeld(bounds) ? ownDistance : SceneryDistance(ownDistance);
    const float cullDistance = view.lens.cullDistances[layer];
    if (reach.detailDistance > drawDistance || (cullDistance > 0 && reach.distance > cullDistance)) {
        return {};
    }
    const Vec3 center = bounds.Center();
    const Vec3 halfSize = bounds.Extents();
    reach.seen = shadows != Shadows::Only && frustum.Touches(center, halfSize) && !occlusion.Hides(center, halfSize);
    if (HasShadows() && reach.distance < shadowRange && shadows != Shadows::Off) {
        const Vec3 travel = -lighting.toLight * ShadowLength(halfSize, isGrounded);
        if (reach.seen || (frustum.TouchesSwept(center, halfSize, travel) &&
                           !occlusion.Hides(center + travel / 2.0f, halfSize + glm::abs(travel) / 2.0f))) {
            reach.cascades = cascades.Holding(center, halfSize);
        }
    }
    reach.locallyLit = reach.seen && std::ranges::any_of(lighting.localLights, [&](const LocalLight& light) {
                           return glm::distance(bounds.ClosestPoint(light.position), light.position) < light.range;
                       });
    return reach;
}

/// Whether any triangle lies in view and faces the eye. The bounds of a gunner's own vehicle cannot tell, because his
/// eye is inside them.
bool RenderQueue::ShowsAny(const MeshDraw& draw) const {
    const MeshData& mesh = *draw.mesh;
    const MatrixRows whole = RowsOf(draw.matrix);
    const bool isOneSided = glm::determinant(Mat3(draw.matrix)) > 0 &&
                            std::ranges::none_of(draw.materials, [](const MaterialRef& one) { return one->twoSided; });
    std::vector<Vec3> places;
    places.reserve(mesh.vertices.size());
    for (std::size_t vertex = 0; vertex < mesh.vertices.size(); ++vertex) {
        const Vec4 place(mesh.vertices[vertex].position, 1);
        const MatrixRows& rows =
            draw.firstBone < 0 ? whole : bones[static_cast<std::size_t>(draw.firstBone) + mesh.skin[vertex].bones[0]];
        places.emplace_back(glm::dot(rows[0], place), glm::dot(rows[1], place), glm::dot(rows[2], place));
    }
    for (std::size_t first = 0; first < mesh.indices.size(); first += 3) {
        const std::array corners{places[mesh.indices[first]], places[mesh.indices[first + 1]],
                                 places[mesh.indices[first + 2]]};
        const Vec3 facing = glm::cross(corners[1] - corners[0], corners[2] - corners[0]);
        if (isOneSided && glm::dot(facing, view.position - corners[0]) <= 0) {
            continue;
        }
        Bounds triangle;
        for (const Vec3& corner : corners) {
            triangle.Add(corner);
        }
        if (frustum.Touches(triangle.Center(), triangle.Extents())) {
            return true;
        }
    }
    return false;
}

void RenderQueue::AddMesh(const Reach& reach, const MeshDraw& draw) {
    constexpr float AtEye = 0.5f;  // m; things held nearer than this are at the eye
    const Item item{
        .skinned = draw.firstBone >= 0,
        .mirrored = glm::determinant(Mat3(draw.matrix)) < 0,
        .locallyLit = reach.locallyLit,
        .isAtEye = draw.isHandheld && reach.distance < AtEye,
        .distance = reach.distance,
        .instance = {RowsOf(draw.matrix), Channels(draw.tint), static_cast<float>(draw.firstBone), draw.roomLight}};
    const bool looksPastIt = reach.distance == 0 && view.lens.fieldOfView <= WidestSight;
    if (reach.seen && (!looksPastIt || ShowsAny(draw))) {
        AddSections(seen, item, draw.mesh, draw, false);
    }
    if (reach.cascades[ShadowCascades::Near]) {
        AddSections(casters[ShadowCascades::Near], item, draw.nearShadowMesh, draw, true);
    }
    if (reach.cascades[ShadowCascades::Far]) {
        AddSections(casters[ShadowCascades::Far], item, draw.farShadowMesh, draw, true);
    }
}

void RenderQueue::RetainResources() {
    std::unordered_map<const void*, const void*> copies;
    const auto hold = [&]<class T>(const T*& pointer) {
        const void*& copy = copies[pointer];
        if (!copy) {
            copy = held.emplace_back(std::make_shared<const T>(*pointer)).get();
        }
        pointer = static_cast<const T*>(copy);
    };
    for (std::vector<Item>* items : {&seen, &casters[ShadowCascades::Near], &casters[ShadowCascades::Far]}) {
        for (Item& item : *items) {
            hold(item.mesh);
            hold(item.material);
        }
    }
    for (const SpriteQuad& sprite : sprites) {
        held.push_back(sprite.texture->shared_from_this());
    }
}

float RenderQueue::ShadowDetailDistance(int cascade) const {
    // The error of a distant form, for each metre of its distance. With a lower value, casters would be so coarse that
    // trees would shade themselves.
    constexpr float StrayPerMetre = 0.0019f;
    return cascades.TexelSize(cascade) / StrayPerMetre;
}

Vec3 RenderQueue::SpriteLight(Vec3 normal) const {
    const float sunward = 0.3f + 0.3f * glm::dot(normal, lighting.toLight);
    const Vec3 light =
        Lerp(lighting.ambientBelow, lighting.ambientAbove, 0.65f + 0.35f * normal.y) + lighting.lightColor * sunward;
    return glm::min(glm::sqrt(light), 1.1f);
}

Vec3 RenderQueue::RaindropLight(Vec3 normal, Vec3 place) const {
    Vec3 lamps(0);
    for (const LocalLight& light : lighting.localLights) {
        const float reach = std::max(1 - glm::distance(light.position, place) / light.range, 0.0f);
        const LampCone cone = ConeOf(light);
        const float aside = glm::dot(light.direction, Normalized(place - light.position));
        const float share = light.isFlash ? 0 : reach * Clamp01(cone.scale * aside + cone.offset);
        lamps += light.color * (share * share);
    }
    // The lights are added in linear space, where a lamp adds little to daylight. Otherwise drops would be thick white
    // strokes.
    const Vec3 sky = SpriteLight(normal);
    return glm::min(glm::sqrt(sky * sky + 0.55f * lamps), 1.4f);
}

Vec3 RenderQueue::DustLight(Color dust) const {
    constexpr float LeastSunward = 0.4f;                     // a low sun still lights dust, from the side
    const float gain = 0.9f + 0.36f * lighting.colorVision;  // less by moonlight, in which dust would seem to glow
    const Vec3 albedo = glm::max(Vec3(Channels(dust)), 0.01f);
    const Vec3 full = albedo * albedo;
    const Vec3 reflectance = Lerp(Vec3(Luminance(full)), full, lighting.colorVision);
    const Vec3 light = lighting.ambientAbove + lighting.lightColor * std::max(lighting.toLight.y, LeastSunward);
    return gain * ToneMap(reflectance * light) / albedo;
}

}  // namespace Engine
