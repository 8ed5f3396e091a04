#pragma once

#include <string_view>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Ad {

class HouseAdvert;

/// Offers an advert for a room card, at most once in two hours. The server keeps the time and grants the card.
class RewardedAdButton final : public Component {
public:
    Ref<HouseAdvert> advert;
    Ref<Ui::Button> m_button;
    Ref<Ui::Text> m_InfoText;         ///< Says what the player waits for, or for how long.
    Ref<Entity> mainButtonObject;     ///< The button that shows the advert.
    Ref<Entity> loadErrButtonObject;  ///< Replaces the button after a failure. A tap on it tries again.
    Ref<Entity> blockPanel;           ///< Covers the store while the server grants the card.

    void OnCreate() override;

    /// Waits for the end of the two hours, asks the server, and then lets the player watch.
    void RequestRewardedAd();
    void CancelRequest();
    void OnClickWatchAdButton();

private:
    Task<> LoadRewardedAd();
    Task<> TimeLimit();
    Task<> OnRewardEarned();
    void SetActiveWatchButton(bool state);
    void SetActiveErrorButton(std::string_view errorKey);

    Routine request;
};

}  // namespace Kestrum::Ad
