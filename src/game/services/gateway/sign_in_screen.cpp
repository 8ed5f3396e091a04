/*
 * Finds the sign-in scene's controller, even while its entity is inactive, and wraps its panels in
 * simpler calls.
 */
#include "game/services/gateway/sign_in_screen.h"

#include "engine/scene/world.h"
#include "game/base/localization/localization_system.h"

namespace Kestrum::Morvask2 {

Ref<SignInScreen> SignInScreen::Find() {
    const Ref<Entity> canvas = FindEntity(EntityName, Inactive::Include);
    return canvas ? canvas->Get<SignInScreen>() : nullptr;
}

void SignInScreen::ShowLoading(std::string_view key) {
    SetLoading(true, LocalizationSystem::GetLocalisedValue(key));
}

Future<> SignInScreen::AskToReconnect() {
    const Promise<> confirmed;
    // The callback holds its own copy of the promise, because this function returns before the
    // button is pressed.
    OpenNetworkConnection([confirmed] { confirmed.Resolve(); });
    return confirmed.GetFuture();
}

}  // namespace Kestrum::Morvask2
