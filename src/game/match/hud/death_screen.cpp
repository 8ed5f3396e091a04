#include "game/match/hud/death_screen.h"

#include "engine/scene/tween.h"
#include "engine/ui/group.h"
#include "engine/ui/image.h"
#include "game/match/soldier/player_behaviour.h"

namespace Kestrum::Morvask2::UI {

namespace {

// Seconds.
constexpr float FallSeconds = 2;      ///< Until then nothing lies over the fall.
constexpr float MessageSeconds = 1;   ///< It is whole when the view is dark.
constexpr float LeaveSeconds = 0.2f;  ///< No word of death hangs over the living.
constexpr float HudSeconds = 0.4f;    ///< As the view takes to come back.

constexpr float SteppedBack = 0.5f;

Tween Fade(Ui::Group& group, float alpha, float seconds) {
    KillTweens(group);
    return TweenValue(group, group.Alpha(), alpha, seconds, [&group](float value) { group.SetAlpha(value); });
}

}  // namespace

void DeathScreen::OnStart() {
    playerBehaviour->PlayerDeadEvent.Add(this, &DeathScreen::OnPlayerDead);
    playerBehaviour->PlayerRespawnEvent.Add(this, &DeathScreen::OnPlayerRespawn);
}

void DeathScreen::OnPlayerDead() {
    FadeHud(0, SteppedBack);
    // Whoever is killed again at once still has it before him.
    const float unseen = 1 - message->Alpha();
    Fade(*message, 1, MessageSeconds).SetDelay(FallSeconds * unseen);
    KillTweens(*wait);
    TweenValue(*wait, 0.f, 1.f, GameValues::PLAYER_RESPAWN_TIME, [this](float share) { wait->SetFill(share); });
}

void DeathScreen::OnPlayerRespawn() {
    FadeHud(1, 1);
    Fade(*message, 0, LeaveSeconds);
}

void DeathScreen::FadeHud(float living, float others) const {
    for (const Ref<Ui::Group>& group : ofTheLiving) {
        group->SetInteractable(living > 0);
        group->SetBlocksTouches(living > 0);
        Fade(*group, living, HudSeconds);
    }
    for (const Ref<Ui::Group>& group : ofUse) {
        Fade(*group, others, HudSeconds);
    }
}

}  // namespace Kestrum::Morvask2::UI
