/*
 * Builds the inbox: a page with the list of mails, a page for the opened mail lying over it, and
 * the lobby's button with its marker for new mail. The pages bind their nodes to InboxManager's ui
 * fields, and clicks on them go back to the manager. The rows are made from a template, and each
 * has an InboxListEntry that handles its own click. A mail shows either plain text or a clan's
 * invitation, both of which are built into the same page.
 */
#include "content/screens/social/inbox.h"

#include "content/screens/clan_badge.h"
#include "game/menu/inbox/inbox_list_entry.h"
#include "game/menu/inbox/inbox_manager.h"
#include "game/services/character/squad_badge_ui.h"

namespace Content {
namespace {

using namespace Kestrum::Morvask2::Inbox;
using Manager = Ref<InboxManager>;

Template MailRow() {
    return NodeTemplate("Mail", [](const Ui::Node& root) {
        // Added before the parts below, which bind to its fields. The badge starts hidden and the
        // picture doesn't, so a row shows the picture until the entry decides otherwise.
        const Ref<InboxListEntry> row = root.Add<InboxListEntry>();
        root.Children(ListRow()
                          .Background(Theme::Raised)
                          .Children(PictureBox().Size(Theme::IconSize).Bind(row->m_subjectImage),
                                    ClanBadge(Theme::ListControlHeight).Hidden().Bind(row->m_squadBadgeUI),
                                    Value().Literal().Grow().Bind(row->m_subject),
                                    Value().RightAligned().Width(120).Bind(row->m_date))
                          .Sound(SoundType::SubSelect)
                          .OnClick(row, &InboxListEntry::OnClick));
    });
}

Ui::Node ListPage(const Manager& manager) {
    InboxManager::UIElements& ui = manager->ui;
    const Ui::Node refresh =
        IconButton("refresh").Bind(ui.refreshButton).OnClick(manager, &InboxManager::OnClickRefreshButton);
    // The content, the loading state, the empty state and the failure share one place, and the
    // manager switches between them through their fields. The failure's text is bound separately
    // because the reason is known only when a request fails.
    const Ui::Node list =
        Stack(ScrollList().BindContent(ui.inboxListContent), LoadingState().Hidden().Bind(ui.inboxLoading),
              EmptyState("inboxEmpty").Bind(ui.inboxEmpty),
              FailedState(Raw()).Hidden().Bind(ui.inboxFailed, ui.inboxFailedText));
    return Page(TitleBar(BackButton().OnClick(manager, &InboxManager::CloseRequestInbox), "inbox").Children(refresh),
                Panel({.padding = Theme::WideGap}, list.Grow()).Grow())
        .Bind(ui.inboxMain);
}

/// The clan that invites, and the two answers.
Ui::Node Invitation(const Manager& manager) {
    // Used for both buttons and again for the size of the stack around them, so the two can't
    // drift apart.
    constexpr float AnswerWidth = 216;
    InboxManager::InboxContentUI& mail = manager->ui.inboxContentUI;
    const Ui::Node answers = Row({.gap = Theme::WideGap},
                                 Button("rejectFriend", "close")
                                     .Width(AnswerWidth)
                                     .Sound(SoundType::Negative)
                                     .OnClick(manager, &InboxManager::OnClickDeclineClanInvite),
                                 Button("acceptFriend", "check")
                                     .Primary()
                                     .Width(AnswerWidth)
                                     .OnClick(manager, &InboxManager::OnClickAcceptClanInvite));
    // The stack is as wide as two answers and the gap between them, 2 * 216 = 432 plus WideGap.
    // The spinner is centered in that same area, and the fixed size keeps the badge and names
    // above from moving when it takes the place of the answers.
    return Column({.gap = Theme::WideGap, .align = Align::Center, .justify = Align::Center},
                  ClanBadge(160).Bind(mail.squadBadgeUI), Value().Hero().Literal().Centered().Bind(mail.tag),
                  Value().Strong().FontSize(Theme::HeadingText).Literal().Centered().Bind(mail.clanName),
                  Stack(answers.Anchor(At::Center).Bind(mail.inviteOptions),
                        Spinner().Anchor(At::Center).Hidden().Bind(mail.loading))
                      .Size(2 * AnswerWidth + Theme::WideGap, Theme::ControlHeight));
}

Ui::Node MailPage(const Manager& manager) {
    InboxManager::InboxContentUI& mail = manager->ui.inboxContentUI;
    // Bound so that the manager can reach the button for the mail on show, as well as being told
    // of the click.
    const Ui::Node remove = Button("deleteMail", "delete")
                                .Danger()
                                .MinWidth(200)
                                .Bind(mail.deleteButton)
                                .OnClick(manager, &InboxManager::OnClickDeleteMail);
    const Ui::Node head =
        Column({.gap = 4}, Value().Strong().FontSize(Theme::HeadingText).Literal().Wrapped().Bind(mail.subject),
               Value().Caption().Bind(mail.info));
    // The text and the invitation are stacked, and only the invitation starts hidden. The manager
    // has to switch both mail.scroll and mail.clanContentGroup when a mail is opened, or one would
    // lie over the other.
    return Page(
               TitleBar(BackButton().OnClick(manager, &InboxManager::OnClickCloseMailConent), "inbox").Children(remove),
               Panel({.gap = Theme::WideGap, .padding = Theme::Margin}, head, Divider(),
                     Stack(ScrollList().Children(Value().Literal().Wrapped().Bind(mail.contentText)).Bind(mail.scroll),
                           Invitation(manager).Hidden().Bind(mail.clanContentGroup))
                         .Grow())
                   .Grow())
        .Faded()
        .Bind(manager->ui.inboxContent);
}

}  // namespace

void BuildInbox(const MenuShell& shell) {
    const Manager manager = shell.AddManager<InboxManager>("Inbox Manager");
    manager->mainManager = shell.menu;
    // Has to be in place before the manager fills the list, because its rows are made from this
    // template.
    manager->ui.rowTemplate = MailRow();
    // Both pages belong to one panel, so going from the list to a mail and back doesn't involve
    // the menu's panels.
    shell.AddPanel(Stack(ListPage(manager), MailPage(manager)), {.panelName = InboxManager::PanelName});
    // The button calls the manager and not the menu's OpenPanel, so that opening the inbox goes
    // through OpenRequestInbox.
    shell.entries.Children(
        MenuButton("inbox", "inbox")
            .Children(Dot(16, Theme::Negative).Named("Mail marker").Hidden().Bind(manager->ui.notificationIcon))
            .OnClick(manager, &InboxManager::OpenRequestInbox));
}

}  // namespace Content
