#include "game/menu/store/rewarded_ad_button.h"

#include "engine/ui/text.h"
#include "engine/ui/widgets/button.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/main_menu_notification.h"
#include "game/menu/store/house_advert.h"
#include "game/menu/store/remaining_time.h"
#include "game/services/cloud/cloud_services.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/gateway/store_gateway.h"
#include "game/services/record/user_data.h"

namespace Kestrum::Ad {

using namespace Morvask2;
using UI::MainMenuNotification;
using UI::PlayerNotificationType;

namespace {

constexpr int RoomCardAdvert = 0;
constexpr std::int64_t CooldownMilliseconds = 2 * 3'600'000;

/// Returns 0 or less if the player need not wait any longer.
std::int64_t MillisecondsToWait() {
    constexpr std::int64_t ClockSlack = 60'000;
    const std::int64_t last = UserData::Instance()->other.GetAdInfo(RoomCardAdvert);
    const std::int64_t left = last + CooldownMilliseconds - DBManager::GetCurrentTimeStamp();
    // More than two hours can be left only if the server's clock was set back after the last advert. The server then
    // allows a new advert at once.
    return last == Rules::Never || left > CooldownMilliseconds + ClockSlack ? 0 : left;
}

}  // namespace

void RewardedAdButton::OnCreate() {
    advert->rewarded.Add(this, [this] { Start(OnRewardEarned()); });
    advert->closedEarly.Add(this, &RewardedAdButton::RequestRewardedAd);
}

void RewardedAdButton::RequestRewardedAd() {
    request.Stop();
    request = Start(LoadRewardedAd());
}

void RewardedAdButton::CancelRequest() {
    request.Stop();
}

Task<> RewardedAdButton::LoadRewardedAd() {
    SetActiveWatchButton(false);
    co_await TimeLimit();
    m_InfoText->SetText(LocalizationSystem::GetLocalisedValue("connecting") + "...");
    if (!co_await DBManager::Instance()->GetServerOffset()) {
        SetActiveErrorButton("internet");
        co_return;
    }
    // GetServerOffset has just corrected the time, so the player may have to wait after all.
    co_await TimeLimit();
    const FunctionResult offered = co_await DBManager::Instance()->store->CallCheckRewardedAd(RoomCardAdvert);
    if (offered.success) {
        SetActiveWatchButton(true);
    } else {
        SetActiveErrorButton(offered.key);
    }
}

Task<> RewardedAdButton::TimeLimit() {
    for (std::int64_t left = MillisecondsToWait(); left > 0; left = MillisecondsToWait()) {
        m_InfoText->SetText(Store::ClockText(left));
        co_await NextFrame();
    }
}

void RewardedAdButton::OnClickWatchAdButton() {
    if (MillisecondsToWait() > 0) {
        RequestRewardedAd();  // The player has just earned a card on another device, and must wait again.
        return;
    }
    SetActiveWatchButton(false);
    advert->Show();
}

Task<> RewardedAdButton::OnRewardEarned() {
    blockPanel->SetActive(true);
    const FunctionResult reward = co_await DBManager::Instance()->store->CallWatchedRewardedAd(RoomCardAdvert);
    blockPanel->SetActive(false);
    if (reward.success) {
        UserData::Instance()->other.SetAdInfo(RoomCardAdvert, DBManager::GetCurrentTimeStamp());
        CloudServices::Get().analytics.Log("watch_ad_roomCard");
    } else {
        MainMenuNotification::SendNotification(DBManager::GetFunctionErrorMessage(reward.key),
                                               PlayerNotificationType::negative);
    }
    // Reads the cards even after a failure, because the server may have granted the card although its answer was lost.
    DBManager::Instance()->RefreshMoney();
    RequestRewardedAd();
}

void RewardedAdButton::SetActiveWatchButton(bool state) {
    mainButtonObject->SetActive(true);
    loadErrButtonObject->SetActive(false);
    m_button->SetInteractable(state);
    m_InfoText->SetText("");
}

void RewardedAdButton::SetActiveErrorButton(std::string_view errorKey) {
    m_InfoText->SetText("");
    mainButtonObject->SetActive(false);
    loadErrButtonObject->SetActive(true);
    MainMenuNotification::SendNotification(DBManager::GetFunctionErrorMessage(errorKey),
                                           PlayerNotificationType::negative);
}

}  // namespace Kestrum::Ad
