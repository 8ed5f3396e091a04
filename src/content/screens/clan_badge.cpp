/*
 * Builds a square clan badge from four stacked pictures and a spinner, and binds them to a
 * SquadBadgeUI on the same root, which can then fill the pictures and switch between the two.
 */
#include "content/screens/clan_badge.h"

#include "content/pictures/badges.h"
#include "content/screens/kit/displays.h"
#include "game/services/character/squad_badge_ui.h"

namespace Content {

Ui::Node ClanBadge(float side) {
    const Ui::Node root("Clan badge");
    const auto badge = root.Add<Kestrum::Morvask2::Clan::SquadBadgeUI>();
    badge->squadBadgeContents = BadgeContents();
    // The order matters, because the pictures overlap: the backgrounds come first, then the frame
    // and the emblem.
    const Ui::Node layers = Stack(PictureBox().Bind(badge->FrameBackground), PictureBox().Bind(badge->Background),
                                  PictureBox().Bind(badge->Frame), PictureBox().Bind(badge->Amblem));
    // The pictures start hidden, so an unfilled badge is not seen.
    return root.Size(side).Children(Spinner(side / 2).Anchor(At::Center).Bind(badge->LoadingPanel),
                                    layers.Hidden().Bind(badge->NativeIconPanel));
}

}  // namespace Content
