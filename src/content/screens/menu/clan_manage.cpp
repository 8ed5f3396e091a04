/*
 * Builds the page on which a clan is run, with three tabs for its details, its roles and its
 * announcement. Each tab's function creates a component through the shell, adds it to clan.tabs,
 * and binds the nodes it lays out to that component's fields and handlers. Loading, saving and
 * checking of permissions happen in those components, which show or hide the covers made here.
 * ClanManagePage puts the three pages in one stack and gives each a button in the bar above.
 */
#include "content/screens/clan_badge.h"
#include "content/screens/menu/clan_face.h"
#include "game/base/ui/game_colors.h"
#include "game/menu/clan/clan_announcement.h"
#include "game/menu/clan/clan_info_form.h"
#include "game/menu/clan/clan_manager.h"
#include "game/menu/clan/clan_role_entry.h"
#include "game/menu/clan/clan_roles.h"
#include "game/services/character/squad_badge_ui.h"
#include "rules/clan_limits.h"

namespace Content {
namespace {

using namespace Kestrum::Morvask2::Clan;
using Kestrum::Morvask2::GameColors;

// One role in the list. Each row that is built carries its own ClanRoleEntry, and both buttons
// report to that entry, so the handlers know their role without an index.
Template RoleRowTemplate() {
    return NodeTemplate("Role", [](const Ui::Node& root) {
        const Ref<ClanRoleEntry> row = root.Add<ClanRoleEntry>();
        // The captures by reference are sound because the helper is used only while this row is
        // being built. What stays behind in the button is `row` and the handler, as OnClick
        // receives them.
        const auto action = [&](const char* icon, const char* name, auto handler) {
            return IconButton(icon).Named(name).Size(Theme::ListControlHeight).OnClick(row, handler);
        };
        // The delete button has a slot of fixed size around it, and deleteButtonObject is the
        // button, not the slot. Hiding it for a role therefore leaves a gap, and the pencils stay
        // in line from row to row. To hide both actions there is optionsPanel.
        const Ui::Node options = Row(action("pencil", "Edit role", &ClanRoleEntry::OnClickEditRole),
                                     Stack(action("delete", "Delete role", &ClanRoleEntry::OnClickDeleteRole)
                                               .Tint(Theme::Negative)
                                               .Bind(row->deleteButtonObject))
                                         .Size(Theme::ListControlHeight));
        root.Children(
            ListRow()
                .Background(Theme::Raised)
                .Children(PictureBox().Size(Theme::IconSize).Bind(row->rolePermissionIcon),
                          NameAndDetail(Value().Literal().Bind(row->roleName), Value().Bind(row->rolePermissionText)),
                          IconLabel("account-multiple").Width(96).Bind(row->roleTotalMemberText),
                          options.Bind(row->optionsPanel)));
    });
}

// The window for creating or editing a role. `window` is a reference, since the Bind calls have to
// fill the fields inside `roles`.
Ui::Node RoleEditWindow(const Ref<ClanRoles>& roles) {
    ClanRoles::RoleEditWindowUI& window = roles->editWindow;
    // The entries of infoRefs explain the segments by position, so both lists need the same order:
    // the second segment, "commander", goes with "commanderInfo".
    const Ui::Node levels = Segmented({"unauthorized", "commander", "seniorCommander"})
                                .With<Kestrum::UI::TripleSelectionUI>([](Kestrum::UI::TripleSelectionUI& selection) {
                                    selection.info = true;
                                    selection.infoRefs = {"unauthorizedInfo", "commanderInfo", "seniorCommanderInfo"};
                                })
                                .Bind(window.permissionSelection);
    // This reads permissionSelection, which the Bind at the end of `levels` has just set. Built
    // the other way round, it would go through a reference that is still empty.
    const Ui::Node explanation = Paragraph(Raw()).Bind(window.permissionSelection->infoText);
    // Choice and explanation form one panel, so that they can be hidden together where the
    // leader's or the default role's paragraph is shown instead. The minimum height keeps short
    // explanations from shrinking the window.
    const Ui::Node rights =
        Column({.gap = Theme::WideGap}, levels, explanation).MinHeight(112).Bind(window.permissionSelectionPanel);
    return PopupDialog("Role editor", window.window, 684)
        .Children(DialogTitle("editRole")
                      .Bind(window.title)
                      .Children(CloseButton().OnClick(roles, &ClanRoles::OnClickCancelEditRoleButton)),
                  TextField("roleName")
                      .Limit(LongestRoleName)
                      .Bind(window.roleName)
                      .OnChange(roles, &ClanRoles::OnChangeRoleName),
                  ColorPicker(GameColors::ClanRoles, RoleColorCount).Bind(window.colors), rights,
                  Paragraph("leaderInfo").Hidden().Bind(window.clanOwnerRolePermissionPanel),
                  Paragraph("defaultRoleInfo").Hidden().Bind(window.standartMemberPermissionPanel),
                  Value().Tint(Theme::NegativeText).Height(Theme::HeadingText).Bind(window.info),
                  Button("saveChanges").Primary().OnClick(roles, &ClanRoles::OnClickSaveRoleButton),
                  WaitingCover(window.loading));
}

// The tab for badge, flag, description and entry rules. Tag and name are plain values here, so
// they can be seen but not edited. The form is made through the shell instead of being added to
// the returned node.
Ui::Node ClanInfoPage(const MenuShell& shell, ClanManager& clan) {
    const Ref<ClanInfoForm> form = shell.AddManager<ClanInfoForm>("Clan Manager");
    clan.tabs.push_back(form);
    form->clanManager = clan;

    const Ui::Node badge = Stack(ClanBadge(112).Anchor(At::Center).Bind(form->squadBadge),
                                 Icon("pencil").Muted().Anchor(At::BottomRight, Vec2(Theme::Gap)))
                               .Named("Edit badge")
                               .Background(Theme::Raised)
                               .Border(Theme::Line)
                               .Size(144)
                               .OnClick(form, &ClanInfoForm::OnClickEditCurrentSquadIcon);
    const Ui::Node flag = Stack(Photo().Size(72, 48).Anchor(At::Center).Bind(form->regionImage),
                                Icon("pencil").Muted().Anchor(At::BottomRight, Vec2(Theme::Gap)))
                              .Named("Change clan flag")
                              .Background(Theme::Raised)
                              .Border(Theme::Line)
                              .Size(144, 80)
                              .OnClick(form, &ClanInfoForm::OnClickCurrentChangeFlagButton);
    // The tag takes the width it needs, and the name gets the rest: with a width of 0 and Grow,
    // its length does not widen the row.
    const Ui::Node name =
        Row(Value().Heading().Literal().Tint(Theme::Accent).Bind(form->tag),
            Value().Strong().FontSize(Theme::HeadingText).Literal().Width(0).Grow().Bind(form->clanName));
    // The same controls and limits as on the page for founding a clan, so a value accepted there
    // also fits here. Changes are not sent as they are made; the button at the bottom calls the
    // handler for saving.
    const Ui::Node fields =
        Column({.gap = Theme::Gap}, name,
               TextField("clanDescription").Lines(3).Limit(LongestDescription).Bind(form->description),
               SettingRow("clanEntry", Segmented({"everyone", "invitation", "closedUpper"}).Bind(form->appType)),
               SettingRow("clanMinimumRank",
                          NumberPicker(LowestMinimumLevel, HighestMinimumLevel, FoundingRank).Bind(form->levelLimit)),
               Spacer(),
               Button("saveChanges")
                   .Primary()
                   .Width(240)
                   .Aligned(Align::End)
                   .OnClick(form, &ClanInfoForm::OnClickClanInfoSaveButton));
    // The covers come after the content in the stack so that they lie on top of it. WaitingCover
    // fills form->loadingPanel itself through its reference parameter, whereas NoPermissionCover
    // takes no field and is bound here, hidden at first.
    return Stack(Row({.gap = Theme::Margin, .align = Align::Stretch}, Column({.gap = Theme::WideGap}, badge, flag),
                     fields.Grow()),
                 WaitingCover(form->loadingPanel), NoPermissionCover().Hidden().Bind(form->permissionPanel));
}

// The tab that lists the roles. Unlike the form for the details, this component is given the menu
// and a template for its rows; the rows themselves go into roleListTransform, which is empty here.
Ui::Node ClanRolesPage(const MenuShell& shell, ClanManager& clan) {
    const Ref<ClanRoles> roles = shell.AddManager<ClanRoles>("Clan Manager");
    clan.tabs.push_back(roles);
    roles->mainManager = shell.menu;
    roles->clanRoleEntryPrefab = RoleRowTemplate();
    // The editor goes to the shell's windows, not into this page, so it is not confined to the
    // space of the tab.
    shell.windows.Children(RoleEditWindow(roles));
    return Column(
        {.gap = Theme::WideGap},
        Row(Value().Heading().Grow().Bind(roles->rolesCountText),
            Button("createRole", "plus").Bind(roles->addRoleButton).OnClick(roles, &ClanRoles::OnClickCreateRoleButton))
            .Height(Theme::ControlHeight),
        ScrollList().BindContent(roles->roleListTransform));
}

// The tab for writing to the whole clan. The hint has zero width with Grow, so it wraps in the
// space beside the button, which keeps its 240.
Ui::Node ClanAnnouncementPage(const MenuShell& shell, ClanManager& clan) {
    const Ref<ClanAnnouncement> announcement = shell.AddManager<ClanAnnouncement>("Clan Manager");
    clan.tabs.push_back(announcement);
    return Stack(Column({.gap = Theme::WideGap},
                        TextField("announcementHint")
                            .Lines(8)
                            .Limit(LongestAnnouncement)
                            .Bind(announcement->announcementInputfield),
                        Row({.gap = Theme::WideGap}, Paragraph("announcementLongInfo").Width(0).Grow(),
                            Button("publishAnnouncement", "bullhorn")
                                .Primary()
                                .Width(240)
                                .OnClick(announcement, &ClanAnnouncement::SaveAndPublishAnnouncementButton))),
                 WaitingCover(announcement->loading), NoPermissionCover().Hidden().Bind(announcement->permissionPanel));
}

}  // namespace

// The tab manager sits on the page itself and is also stored in clan.ui, where the rest of the
// clan panel can reach it.
Ui::Node ClanManagePage(const MenuShell& shell, ClanManager& clan) {
    const Ui::Node page = Column({.gap = Theme::WideGap});
    const Ref<Kestrum::UI::TabManager> manager = clan.ui.manageTabManager = page.Add<Kestrum::UI::TabManager>();
    const Ui::Node bar = Row({.gap = 0}).Background(Theme::Raised).Border(Theme::Line);
    const Ui::Node pages = Stack();
    // All three pages are built before the loop's first pass. The elements of a braced list are
    // evaluated from left to right, so clan.tabs receives details, roles and announcement in this
    // order. Reordering the tabs here thus also reorders clan.tabs.
    for (const Tab& tab : {Tab{"ClanInfo", "clanInfo", ClanInfoPage(shell, clan)},
                           Tab{"ClanRole", "clanRoles", ClanRolesPage(shell, clan)},
                           Tab{"Announcement", "announcement", ClanAnnouncementPage(shell, clan)}}) {
        bar.Children(TabButton(manager, tab).Height(Theme::ListControlHeight).Grow());
        pages.Children(tab.page);
    }
    return page.Children(bar, pages.Grow());
}

}  // namespace Content
