// The player's record on the menu: name, rank, balances, flag, clan and soldier.

#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "game/base/ui/country_flags.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/base/ui/extension_methods.h"
#include "game/menu/shell/main_manager.h"
#include "game/menu/stage/all_weapon_menu_manager.h"
#include "game/menu/widgets/country_flag_selector.h"
#include "game/services/character/player_visiual_manager.h"
#include "game/services/cloud/database.h"
#include "game/services/gateway/clan_gateway.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/items/weapon_visual_manager.h"
#include "game/services/record/user_data.h"

namespace Kestrum::Morvask2::GameManagement {

namespace {

// The same value appears on several panels, so each value has a list of labels that are written
// together. An empty list is allowed.
void Write(const std::vector<Ref<Ui::Text>>& labels, const std::string& text) {
    for (const Ref<Ui::Text>& label : labels) {
        label->SetLiteral(text);
    }
}

}  // namespace

void MainManager::SetupUI() {
    RefreshCurrentSelectedFlagUI();
    SetTexts();
    RefreshRank();
    CheckQuestNotification();
    RefreshInbox();
    // The reward for a match's last kill may arrive after the menu has opened.
    UserData::Instance()->GetChangeExperienceEvent().Add(this, &MainManager::RefreshRank);
    // Either event leads to the full refresh, because a new rank changes the number, the badge and
    // also the experience needed for the next one.
    UserData::Instance()->GetRankChangeEvent().Add(this, &MainManager::RefreshRank);
}

void MainManager::SetTexts() {
    RefreshUsername();
    RefreshMoneyUIText();
    RefreshRoomCardUITexts();
}

void MainManager::RefreshMoneyUIText() {
    const CharacterProgression& balances = UserData::Instance()->characterProgression;
    Write(ui.allTexts.morvaskCoinTexts, ExtensionMethods::ToCurrency(balances.GetMorvaskCValue()));
    Write(ui.allTexts.vavuzizOdazTexts, ExtensionMethods::ToCurrency(balances.GetZizazurCValue()));
}

void MainManager::RefreshRoomCardUITexts() {
    Write(ui.allTexts.roomCardTexts, std::to_string(UserData::Instance()->characterProgression.GetRoomCard()));
}

void MainManager::RefreshUsername() {
    const std::string& name = UserData::Instance()->GetUsername();
    // The tag is added only once the clan's summary has been read. Until then the plain name is
    // shown, which is why every change of the summary calls this method.
    Write(ui.allTexts.usernameTexts,
          currentClanSummary ? ExtensionMethods::ToTaggedName(currentClanSummary->Tag, name) : name);
}

void MainManager::RefreshRank() {
    Write(ui.allTexts.levelTexts, std::to_string(UserData::Instance()->GetRank()));
    SetDynmaicIcons();
    SetExperienceBars();
}

void MainManager::SetDynmaicIcons() {
    for (const Ref<Ui::Image>& badge : ui.levelImages) {
        badge->SetPicture(DynamicIcons::Instance()->GetRankIcon(UserData::Instance()->GetRank()));
    }
}

void MainManager::SetExperienceBars() {
    const UserData& user = *UserData::Instance();
    for (const Ref<Ui::Image>& bar : ui.experienceBars) {
        // Both numbers are converted before the division. With 250 of 1000 points the bar is
        // filled to 0.25, where a division of integers would give 0.
        bar->SetFill(static_cast<float>(user.GetCurrentExperience()) /
                     static_cast<float>(user.GetExperienceToNextRank()));
    }
}

void MainManager::OnClickChangeFlagButton() {
    using Morvask2::UI::CountryFlagSelector;
    // The selector reports back through this function, and only then are the flag on the screen
    // and the one on the soldier updated.
    ui.flagSelector->Get<CountryFlagSelector>()->RequestFlagSelectorOpen(
        CountryFlagSelector::ProfileOwner([self = Ref<MainManager>(this)] { self->OnChangeSelectedFlag(); }));
}

void MainManager::OnChangeSelectedFlag() {
    RefreshCurrentSelectedFlagUI();
    RefreshCharacterFlag();
}

void MainManager::RefreshCurrentSelectedFlagUI() {
    ui.SoldierSceneFlag->SetPicture(CountryFlags::Instance()->GetFlagIconToID(UserData::Instance()->GetCountryFlag()));
}

void MainManager::RefreshCharacterFlag() {
    // Reads the flag from the record, so the record must already hold the new one when this is
    // called.
    lobbySoldier->SetFlag(UserData::Instance()->GetCountryFlag());
    insigniaChanged.Call();
}

void MainManager::CheckQuestNotification() {
    // Without an account both notices keep their present state.
    if (const std::optional<Cloud::User>& account = Database().CurrentUser()) {
        ui.QuestNotification->SetActive(account->IsGuest());
        ui.QuestStoreNotification->SetActive(account->IsGuest());
    }
}

// InitalizeMainMenu calls this before it starts InitClanData, so the badge is normally still
// hidden here. UpdateCurrentClanIcon shows it later.
void MainManager::SetupPlayer() {
    lobbySoldier->SetCharacterProperties(UserData::Instance()->characterDetails.GetFaceIndex());
    WearOwnItems();
    RefreshCharacterFlag();
    RefreshCharacterClanFlag();
}

/// Shows changed items on the lobby's soldier only in the lobby, because other panels use him for previews.
void MainManager::OnItemsChanged() {
    // Outside the lobby the change is only noted. PanelChangedEventCallback calls this method
    // again after each change of panel, until the lobby is the one shown.
    wearsOldItems = currentActivePanel != Panels::Lobby;
    if (!wearsOldItems) {
        WearOwnItems();
        OnChangeSelectedFlag();
    }
}

void MainManager::WearOwnItems() {
    const UserData& user = *UserData::Instance();
    const Item::UsingItemsData& worn = user.usingItemsData;
    lobbySoldier->SetAllSoldierItem(worn.helmet, worn.vest, worn.bag, worn.extra, worn.suit);
    // Covers all weapons the player owns, not just the two he carries, so the parts are already in
    // place when he switches. Weapons without a model in the lobby are skipped.
    for (const Item::WeaponItemVariables& weapon : user.haveItemsData.weaponItems) {
        if (const auto model = lobbyWeapons->ModelOf(weapon.id)) {
            model->SetNonDefaultItems(weapon.skin, weapon.scope, weapon.grip, weapon.muzzle);
        }
    }
    lobbyWeapons->SetCurrentWeapons(worn.primaryWeapon, worn.secondaryWeapon);
    // Comes after the parts and the pair of weapons have been set, so that the primary weapon is
    // selected in its final look.
    lobbyWeapons->OnChangeWeapon(worn.primaryWeapon);
}

/// Reads the name and the badge of the player's clan. Repeats failed attempts, because the connection may be lost while
/// the menu opens.
Task<> MainManager::InitClanData() {
    constexpr double RetrySeconds = 10;
    // A copy, because the player may change or leave his clan during any of the waits below, and
    // the answers must be compared with the clan they were requested for.
    const std::string clanId = UserData::Instance()->GetClan();
    // False from the start for a player without a clan, so nothing is requested then. If he moves
    // from clan A to clan B while A's summary is on its way, the answer is dropped and the loop
    // ends; OnChangeLocalClanData starts a separate run for B.
    const auto isStillMine = [&] { return !clanId.empty() && UserData::Instance()->GetClan() == clanId; };
    while (isStillMine()) {
        const auto summary = co_await DBManager::Instance()->clans->GetClanSummary(clanId);
        if (summary && isStillMine()) {
            UpdateCurrentClanSummaryData(*summary);
        }
        // Requested even if the summary has failed, so that whichever part arrives is shown at
        // once.
        const auto icon = co_await DBManager::Instance()->clans->GetClanIcon(clanId);
        if (icon && isStillMine()) {
            UpdateCurrentClanIcon(*icon);
        }
        // If one of the two is missing, both are requested again after the pause.
        if (summary && icon) {
            co_return;
        }
        co_await Delay(RetrySeconds);
    }
}

// The summary must be stored before the refresh, which takes the tag from it.
void MainManager::UpdateCurrentClanSummaryData(Clan::Summary summary) {
    currentClanSummary = std::move(summary);
    RefreshUsername();
}

void MainManager::UpdateCurrentClanIcon(Clan::Icon icon) {
    currentClanIcon = std::move(icon);
    RefreshCharacterClanFlag();
}

void MainManager::OnChangeLocalClanData() {
    // An empty id means that the player has left his clan. A run of InitClanData for the old clan
    // needs no stopping, because it ends at its next check.
    if (UserData::Instance()->GetClan().empty()) {
        ResetPlayerClanUI();
    } else {
        Start(InitClanData());
    }
}

void MainManager::ResetPlayerClanUI() {
    // Both values are emptied before the refreshes, which read them to decide whether to show a
    // tag and a badge.
    currentClanSummary.reset();
    currentClanIcon.reset();
    RefreshUsername();
    RefreshCharacterClanFlag();
}

void MainManager::RefreshCharacterClanFlag() {
    // Without an icon the badge is hidden, and its old picture is not touched.
    lobbySoldier->SetActiveClanbadge(currentClanIcon.has_value());
    if (currentClanIcon) {
        lobbySoldier->SetClanBadge(*currentClanIcon);
    }
    // Called in both cases, because the vehicles must also drop a badge that no longer applies.
    insigniaChanged.Call();
}

}  // namespace Kestrum::Morvask2::GameManagement
