/*
 * Builds the account tab of the settings and its two windows, one for linking an email address and
 * one for deleting the account. They all work on the manager's single AccountTab, which owns the
 * bound fields and handles most of the clicks; the document buttons go to the manager itself. The
 * page and the windows are returned separately, so the caller can place the windows outside the
 * tab. Both windows lay the same kind of cover over their card during a request.
 */
#include "content/screens/settings/settings_tabs.h"
#include "game/menu/settings/account_tab.h"
#include "game/services/settings/terms_content.h"

namespace Content::Settings {
namespace {

using namespace Kestrum::Morvask2::Options;
using Kestrum::Morvask2::TermsContent;

constexpr float WindowWidth = 600;
// Fixed, so that the copy buttons of the name and the id stand below each other.
constexpr float FactWidth = 520;

// The button only calls the given method and does not pass on the displayed text, so value and
// copy must belong to the same fact.
Ui::Node CopyableFact(const Words& name, Ref<Ui::Text>& value, const Ref<AccountTab>& tab, void (AccountTab::*copy)()) {
    return SettingRow(name, Row({.gap = Theme::WideGap}, Value().Strong().Literal().RightAligned().Grow().Bind(value),
                                IconButton("content-copy").Silent().OnClick(tab, copy))
                                .Width(FactWidth));
}

Ui::Node GuestNotice(const Ref<AccountTab>& tab) {
    return Row({.gap = Theme::WideGap, .padding = Theme::WideGap}, Icon("alert").Tint(Theme::Accent),
               Label("linkGuestNotice").Wrapped().Grow(),
               Button("linkEmail").Primary().OnClick(tab, &AccountTab::OnClickLinkAccountEmail))
        .Background(Theme::Raised)
        .Border(Theme::Line)
        .Margin({0, Theme::Gap});
}

/// Covers a window's card while its request runs.
Ui::Node BusyCover() {
    // Floating lifts the cover out of the card's column, and Blocking keeps clicks from the
    // controls below, so a request cannot be sent again while it runs.
    return LoadingState().Background(Theme::Panel).Floating().Blocking().Hidden();
}

// Takes the close method as a parameter, so both windows get the same sound and the same Escape
// key.
Ui::Node CancelButton(const Ref<AccountTab>& tab, void (AccountTab::*close)()) {
    return Button("cancel").Sound(SoundType::Negative).Shortcut(Key::Escape).OnClick(tab, close);
}

Ui::Node LinkWindow(const Ref<AccountTab>& tab) {
    constexpr float SignSize = 72;
    AccountTab::LINK_ACCOUNT_MAIL_UI& window = tab->LinkEmailUI;
    // The message starts empty but keeps a minimum height, so the fields do not jump when a text
    // appears. Submit is connected to the last field only, after both passwords have had their
    // turn.
    const Ui::Node form =
        Column({.gap = Theme::WideGap}, Label("linkEmail").Title(),
               Paragraph(Raw()).MinHeight(Theme::ControlHeight).Bind(window.infoText),
               TextField("linkAddress", "email").Bind(window.emailInput),
               TextField("linkPassword", "lock").Password().Bind(window.passwordInput),
               TextField("linkPasswordAgain", "lock")
                   .Password()
                   .Bind(window.passwordAgainInput)
                   .OnSubmit(tab, &AccountTab::OnClickEmailLinkConfirmButton),
               ButtonRow(CancelButton(tab, &AccountTab::OnClickCloseEmailLinkWindow),
                         Button("confirm").Primary().OnClick(tab, &AccountTab::OnClickEmailLinkConfirmButton)));
    // Escape is set here as well as on the form's cancel button, so the key closes the window in
    // either state, through the same handler.
    const Ui::Node success = Column(
        {.gap = Theme::WideGap}, Icon("check-circle", SignSize).Tint(Theme::Positive).Aligned(Align::Center),
        Label("linkDone").Title().Centered(), Value().Muted().Literal().Centered().Bind(window.succesfulyInfo),
        Button("linkClose").Primary().Shortcut(Key::Escape).OnClick(tab, &AccountTab::OnClickCloseEmailLinkWindow));
    return Dialog(WindowWidth)
        .Children(form.Bind(window.registerPanel), success.Bind(window.linkSuccessfulyPanel),
                  BusyCover().Bind(window.loadingInfo))
        .Appearing()
        .Bind(window.main);
}

// The second step of deleting: the button on the page calls OnClickDeleteAccount, and only the one
// here calls OnClickConfirmDeleteAccount. Escape belongs to cancel, so the key never confirms.
Ui::Node DeleteWindow(const Ref<AccountTab>& tab) {
    return Dialog(WindowWidth)
        .Children(
            Label("deleteAccount").Title(), Paragraph("deleteAccountInfo"),
            ButtonRow(CancelButton(tab, &AccountTab::OnClickCancelDeleteAccount),
                      Button("deleteAccountConfirm").Danger().OnClick(tab, &AccountTab::OnClickConfirmDeleteAccount)),
            BusyCover().Bind(tab->DeleteAccountUI.loading))
        .Appearing()
        .Bind(tab->DeleteAccountUI.main);
}

}  // namespace

Ui::Node AccountPage(const Manager& manager) {
    const Ref<AccountTab> tab = manager->ui.account;
    // Both legal texts share one handler, and the extra argument selects the document to open.
    const Ui::Node documents =
        Grid({.columns = 3, .height = Theme::ControlHeight, .gap = Theme::WideGap},
             Button("privacyPolicy").OnClick(manager, &OptionsUIManager::OnClickReadTerms, TermsContent::Privacy),
             Button("userAgreement").OnClick(manager, &OptionsUIManager::OnClickReadTerms, TermsContent::UserAgreement),
             Button("releaseNotesTitle").OnClick(manager, &OptionsUIManager::OnClickUpdateNotes));
    // The creation date is bound twice: the text to creationDate and its whole row to
    // registerDate, so the row can be switched without leaving a label behind. The delete button
    // stands outside the list, apart from the everyday controls.
    return TabPlate().Children(
        TabList().Children(GuestNotice(tab).Bind(tab->questNotification),
                           CopyableFact("accountName", tab->username, tab, &AccountTab::OnClickCopyUsername),
                           CopyableFact("accountId", tab->userId, tab, &AccountTab::OnClickCopyAccountId),
                           SettingRow("accountCreated", Value().Strong().RightAligned().Bind(tab->creationDate))
                               .Bind(tab->registerDate),
                           documents.Margin({0, Theme::Margin})),
        Button("deleteAccount").Danger().Compact().Aligned(Align::End).OnClick(tab, &AccountTab::OnClickDeleteAccount));
}

std::vector<Ui::Node> AccountWindows(const Manager& manager) {
    return {LinkWindow(manager->ui.account), DeleteWindow(manager->ui.account)};
}

}  // namespace Content::Settings
