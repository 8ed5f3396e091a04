/*
 * Keeps a copy of the player's stored mails in memory and draws it as rows, with one mail opened
 * on a page of its own. The listener and the manual refresh both hand their data to WorkInboxData,
 * which replaces inboxValueList; RefreshInboxList then builds the rows and notes in listedMails
 * what they show. Comparing the two lists therefore tells whether the rows are out of date.
 * currentViewMailID decides which page is visible, so code that needs the open mail's id must read
 * it before the mail is closed.
 */
#include "game/menu/inbox/inbox_manager.h"

#include <algorithm>
#include <tuple>

#include "engine/core/log.h"
#include "engine/ui/ui.h"
#include "game/base/framework/events.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/extension_methods.h"
#include "game/base/ui/main_menu_notification.h"
#include "game/menu/inbox/inbox_list_entry.h"
#include "game/menu/shell/main_manager.h"
#include "game/services/character/squad_badge_ui.h"
#include "game/services/gateway/clan_gateway.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/record/user_data.h"

namespace Kestrum::Morvask2::Inbox {

using Kestrum::UI::MainMenuNotification;
using Kestrum::UI::PlayerNotificationType;

void InboxManager::OnStart() {
    Events::Get().PanelChanged.Add(this, &InboxManager::OnPanelChanged);
    Events::Get().MainMenuClosed.Add(this, &InboxManager::UninitiliazeInbox);
    mainManager->signOutBegan.Add(this, &InboxManager::UninitiliazeInbox);
    InitiliazeInbox();
}

// ---- The stored mails

void InboxManager::InitiliazeInbox() {
    // An attached listener is kept, so a second call does not subscribe twice. After
    // UninitiliazeInbox, a call attaches a new one.
    if (inboxQuery.IsAttached()) {
        return;
    }
    inboxQuery = Database().OnValue(OwnPath(UserTree::Inbox), [this](const Result<Cloud::Snapshot>& inbox) {
        if (inbox) {
            OnChangeInboxValue(*inbox);
        } else {
            // The lists are left as they are, so the mails received last stay on show.
            Log::Warning("The inbox can no longer be followed: {}", inbox.Failure().message);
        }
    });
}

// Stops a running refresh too, which would otherwise go on to change the lists and the panel. The
// mails already in memory are kept.
void InboxManager::UninitiliazeInbox() {
    inboxQuery.Detach();
    refresh.Stop();
}

void InboxManager::OnChangeInboxValue(const Cloud::Snapshot& inbox) {
    // Taken before WorkInboxData, which clears currentViewMailID if the open mail is no longer
    // stored.
    const bool isReading = !currentViewMailID.empty();
    WorkInboxData(inbox);
    // Rows are rebuilt only after a change, because rebuilding them interrupts a tap.
    if (inboxValueList == listedMails || refresh.IsRunning()) {
        // A running refresh has already removed the rows, and ends by building them again or by
        // showing a failure.
        return;
    }
    // If a mail was open until now, the player cannot be tapping a row, so the list is rebuilt at once.
    if (isReading) {
        RefreshInboxList();
    } else {
        // The callback reads inboxValueList when it runs, so it also draws mails that arrived
        // after the request.
        renewal.Request(*this, refresh, [this] { RefreshInboxList(); });
    }
}

// Replaces the mails and, through the reference, the clan gateway's own list of inviting clans.
// That list keeps the stored order, while the mails are sorted.
void InboxManager::WorkInboxData(const Cloud::Snapshot& inbox) {
    std::vector<std::string>& invitations = DBManager::Instance()->clans->IncomingInviteClanIds;
    invitations.clear();
    inboxValueList.clear();
    for (const Cloud::Snapshot& stored : inbox.Children()) {
        if (const std::optional<InboxMail> mail = ReadMail(stored)) {
            inboxValueList.push_back(*mail);
            if (mail->IsClanInvitation()) {
                invitations.push_back(mail->id);
            }
        } else {
            // A malformed mail is skipped, so the others are still listed.
            Log::Warning("The mail {} is malformed", stored.Key());
        }
    }
    // Of two mails with the same time, the one with the later key is newer.
    const auto arrival = [](const InboxMail& mail) { return std::tie(mail.sentTime, mail.id); };
    // Compares the time first and then the key, both descending: (100, a), (200, b), (200, c)
    // become c, b, a.
    std::ranges::sort(inboxValueList, std::greater(), arrival);

    // Closes the open mail if it was removed elsewhere. With no mail open this runs as well, and
    // merely shows the list page again.
    if (std::ranges::count(inboxValueList, currentViewMailID, &InboxMail::id) == 0) {
        OnClickCloseMailConent();
    }
}

// ---- The panel

bool InboxManager::IsInboxOpen() const {
    return mainManager->currentActivePanel == PanelName;
}

void InboxManager::OpenRequestInbox() {
    mainManager->OpenPanel(PanelName);
}

void InboxManager::CloseRequestInbox() {
    mainManager->OpenPanel(Panels::Lobby);
}

/// Does nothing unless the inbox was opened or closed, because tab bars raise `PanelChanged` too.
void InboxManager::OnPanelChanged() {
    const bool isOpen = IsInboxOpen();
    // The exchange stores the new state and returns the old one, so equal values mean that the
    // inbox was neither opened nor closed.
    if (std::exchange(wasOpen, isOpen) == isOpen) {
        return;
    }
    // Stopping a refresh leaves the loading state on the panel. RefreshInboxList below sets it
    // back to Loaded, which also frees the refresh button.
    refresh.Stop();
    OnClickCloseMailConent();
    RefreshInboxList();
}

// Also runs while the panel is closed. It then only removes the rows, but still updates
// listedMails and the unread marker.
void InboxManager::RefreshInboxList() {
    ui.inboxListContent->DestroyChildren();
    if (IsInboxOpen()) {
        for (const InboxMail& mail : inboxValueList) {
            Instantiate(ui.rowTemplate, {.parent = ui.inboxListContent}).Get<InboxListEntry>()->Setup(mail, *this);
        }
    }
    listedMails = inboxValueList;
    ShowState(ListState::Loaded);
    ui.notificationIcon->SetActive(std::ranges::count(inboxValueList, false, &InboxMail::isRead) > 0);
}

// If mails are loaded, none of the three indicators is visible, because the rows speak for
// themselves.
void InboxManager::ShowState(ListState state) {
    ui.inboxLoading->SetActive(state == ListState::Loading);
    ui.inboxEmpty->SetActive(state == ListState::Loaded && inboxValueList.empty());
    ui.inboxFailed->SetActive(state == ListState::Failed);
    ui.refreshButton->SetInteractable(state != ListState::Loading);
}

void InboxManager::OnClickRefreshButton() {
    if (!refresh.IsRunning()) {
        // The routine is kept so that OnPanelChanged and UninitiliazeInbox can stop it, and
        // OnChangeInboxValue can hold back while it runs.
        refresh = Start(RefreshInboxData());
    }
}

// Clears the rows but not inboxValueList, so after a failure the earlier mails are still in
// memory.
Task<> InboxManager::RefreshInboxData() {
    ui.inboxListContent->DestroyChildren();
    ShowState(ListState::Loading);
    if (!co_await DBManager::Instance()->CheckInternetConnectionIfEnabled()) {
        ShowFailure("internetFaildInfo");
        co_return;
    }
    const auto inbox = co_await ReadNode(OwnPath(UserTree::Inbox), "The inbox could not be read:");
    if (!inbox) {
        ShowFailure("at1");
        co_return;
    }
    WorkInboxData(*inbox);
    RefreshInboxList();
}

void InboxManager::ShowFailure(std::string_view infoKey) {
    ui.inboxFailedText->SetText(LocalizationSystem::GetLocalisedValue(infoKey));
    ShowState(ListState::Failed);
}

// ---- One mail

void InboxManager::OnClickMail(std::string mailId, const std::optional<Clan::Profile>& clanProfile) {
    const auto mail = std::ranges::find(inboxValueList, mailId, &InboxMail::id);
    // Ignores a tap while another mail is open, or on a row whose mail has been dropped from the
    // list since it was built.
    if (!currentViewMailID.empty() || mail == inboxValueList.end()) {
        return;
    }
    currentViewMailID = mailId;
    ui.inboxContentUI.subject->SetLiteral(clanProfile ? InvitationSubject(clanProfile->Summary) : mail->subject);
    ui.inboxContentUI.clanContentGroup->SetActive(clanProfile.has_value());
    ui.inboxContentUI.deleteButton->SetActive(!clanProfile);
    if (clanProfile) {
        ui.inboxContentUI.squadBadgeUI->SetAll(clanProfile->Details.Icon);
        ui.inboxContentUI.tag->SetLiteral(ExtensionMethods::ToTag(clanProfile->Summary.Tag));
        ui.inboxContentUI.clanName->SetLiteral(clanProfile->Summary.Name);
        // Brings back the answer buttons, which may still be hidden from an earlier invitation.
        ShowAnswering(false);
    }
    ui.inboxContentUI.info->SetLiteral(mail->sender + " | " + SentDate(*mail));
    ui.inboxContentUI.contentText->SetLiteral(mail->content);
    // Ends any leftover scrolling of the previous mail first, so that it cannot carry the new one
    // away from its start.
    ui.inboxContentUI.scroll->StopMovement();
    ui.inboxContentUI.scroll->ScrollToStart();
    ui.inboxMain->SetVisible(false);
    ui.inboxContent->SetVisible(true);
    if (!mail->isRead) {
        // Marked here without waiting for the server, so RefreshInboxList updates the marker at
        // once. A later report with the same mails then equals listedMails and causes no further
        // rebuild.
        mail->isRead = true;
        Database().Set(OwnPath(UserTree::Inbox) / mailId / "IsRead", 1);
        RefreshInboxList();
    }
}

void InboxManager::OnClickCloseMailConent() {
    currentViewMailID.clear();
    ui.inboxContent->SetVisible(false);
    ui.inboxMain->SetVisible(true);
}

// ---- An invitation into a clan

void InboxManager::ShowAnswering(bool isAnswering) {
    ui.inboxContentUI.inviteOptions->SetActive(!isAnswering);
    ui.inboxContentUI.loading->SetActive(isAnswering);
}

Task<> InboxManager::OnClickAcceptClanInvite() {
    if (!UserData::Instance()->GetClan().empty()) {
        MainMenuNotification::SendNotification(LocalizationSystem::GetLocalisedValue("alreadyInClan"),
                                               PlayerNotificationType::negative);
        co_return;
    }
    ShowAnswering(true);
    // The id of the open mail doubles as the clan's id, so it is all that the gateway is given.
    FinishClanInviteProgress(co_await DBManager::Instance()->clans->AcceptClanInvite(currentViewMailID), "joinedClan");
}

Task<> InboxManager::OnClickDeclineClanInvite() {
    ShowAnswering(true);
    FinishClanInviteProgress(co_await DBManager::Instance()->clans->DeclineClanInvite(currentViewMailID),
                             "successInfo");
}

/// Tells the player whether his answer was stored. If it was not, the invitation stays open.
void InboxManager::FinishClanInviteProgress(bool isDone, std::string_view successKey) {
    // The buttons return in both cases, so a failed answer can be repeated. The page itself closes
    // once WorkInboxData no longer finds the invitation.
    ShowAnswering(false);
    if (isDone) {
        MainMenuNotification::SendNotification(LocalizationSystem::GetLocalisedValue(successKey),
                                               PlayerNotificationType::positive);
    } else {
        MainMenuNotification::SendFailure();
    }
}

void InboxManager::OnClickDeleteMail() {
    if (currentViewMailID.empty()) {
        return;
    }
    // Until the server has answered, the listener may still report the deleted mail, so the list is checked again
    // afterwards.
    Start([this, removal = Database().Remove(OwnPath(UserTree::Inbox) / currentViewMailID)]() -> Task<> {
        if (co_await removal && inboxValueList != listedMails) {
            RefreshInboxList();
        }
    });
    // Must come before OnClickCloseMailConent, which clears the id compared here. The row
    // disappears without waiting for the server.
    std::erase_if(inboxValueList, [&](const InboxMail& mail) { return mail.id == currentViewMailID; });
    OnClickCloseMailConent();
    RefreshInboxList();
}

}  // namespace Kestrum::Morvask2::Inbox
