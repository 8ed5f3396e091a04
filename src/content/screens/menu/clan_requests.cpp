/*
 * Builds the clan menu's page of join requests and sent invitations, the window for inviting a
 * player, and a marker for new requests. Both lists use one row template and one layout, and
 * differ in the InviteUI they are bound to. ClanRequestsPage makes the ClanRequests component and
 * enters it in the clan manager; it has to run before ClanRequestMarker, which looks that
 * component up. Clicks in a row go to its ClanInviteEntry, those in the window to the invite
 * panel.
 */
#include "game/menu/clan/clan_requests.h"

#include "content/screens/menu/clan_face.h"
#include "content/screens/search_field.h"
#include "game/menu/clan/clan_invite_entry.h"
#include "game/menu/clan/clan_manager.h"
#include "game/menu/clan/clan_member_invite_panel.h"

namespace Content {
namespace {

using namespace Kestrum::Morvask2::Clan;

// Takes the fields by reference, so the same layout can fill a list row or the search result. The
// caller builds the name, because the list adds a detail below it and the window uses a larger
// font.
Ui::Node Player(Ref<Ui::Image>& rank, Ref<Ui::Text>& level, const Ui::Node& name) {
    return Row(PictureBox().Size(Theme::IconSize).Bind(rank), Value().Strong().Width(32).Bind(level),
               name.Width(0).Grow());
}

Template RequestTemplate() {
    return NodeTemplate("Clan request", [](const Ui::Node& root) {
        const Ref<ClanInviteEntry> row = root.Add<ClanInviteEntry>();
        // Captures by reference, which holds because the helper is called only while this builder
        // runs. The handler's type is left open so that a pointer to a member function can be
        // passed through.
        const auto answer = [&](std::string icon, std::string name, Color color, Ref<Entity>& field, auto handler) {
            return IconButton(std::move(icon))
                .Named(std::move(name))
                .Size(Theme::ListControlHeight)
                .Tint(color)
                .Bind(field)
                .OnClick(row, handler);
        };
        // Declining a request and withdrawing an invitation both call OnClickDeclineButton. They
        // are still two buttons with fields of their own, so the entry can show the one that suits
        // its list.
        const Ui::Node answers = Row(answer("check", "Accept request", Theme::Positive, row->acceptButton,
                                            &ClanInviteEntry::OnClickAcceptButton),
                                     answer("close", "Decline request", Theme::Negative, row->declineButton,
                                            &ClanInviteEntry::OnClickDeclineButton),
                                     answer("close", "Withdraw invitation", Theme::Negative, row->withdrawButton,
                                            &ClanInviteEntry::OnClickDeclineButton),
                                     Spinner(Theme::IconSize).Hidden().Bind(row->optionsLoading));
        const Ui::Node player =
            Player(row->levelImage, row->levelText,
                   NameAndDetail(Value().Literal().Bind(row->usernameText), Value().Bind(row->infoText)));
        // The loading spinner covers only the player's part of the row, while optionsLoading
        // stands among the answers. Only the second starts hidden, so a new row shows its spinner
        // until it is switched off.
        root.Children(ListRow()
                          .Background(Theme::Raised)
                          .Children(Stack(player.Bind(row->content),
                                          Spinner(Theme::IconSize).Anchor(At::Center).Bind(row->loading))
                                        .Grow(),
                                    answers));
    });
}

// The cover for missing permission comes last, so that it lies over both the list and the message
// for an empty one.
Ui::Node RequestList(ClanRequests::InviteUI& list, const Words& nobody, std::string icon) {
    return Stack(ScrollList().BindContent(list.listTransform),
                 EmptyState(nobody, std::move(icon)).Hidden().Bind(list.listEmpty),
                 NoPermissionCover().Hidden().Bind(list.permission))
        .Grow();
}

Ui::Node InviteWindow(Ref<ClanMemberInvitePanel>& field) {
    Ref<Ui::Popup> popup;
    const Ui::Node dialog = PopupDialog("Invite window", popup, 640);
    const Ref<ClanMemberInvitePanel> panel = field = dialog.Add<ClanMemberInvitePanel>();
    panel->window = popup;

    const Ui::Node search = IconButton("magnify")
                                .Plain()
                                .Bind(panel->searchButtons[0])
                                .OnClick(panel, &ClanMemberInvitePanel::OnClickSearchButton);
    const Ui::Node cancel = CancelSearchButton()
                                .Bind(panel->searchButtons[1])
                                .OnClick(panel, &ClanMemberInvitePanel::OnClickCancelSearchButton);
    const Ui::Node name = SearchField("friendSearchName", search, cancel)
                              .Bind(panel->searchInputfield)
                              .OnChange(panel, &ClanMemberInvitePanel::OnChangeSearchInputField)
                              .OnSubmit(panel, &ClanMemberInvitePanel::OnClickSearchButton);

    // This must stay a reference: the nodes below are bound into its fields, and with a copy the
    // panel's own memberPanel would stay unfilled.
    ClanMemberInvitePanel::ClanMemberInviteSearchUI& found = panel->memberPanel;
    // Accepting and declining share OnClickReplyInvite; the last argument tells them apart, true
    // for accept and false for decline.
    const Ui::Node actions = Row(Button("sendInvite", "email-outline")
                                     .Compact()
                                     .Named("Send clan invitation")
                                     .Bind(found.sent)
                                     .OnClick(panel, &ClanMemberInvitePanel::OnClickSentButton),
                                 Button("acceptFriend", "check")
                                     .Compact()
                                     .Bind(found.accept)
                                     .OnClick(panel, &ClanMemberInvitePanel::OnClickReplyInvite, true),
                                 Button("rejectFriend", "close")
                                     .Compact()
                                     .Bind(found.decline)
                                     .OnClick(panel, &ClanMemberInvitePanel::OnClickReplyInvite, false),
                                 Button("withdrawInvitation", "close")
                                     .Compact()
                                     .Bind(found.withdraw)
                                     .OnClick(panel, &ClanMemberInvitePanel::OnClickWithdrawButton));
    const Ui::Node result =
        ListRow().Children(Player(found.levelImage, found.levelText,
                                  Value().Strong().FontSize(Theme::HeadingText).Literal().Bind(found.username))
                               .Grow(),
                           actions);
    const Ui::Node info = Value().Muted().Wrapped().Centered().Bind(panel->infoText);
    // Result, message and spinner all start hidden. The fixed height of 136 keeps the window from
    // changing size as they come and go. The cover at the end lies over the whole dialog, the
    // spinner only in the result's place.
    return dialog.Children(
        DialogTitle("invitePlayer").Children(CloseButton().OnClick(panel, &ClanMemberInvitePanel::OnClickBackButton)),
        name,
        Column({.gap = Theme::WideGap}, result.Hidden().Bind(found.resultPanel), info.Hidden().Bind(panel->infoPanel),
               Spinner().Aligned(Align::Center).Hidden().Bind(panel->generalLoading))
            .Height(136),
        WaitingCover(found.loading));
}

}  // namespace

Ui::Node ClanRequestsPage(const MenuShell& shell, ClanManager& clan) {
    const Ref<ClanRequests> requests = shell.AddManager<ClanRequests>("Clan Manager");
    clan.tabs.push_back(requests);
    clan.requests = requests;
    requests->rowTemplate = RequestTemplate();
    shell.windows.Children(InviteWindow(requests->inviteMemberPanel));
    const Ui::Node invite = Button("sendInvite", "account-plus")
                                .Named("Invite a player")
                                .Bind(requests->inviteMemberButton)
                                .OnClick(requests, &ClanRequests::OnClickInviteMemberButton);
    // Both headings stand in rows of ControlHeight, though only the right one holds a button, so
    // the two lists begin at the same level. A width of 0 with Grow shares the page equally
    // between the columns.
    return Row({.gap = Theme::Margin, .align = Align::Stretch},
               Column({.gap = Theme::WideGap}, Row(Label("joinRequests").Heading().Grow()).Height(Theme::ControlHeight),
                      RequestList(requests->Incoming, "noJoinRequests", "account-multiple-plus"))
                   .Width(0)
                   .Grow(),
               Column({.gap = Theme::WideGap},
                      Row(Label("clanInvitations").Heading().Grow(), invite).Height(Theme::ControlHeight),
                      RequestList(requests->Sent, "noClanInvitations", "email-outline"))
                   .Width(0)
                   .Grow());
}

// Needs ClanRequests on the clan manager's entity already, because the dot is bound to a field of
// that component. The caller decides where it goes: it is anchored to the top right of its parent.
Ui::Node ClanRequestMarker(ClanManager& clan) {
    return Dot(16, Theme::Negative)
        .Named("Clan request marker")
        .Anchor(At::TopRight, Vec2(Theme::Gap))
        .Hidden()
        .Bind(clan.GetEntity().Get<ClanRequests>()->inviteRequestNotification);
}

}  // namespace Content
