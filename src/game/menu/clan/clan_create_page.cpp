/*
 * Runs the form in which a player founds a clan, from the input through the payment to the new
 * clan's page. OnClickCreateSquad checks the form and lets AskToPay show the price; the
 * confirmation starts OnClickCreateSquadConfirm, which awaits CreateSquad and acts on the text key
 * it returns. An empty key means success. ComposeClan reads the form anew at each of these steps,
 * with the badge and the flag from two members. Payment and founding are separate requests, so
 * `hasPaidForClan` in the gateway remembers a payment whose clan could not be created.
 */
#include "game/menu/clan/clan_create_page.h"

#include "engine/core/text.h"
#include "engine/ui/ui.h"
#include "game/base/localization/localization_system.h"
#include "game/base/sound/ui_sound_manager.h"
#include "game/base/ui/country_flags.h"
#include "game/base/ui/extension_methods.h"
#include "game/base/ui/main_menu_notification.h"
#include "game/base/ui/widgets/number_selector.h"
#include "game/base/ui/widgets/question_window.h"
#include "game/base/ui/widgets/selections.h"
#include "game/menu/clan/clan_manager.h"
#include "game/menu/clan/squad_badge_editor.h"
#include "game/menu/shell/main_manager.h"
#include "game/menu/shell/price_look.h"
#include "game/menu/widgets/country_flag_selector.h"
#include "game/services/character/squad_badge_ui.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/gateway/store_gateway.h"
#include "game/services/record/user_data.h"
#include "rules/clan_limits.h"
#include "rules/clan_rules.h"

namespace Kestrum::Morvask2::Clan {

using Kestrum::UI::MainMenuNotification;
using Kestrum::UI::PlayerNotificationType;
using Kestrum::UI::Sound::SoundType;
using Kestrum::UI::Sound::UISoundManager;

namespace {

// The values serve as `coinIndex`, which goes on to CheckCreateClan as a plain number, so their
// order matters. 0 selects the MC price, and any other index the TC price.
enum Coin { Premium, Soft };

std::string Localised(std::string_view key) {
    return LocalizationSystem::GetLocalisedValue(key);
}

}  // namespace

void ClanCreatePage::OnStart() {
    ResetCreateClanUI();
}

void ClanCreatePage::ResetCreateClanUI() {
    UpdateCrateSquadBadgeDesign({});
    UpdateSquadCountryFlag(0);
    for (const Ref<Ui::TextInput>& field : {ui.tagInputfield, ui.squadNameInputfield, ui.descriptionInputfield}) {
        field->EndEdit();
        field->SetText("", Ui::Notice::Silent);
    }
    // The fields were cleared silently, so the previews are brought up to date here.
    UpdateCreateClanReview();
    ui.minimumLevelSelector->SetCustomValue(FoundingRank);
    ui.applicationTypeSelection->SetCustomValue(static_cast<int>(ClanAppType::Request));
}

// ---- The form

void ClanCreatePage::OnOpenCreateSquadPage() {
    ui.moneyPanel->SetActive(false);
    ui.loadingObject->SetActive(true);
    // If the page is opened again while the routine is still retrying, that routine goes on and no
    // second one starts.
    if (!readingPrices.IsRunning()) {
        readingPrices = Start(GetPrices());
    }
}

Task<> ClanCreatePage::GetPrices() {
    constexpr double RetrySeconds = 3;
    // Asks again every 3 seconds until the prices arrive. Closing the clan panel ends the loop at
    // its next round, and opening the page later starts a new one.
    while (clanManager->IsClanPanelOpen()) {
        if (co_await DBManager::Instance()->clans->GetClanPriceData()) {
            ShowPrices();
            co_return;
        }
        co_await Delay(RetrySeconds);
    }
}

void ClanCreatePage::ShowPrices() {
    const ClanGateway& clans = *DBManager::Instance()->clans;
    const auto show = [&](Ui::Text& text, int price) {
        // After a payment without a founded clan, both coins show "free" in place of their price.
        text.SetText(clans.hasPaidForClan ? Localised("free") : ExtensionMethods::ToCurrency(price));
    };
    show(*ui.morvaskCoinPriceText, clans.clanPriceData.MC);
    show(*ui.vavuzizOdazPriceText, clans.clanPriceData.TC);
    ui.moneyPanel->SetActive(true);
    ui.loadingObject->SetActive(false);
}

void ClanCreatePage::UpdateCreateClanReview() {
    const std::string& tag = ui.tagInputfield->GetText();
    ui.tagPreview->SetLiteral(tag.empty() ? "" : ExtensionMethods::ToTag(tag));
    ui.squadNamePreview->SetLiteral(ui.squadNameInputfield->GetText());
    // Hides the message of an earlier check, which may no longer fit the text.
    ui.infoPanel->SetActive(false);
}

void ClanCreatePage::OnClickEditSquadIcon() {
    clanManager->squadBadgeEditor->OpenBadgeEditor(
        CurrentCreateSquadBadgeIcon,
        [self = Ref<ClanCreatePage>(this)](const Native& badge) { self->UpdateCrateSquadBadgeDesign(badge); });
}

void ClanCreatePage::UpdateCrateSquadBadgeDesign(const Native& badge) {
    CurrentCreateSquadBadgeIcon = badge;
    ui.squadBadgeUI->SetAll(badge);
}

void ClanCreatePage::OnClickChangeFlagButton() {
    using Morvask2::UI::CountryFlagSelector;
    const Ref<ClanCreatePage> self = this;
    // The selector receives functions and not a value, so `currentFlag` gives the flag that is
    // selected at the moment of the call.
    clanManager->mainManager->ui.flagSelector->Get<CountryFlagSelector>()->RequestFlagSelectorOpen(
        {.currentFlag = [self] { return self->CurrentSelectedFlag; },
         .setFlag = [self](int flagId) { self->UpdateSquadCountryFlag(flagId); },
         .changed = [] {}});
}

void ClanCreatePage::UpdateSquadCountryFlag(int flagId) {
    CurrentSelectedFlag = flagId;
    ui.countryFlag->SetPicture(CountryFlags::Instance()->GetFlagIconToID(flagId));
}

// Name and tag are corrected here, so that the check, the question and the founding all use the
// same spelling. The description is taken as typed.
Profile ClanCreatePage::ComposeClan() const {
    return {.Details = {.AppType = static_cast<ClanAppType>(ui.applicationTypeSelection->selectionKey),
                        .Icon = {.Native = CurrentCreateSquadBadgeIcon},
                        .MinimumLevel = ui.minimumLevelSelector->Value,
                        .Description = ui.descriptionInputfield->GetText(),
                        .Region = CurrentSelectedFlag},
            .Summary = {.Name = CorrectName(ui.squadNameInputfield->GetText()),
                        .Tag = CorrectTag(ui.tagInputfield->GetText())}};
}

// ---- Paying

void ClanCreatePage::ShowInfo(const std::string& key) {
    ui.infoPanel->SetActive(true);
    ui.infoText->SetText(Localised(key));
}

// Returns the text key of the first problem, or an empty string. The name's length is tested
// first, then missing texts, then whether the texts are valid. The length counts UTF-16 units, in
// which an emoji usually takes two or more.
std::string ClanCreatePage::CheckForm() const {
    const Profile clan = ComposeClan();
    const int length = Utf16Length(clan.Summary.Name);
    if (length < ShortestName) {
        return "clanNameMinLength";
    }
    if (length > LongestName) {
        return "clanNameMaxLength";
    }
    if (clan.Summary.Tag.empty() || clan.Details.Description.empty()) {
        return "notification1";
    }
    const bool isPlain =
        IsValidName(clan.Summary.Name) && IsValidTag(clan.Summary.Tag) && IsValidDescription(clan.Details.Description);
    return isPlain ? "" : "clanTextInfo";
}

void ClanCreatePage::OnClickCreateSquad(int coinIndex) {
    if (!UserData::Instance()->GetClan().empty()) {
        MainMenuNotification::SendNotification(Localised("alreadyInClan"), PlayerNotificationType::negative);
        return;
    }
    if (const std::string problem = CheckForm(); !problem.empty()) {
        ShowInfo(problem);
        UISoundManager::RequestUISound(SoundType::Negative);
        return;
    }
    ui.infoPanel->SetActive(false);
    AskToPay(coinIndex, {});
}

// Asks the player to confirm the price. `news` is empty at the first question, which then shows
// the clan's tag; after a change of price, the message about it takes the tag's place.
void ClanCreatePage::AskToPay(int coinIndex, const std::string& news) {
    clanManager->mainManager->ResetBuyPanel();
    const GameManagement::BuyItemPanel& window = clanManager->mainManager->ui.buyItemPanel;
    const ClanGateway& clans = *DBManager::Instance()->clans;
    const ClanCreatePrice& price = clans.clanPriceData;
    const int coins = coinIndex == Premium ? price.MC : price.TC;
    (coinIndex == Premium ? window.morvaskCoinText : window.vavuzizOdazText)
        ->SetText(ExtensionMethods::ToCurrency(coins));
    // After an earlier payment, the button gets the price 0 and the coin display is hidden,
    // although its text has been set to the full price.
    GameManagement::PriceLook::Set(window.panel->confirmButton, clans.hasPaidForClan ? 0 : coins,
                                   coinIndex == Premium ? Item::CostType::MorvaskCoin : Item::CostType::VavuzizOdaz);
    (coinIndex == Premium ? window.morvaskCoinObject : window.vavuzizOdazObject)->SetActive(!clans.hasPaidForClan);
    const Summary clan = ComposeClan().Summary;
    window.panel->Ask("createClan", news.empty() ? ExtensionMethods::ToTag(clan.Tag) : news,
                      [this, coinIndex] { Start(OnClickCreateSquadConfirm(coinIndex)); });
    window.panel->title->SetLiteral(clan.Name);
}

Task<> ClanCreatePage::OnClickCreateSquadConfirm(int coinIndex) {
    const Ref<GameManagement::QuestionWindow> window = clanManager->mainManager->ui.buyItemPanel.panel;
    window->ShowProgress();
    // The id is made before the founding, so that the clan's page can be requested with it
    // afterwards. Each attempt gets a new one.
    const std::string createClanID = Database().NewPushKey();
    const std::string problem = co_await CreateSquad(createClanID, coinIndex);
    window->Dismiss();
    if (problem.empty()) {
        UISoundManager::RequestUISound(SoundType::Payment);
        // The form is cleared only after success. After a failure it keeps the input for another
        // attempt.
        ResetCreateClanUI();
        clanManager->RequestClanMainPage(createClanID);
    } else if (problem == StoreGateway::PriceChanged) {
        ShowPrices();
        // The player has agreed only to the old price, so the question is asked again and the
        // purchase starts anew from its confirmation.
        AskToPay(coinIndex, Localised(problem));
    } else {
        ShowInfo(problem);
        MainMenuNotification::SendNotification(Localised(problem), PlayerNotificationType::negative);
        OnOpenCreateSquadPage();  // Reads the price again: the clan is free if the player has already paid.
    }
}

// Returns an empty string on success, or else the text key of the problem. The connection, the
// name and the tag are checked before the payment, so a name already in use costs nothing. The id
// is taken by value, so the coroutine keeps its own copy while it waits.
Task<std::string> ClanCreatePage::CreateSquad(std::string clanId, int coinIndex) {
    if (!co_await DBManager::Instance()->CheckInternetConnection()) {
        co_return "internetFaildInfo";
    }
    const Ref<ClanGateway> clans = DBManager::Instance()->clans;
    // Composed once, so that the name and tag that are checked are also those of the founded clan,
    // even if the form changes during the requests.
    const Profile clan = ComposeClan();
    switch (co_await clans->CheckNewClanInfo(clan.Summary.Name, clan.Summary.Tag)) {
        case ClanCreateNameResult::NotInit: co_return "sww";
        case ClanCreateNameResult::TagAlreadyUsing: co_return "tagUsing";
        case ClanCreateNameResult::NameAlreadyUsing: co_return "clanNameUsing";
        case ClanCreateNameResult::BothAlreadyUsing: co_return "clanNameAndTagUsing";
        case ClanCreateNameResult::Successful: break;
    }
    const FunctionResult paid = co_await clans->CheckCreateClan(coinIndex);
    if (!paid.success) {
        // PriceChanged is passed on as it is, because OnClickCreateSquadConfirm compares the
        // result with it. The key for a low balance is replaced by that of its text, and any other
        // key becomes the general error.
        co_return paid.key == StoreGateway::PriceChanged ? paid.key
        : paid.key == "insufficientBalance"              ? "insufficient"
                                                         : "sww";
    }
    // Stands before the founding, so that it also happens when the founding fails after the
    // payment.
    DBManager::Instance()->RefreshMoney();
    const bool isFounded = co_await clans->CreateSquad(clanId, NewClan(UserData::Instance()->GetUserId(), clan));
    // If the founding fails here, the payment has already succeeded, so the flag becomes true and
    // the next question shows the price 0. A founded clan uses the payment up and clears the flag.
    clans->hasPaidForClan = !isFounded;
    co_return isFounded ? "" : "sww";
}

}  // namespace Kestrum::Morvask2::Clan
