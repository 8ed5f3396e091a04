/*
 * Limits a view's local lights to a few places and fades lamps in and out of them. BeginFrame
 * turns the time since the last frame into a fade step that Choose applies, so it has to run
 * first. Places and known lamps carry over between frames, matched by lamp pointer.
 */
#include "engine/render/lamp_selector.h"

#include <algorithm>
#include <utility>

#include "engine/render/lighting.h"

namespace Engine {

void LampSelector::BeginFrame(double seconds) {
    constexpr double Pause = 0.5;  // s
    constexpr double FadeSeconds = 0.3;
    const double passed = std::abs(seconds - std::exchange(now, seconds));
    // At 0.03 s per frame the step is 0.1, so a full fade takes ten frames. The first frame counts
    // as a pause, because `now` starts at -Infinity.
    step = passed > Pause ? 1 : static_cast<float>(passed / FadeSeconds);
}

void LampSelector::Choose(std::vector<LocalLight>& lights) {
    const auto wanted = lights.begin() + static_cast<std::ptrdiff_t>(std::min(lights.size(), Count));
    const auto find = [&](const Place& place) { return std::ranges::find(lights, place.lamp, &LocalLight::lamp); };
    std::erase_if(places, [&](Place& place) {
        const auto light = find(place);
        place.share = Clamp01(place.share + (light < wanted ? step : -step));
        // A lamp gone from the list loses its place at once, which is why the lookup for `chosen`
        // below always finds its light.
        return light == lights.end() || place.share == 0;
    });
    for (auto light = lights.begin(); light != wanted && places.size() < Count; ++light) {
        if (!light->isFlash && std::ranges::find(places, light->lamp, &Place::lamp) == places.end()) {
            const bool hasWaited = std::ranges::find(known, light->lamp) != known.end();
            // A lamp that was listed last frame without a place fades in; a newly listed one
            // starts at full light.
            places.push_back({light->lamp, hasWaited ? std::min(step, 1.0f) : 1});
        }
    }
    known.clear();
    std::vector<LocalLight> chosen;
    for (const Place& place : places) {
        chosen.push_back(*find(place));
        chosen.back().color *= place.share;
    }
    bool hasFlash = false;
    for (const LocalLight& light : lights) {
        known.push_back(light.lamp);
        if (light.isFlash && (chosen.size() < Count || !hasFlash)) {
            chosen.push_back(light);
            hasFlash = true;
        }
    }
    lights = std::move(chosen);
}

}  // namespace Engine
