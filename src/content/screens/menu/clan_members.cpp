/*
 * Builds the clan menu's member page: the searchable list, the chosen member's card with its
 * actions, and two windows, one for changing a role and one that shows the card at double size.
 * ClanMembersPage makes the ClanMembers component first, because the builders bind their nodes
 * into its fields and send clicks back to its methods. Rows and cards carry components of their
 * own, so one layout serves several places. The two covers at the end stand outside the unnamed
 * namespace, where other clan pages can use them.
 */
#include "game/menu/clan/clan_members.h"

#include "content/screens/clan_badge.h"
#include "content/screens/menu/clan_face.h"
#include "content/screens/search_field.h"
#include "game/menu/clan/clan_card_ui.h"
#include "game/menu/clan/clan_manager.h"
#include "game/menu/clan/clan_member_entry.h"
#include "game/menu/clan/clan_member_role_manage.h"
#include "game/menu/clan/clan_role_entry.h"
#include "game/services/character/squad_badge_ui.h"
#include "game/services/input/touchpad.h"

namespace Content {
namespace {

using namespace Kestrum::Morvask2::Clan;
using Members = Ref<ClanMembers>;

// At normal size the card is 320 by 304; LargeCard scales the same card by 2, which makes it 640
// by 608. The width also sets that of the column with the action buttons.
constexpr Vec2 CardSize{320, 304};
constexpr float LargeCardScale = 2;

// Puts the component on the node it is given, so it works both as the builder of a template and
// for a row placed by hand. The component has to be added before the children, since they are
// bound to its fields.
Ui::Node MemberRow(const Ui::Node& root) {
    const Ref<ClanMemberEntry> row = root.Add<ClanMemberEntry>();
    return root.Children(ListRow()
                             .MinHeight(Theme::ControlHeight)
                             .Background(Theme::Raised)
                             .Children(PictureBox().Size(Theme::IconSize).Bind(row->rankImage),
                                       Value().Strong().Width(32).Bind(row->levelText),
                                       Value().Strong().Literal().Width(0).Grow().Bind(row->usernameText),
                                       Value().Literal().RightAligned().Width(128).Bind(row->roleText),
                                       Highlight().Bind(row->highlight))
                             .Sound(SoundType::SubSelect)
                             .OnClick(row, &ClanMemberEntry::OnClick));
}

/// A member's card. It looks like stiff plastic, lit in the colour of his role.
Ui::Node MemberCard() {
    // Each call makes a new node with its own ClanCardUI, so the card on the page and the one in
    // the large view have to be filled separately.
    const Ui::Node root("Clan card");
    const Ref<ClanCardUI> card = root.Add<ClanCardUI>();
    const Ui::Node clan =
        Row({.gap = Theme::WideGap}, ClanBadge(80).Bind(card->squadBadgeUI),
            Column({.gap = 0}, Value().Strong().FontSize(Theme::TitleText).Literal().Bind(card->clanTag),
                   Value().Literal().Bind(card->clanName))
                .Grow(),
            Photo().Size(40, 28).Aligned(Align::Start).Bind(card->countryFlagImage));
    const Ui::Node soldier = Row(
        PictureBox().Size(40).Bind(card->rankImage), Value().Strong().FontSize(Theme::HeadingText).Bind(card->rankText),
        Value().Strong().FontSize(Theme::TitleText).Literal().Width(0).Grow().Bind(card->username));
    const Ui::Node role = Row(PictureBox().Size(Theme::IconSize).Bind(card->roleImage),
                              Value().Strong().Literal().Width(0).Grow().Bind(card->roleText));
    const Ui::Node since = Row(Label("memberSince").Caption().Grow(),
                               Value().Strong().FontSize(Theme::SmallText).Bind(card->joinDateText));
    // The white block goes in first so that the texts lie over it. At an alpha of 0.28 the raised
    // background still shows through it. Both use a radius of 12, or the block's corners would not
    // match the card's.
    return root.Size(CardSize.x, CardSize.y)
        .Background(Theme::Raised)
        .FadeTo(Theme::Ink)
        .Border(Theme::Line)
        .Radius(12)
        .Children(Block(Colors::White).FadeTo(Colors::Clear).Radius(12).Bind(card->cardBackground).Alpha(0.28f),
                  Column({.gap = Theme::Gap, .padding = Theme::WideGap, .justify = Align::Stretch}, clan, soldier, role,
                         since, Value().Caption().Literal().Bind(card->userIdText)));
}

Ui::Node MemberSearch(const Members& members) {
    ClanMembers::MembersTabUI& ui = members->ui;
    // Index 0 is the button that searches and index 1 the one that cancels; the array tells them
    // apart by position alone.
    const Ui::Node search =
        IconButton("magnify").Plain().Bind(ui.searchIcons[0]).OnClick(members, &ClanMembers::OnClickSearhMemberButton);
    const Ui::Node cancel =
        CancelSearchButton().Bind(ui.searchIcons[1]).OnClick(members, &ClanMembers::OnClickCancelSearchMemberButton);
    return SearchField("memberSearch", search, cancel)
        .Bind(ui.searchInputfield)
        .OnChange(members, &ClanMembers::OnChangeSearchInputfield)
        .OnSubmit(members, &ClanMembers::OnClickSearhMemberButton);
}

// Four layers share one place: the full list, the single found row, the loading sign and the
// message for an unknown user. Only the full list starts visible, and each layer has its own field
// for switching. The own row and the search field stand outside the stack, so they stay whichever
// layer shows.
Ui::Node MemberList(const Members& members) {
    ClanMembers::MembersTabUI& ui = members->ui;
    const Ui::Node all = Column(ScrollList().BindContent(ui.allMembersListTransform),
                                Button("showMoreMembers", "chevron-down")
                                    .Compact()
                                    .Hidden()
                                    .Bind(ui.showMore)
                                    .OnClick(members, &ClanMembers::OnClickShowMoreMemberButton));
    const Ui::Node found = Column(MemberRow(Ui::Node("Found member")).Bind(ui.searchedMember));
    return Column(
        Row({.gap = Theme::WideGap}, Value().Heading().Grow().Bind(ui.totalMembers), MemberSearch(members).Width(232)),
        MemberRow(Ui::Node("Own row")).Bind(ui.himselfUI), Divider(),
        Stack(all.Bind(ui.allMemberList), found.Hidden().Bind(ui.searchMemberList),
              LoadingState().Hidden().Bind(ui.memberListLoading),
              EmptyState("userNotFound", "account-search").Hidden().Bind(ui.memberListInfo))
            .Grow());
}

Ui::Node ChosenMember(const Members& members) {
    ClanMembers::MembersTabUI& ui = members->ui;
    const Ui::Node card = MemberCard().Bind(ui.clanCardUI).Sound(SoundType::SubSelect);
    card.OnClick(members, &ClanMembers::OnClickDetailViewClanCard);
    const Ui::Node actions = ButtonRow(
        Button("manageMember").Bind(ui.manageMemberButton).OnClick(members, &ClanMembers::OnClickManageMember),
        Button("kickMember").Danger().Bind(ui.kickMemberButton).OnClick(members, &ClanMembers::OnClickKickMember),
        Button("leaveClan", "logout")
            .Danger()
            .Bind(ui.leaveClanButton)
            .OnClick(members, &ClanMembers::OnClickLeaveClan));
    return Column({.gap = Theme::WideGap}, card, actions).Width(CardSize.x);
}

Ui::Node LargeCard(const MenuShell& shell, Ref<ClanCardDetailUI>& field) {
    const Ui::Node view = Block(Theme::Shade).Named("Large card").Floating().Blocking().PopupAnimator();
    const Ref<ClanCardDetailUI> detail = field = view.Add<ClanCardDetailUI>();
    detail->window = view.Add<Ui::Popup>();
    detail->pad = view.Add<Kestrum::InputSystem::Touchpad>();
    // The touchpad has to be registered here as well as kept in the detail. The menu's entity must
    // already carry UITouchInput when the page is built.
    shell.menu->GetEntity().Get<Kestrum::InputSystem::UITouchInput>()->touchpads.push_back(detail->pad);
    const Ui::Node card = MemberCard().Anchor(At::Center).Bind(detail->clanCard, detail->cardTransform);
    // Scaling the entity enlarges texts, pictures and gaps alike. The close button is a child of
    // the view, not of the card, so it keeps its normal size.
    card.GetEntity().SetLocalScale(Vec3(LargeCardScale));
    return view.Children(
        card,
        CloseButton().Anchor(At::TopRight, Vec2(Theme::Margin)).OnClick(detail, &ClanCardDetailUI::OnClickCloseButton));
}

// ---- A member's role

Template RoleChoiceTemplate() {
    // The builder captures nothing, so it can be kept and run later; every run gives the new node
    // its own ClanRoleEntry.
    return NodeTemplate("Role", [](const Ui::Node& root) {
        const Ref<ClanRoleEntry> row = root.Add<ClanRoleEntry>();
        root.Children(
            ListRow()
                .MinHeight(Theme::ControlHeight)
                .Children(PictureBox().Size(Theme::IconSize).Bind(row->rolePermissionIcon),
                          NameAndDetail(Value().Literal().Bind(row->roleName), Value().Bind(row->rolePermissionText)),
                          Highlight().Bind(row->highlight))
                .Sound(SoundType::SubSelect)
                .OnClick(row, &ClanRoleEntry::OnClickRole));
    });
}

Ui::Node RoleWindow(const MenuShell& shell, Ref<ClanMemberRoleManage>& field) {
    constexpr float ListHeight = 360;
    // PopupDialog fills this reference while it makes the dialog, so it can be passed on to the
    // window only after that call.
    Ref<Ui::Popup> popup;
    const Ui::Node dialog = PopupDialog("Role window", popup, 760);
    const Ref<ClanMemberRoleManage> window = field = dialog.Add<ClanMemberRoleManage>();
    window->window = popup;
    window->mainManager = shell.menu;
    window->rolePrefab = RoleChoiceTemplate();

    const Ui::Node chosen =
        Row({.gap = Theme::WideGap}, PictureBox().Size(40).Bind(window->currentRoleImage),
            NameAndDetail(Value().Literal().Bind(window->currentRoleName), Value().Bind(window->currentRoleDesp)));
    const Ui::Node warning = Row(Icon("alert").Tint(Theme::Accent), Label("transferLeadershipInfo").Wrapped().Grow());
    const Ui::Node give = Button("giveRole")
                              .Primary()
                              .Bind(window->updateRoleButton)
                              .OnClick(window, &ClanMemberRoleManage::OnClickUpdateButton);
    // The spacer takes up the room that is left, which keeps the button at the bottom whether or
    // not the warning shows.
    const Ui::Node side = Column({.gap = Theme::WideGap}, chosen,
                                 warning.Hidden().Bind(window->clanOwnerTransferNotification), Spacer(), give);
    return dialog.Children(
        Row({.gap = Theme::WideGap},
            Value().Strong().FontSize(Theme::TitleText).Literal().Width(0).Grow().Bind(window->usernameText),
            CloseButton().OnClick(window, &ClanMemberRoleManage::OnClickBackButton)),
        Row({.gap = Theme::Margin, .align = Align::Stretch},
            ScrollList().BindContent(window->roleListTransform).Width(0), side.Width(0).Grow())
            .Height(ListHeight),
        WaitingCover(window->loading));
}

}  // namespace

Ui::Node ClanMembersPage(const MenuShell& shell, ClanManager& clan) {
    // ClanRequestsPage gives the same manager name, and ClanRequestMarker looks for its component
    // on the clan manager's entity, so these names have to agree.
    const Members members = shell.AddManager<ClanMembers>("Clan Manager");
    clan.tabs.push_back(members);
    members->mainManager = shell.menu;
    members->ui.clanMemberPrefab = NodeTemplate("Clan member", &MemberRow);
    shell.windows.Children(RoleWindow(shell, members->clanMemberRoleManage),
                           LargeCard(shell, members->clanCardDetailUI));
    // C++ doesn't fix which of these two calls runs first. That does no harm, as they bind
    // different fields of the component.
    return Row({.gap = Theme::Margin, .align = Align::Stretch}, MemberList(members).Width(0).Grow(),
               ChosenMember(members));
}

// Starts hidden; the owner gets the entity through the field and switches it. Add it as the last
// child, as the role window does, so that it lies over the rest.
Ui::Node WaitingCover(Ref<Entity>& field) {
    return Stack(Spinner().Anchor(At::Center)).Floating().Background(Theme::Panel).Blocking().Hidden().Bind(field);
}

Ui::Node NoPermissionCover() {
    return Stack(EmptyState("noClanPermission", "lock")).Named("No permission").Background(Theme::Raised).Blocking();
}

}  // namespace Content
