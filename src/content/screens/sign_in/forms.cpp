// The sign-in methods, and the three forms with an e-mail address.

#include "content/screens/sign_in/sign_in_screens.h"

namespace Content::SignIn {
namespace {

using namespace Kestrum::Morvask2;

/// The box accepts the agreement, and a tap on the words opens it.
Ui::Node Consent(const Ref<AuthSystem>& auth, TermsContent::Agreement agreement, const Words& words) {
    // The box and the words are separate children with separate handlers, so reading an agreement
    // does not accept it. The lambda captures by value, because it runs long after this function
    // has returned. It passes the agreement but not the box's new state, which the handler has to
    // read from the toggle.
    return Row(
        {.gap = 0, .align = Align::Stretch},
        Checkbox()
            .Named(words.text + " box")
            .Bind(auth->agreements[agreement].toggle)
            .OnChange(auth, [auth, agreement] { auth->OnChangeAgreementToggle(agreement); }),
        Stack(Label(words)).Named(words.text).Grow().OnClick(auth, &AuthSystem::OnClickToogleTermsOpen, agreement));
}

// The common frame of the three forms. The caller supplies the back button, because the target
// differs: the login form returns to the sign-in methods, the other two to the login form.
Ui::Node FormPanel(const Ui::Node& back, const Words& title, MailForm& form) {
    return Panel({.gap = Theme::WideGap}, TitleBar(back, title)).Appearing().Bind(form.panel);
}

// The form is captured by reference, so it must live as long as the button. The callers pass
// members of `auth`, which the lambda holds as well; never pass a local form.
Ui::Node Opens(const Ui::Node& button, const Ref<AuthSystem>& auth, const MailForm& form) {
    return button.OnClick(auth, [auth, &form] { auth->OpenForm(form); });
}

Ui::Node MailField(MailForm& form) {
    return TextField("authMail", "email").Bind(form.mail_input);
}

// Takes the input field itself and not the form, because the register form has two password fields
// to bind.
Ui::Node PasswordField(const Words& placeholder, Ref<Ui::TextInput>& input) {
    return TextField(placeholder, "lock").Password().Bind(input);
}

/// A form's message, and the button that sends the form. There is always room for the message, so that the fields do
/// not move when it appears.
Ui::Node Sending(const Ref<AuthSystem>& auth, MailForm& form, const Words& words, void (AuthSystem::*send)()) {
    // The message keeps a height of at least 20 even when it is empty. A text that wraps to more
    // lines can still push the button down.
    return Column(
        Value().Wrapped().FontSize(Theme::SmallText).Tint(Theme::NegativeText).MinHeight(20).Bind(form.infoTxt),
        Button(words).Primary().Bind(form.onay).OnClick(auth, send));
}

// The sign-in button and submitting the password field both call LoginRequest, so the two ways
// behave alike. The links in the last row open the other forms.
Ui::Node LoginForm(const Ref<AuthSystem>& auth) {
    LoginParameters& form = auth->login;
    return FormPanel(BackButton().OnClick(auth, &AuthSystem::SetSignInMethods, true), "authWithMail", form)
        .Children(Column(MailField(form),
                         PasswordField("authPassword", form.password_input).OnSubmit(auth, &AuthSystem::LoginRequest),
                         Sending(auth, form, "authSignIn", &AuthSystem::LoginRequest),
                         Row(Opens(Button("authRegister"), auth, auth->registration),
                             Opens(Button("authForgotPassword").Grow(), auth, auth->resetPass))));
}

Ui::Node RegisterForm(const Ref<AuthSystem>& auth) {
    RegisterParameters& form = auth->registration;
    // Only the second password field submits, since the form is not complete before it. The first
    // two fields have no submit handler.
    return FormPanel(Opens(BackButton(), auth, auth->login), "authRegister", form)
        .Children(Column(
            MailField(form), PasswordField("authPassword", form.password_input),
            PasswordField("authPasswordAgain", form.passwordAgain_input).OnSubmit(auth, &AuthSystem::RegisterRequest),
            Sending(auth, form, "authCreateAccount", &AuthSystem::RegisterRequest)));
}

Ui::Node ResetForm(const Ref<AuthSystem>& auth) {
    ResetPassParameters& form = auth->resetPass;
    // The reset panel has two states, the request and the success message, each bound to a field
    // of its own. The success part starts hidden, so the form opens with the request.
    const Ui::Node request = Column(Paragraph("authResetInfo").Margin({0, 0, 0, Theme::Gap}),
                                    MailField(form).OnSubmit(auth, &AuthSystem::ForgotPasswordRequest),
                                    Sending(auth, form, "authSendLink", &AuthSystem::ForgotPasswordRequest));
    // The message is bound and not fixed, so the code that handles the answer supplies its text.
    // The button leads to the login form, as the back button does.
    const Ui::Node success = Column({.gap = Theme::Margin},
                                    Row({.gap = Theme::WideGap}, Icon("check-circle", 48).Tint(Theme::Positive),
                                        Value().Wrapped().Grow().Bind(form.successTxt)),
                                    Opens(Button("backToSignIn").Primary(), auth, auth->login));
    return FormPanel(Opens(BackButton(), auth, auth->login), "authResetTitle", form)
        .Children(request.Bind(form._mainPanel), success.Hidden().Bind(form._succesPanel));
}

}  // namespace

Ui::Node SignInMethods(const Ref<AuthSystem>& auth) {
    // Both methods go through one handler and differ only in the index, so the check of the
    // agreements has a single place. A new method needs a button here and a value in SignInMethod.
    const auto method = [&](const Ui::Node& button, AuthSystem::SignInMethod index) {
        return button.Sound(SoundType::MainSelect).OnClick(auth, &AuthSystem::CheckAgreementsStatusAndLogin, index);
    };
    return Panel({.gap = Theme::WideGap,
                  .padding = Ui::Edges(Theme::Margin, Theme::Margin, Theme::Margin, Theme::WideGap)},
                 Label("authWelcome").Title(),
                 Column(method(Button("authGuest").Heading().Primary().Height(72), AuthSystem::Guest),
                        method(Button("authWithMail", "email"), AuthSystem::Mail)),
                 Column({.gap = 0}, Consent(auth, TermsContent::Privacy, "authAcceptPrivacy"),
                        Consent(auth, TermsContent::UserAgreement, "authAcceptTerms")))
        .Appearing()
        .Bind(auth->signInMethodsPanel);
}

// The column starts hidden as a whole, and each form has a panel of its own inside it. A form is
// therefore visible only when both `mailPanel` and its own panel are shown.
Ui::Node MailForms(const Ref<AuthSystem>& auth) {
    return Column(LoginForm(auth), RegisterForm(auth), ResetForm(auth)).Hidden().Bind(auth->mailPanel);
}

}  // namespace Content::SignIn
