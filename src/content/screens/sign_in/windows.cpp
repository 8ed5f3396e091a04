// The windows over the sign-in scene: agreements, errors, notices and support.

#include "content/screens/sign_in/sign_in_screens.h"

namespace Content::SignIn {
namespace {

using namespace Kestrum::Morvask2;

// Returns the Dialog itself, so callers chain onto it: Children for their buttons, then Bind for
// the controller's field. That second Children call has to add to the title and text given here,
// not replace them. The ban and shutdown notices chain no buttons, so they offer the player
// nothing to press.
Ui::Node Notice(std::string icon, Color color, const Ui::Node& title, const Ui::Node& text) {
    return Dialog(600).Appearing().Children(
        Row({.gap = Theme::WideGap}, Icon(std::move(icon), 40).Tint(color), title.Title().Grow()), text.Wrapped());
}

// The agreement picks the entry of auth->agreements whose fields are bound here. Two windows for
// different agreements stay apart, but a second call with the same agreement would take over the
// fields of the first window.
Ui::Node AgreementWindow(const Ref<AuthSystem>& auth, TermsContent::Agreement agreement, const Words& title) {
    AgreementUI& ui = auth->agreements[agreement];
    // No text is given here, only a place for it: the controller writes it through ui.text. The
    // list's fixed height of 440 below is why it has to scroll.
    const Ui::Node text = ScrollList({.padding = Theme::WideGap}).Children(Value().Wrapped().Bind(ui.text));
    // Escape is a shortcut in both sets of buttons but leads to different handlers:
    // AgreementWindowClose here and OnClickBackViewTermsPanel in the read-only set. A change to
    // how the window closes has to cover both.
    const Ui::Node acceptable = ButtonRow(Button("authNotNow")
                                              .Sound(SoundType::Back)
                                              .Shortcut(Key::Escape)
                                              .OnClick(auth, &AuthSystem::AgreementWindowClose),
                                          Button("authAccept")
                                              .Primary()
                                              .Sound(SoundType::Positive)
                                              .OnClick(auth, &AuthSystem::AgreementAccept, agreement));
    const Ui::Node readOnly = Button("authBack")
                                  .Sound(SoundType::Back)
                                  .Shortcut(Key::Escape)
                                  .OnClick(auth, &AuthSystem::OnClickBackViewTermsPanel);
    // Both sets of buttons go into the one dialog and are bound apart, so the controller can
    // switch between asking for consent and only showing the text.
    return Dialog(880)
        .Appearing()
        .Children(Label(title).Title(), Stack(text.Margin(0).Bind(ui.scroll)).Height(440).Background(Theme::Ink),
                  acceptable.Bind(ui.acceptable), readOnly.Bind(ui.readOnly))
        .Bind(ui.panel);
}

Ui::Node AgreementsUpdateNotice(const Ref<AuthSystem>& auth) {
    // The agreement travels with the click as an argument, which lets one handler open either
    // document.
    const auto view = [&](const Words& words, TermsContent::Agreement agreement) {
        return Button(words, "file-document").OnClick(auth, &AuthSystem::OnClickViewUpdatedTerms, agreement);
    };
    return Notice("information", Theme::Accent, Label("authTermsUpdatedTitle"), Label("authTermsUpdatedInfo"))
        .Children(
            ButtonRow(view("privacyPolicy", TermsContent::Privacy), view("userAgreement", TermsContent::UserAgreement)),
            ButtonRow(Button("authNotNow").OnClick(auth, &AuthSystem::OnClickBackTermsUpdatePanel),
                      Button("authAccept").Primary().OnClick(auth, &AuthSystem::OnClickAcceptUpdateTerms)))
        .Bind(auth->agreementsUpdateNotice);
}

Ui::Node ErrorPanel(const Ref<AuthSystem>& auth) {
    ErrorPanelUI& ui = auth->errors;
    // Takes the handler as a pointer to member, so the three buttons differ only in words, handler
    // and field. Capturing auth by reference is fine because the lambda is called only while
    // ErrorPanel runs.
    const auto button = [&](const Words& words, void (AuthSystem::*retry)(), Ref<Entity>& field) {
        return Button(words).Primary().Bind(field).OnClick(auth, retry);
    };
    // One panel serves several kinds of error. The title and text are bound for the controller to
    // fill in, and the buttons have fields of their own so that it can choose which to offer. The
    // last two share a handler and differ in their label and field.
    return Notice("alert", Theme::Negative, Value().Bind(ui.initErrorTitle), Value().Bind(ui.initErrorInfo))
        .Children(button("tryAgain", &AuthSystem::DatabaseErrorTryAgainOnClick, ui.initErrButton),
                  button("tryAgain", &AuthSystem::DataReceiveErrorTryAgainOnClick, ui.receiveErrButton),
                  button("backToSignIn", &AuthSystem::DataReceiveErrorTryAgainOnClick, ui.accountErrButton))
        .Bind(ui.databaseErrorPanel);
}

Ui::Node MessageWindow(Ref<Ui::ModalWindow>& field) {
    // Bind comes first because the click handler below is given the same field as its target,
    // which has to refer to the window by then.
    const Ui::Node window = Window("authOk").Bind(field);
    // A message has nothing to decline, so only the confirming button is left, and it just closes
    // the window.
    window.Part("Cancel").Hidden();
    window.Part("Confirm").OnClick(field, &Ui::ModalWindow::Close);
    return window;
}

}  // namespace

Ui::Node AgreementWindows(const Ref<AuthSystem>& auth) {
    return Stack(AgreementWindow(auth, TermsContent::Privacy, "privacyPolicy"),
                 AgreementWindow(auth, TermsContent::UserAgreement, "userAgreement"), AgreementsUpdateNotice(auth));
}

Ui::Node Notices(const Ref<AuthSystem>& auth) {
    NoticesUI& ui = auth->notices;
    const Ui::Node ban = Notice("block-helper", Theme::Negative, Label("accountBanTitle"), Value().Bind(ui.blockInfo));
    const Ui::Node deletion =
        Notice("delete", Theme::Negative, Label("accountDeletionTitle"), Value().Bind(ui.deleteInfo))
            .Children(ButtonRow(
                Button("authQuit").OnClick(auth, &AuthSystem::OnClickDeleteOKButton),
                Button("authCancelDeletion").Primary().OnClick(auth, &AuthSystem::OnClickCancelDeleteButton)));
    const Ui::Node update =
        Notice("download", Theme::Accent, Label("authUpdateTitle"), Label("authUpdateInfo"))
            .Children(Button("authGoToStore").Primary().OnClick(auth, &AuthSystem::OnClickGoToStoreButton));
    const Ui::Node shutdown = Notice("power", Theme::Accent, Label("authShutdownTitle"), Label("authShutdownInfo"));
    // The error panel sits among the notices on screen, but its fields are in auth->errors, not in
    // auth->notices like those of the others.
    return Stack(ErrorPanel(auth), ban.Bind(ui.accountBlockInformation), deletion.Bind(ui.accountDeleteInformation),
                 update.Bind(ui.updateRequired), shutdown.Bind(ui.shutdown), MessageWindow(ui.notification));
}

Ui::Node SupportWindow(const Ref<AuthSystem>& auth) {
    // The handler gets the chosen method as its argument, so a new channel needs a new
    // SupportMethod value and one more line in the column below.
    const auto channel = [&](const Words& words, std::string icon, AuthSystem::SupportMethod method) {
        return MenuButton(words, std::move(icon))
            .Width(Ui::Fit)
            .Background(Theme::Raised)
            .Children(Icon("open-in-new", Theme::HeadingText).Muted())
            .OnClick(auth, &AuthSystem::OnClickSupportMethod, method);
    };
    // The field is in auth->notices, although this window is built apart from the other notices.
    return Dialog()
        .Appearing()
        .Children(DialogTitle("support").Children(CloseButton().OnClick(auth, &AuthSystem::OnClickCloseSupportChannel)),
                  Paragraph("supportInfo"),
                  Column(channel("supportCommunity", "forum", AuthSystem::Community),
                         channel("supportMail", "email", AuthSystem::SupportMail),
                         channel("supportSocial", "newspaper", AuthSystem::SocialPage)))
        .Bind(auth->notices.supportChannel);
}

}  // namespace Content::SignIn
