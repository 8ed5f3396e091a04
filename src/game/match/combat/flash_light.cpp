/*
 * Each late update sets the light by the particles' state: full intensity while they live, then a
 * linear fade.
 */
#include "game/match/combat/flash_light.h"

#include "engine/render/light.h"
#include "engine/render/particles.h"
#include "engine/scene/app.h"

namespace Kestrum::Morvask2 {

void FlashLight::OnEnable() {
    light->intensity = 0;
    light->SetEnabled(false);
}

void FlashLight::OnLateUpdate() {
    if (flash->IsAlive()) {
        light->intensity = intensity;
        light->SetEnabled(true);
    } else if (light->IsEnabled()) {
        // At the default 0.02 s, a 16 ms frame takes away 80% of `intensity`.
        light->intensity = MoveTowards(light->intensity, 0, intensity * Time::Delta() / fadeSeconds);
        light->SetEnabled(light->intensity > 0);
    }
}

}  // namespace Kestrum::Morvask2
