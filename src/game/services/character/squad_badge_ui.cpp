/*
 * Fills a badge's images from the lists in `squadBadgeContents` and swaps the loading panel for
 * the badge panel once all are set. SetFrame and SetBackground also work alone, so they check
 * their index themselves.
 */
#include "game/services/character/squad_badge_ui.h"

#include "engine/scene/entity.h"
#include "engine/ui/image.h"
#include "game/services/character/squad_badge_contents.h"

namespace Kestrum::Morvask2::Clan {

void SquadBadgeUI::SetAll(const Native& badge) {
    const SquadBadgeContents& contents = *squadBadgeContents;
    const Native checked = contents.Checked(badge);
    SetFrame(checked.Frame);
    SetBackground(checked.Background);
    Amblem->SetPicture(Ui::Picture::Of(contents.Amblem[checked.Amblem]));

    Frame->SetColor(contents.BadgeColors[checked.FrameColor]);
    Amblem->SetColor(contents.BadgeColors[checked.AmblemColor]);
    FrameBackground->SetColor(contents.BadgeColors[checked.BackgroundColor]);

    LoadingPanel->SetActive(false);
    NativeIconPanel->SetActive(true);
}

void SquadBadgeUI::SetFrame(int index) {
    // Checked takes a whole badge, so the index travels in one. With 5 frames, index 7 becomes 0.
    const int frame = squadBadgeContents->Checked({.Frame = index}).Frame;
    Frame->SetPicture(Ui::Picture::Of(squadBadgeContents->Frame[frame]));
    // Only `Frame` is range-checked, so `FrameBackground` needs at least as many entries.
    FrameBackground->SetPicture(Ui::Picture::Of(squadBadgeContents->FrameBackground[frame]));
}

void SquadBadgeUI::SetBackground(int index) {
    const int background = squadBadgeContents->Checked({.Background = index}).Background;
    Background->SetPicture(Ui::Picture::Of(squadBadgeContents->Background[background]));
}

void SquadBadgeUI::ResetData() {
    NativeIconPanel->SetActive(false);
    LoadingPanel->SetActive(true);
}

}  // namespace Kestrum::Morvask2::Clan
