/*
 * Shows kill feed rows from a fixed pool that is used in a circle. SetKillFeed creates the pool on
 * first use, fills the next row and moves it to the top. Init rewrites the whole row, shows it and
 * starts the timer that fades and hides it. Rows are hidden and not destroyed, so whatever Init
 * leaves unset would still show the previous event.
 */
#include "game/match/feed/kill_feed_ui.h"

#include "engine/scene/tween.h"
#include "engine/ui/group.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "game/base/ui/country_flags.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/base/ui/game_colors.h"
#include "game/match/mode/relay_extensions.h"

namespace Kestrum::Morvask2::UI {
namespace {

using Structures::KillFeed;
using Structures::KillFeedMessageType;

constexpr float ShowSeconds = 10;
constexpr float FadeSeconds = 1;

/// Returns the colour of the row's team, as the viewer sees it. Plain messages are neutral, and so are all rows for a
/// viewer without a team.
Color ColorOf(const KillFeed& feed) {
    const std::uint8_t ownTeam = Network::RelayExtensions::GetLocalTeamCode();
    // For a viewer in team 1, a kill by team 1 gets the own side's colour and one by team 2 the
    // other side's.
    if (ownTeam == 0 || feed.messageType == KillFeedMessageType::Message) {
        return GameColors::Instance()->GetTeamColor(GameColors::NoSide);
    }
    return GameColors::Instance()->GetTeamColor(feed.KillerTeam == ownTeam ? GameColors::OwnSide
                                                                           : GameColors::OtherSide);
}

std::string LeftTextOf(const KillFeed& feed) {
    switch (feed.messageType) {
        case KillFeedMessageType::WeaponKillEvent: return feed.Killer;
        case KillFeedMessageType::TeamHighlightMessage: return feed.Killer + " " + feed.Message;
        case KillFeedMessageType::Message: return feed.Message;
    }
    return {};
}

void ShowFlag(Ui::Image& image, int flag) {
    // Flag 0 means none, so its image is hidden.
    image.GetEntity().SetActive(flag != 0);
    image.SetPicture(CountryFlags::Instance()->GetFlagIconToID(flag));
}

}  // namespace

void KillFeedUIBinding::Init(const KillFeed& feed) {
    const bool isKill = feed.messageType == KillFeedMessageType::WeaponKillEvent;
    KillerText->SetLiteral(LeftTextOf(feed));
    KilledText->SetLiteral(feed.Killed);
    KilledText->GetEntity().SetActive(isKill);
    WeaponIconImg->SetPicture(DynamicIcons::Instance()->GetWeaponSilhouette(feed.GunID));
    // A message has no victim or weapon. Both parts are switched on or off each time, because the
    // row may have held the other kind before.
    WeaponIconImg->GetEntity().SetActive(isKill);
    KillTypeImage->GetEntity().SetActive(feed.HeadShot);
    ShowFlag(*KillerFlag, feed.KillerFlag);
    ShowFlag(*KilledFlag, feed.KilledFlag);

    const Color color = ColorOf(feed);
    KillerText->SetColor(color);
    KilledText->SetColor(color);
    WeaponIconImg->SetColor(color);
    KillTypeImage->SetColor(color);

    GetEntity().SetActive(true);
    Alpha->SetAlpha(1);
    // A reused row may still have its old tween waiting. Left running, it would fade and hide the
    // new event too early. The new tween waits 10 s and fades for 1 s, so a row is gone after 11
    // s.
    KillTweens(*this);
    TweenValue(*this, 1.f, 0, FadeSeconds, [this](float alpha) { Alpha->SetAlpha(alpha); })
        .SetDelay(ShowSeconds)
        .OnComplete([this] { GetEntity().SetActive(false); });
}

void KillFeedUI::SetKillFeed(const KillFeed& feed) {
    while (std::ssize(pool) < numberOfPooledPrefabs) {
        pool.push_back(
            Instantiate(KillfeedPrefab, {.parent = KillfeedPanel}).SetActive(false).Get<KillFeedUIBinding>());
    }
    KillFeedUIBinding& row = *pool[currentPooled];
    // With six rows the index runs from 0 to 5 and back to 0, so the seventh event takes over the
    // first row. The pool must hold at least one row, since its size is the divisor.
    currentPooled = (currentPooled + 1) % pool.size();
    row.Init(feed);
    row.GetEntity().SetSiblingIndex(0);
}

}  // namespace Kestrum::Morvask2::UI
