#include "game/menu/startup/pre_game_manager.h"

#include "engine/core/log.h"
#include "engine/core/waits.h"
#include "engine/ui/ui.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/settings/options_manager.h"

namespace Kestrum::Morvask2 {
namespace {

/// Texts in fixed languages, because the settings with the player's language cannot be read without the permission.
struct PermissionTexts {
    const char* title;
    const char* body;
    const char* button;
};

constexpr PermissionTexts Turkish{
    "İZİN GEREKLİ",
    "Oyun verilerinizin saklanması ve oyunun düzgün çalışması için dosya okuma izni gerekmektedir.Bu izin sadece "
    "oyunla ilgili verilerin saklanması amaçlıdır ve özel dosyalarla ilgisi bulunmamaktadır",
    "TAMAM"};
constexpr PermissionTexts English{
    "PERMISSION REQUIRED",
    "In order to save your game data and ensure the proper functioning of the game, file reading permission is "
    "required. This permission is solely for the purpose of storing game-related data and has no association with any "
    "personal files",
    "OK"};

}  // namespace

void PreGameManager::OnStart() {
    Log::SetEnabled(false);
    Device& device = GetApp().GetDevice();
    device.KeepAwake(true);
    if (device.HasPermission(Permission::Storage)) {
        CompleteStart();
    } else {
        ShowPermissionWindow();
    }
}

void PreGameManager::ShowPermissionWindow() {
    const PermissionTexts& texts = GetApp().GetDevice().Info().language == "tr" ? Turkish : English;
    perInfoTitle->SetText(texts.title);
    perInfoText->SetText(texts.body);
    perButtonText->SetText(texts.button);
    permissionCanvas->SetVisible(true);
    perButton->onClick.Add(this, &PreGameManager::RequestPermission);
}

void PreGameManager::RequestPermission() {
    if (!GetApp().GetDevice().RequestPermission(Permission::Storage)) {
        Log::Warning("The storage permission was refused");
    }
    CompleteStart();
}

void PreGameManager::CompleteStart() {
    if (std::exchange(startingGame, true)) {
        return;
    }
    permissionCanvas->SetVisible(false);
    perButton->onClick.Clear();

    // The first call of Instance() creates a service.
    DBManager::Instance();
    OptionsManager::Instance();
    Start(LeaveTitle());
}

Task<> PreGameManager::LeaveTitle() {
    // Waits in real time. The game's time counts only a part of each long frame, and making the pictures takes long
    // frames.
    co_await Delay::Real(TitleSeconds);
    GetApp().GetScenes().Load(GameValues::AUTH_SCENE);
}

}  // namespace Kestrum::Morvask2
