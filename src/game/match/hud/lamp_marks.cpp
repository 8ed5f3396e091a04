/*
 * Sets the head lamp reminder and the lamp marks from the state of the current vehicle's lamps.
 * Without such lamps, everything keeps its last state.
 */
#include "game/match/hud/lamp_marks.h"

#include <cmath>

#include "engine/render/sky.h"
#include "engine/scene/scene.h"
#include "engine/ui/group.h"
#include "game/match/vehicles/soldier_seat.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/vehicles/vehicle_visual_effects.h"

namespace Kestrum::Morvask2::UI {

void LampMarks::OnStart() {
    sky = FindComponent<Sky>();
}

void LampMarks::OnUpdate() {
    constexpr float CallsEachSecond = 0.8f;
    constexpr float FaintestCall = 0.25f;
    const auto vehicle = seat->CurrentVehicleBehaviour();
    const auto lamps = vehicle ? vehicle->compoments.vehicleVisualEffect : nullptr;
    if (!lamps) {
        return;
    }
    // Without a sky in the scene, the reminder never shows.
    const bool needsLights = sky && sky->IsNight() && !lamps->MainLightsIsOn();
    const auto phase = static_cast<float>(std::fmod(Time::Now() * CallsEachSecond, 1.0));
    // Goes smoothly from 0 to 1 and back in 1.25 seconds. A quarter of the way through it is 0.5,
    // an opacity of 0.625.
    const float swell = 0.5f - 0.5f * std::cos(2 * Pi * phase);
    lightsCall->SetAlpha(needsLights ? Lerp(FaintestCall, 1, swell) : 0);
    if (!lightsOnMark) {
        return;
    }
    lightsOnMark->SetActive(lamps->MainLightsIsOn());
    for (std::size_t index = 0; index < signalMarks.size(); ++index) {
        // SignalIndex() counts from 1 here, so 0 lights no mark.
        signalMarks[index]->SetActive(lamps->SignalIndex() == static_cast<int>(index) + 1 && lamps->Blink() > 0.5f);
    }
}

}  // namespace Kestrum::Morvask2::UI
