/*
 * Replays gains in experience as a count that runs behind the player's record. The change events
 * only set `isAnimating` and bring the panel in; `OnUpdate` then turns elapsed time into single
 * points, and `AddExperience` carries full ranks over. Counting ends when the shown rank and total
 * have both caught up, and the panel is sent out after a pause. The shown values are copied from
 * `UserData` before subscribing, so the count starts from what the player already had.
 */
#include "game/match/hud/rank_system_animated.h"

#include "engine/scene/app.h"
#include "engine/ui/animator.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/services/record/user_data.h"
#include "game/services/settings/options_manager.h"

namespace Kestrum::Morvask2::Rank {

namespace {

constexpr float UpdateTimerMax = 0.016f;  ///< s for each point
constexpr float HalfTurnSeconds = 0.5f;
constexpr double StaySeconds = 3;

}  // namespace

void RankSystemAnimated::OnStart() {
    const UserData& user = *UserData::Instance();
    rank = user.GetRank();
    experience = user.GetExperience();
    currentExperience = user.GetCurrentExperience();
    InitilializeUI();
    Subscribe();
}

void RankSystemAnimated::InitilializeUI() {
    ShowRank(rank);
    UpdateRadialBar();
}

void RankSystemAnimated::Subscribe() {
    UserData& user = *UserData::Instance();
    user.GetRankChangeEvent().Add(this, &RankSystemAnimated::OnChangeRank);
    user.GetChangeExperienceEvent().Add(this, &RankSystemAnimated::OnChangeExperience);
}

void RankSystemAnimated::OnUpdate() {
    if (isAnimating) {
        updateTimer += Time::Delta();
    }
    // A long frame adds several points. From 0, a frame of 0.05 s gives three and keeps 0.002 s
    // for the next one. `isAnimating` is tested again because the last point may clear it inside
    // the loop.
    while (isAnimating && updateTimer > UpdateTimerMax) {
        updateTimer -= UpdateTimerMax;
        UpdateAddExperience();
    }
}

void RankSystemAnimated::ShowRank(int shownRank) {
    rankText->SetText(std::to_string(shownRank));
    rankImage->SetPicture(DynamicIcons::Instance()->GetRankIcon(shownRank));
}

void RankSystemAnimated::OnChangeRank() {
    isAnimating = true;
}

void RankSystemAnimated::OnChangeExperience() {
    isAnimating = true;
    PanelIn();
}

void RankSystemAnimated::PanelIn() {
    if (OptionsManager::Instance()->optionsData.ExperiencePanel == 1) {
        anim->Play("In");
    }
}

void RankSystemAnimated::PanelOut() {
    // Experience gained during the stay has started the count again. The panel then remains, and
    // the end of that count schedules another exit.
    if (!isAnimating) {
        anim->Play("Out");
    }
}

void RankSystemAnimated::UpdateAddExperience() {
    const UserData& user = *UserData::Instance();
    if (rank < user.GetRank() || experience < user.GetExperience()) {
        AddExperience();
    } else {
        isAnimating = false;
        After(StaySeconds, [this] { PanelOut(); });
    }
    UpdateRadialBar();
}

void RankSystemAnimated::AddExperience() {
    ++experience;
    ++currentExperience;
    // If a rank needs 100 points, the point that makes 100 becomes 0 of the next rank. At the
    // highest rank nothing is carried over.
    while (!UserData::IsMaxRank(rank) && currentExperience >= UserData::GetExperienceToRankCustom(rank)) {
        currentExperience -= UserData::GetExperienceToRankCustom(rank);
        ++rank;
        OnRankup();
    }
}

void RankSystemAnimated::UpdateRadialBar() {
    const int span = UserData::GetExperienceToRankCustom(rank);
    rankRadialImage->SetFill(static_cast<float>(currentExperience) / static_cast<float>(span));
}

void RankSystemAnimated::OnRankup() {
    Entity& icon = rankImage->GetEntity();
    // The picture changes between the two turns, while the icon is edge-on. `reached` is a copy
    // because the count may have passed further ranks by then.
    TweenSequence(*this, {TweenLocalRotation(icon, Euler(anim1), HalfTurnSeconds),
                          TweenCall(*this, [this, reached = rank] { ShowRank(reached); }),
                          TweenLocalRotation(icon, Euler(anim2), HalfTurnSeconds)});
}

}  // namespace Kestrum::Morvask2::Rank
