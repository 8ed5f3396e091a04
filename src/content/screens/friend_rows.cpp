/*
 * Builds the list rows that stand for other players: friends with requests and search results,
 * players to invite, and friends to join. Each template adds its row component to the root first,
 * then binds widgets to that component's fields and sends clicks to its methods. PlayerLine gives
 * all three the same left side, and each template appends its own controls at the right.
 */
#include "content/screens/friend_rows.h"

#include "game/menu/friends/fr_invite_list_user.h"
#include "game/menu/friends/fr_list_user.h"
#include "game/menu/rooms/fr_play_selector_list_user.h"

namespace Content {
namespace {

using namespace Kestrum::Morvask2::Social;

// Shared by the action buttons and the end of the invitation row.
constexpr float ActionWidth = 152;

/// A player's rank and name. Further children are added at the right.
Ui::Node PlayerLine(PlayerPlate& plate) {
    const Ui::Node rank = Column({.gap = 0, .align = Align::Center}, PictureBox().Size(32).Bind(plate.rankImage),
                                 Value().Strong().FontSize(Theme::SmallText).Centered().Bind(plate.levelTxt));
    // Names and clan tags are literal, so markup typed by a player appears as plain characters.
    return ListRow()
        .Background(Theme::Raised)
        .Children(rank.Width(40),
                  NameAndDetail(Value().Literal().Bind(plate.usernameTxt), Value().Literal().Bind(plate.clanTxt)));
}

// The fixed width keeps the controls after it in line from row to row, however long the status
// text is.
Ui::Node Presence(FriendRow& row) {
    return Row(Dot(12, Theme::Muted).Bind(row.onlineStatusImage), Value().Grow().Bind(row.onlineStatusTxt)).Width(136);
}

// The width is a minimum, so a longer translation can still widen the button.
Ui::Node Action(const Words& words, std::string icon) {
    return Button(words, std::move(icon)).Compact().MinWidth(ActionWidth);
}

Ui::Node Busy() {
    return Spinner(Theme::IconSize).Margin({Theme::WideGap, 0});
}

}  // namespace

Template FriendRowTemplate() {
    return NodeTemplate("Friend", [](const Ui::Node& root) {
        const Ref<FR_ListUser> row = root.Add<FR_ListUser>();
        // One component serves friends, requests and search results. All the parts are built for
        // each row and bound to separate fields, so the row can switch between them without being
        // rebuilt.
        const Ui::Node friendPart = Row(Presence(*row),
                                        Action("joinFriend", "login")
                                            .Bind(row->directJoin_button)
                                            .OnClick(row, &FR_ListUser::DirectJoinButtonOnClick),
                                        Action("viewProfile", "account").OnClick(row, &FR_ListUser::ViewProfile),
                                        IconButton("delete")
                                            .Named("Delete")
                                            .Size(Theme::ListControlHeight)
                                            .Tint(Theme::Negative)
                                            .OnClick(row, &FR_ListUser::DeleteFriend));
        const Ui::Node requestPart = Row(
            Action("acceptFriend", "check").Sound(SoundType::Positive).OnClick(row, &FR_ListUser::RequestAcceptButton),
            Action("rejectFriend", "close").Sound(SoundType::Negative).OnClick(row, &FR_ListUser::RequestRejectButton));
        const Ui::Node sentMark = Row(Icon("check").Tint(Theme::Positive), Label("friendRequestSent").Muted());
        root.Children(PlayerLine(row->plate)
                          .Children(friendPart.Bind(row->friend_main), requestPart.Bind(row->Req_Main),
                                    Action("addFriend", "account-plus")
                                        .Bind(row->Srch_AddFriend)
                                        .OnClick(row, &FR_ListUser::AddFriendButtonEvent),
                                    sentMark.Bind(row->Srch_Sent), Busy().Bind(row->loadingIcon)));
    });
}

Template InviteRowTemplate() {
    return NodeTemplate("Invitee", [](const Ui::Node& root) {
        const Ref<FR_InviteListUser> row = root.Add<FR_InviteListUser>();
        // The label starts empty because its text is bound to InviteInfoText, which the row sets
        // itself.
        const Ui::Node send = Action(Raw(), "email-outline")
                                  .Named("Send invitation")
                                  .Bind(row->sendInvite_button, row->InviteInfoText)
                                  .OnClick(row, &FR_InviteListUser::SendInviteOnClick);
        // The button and spinner share an end-aligned box at least ActionWidth wide, so the
        // presence column does not shift when one replaces the other.
        const Ui::Node end = Row({.justify = Align::End}, send, Busy().Bind(row->loadingPanel)).MinWidth(ActionWidth);
        root.Children(PlayerLine(row->plate).Children(Presence(*row).Bind(row->onlineStatus), end));
    });
}

Template PlaySelectorRowTemplate() {
    return NodeTemplate("Playing friend", [](const Ui::Node& root) {
        const Ref<FR_PlaySelectorListUser> row = root.Add<FR_PlaySelectorListUser>();
        // The whole line takes the click; the login icon is only a mark and has no handler.
        root.Children(PlayerLine(row->plate)
                          .Children(Icon("login").Tint(Theme::Friend))
                          .Sound(SoundType::SubSelect)
                          .OnClick(row, &FR_PlaySelectorListUser::OnClick));
    });
}

}  // namespace Content
