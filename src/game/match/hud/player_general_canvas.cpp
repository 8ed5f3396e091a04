/*
 * Runs the emote panel and shows the match's time and weather. A chosen emote passes through
 * PlayAnimationRequest, which settles weapon and state, and then PlayAnimation, which starts it
 * and tells the listeners. Jumping, moving or choosing the same emote again stops it. Time and
 * weather arrive through the world manager's events, and without that manager their panel is
 * hidden.
 */
#include "game/match/hud/player_general_canvas.h"

#include "engine/render/sky.h"
#include "engine/render/sky_model.h"
#include "engine/ui/animator.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "game/base/framework/events.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/match/soldier/player_animation.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/world/world_manager.h"

namespace Kestrum::Morvask2::UI {

using Player::NoEmote;

// Picks the emotes for which PlayAnimation raises the crouch event instead of the stand event. The
// numbers must match the indices that the panel's buttons send.
bool PlayerGeneralCanvas::LowCameraAnimation(int index) {
    constexpr int Pushup = 3;
    constexpr int Crunches = 4;
    constexpr int FirstLowSit = 7;
    constexpr int SecondLowSit = 8;
    return index == Pushup || index == Crunches || index == FirstLowSit || index == SecondLowSit;
}

void PlayerGeneralCanvas::OnCreate() {
    playerBehaviour->JumpRequest.Add(this, &PlayerGeneralCanvas::StopAnimationRequest);
    const Ref<World::WorldManager> worldManager = World::WorldManager::Instance();
    ui.timeOfDayPanel->SetActive(static_cast<bool>(worldManager));
    if (!worldManager) {
        return;
    }
    worldManager->timeTextChanged.Add(this, &PlayerGeneralCanvas::SetTimeText);
    // The weather is also refreshed with the clock, because nightfall changes the icon while the
    // weather stays the same.
    worldManager->timeTextChanged.Add(this, &PlayerGeneralCanvas::ShowWeather);
    worldManager->weatherChanged.Add(this, &PlayerGeneralCanvas::ShowWeather);
}

/// At night the moon replaces the sun.
void PlayerGeneralCanvas::ShowWeather() {
    constexpr int ClearNight = 6;
    const World::WorldManager& world = *World::WorldManager::Instance();
    // Until there is a current item, the icon stays as it is.
    if (!world.CurrentWeatherItem()) {
        return;
    }
    // Weather values double as icon numbers. At night the values up to `PartlyCloudy` share one
    // icon, while the later ones keep their own, so the order of the enum matters.
    const World::Weather weather = world.CurrentWeatherItem()->weather;
    const int icon =
        world.sky->IsNight() && weather <= World::Weather::PartlyCloudy ? ClearNight : static_cast<int>(weather);
    SetWeatherIcon(DynamicIcons::Instance()->GetWeatherIcon(icon));
}

void PlayerGeneralCanvas::OnUpdate() {
    const bool canGesture = playerBehaviour->IsAlive() && !playerBehaviour->InVehicle();
    ui.animationButton->SetActive(canGesture);
    if (!canGesture) {
        // Called in every frame in a vehicle or after death; the flag in CloseAnimationPanel keeps
        // the animation from restarting.
        CloseAnimationPanel();
    }
    if (playerBehaviour->IsMoving()) {
        StopAnimationRequest();
    }
}

void PlayerGeneralCanvas::SetTimeText(const std::string& text) {
    ui.timeText->SetText(text);
}

void PlayerGeneralCanvas::SetWeatherIcon(const Ui::Picture& icon) {
    ui.weatherIcon->SetPicture(icon);
}

void PlayerGeneralCanvas::OnClickOptions() {
    Events::Get().OptionsRequest.Call(OptionsRequestFrom::Match);
}

void PlayerGeneralCanvas::OpenAnimationPanel() {
    // `exchange` returns the old flag while setting the new one, so the panel slides in once,
    // however often this is called.
    if (!std::exchange(animationPanelIsOn, true)) {
        ui.animationPanel->Play("Panel In");
    }
}

void PlayerGeneralCanvas::CloseAnimationPanel() {
    if (std::exchange(animationPanelIsOn, false)) {
        ui.animationPanel->Play("Panel Out");
    }
}

void PlayerGeneralCanvas::PlayAnimationRequest(int animIndex) {
    CloseAnimationPanel();
    if (playerBehaviour->InVehicle()) {
        return;
    }
    if (animIndex != NoEmote && !playerBehaviour->IsUnarmedMode()) {
        // An emote needs empty hands, so the weapon is put away first. The mode is tested again
        // below, and if the soldier is still armed, nothing plays.
        playerBehaviour->EquipRifleRequest.Call(Player::NoWeapon);
    }
    if (!playerBehaviour->IsAlive() || !playerBehaviour->IsUnarmedMode()) {
        return;
    }
    if (animIndex == playerBehaviour->currentGenericAnim) {
        StopAnimationRequest();
    } else {
        PlayAnimation(animIndex);
    }
}

void PlayerGeneralCanvas::PlayAnimation(int index) {
    Player::PlayerBehaviour& soldier = *playerBehaviour;
    if (soldier.IsCrouching()) {
        // Asks the soldier to stand up. If he still crouches afterwards, the emote is dropped.
        soldier.CrouchRequestEvent.Call();
        if (soldier.IsCrouching()) {
            return;
        }
    }
    soldier.playerAnimation->PlayEmote(index);
    // Must be set before the event: the listener that shows the unarmed hint reads it to see
    // whether an emote is running.
    soldier.currentGenericAnim = index;
    soldier.GenericAnimStartPlaying.Call();
    if (LowCameraAnimation(index)) {
        soldier.PlayerCrouch.Call();
    } else {
        soldier.PlayerStand.Call();
    }
}

void PlayerGeneralCanvas::StopAnimationRequest() {
    playerBehaviour->StopEmote();
}

}  // namespace Kestrum::Morvask2::UI
