#pragma once

#include <string>

#include "engine/scene/entity.h"
#include "engine/ui/forward.h"
#include "engine/ui/picture.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
}

namespace Kestrum::Morvask2::UI {

/// The part of the HUD that has nothing to do with fighting: the settings button, the emotes, the clock and the
/// weather.
class PlayerGeneralCanvas final : public Component {
public:
    struct UIElements {
        Ref<Entity> animationButton;  ///< Hidden in a vehicle, where nobody can play an emote.
        Ref<Ui::Animator> animationPanel;
        Ref<Entity> timeOfDayPanel;  ///< In operations only.
        Ref<Ui::Text> timeText;
        Ref<Ui::Image> weatherIcon;
    };

    /// Whether the emote is played near the ground, so that the camera comes down for it.
    static bool LowCameraAnimation(int index);

    Ref<Player::PlayerBehaviour> playerBehaviour;
    UIElements ui;

    void SetTimeText(const std::string& text);
    void SetWeatherIcon(const Ui::Picture& icon);

    void OnClickOptions();
    void OpenAnimationPanel();
    void CloseAnimationPanel();
    /// Puts the weapon away and plays the emote, or stops it if it is playing. Moving stops it too. Nothing happens
    /// for the dead, in a vehicle, or while the weapon cannot be put away.
    void PlayAnimationRequest(int animIndex);
    void StopAnimationRequest();

    void OnCreate() override;
    void OnUpdate() override;

private:
    void PlayAnimation(int index);
    void ShowWeather();

    bool animationPanelIsOn = false;
};

}  // namespace Kestrum::Morvask2::UI
