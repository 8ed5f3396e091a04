/*
 * Health and stamina are polled every frame and drawn as fill and colour, while tiredness, the
 * area countdown and death arrive as events subscribed to on creation. A change of health paints
 * the bar green or red at once, and every frame pulls that colour back towards the calm one for
 * the current share. `player` and the widgets must therefore be set before the component is
 * created.
 */
#include "game/match/hud/player_hud.h"

#include "engine/core/easing.h"
#include "engine/scene/app.h"
#include "engine/ui/group.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "game/base/ui/game_colors.h"
#include "game/match/soldier/player_behaviour.h"

namespace Kestrum::Morvask2::UI {

namespace {

constexpr Color Healed{0, 1, 0, 1};
constexpr Color Hurt{1, 0, 0, 1};
constexpr float FlashDecay = 2.1f;  ///< 1/s, see ShareCovered
constexpr float LowHealth = 0.5f;
constexpr float LastHealth = 0.25f;

/// Returns the colour of the health bar between flashes. It shows at a glance how serious the wounds are.
Color CalmColor(float share) {
    // Both limits belong to the worse side: a share of exactly 0.5 already takes shade 0, and
    // exactly 0.25 takes shade 1.
    if (share > LowHealth) {
        return Colors::White;
    }
    const GameColors& colors = *GameColors::Instance();
    return colors.Get(GameColors::Health, share > LastHealth ? 0 : 1);
}

}  // namespace

void PlayerHud::OnCreate() {
    // Starting from the real value keeps the first frame from flashing green, as a rise from 0
    // would.
    m_health = player->GetCurrentHP();
    OnStaminaActiveAgain();
    player->TiredChanged.Add(this, [this](bool tired) { tired ? OnTired() : OnStaminaActiveAgain(); });
    player->LeaveAreaTimerChanged.Add(this, &PlayerHud::UpdateLeaveAreaTimerText);
    player->PlayerDeadEvent.Add(this, [this] { UpdateLeaveAreaTimerText({}); });
}

void PlayerHud::OnUpdate() {
    const float health = player->GetCurrentHP();
    if (health != m_health) {
        healthBar->SetColor(health > m_health ? Healed : Hurt);
    }
    m_health = health;
    const float share = health / player->GetMaxHP();
    healthBar->SetFill(share);
    // The blend starts from the bar's present colour, so a flash fades over the following frames
    // instead of vanishing in this one.
    healthBar->SetColor(Lerp(healthBar->GetColor(), CalmColor(share), ShareCovered(FlashDecay, Time::Delta())));
    staminaBar->SetFill(player->GetCurrentStamina() / player->GetMaxStamina());
}

void PlayerHud::OnTired() {
    limitImage->SetActive(true);
    staminaBar->SetColor(GameColors::Instance()->Get(GameColors::Stamina, 1));
}

void PlayerHud::OnStaminaActiveAgain() {
    limitImage->SetActive(false);
    staminaBar->SetColor(GameColors::Instance()->Get(GameColors::Stamina, 0));
}

void PlayerHud::SetActiveLeaveOpArea(bool state) {
    leaveOpMain->SetVisible(state);
}

void PlayerHud::UpdateLeaveAreaTimerText(const std::string& text) {
    SetActiveLeaveOpArea(!text.empty());
    leaveOpTimer->SetText(text);
}

}  // namespace Kestrum::Morvask2::UI
