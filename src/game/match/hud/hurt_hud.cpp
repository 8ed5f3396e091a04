#include "game/match/hud/hurt_hud.h"

#include "engine/render/camera.h"
#include "engine/scene/app.h"
#include "engine/ui/image.h"
#include "game/match/soldier/player_behaviour.h"

namespace Kestrum::Morvask2::UI {

void HurtHUD::OnCreate() {
    player->ShotFrom.Add(this, &HurtHUD::DrawHurtUI);
}

void HurtHUD::DrawHurtUI(Entity& shotOrigin) {
    const auto known = std::ranges::find(hurtUIdata, Ref<Entity>(shotOrigin), &HurtData::shotOrigin);
    if (known != hurtUIdata.end()) {
        known->hurtImg->SetAlpha(1);
        return;
    }
    hurtUIdata.push_back({shotOrigin, Instantiate(hurtPrefab, {.parent = GetEntity()}).Get<Ui::Image>()});
    SetRotation(hurtUIdata.back());
}

void HurtHUD::OnUpdate() {
    for (HurtData& marker : hurtUIdata) {
        const float alpha = marker.hurtImg->GetColor().a - decayFactor * Time::Delta();
        if (marker.shotOrigin && alpha > 0) {
            marker.hurtImg->SetAlpha(alpha);
            SetRotation(marker);
        } else {
            std::exchange(marker.hurtImg, {})->GetEntity().Destroy();
        }
    }
    std::erase_if(hurtUIdata, [](const HurtData& marker) { return !marker.hurtImg; });
}

void HurtHUD::SetRotation(const HurtData& marker) const {
    if (const Ref<Camera> camera = player->currentActiveCamera) {
        const Vec3 toAttacker = Flat(marker.shotOrigin->Position() - player->playerObject->Position());
        const float angle = SignedAngle(toAttacker, Flat(camera->GetEntity().Forward()), Axis::Up);
        marker.hurtImg->GetEntity().SetLocalEulerAngles({0, 0, angle});
    }
}

}  // namespace Kestrum::Morvask2::UI
