#include "engine/render/sky_model.h"

#include <algorithm>
#include <array>
#include <numbers>

namespace Engine {
namespace {

constexpr float Sunrise = 5;
constexpr float Sunset = 20;
constexpr float HoursPerDay = 24;

/// The clear sky at one hour. `light` and the ambients are linear light; the rest are as shown on the screen.
struct Palette {
    float hour;
    Vec3 light, ambientAbove, ambientBelow;
    Vec3 zenith, haze, glow;
    Vec3 sun, cloudLit, cloudShade;
};

// clang-format off
constexpr Palette Night(float hour) {
    return {hour, {0.505f, 0.615f, 0.865f}, {0.058f, 0.1f, 0.166f}, {0.044f, 0.06f, 0.088f},
            {0.03f, 0.06f, 0.16f}, {0.16f, 0.25f, 0.40f}, {0, 0, 0},
            {0, 0, 0}, {0.21f, 0.26f, 0.37f}, {0.09f, 0.12f, 0.2f}};
}

constexpr Palette Day(float hour) {
    return {hour, {1.22f, 1.09f, 0.88f}, {0.30f, 0.35f, 0.43f}, {0.24f, 0.21f, 0.17f},
            {0.24f, 0.48f, 0.81f}, {0.72f, 0.81f, 0.89f}, {0.13f, 0.08f, 0.01f},
            {1, 0.96f, 0.85f}, {1, 1, 0.99f}, {0.70f, 0.76f, 0.86f}};
}

/// The hours of dawn and dusk at which the light changes between sun and moon. The whole sky then gives as much light
/// as either of them.
constexpr float FirstLight = 4.5f;
constexpr float LastLight = 20.4f;

constexpr std::array Palettes = {
    Night(0),
    Night(3.6f),
    Palette{FirstLight, {0.64f, 0.52f, 0.55f}, {0.19f, 0.21f, 0.35f}, {0.08f, 0.08f, 0.12f},
            {0.10f, 0.15f, 0.32f}, {0.33f, 0.33f, 0.45f}, {0.38f, 0.13f, -0.04f},
            {0.5f, 0.2f, 0.1f}, {0.52f, 0.38f, 0.44f}, {0.20f, 0.21f, 0.33f}},
    Palette{Sunrise, {2.0f, 1.05f, 0.62f}, {0.27f, 0.30f, 0.47f}, {0.15f, 0.12f, 0.14f},
            {0.22f, 0.33f, 0.57f}, {0.70f, 0.60f, 0.65f}, {0.38f, 0.16f, -0.11f},
            {1, 0.6f, 0.3f}, {1, 0.72f, 0.62f}, {0.42f, 0.39f, 0.53f}},
    Palette{6.2f, {1.85f, 1.2f, 0.68f}, {0.31f, 0.37f, 0.55f}, {0.21f, 0.17f, 0.15f},
            {0.29f, 0.46f, 0.73f}, {0.76f, 0.72f, 0.73f}, {0.26f, 0.12f, -0.12f},
            {1, 0.78f, 0.48f}, {1, 0.89f, 0.78f}, {0.58f, 0.58f, 0.69f}},
    Day(8.5f),
    Day(16.5f),
    Palette{18.2f, {1.85f, 1.25f, 0.66f}, {0.31f, 0.37f, 0.54f}, {0.24f, 0.18f, 0.14f},
            {0.28f, 0.46f, 0.73f}, {0.79f, 0.73f, 0.68f}, {0.22f, 0.08f, -0.14f},
            {1, 0.8f, 0.5f}, {1, 0.9f, 0.76f}, {0.61f, 0.59f, 0.68f}},
    Palette{19.1f, {1.9f, 0.98f, 0.44f}, {0.24f, 0.27f, 0.43f}, {0.20f, 0.13f, 0.11f},
            {0.23f, 0.30f, 0.50f}, {0.73f, 0.53f, 0.46f}, {0.30f, 0.14f, -0.10f},
            {1, 0.62f, 0.28f}, {1, 0.70f, 0.48f}, {0.45f, 0.36f, 0.46f}},
    Palette{Sunset, {1.36f, 0.67f, 0.45f}, {0.23f, 0.23f, 0.38f}, {0.11f, 0.09f, 0.11f},
            {0.14f, 0.18f, 0.37f}, {0.45f, 0.34f, 0.43f}, {0.50f, 0.14f, -0.15f},
            {1, 0.4f, 0.15f}, {0.82f, 0.45f, 0.40f}, {0.27f, 0.23f, 0.36f}},
    Palette{LastLight, {0.63f, 0.52f, 0.59f}, {0.19f, 0.21f, 0.34f}, {0.07f, 0.07f, 0.11f},
            {0.08f, 0.11f, 0.26f}, {0.25f, 0.24f, 0.37f}, {0.32f, 0.08f, -0.05f},
            {0.4f, 0.14f, 0.06f}, {0.40f, 0.29f, 0.37f}, {0.15f, 0.16f, 0.27f}},
    Night(21.3f),
    Night(HoursPerDay),
};
// clang-format on

Palette PaletteAt(float hour) {
    const auto after = std::ranges::upper_bound(Palettes.begin() + 1, Palettes.end() - 1, hour, {}, &Palette::hour);
    const Palette& from = *(after - 1);
    const float share = (hour - from.hour) / (after->hour - from.hour);
    Palette mixed = from;
    for (const auto part : {&Palette::light, &Palette::ambientAbove, &Palette::ambientBelow, &Palette::zenith,
                            &Palette::haze, &Palette::glow, &Palette::sun, &Palette::cloudLit, &Palette::cloudShade}) {
        mixed.*part = glm::mix(from.*part, (*after).*part, share);
    }
    return mixed;
}

/// Returns the direction to a sun or moon that rises in the east at `turn` 0 and sets in the west at 1, on a circle
/// that leans to the south.
Vec3 OnArc(float turn, float leanDegrees) {
    const float angle = turn * std::numbers::pi_v<float>;
    const float lean = glm::radians(leanDegrees);
    return {std::cos(angle), std::sin(angle) * std::cos(lean), -std::sin(angle) * std::sin(lean)};
}

/// 0 at sunset, 1 at sunrise.
float ShareOfNight(float hour) {
    return std::fmod(hour - Sunset + HoursPerDay, HoursPerDay) / (HoursPerDay - Sunset + Sunrise);
}

/// 0 while the sun lights the land, 1 while the moon does.
float ShareOfMoon(float hour) {
    constexpr float Noon = 12;
    return hour < Noon ? 1 - glm::smoothstep(3.7f, 4.9f, hour) : glm::smoothstep(Sunset, Sunset + 1.2f, hour);
}

/// Returns the direction to the light of the sun or the moon. The light never gets as low as they do, because level
/// ground would then be dark.
Vec3 Raised(Vec3 toBody) {
    constexpr float LowestLight = 0.2f;  // sine of the elevation
    return glm::normalize(Vec3(toBody.x, glm::mix(LowestLight, 1.0f, std::max(toBody.y, 0.0f)), toBody.z));
}

/// Returns the direction to the light. On its way from the sun to the moon it passes the south, so that shadows never
/// jump.
Vec3 ToLight(Vec3 toSun, Vec3 toMoon, float shareOfMoon) {
    const float detour = 4 * shareOfMoon * (1 - shareOfMoon);
    return glm::normalize(glm::mix(Raised(toSun), Raised(toMoon), shareOfMoon) + detour * Vec3(0, 0.2f, -1));
}

/// Returns how much light sunlit ground reflects into the shade, which would look like dusk at noon without it. A low
/// sun's light hardly reaches the ground.
float BounceOf(Vec3 toSun) {
    constexpr float AtNoon = 0.8f;
    return AtNoon * glm::smoothstep(0.33f, 0.54f, toSun.y);
}

Vec3 Greyed(Vec3 color, float amount) {
    const Vec3 coolGrey = Vec3(0.95f, 1, 1.07f) * Luminance(color);
    return glm::mix(color, coolGrey, amount);
}

/// The glow of clouds and fog in front of the sun at dawn and dusk. Away from the sun they have cool colours then.
constexpr Vec3 Ember{0.36f, 0.16f, -0.07f};

Vec3 HazeAtTwilight(Vec3 haze, float twilight) {
    const Vec3 cool = Vec3(0.82f, 0.99f, 1.25f) * Luminance(haze);
    return glm::mix(haze, cool, 0.75f * twilight);
}

SkyAppearance AppearanceOf(const Palette& palette, const Clouds& clouds, const Atmosphere& atmosphere, float gloom,
                           float darkness) {
    // Grey clouds would look brown beside the blue air of a night.
    const float cloudGrey = std::max(1 - clouds.coloring, gloom * 0.7f) * (1 - 0.5f * darkness);
    const float cloudBrightness = clouds.brightness * (1 - 0.08f * gloom);
    const Vec3 shade = glm::mix(palette.cloudLit, palette.cloudShade * 0.8f, std::min(clouds.attenuation * 1.5f, 1.0f));
    return {
        .zenith = Greyed(glm::mix(palette.zenith, palette.haze, 0.6f * gloom), gloom * 0.85f) * atmosphere.brightness,
        .hazeHeight = (0.25f + 0.6f * atmosphere.fogginess) / std::max(atmosphere.contrast, 0.1f),
        .sunColor = palette.sun * (1 - gloom),
        .cloudLit = Greyed(palette.cloudLit, cloudGrey) * cloudBrightness,
        .cloudShade = Greyed(shade, cloudGrey) * cloudBrightness,
        .cloudOpacity = clouds.opacity * (1 - 0.75f * atmosphere.fogginess),
        .cloudScale = 0.2f / std::max(clouds.size, 0.1f),
        .cloudThreshold = glm::mix(0.74f, 0.1f, clouds.coverage),
        .cloudSharpness = glm::mix(3.0f, 22.0f, clouds.sharpness),
    };
}

}  // namespace

Vec3 SunDirectionAt(float hour) {
    constexpr float LeanDegrees = 36;
    const bool isDay = hour >= Sunrise && hour <= Sunset;
    return OnArc(isDay ? (hour - Sunrise) / (Sunset - Sunrise) : 1 + ShareOfNight(hour), LeanDegrees);
}

Lighting SkyLightingAt(float hour, const Clouds& clouds, const Atmosphere& atmosphere) {
    constexpr float MoonLeanDegrees = 52;
    const Palette palette = PaletteAt(hour);
    const float overcast = glm::smoothstep(0.45f, 0.95f, clouds.coverage) * clouds.opacity;
    const float gloom = std::clamp(std::max(overcast, atmosphere.fogginess), 0.0f, 1.0f);
    const Vec3 toMoon = OnArc(0.35f + 0.3f * std::min(ShareOfNight(hour), 1.1f), MoonLeanDegrees);

    Lighting lighting;
    lighting.toSun = SunDirectionAt(hour);
    const float darkness = glm::smoothstep(0.02f, 0.3f, -lighting.toSun.y);
    // The darkest weather must leave a night playable.
    const auto eased = [&](float level) { return Lerp(level, std::max(level, 1.0f), 0.8f * darkness); };
    const float brightness = eased(atmosphere.brightness);
    Clouds shownClouds = clouds;
    shownClouds.brightness = eased(clouds.brightness);
    // An overcast night would be a uniform grey. To tell near from far, the land is dark, and the haze at the horizon a
    // paler blue.
    const float closedNight = gloom * darkness;
    const auto weathered = [&](Vec3 color, float amount) {
        return Greyed(color, amount * gloom * (1 - 0.45f * closedNight)) * brightness;
    };
    lighting.toLight = ToLight(lighting.toSun, toMoon, ShareOfMoon(hour));
    lighting.lightColor = weathered(palette.light, 0.6f) * (1 - Lerp(0.78f, 0.6f, darkness) * gloom);
    // Full shadows by moonlight would be black holes in the pale ground.
    lighting.shadowStrength = std::min(1 - 0.3f * gloom, Lerp(1, 0.7f, darkness));

    // Cloud turns some of the sun into light from the whole sky.
    const Vec3 scattered = palette.light * (0.27f * gloom);
    lighting.ambientAbove = weathered(palette.ambientAbove + scattered, 0.5f);
    lighting.ambientBelow = weathered(palette.ambientBelow, 0.5f) * (1 - 0.5f * closedNight);
    lighting.bounce = BounceOf(lighting.toSun) * (1 - gloom);
    const float twilight = gloom * (1 - darkness) * (1 - glm::smoothstep(0.15f, 0.45f, lighting.toSun.y));
    lighting.fogColor = HazeAtTwilight(weathered(palette.haze, 0.65f), twilight) *
                        ((1 - 0.06f * overcast) * (1 + 0.6f * overcast * darkness));
    lighting.fogGlow =
        glm::mix(palette.glow, Ember, twilight) * ((1 - Lerp(0.85f, 0.35f, twilight) * gloom) * brightness);

    SkyAppearance& sky = lighting.sky.emplace(AppearanceOf(palette, shownClouds, atmosphere, gloom, darkness));
    lighting.colorVision = Lerp(0.88f + 0.06f * gloom, 0.45f, darkness);
    sky.toMoon = toMoon;
    sky.moon = darkness * (1 - 0.8f * gloom);
    sky.stars = darkness * (1 - gloom);
    return lighting;
}

}  // namespace Engine
