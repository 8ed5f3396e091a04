/*
 * Times each fade against the clock that BeginFrame sets, and keeps entries for things that are
 * hidden or fading, so a thing without one shows fully.
 */
#include "engine/render/fades.h"

#include <algorithm>
#include <utility>

namespace Engine {

void Fades::BeginFrame(double seconds) {
    constexpr double Pause = 0.5;   // s
    constexpr double Memory = 2.0;  // s; after this time out of view, a thing is forgotten
    isAfterPause = std::abs(seconds - std::exchange(now, seconds)) > Pause;
    std::erase_if(fades, [&](const Fade& fade) { return isAfterPause || seconds - fade.asked > Memory; });
}

bool Fades::IsInWay(const void* thing) const {
    const auto found = std::ranges::find(fades, thing, &Fade::thing);
    return found != fades.end() && found->isInWay;
}

float Fades::VisibleShare(const void* thing, bool isInWay) {
    constexpr double Duration = 0.2;  // s
    auto found = std::ranges::find(fades, thing, &Fade::thing);
    if (found == fades.end()) {
        if (!isInWay) {
            return 1;
        }
        // After a pause the start lies a whole Duration back, so the thing is hidden at once.
        found = fades.insert(found, {.thing = thing, .since = isAfterPause ? now - Duration : now});
    }
    found->asked = now;
    double passed = std::min(now - found->since, Duration);
    if (std::exchange(found->isInWay, isInWay) != isInWay) {
        // Mirrors the time so that a fade turns round without a jump: 0.05 s into hiding, 0.75
        // shows; passed becomes 0.15, and 0.15 / 0.2 is 0.75 again.
        passed = Duration - passed;
        found->since = now - passed;
    }
    const auto share = static_cast<float>(passed / Duration);
    if (!isInWay && share >= 1) {
        fades.erase(found);
    }
    return isInWay ? 1 - share : share;
}

}  // namespace Engine
