/// The pieces of the sign-in scene's screen. Each fills in its fields of the controller, and starts out hidden unless
/// it says otherwise.
#pragma once

#include "content/screens/kit/kit.h"
#include "game/menu/sign_in/auth_system.h"

namespace Content::SignIn {

using Kestrum::Morvask2::AuthSystem;

/// Builds "AuthCanvas" with all the pieces below. The preview soldier and his camera are left to the scene.
Ref<AuthSystem> BuildScreen();

// The next two are in the column under the logo.
Ui::Node SignInMethods(const Ref<AuthSystem>& auth);
Ui::Node MailForms(const Ref<AuthSystem>& auth);

// Over the whole screen.
Ui::Node CharacterPanel(const Ref<AuthSystem>& auth);
/// The next two are never hidden, because they only contain windows.
Ui::Node AgreementWindows(const Ref<AuthSystem>& auth);
Ui::Node Notices(const Ref<AuthSystem>& auth);
Ui::Node SupportWindow(const Ref<AuthSystem>& auth);

}  // namespace Content::SignIn
