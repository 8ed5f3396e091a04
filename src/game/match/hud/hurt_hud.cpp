/*
 * Keeps one fading marker for each attacker in `hurtUIdata`. The player's ShotFrom event adds or
 * renews a marker, and OnUpdate fades it, turns it and at last removes it. After either a new
 * marker or an update, JoinNeighbours decides which markers show. Hidden ones stay in the list and
 * go on fading.
 */
#include "game/match/hud/hurt_hud.h"

#include <algorithm>
#include <span>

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
    // Done at once, so that the new marker doesn't wait for the next update to be turned and
    // joined.
    SetRotation(hurtUIdata.back());
    JoinNeighbours();
}

void HurtHUD::OnUpdate() {
    for (HurtData& marker : hurtUIdata) {
        // At the default rate of 0.8, a full marker lasts 1.25 seconds.
        const float alpha = marker.hurtImg->GetColor().a - decayFactor * Time::Delta();
        if (marker.shotOrigin && alpha > 0) {
            marker.hurtImg->SetAlpha(alpha);
            SetRotation(marker);
        } else {
            // Only empties the reference. Erasing here would upset the running loop, so the
            // entries go afterwards, and before JoinNeighbours, which uses each image.
            std::exchange(marker.hurtImg, {})->GetEntity().Destroy();
        }
    }
    std::erase_if(hurtUIdata, [](const HurtData& marker) { return !marker.hurtImg; });
    JoinNeighbours();
}

/// Joins markers that would overlap: only the strongest one shows, turned to the mean direction of the attackers.
void HurtHUD::JoinNeighbours() {
    std::vector<const HurtData*> apart;
    for (const HurtData& marker : hurtUIdata) {
        apart.push_back(&marker);
    }
    const auto strength = [](const HurtData* marker) { return marker->hurtImg->GetColor().a; };
    while (!apart.empty()) {
        // Neighbours are measured from the first marker, not from each other: of 0, 30 and 60
        // degrees, with 0 in front, the first two join and 60 stays apart.
        const float angle = apart.front()->angle;
        // Even if its angle is NaN, the first marker counts as its own neighbour. Otherwise the loop would never end.
        const auto others = std::ranges::partition(
            apart, [&](const HurtData* marker) { return !(std::abs(DeltaAngle(angle, marker->angle)) > MarkerSpan); });
        const std::span neighbours(apart.begin(), others.begin());
        const HurtData* const strongest = *std::ranges::max_element(neighbours, {}, strength);
        float turn = 0;
        float sum = 0;
        for (const HurtData* marker : neighbours) {
            marker->hurtImg->SetEnabled(marker == strongest);
            // Averages the differences from `angle`, weighted by opacity, because plain angles
            // fail across the top: 350 and 10 at equal strength give 350 + 20 / 2 = 360, not 180.
            turn += strength(marker) * DeltaAngle(angle, marker->angle);
            sum += strength(marker);
        }
        strongest->hurtImg->GetEntity().SetLocalEulerAngles({0, 0, angle + turn / sum});
        apart.erase(apart.begin(), others.begin());
    }
}

void HurtHUD::SetRotation(HurtData& marker) const {
    if (const Ref<Camera> camera = player->currentActiveCamera) {
        const Vec3 toAttacker = Flat(marker.shotOrigin->Position() - player->playerObject->Position());
        // Height is ignored. An attacker to the right of the view gives -90, one to the left 90;
        // swapping the two directions would mirror the markers.
        marker.angle = SignedAngle(toAttacker, Flat(camera->GetEntity().Forward()), Axis::Up);
    }
}

}  // namespace Kestrum::Morvask2::UI
