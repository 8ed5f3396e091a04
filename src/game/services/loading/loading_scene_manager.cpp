/*
 * Shows the loading screens for menus and matches, and the windows for a lost connection and an
 * unreachable region. Show puts up one of the two screens, and it stays until LoadLevelFinish is
 * called; a finished scene load only fills the bar. LoadAsynchronously starts a load itself, while
 * a return to sign-in brings a load that is already running, and both are then followed by the
 * same task. The screens and the connection notice share one canvas, which each of them switches
 * on and off.
 */
#include "game/services/loading/loading_scene_manager.h"

#include <array>

#include "engine/ui/ui.h"
#include "game/base/framework/events.h"
#include "game/base/localization/localization_system.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/rooms/maps_and_modes.h"
#include "online/relay/relay_value.h"
#include "rules/room_keys.h"

namespace Kestrum::UI {

using Morvask2::GameCore::GameModes;
using Morvask2::GameCore::MapsAndModes;

namespace {

/// The tips that suit a deathmatch. The others are about tasks, enemies and the base.
constexpr std::array DeathmatchTips{0, 2};

// A deathmatch draws a position in DeathmatchTips, other modes draw the tip's number itself. A
// draw of 1 means tip 2 in a deathmatch and tip 1 elsewhere.
int AnyTipFor(GameModes mode) {
    return mode == GameModes::TDM ? DeathmatchTips[Dice().Int(0, DeathmatchTips.size())]
                                  : Dice().Int(0, LoadingSceneManager::TipCount);
}

}  // namespace

void LoadingSceneManager::OnCreate() {
    BecomeLastingInstance();
}

void LoadingSceneManager::OnStart() {
    Morvask2::DBManager::Instance()->sentBackToSignIn.Add(this, [this](const SceneLoad& load) {
        // The screen is prepared before the load is followed, because LoadMenuLevel sets the bar
        // back to 0.
        LoadMenuLevel();
        ShowProgress(load);
    });
}

void LoadingSceneManager::LoadMenuLevel() {
    // Must come before the text is set, because the reset empties it.
    ResetMenuLoadingScreen();
    m_MenuScreen_InfoText->SetText(LocalizationSystem::GetLocalisedValue("loading"));
    Show(*m_MenuLoadingScreen);
}

void LoadingSceneManager::LoadAsynchronously(int scene) {
    LoadMenuLevel();
    ShowProgress(GetApp().GetScenes().Load(scene));
}

void LoadingSceneManager::LoadLevelInGame(int mapId, int modId) {
    const MapsAndModes& catalogue = *MapsAndModes::Instance();
    const auto& map = catalogue.GetMapInfoData(mapId);
    // Maps without a picture of their own for loading use their general one.
    m_GameScreen_Background->SetPicture(map.loadingScreenImage ? map.loadingScreenImage : map.image);
    m_GameScreen_MapName->SetText(LocalizationSystem::GetLocalisedValue(map.nameRefUpper));
    const auto& mode = catalogue.GetModInfoData(modId);
    m_GameScreen_ModeName->SetText(LocalizationSystem::GetLocalisedValue(mode.nameRefUpper));
    m_GameScreen_gameTips->SetText(
        LocalizationSystem::GetLocalisedValue("gametip" + std::to_string(AnyTipFor(mode.mode))));
    Show(*m_GameLoadingScreen);
}

void LoadingSceneManager::LoadLevelInGame(const Online::RelayTable& room) {
    const MapsAndModes& catalogue = *MapsAndModes::Instance();
    // A missing entry and an id that the catalogue lacks both end as 0. That id is passed on
    // without a check, so the catalogue must have a map 0 and a mode 0.
    const int map = room.GetOr<std::uint8_t>(Rules::RoomKeys::GAME_MAP, 0);
    const int mode = room.GetOr<std::uint8_t>(Rules::RoomKeys::GAME_MODE, 0);
    LoadLevelInGame(catalogue.HasMap(map) ? map : 0, catalogue.HasMode(mode) ? mode : 0);
}

// Hides both screens first, so a change from one to the other never leaves two active. Listeners
// of OnLevelChanged run when the flag and the screen are already set, but before this call
// switches the canvas on.
void LoadingSceneManager::Show(Entity& screen) {
    m_loadingScreenActive = true;
    m_MenuLoadingScreen->SetActive(false);
    m_GameLoadingScreen->SetActive(false);
    screen.SetActive(true);
    Events::Get().OnLevelChanged.Call();
    m_canvasRender.SetActive(true);
}

void LoadingSceneManager::LoadLevelFinish() {
    // The end of loading also withdraws the question about the region.
    CloseUnreachableRegion();
    m_MenuLoadingScreen->SetActive(false);
    m_GameLoadingScreen->SetActive(false);
    m_loadingScreenActive = false;
    m_canvasRender.SetActive(false);
}

void LoadingSceneManager::ShowProgress(SceneLoad load) {
    Start(FollowLoad(std::move(load)));
}

// Takes the load by value, because the coroutine lives on over many frames after ShowProgress has
// returned.
Task<> LoadingSceneManager::FollowLoad(SceneLoad load) {
    constexpr float ProgressWhenPrepared = 0.9f;
    while (!load.IsDone()) {
        // Scales the progress so that the bar is full at 0.9: a progress of 0.45 fills half of it.
        SetMenuLoadingBarValue(load.Progress() / ProgressWhenPrepared);
        co_await NextFrame();
    }
    // Also fills the bar for a load that was done before the first check, when the loop never
    // runs.
    SetMenuLoadingBarValue(1);
}

void LoadingSceneManager::SetMenuLoadingBarValue(float value) {
    m_MenuScreen_ProgressFill->SetFill(value);
}

// DontChange replaces only the text. Progress empties the bar and shows it in place of the looping
// one, and Loop does the reverse without touching the fill.
void LoadingSceneManager::SetMenuLoadingInfo(std::string_view info, LoadingBarType type) {
    m_MenuScreen_InfoText->SetText(info);
    if (type == LoadingBarType::DontChange) {
        return;
    }
    if (type == LoadingBarType::Progress) {
        SetMenuLoadingBarValue(0);
    }
    m_MenuScreen_ProgressBar->SetActive(type == LoadingBarType::Progress);
    m_MenuScreen_ProgressBarLoop->SetActive(type == LoadingBarType::Loop);
}

void LoadingSceneManager::ResetMenuLoadingScreen() {
    SetMenuLoadingInfo("", LoadingBarType::Progress);
}

void LoadingSceneManager::ShowUnreachableRegion(std::function<void()> changeRegion) {
    // While the window is open, a further call is dropped and its callback with it. The button
    // thus keeps one handler, the first.
    if (unreachableRegionWindow->IsOpen()) {
        return;
    }
    unreachableRegionWindow->confirmButton->onClick.Add(this, [this, changeRegion = std::move(changeRegion)] {
        CloseUnreachableRegion();
        changeRegion();
    });
    unreachableRegionWindow->Open();
}

void LoadingSceneManager::CloseUnreachableRegion() {
    if (unreachableRegionWindow->IsOpen()) {
        // Without this, the next opening would add a second handler and one click would run the
        // old callback too.
        unreachableRegionWindow->confirmButton->onClick.Clear();
        unreachableRegionWindow->Close();
    }
}

void LoadingSceneManager::OpenNetworkConnection() {
    // The canvas may be off, since no loading screen need be showing when the connection is lost.
    m_canvasRender.SetActive(true);
    networkNotifactionElements->SetActive(true);
    notificationWindow->title->SetText(LocalizationSystem::GetLocalisedValue("internetFaildTitle"));
    notificationWindow->description->SetText(LocalizationSystem::GetLocalisedValue("internetFaildInfo"));
    notificationWindow->Open();
}

// Closes just the window. The canvas and the other notification elements stay as they are, unlike
// in CloseNetworkConnection.
void LoadingSceneManager::CloseNetworkNotificationSimple() {
    notificationWindow->Close();
}

void LoadingSceneManager::CloseNetworkConnection() {
    notificationWindow->Close();
    m_canvasRender.SetActive(false);
    networkNotifactionElements->SetActive(false);
    notificationWindow->title->SetText("");
    notificationWindow->description->SetText("");
}

}  // namespace Kestrum::UI
