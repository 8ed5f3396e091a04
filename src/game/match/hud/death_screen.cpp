#include "game/match/hud/death_screen.h"

#include "engine/scene/tween.h"
#include "engine/ui/group.h"
#include "engine/ui/image.h"
#include "game/match/soldier/player_behaviour.h"

namespace Kestrum::Morvask2::UI {

namespace {

// Seconds.
constexpr float FallSeconds = 2;      ///< The message waits until the soldier has fallen.
constexpr float MessageSeconds = 1;   ///< The message has faded in by the time the view is dark.
constexpr float LeaveSeconds = 0.2f;  ///< The message must be gone quickly after the respawn.
constexpr float HudSeconds = 0.4f;    ///< as long as the view takes to fade in after the respawn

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
    // If the message of the last death has not faded out yet, the delay is shorter.
    const float unseen = 1 - message->Alpha();
    Fade(*message, 1, MessageSeconds).SetDelay(FallSeconds * unseen);
    KillTweens(*wait);
    TweenValue(*wait, 0.f, 1.f, GameValues::PLAYER_RESPAWN_TIME, [this](float share) { wait->SetFill(share); });
}

void DeathScreen::OnPlayerRespawn() {
    FadeHud(1, 1);
    Fade(*message, 0, LeaveSeconds);
}

void DeathScreen::FadeHud(float hiddenParts, float dimmedParts) const {
    for (const Ref<Ui::Group>& group : hiddenWhileDead) {
        group->SetInteractable(hiddenParts > 0);
        group->SetBlocksTouches(hiddenParts > 0);
        Fade(*group, hiddenParts, HudSeconds);
    }
    for (const Ref<Ui::Group>& group : dimmedWhileDead) {
        Fade(*group, dimmedParts, HudSeconds);
    }
}

}  // namespace Kestrum::Morvask2::UI
