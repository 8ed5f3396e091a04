/*
 * Fills the profile panel and runs the window in which a new name is bought. RequestProfile reads
 * the statistics first and draws after both reads have succeeded, taking the name, clan, rank and
 * owned items from data already in memory. OpenChangeUsernameWindow shows a price, and
 * OnClickConfirmUsernameButton compares that shown text with a freshly read price before it sends
 * the name. The two coroutines share the window and isBuyingName, which keeps a reopened window
 * from disturbing a purchase that still waits for its answer.
 */
#include "game/menu/profile/profile_manager.h"

#include "engine/scene/scene.h"
#include "engine/ui/text/markup.h"
#include "engine/ui/ui.h"
#include "game/base/framework/events.h"
#include "game/base/ui/country_flags.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/base/ui/extension_methods.h"
#include "game/base/ui/main_menu_notification.h"
#include "game/menu/profile/profile_data.h"
#include "game/menu/shell/main_manager.h"
#include "game/services/cloud/database.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/gateway/store_gateway.h"
#include "game/services/record/user_data.h"
#include "rules/catalogue.h"
#include "rules/names.h"

namespace Kestrum::Morvask2 {
namespace {

using GameManagement::MainManager;

constexpr const char* ReadComplaint = "Get Profile Stats Error!";

// The total is a divisor, so the catalogue's list must not be empty. With 3 of 12 items owned, the
// text is "3/12" and the bar is filled to 0.25.
void Show(const CollectionUI& ui, std::size_t owned, std::size_t total) {
    ui.value->SetText(fmt::format("{}/{}", owned, total));
    ui.bar->SetFill(static_cast<float>(owned) / static_cast<float>(total));
}

void Show(const FavouriteUI& ui, const Ui::Picture& icon, const std::string& nameKey, int kills) {
    ui.icon->SetPicture(icon);
    ui.name->SetText(LocalizationSystem::GetLocalisedValue(nameKey));
    ui.value->SetText(std::to_string(kills));
}

/// Returns what is wrong with a name, or an empty text if it may be sent. The server then checks the remaining rules,
/// and whether the name is free.
std::string ComplaintAbout(const std::string& typed) {
    if (typed.empty()) {
        return LocalizationSystem::GetLocalisedValue("at5") + "(x1)";
    }
    // The two length checks share one text, so the endings (x2) and (x3) are what tells a short
    // name from a long one.
    if (Utf16Length(typed) < Rules::ShortestChangedUsername) {
        return LocalizationSystem::GetLocalisedValue("usernameInfo") + " (x2)";
    }
    if (Utf16Length(typed) > Rules::LongestUsername) {
        return LocalizationSystem::GetLocalisedValue("usernameInfo") + " (x3)";
    }
    if (!Rules::HasNoHiddenCharacters(typed)) {
        return LocalizationSystem::GetLocalisedValue("usernameHidden");
    }
    // The typed name is compared in the normalized form in which it would be sent, but the current
    // name only has its blanks tidied. A player whose current name is not in normalized form can
    // therefore still change to that form.
    if (Rules::NormalizeUsername(typed) == Rules::TidyBlanks(UserData::Instance()->GetUsername())) {
        return LocalizationSystem::GetLocalisedValue("at7") + " (x4)";
    }
    return {};
}

// Two keys have texts of their own. Any other key, including the empty one left by a lost
// connection, is passed on to DBManager.
std::string RefusalText(const std::string& key) {
    if (key == "insufficientBalance") {
        return LocalizationSystem::GetLocalisedValue("insufficient");
    }
    return key == "alreadyInUse" ? LocalizationSystem::GetLocalisedValue("at7")
                                 : DBManager::GetFunctionErrorMessage(key);
}

// The second read starts only if the first succeeded. The result is empty if either read fails or
// if PlayerProfileData::Read returns nothing.
Task<std::optional<PlayerProfileData>> GetProfileData() {
    const auto stats = co_await ReadNode(OwnPath(UserTree::Stats), ReadComplaint);
    if (!stats) {
        co_return std::nullopt;
    }
    const auto weapons = co_await ReadNode(OwnPath(UserTree::WeaponItems), ReadComplaint);
    co_return weapons ? PlayerProfileData::Read(*stats, *weapons) : std::nullopt;
}

// Empty if the price cannot be read or IntOf finds no number in it, so callers must not take an
// empty result for a free change.
Task<std::optional<int>> GetUsernameChangePrice() {
    const auto stored = co_await ReadNode(Roots::UsernameChangePrice, "The price of a name could not be read:");
    co_return stored ? IntOf(*stored) : std::nullopt;
}

}  // namespace

Task<> ProfileManager::RequestProfile() {
    const std::optional<PlayerProfileData> data = co_await GetProfileData();
    if (!data) {
        Events::Get().ProgressPanelError.Call();
        Kestrum::UI::MainMenuNotification::SendFailure();
        co_return;
    }
    // The panel is filled before the event, so listeners to PanelReady find the new values in
    // place.
    OnOpenProfile(*data);
    Events::Get().PanelReady.Call(Panels::Profile);
}

// Needs no request, because it draws from UserData and the clan summary in memory. That is why it
// can also run alone after a change of name.
void ProfileManager::ShowIdentity() {
    const UserData& user = *UserData::Instance();
    const std::string& name = user.GetUsername();
    const std::optional<Clan::Summary>& clan = MainManager::Instance()->currentClanSummary;
    // Names are written by players, so they go through SetLiteral rather than SetText, which
    // accepts markup.
    Overview.Username->SetLiteral(clan ? ExtensionMethods::ToTaggedName(clan->Tag, name) : name);
    Overview.ClanName->SetLiteral(clan ? clan->Name : "");
    Overview.CountryFlag->SetPicture(CountryFlags::Instance()->GetFlagIconToID(user.GetCountryFlag()));

    // With 150 of the 600 points needed for the next rank, the progress is 0.25.
    const float progress = InverseLerp(0, static_cast<float>(user.GetExperienceToNextRank()),
                                       static_cast<float>(user.GetCurrentExperience()));
    // The highest rank has no next one to progress towards, so its bar is simply full.
    Overview.LevelRadialBar->SetFill(UserData::IsMaxRank(user.GetRank()) ? 1 : progress);
    Overview.LevelImage->SetPicture(DynamicIcons::Instance()->GetRankIcon(user.GetRank()));
    Overview.LevelValue->SetText(std::to_string(user.GetRank()));
}

void ProfileManager::OnOpenProfile(const PlayerProfileData& data) {
    ShowIdentity();

    const Item::ItemManagement& catalogue = Item::ItemManagement::Get();
    const Item::HaveItemsData& owned = UserData::Instance()->haveItemsData;
    Show(Overview.LandVehicle, owned.vehicleItems.size(), catalogue.landVehicles.size());
    Show(Overview.Helicopter, owned.helicopterItems.size(), catalogue.helicopters.size());
    Show(Overview.Weapon, owned.weaponItems.size(), catalogue.weaponItems.size());
    Show(Overview.Equipment, owned.soldierItems.size(), catalogue.soldierItems.size());

    const DynamicIcons& icons = *DynamicIcons::Instance();
    const int vehicle = data.TopVehicleId;
    // The id alone does not identify a vehicle, because helicopters and land vehicles are separate
    // lists. The type must choose the list for both the icon and the name, or the two could show
    // different vehicles.
    const bool flies = data.TopVehicleType == Item::VehicleType::Helicopter;
    Show(Overview.TopVehicle, flies ? icons.GetHelicopterIcons(vehicle) : icons.GetVehicleIcons(vehicle),
         (flies ? catalogue.helicopters : catalogue.landVehicles)[vehicle].nameRef, data.TopVehicleValue);
    Show(Overview.TopWeapon, icons.GetWeaponIcons(data.TopWeaponId), catalogue.weaponItems[data.TopWeaponId].nameRef,
         data.TopWeaponValue);

    Overview.TotalKill->SetText(std::to_string(data.TotalKill));
    Overview.TotalDeath->SetText(std::to_string(data.TotalDeath));
    Overview.KillDeathRatio->SetText(data.KillDeathRatio());
    Overview.TotalSandboxTaskCount->SetText(std::to_string(data.TotalSandboxTaskCount));
}

void ProfileManager::OnClickBackButton() {
    MainManager::Instance()->OpenPanel(Panels::Lobby);
}

void ProfileManager::ShowWindowState(const Ref<Entity>& state) {
    ExtensionMethods::ActivateOnly(
        {UsernameWindow.LoadingPanel, UsernameWindow.MainPanel, UsernameWindow.SuccessfulyPanel}, state);
}

// Leaves the window open in its loading state with empty texts. The caller must then choose the
// next state or close the window.
void ProfileManager::ResetUI() {
    ShowWindowState(UsernameWindow.LoadingPanel);
    UsernameWindow.successfulyInfoText->SetText("");
    UsernameWindow.infoText->SetText("");
    UsernameWindow.newUsernameInputfield->SetText("");
    UsernameWindow.window->Open();
}

Task<> ProfileManager::OpenChangeUsernameWindow() {
    // Going on would end on the main panel, where the button could be pressed again and start a
    // second purchase during the first.
    if (isBuyingName) {
        UsernameWindow.window->Open();
        co_return;
    }
    ResetUI();
    const std::optional<int> price = co_await GetUsernameChangePrice();
    if (!price) {
        OnClickCloseButton();
        Kestrum::UI::MainMenuNotification::SendFailure();
        co_return;
    }
    // This text is also the record of the price the player has agreed to.
    // OnClickConfirmUsernameButton compares with it, so both places must format the price with
    // ToCurrency.
    UsernameWindow.priceText->SetText(ExtensionMethods::ToCurrency(*price));
    ShowWindowState(UsernameWindow.MainPanel);
}

// Only hides the window. A purchase that is under way goes on, and its outcome opens the window
// again.
void ProfileManager::OnClickCloseButton() {
    UsernameWindow.window->Close();
}

Task<> ProfileManager::OnClickConfirmUsernameButton() {
    const std::string typed = Rules::TidyBlanks(UsernameWindow.newUsernameInputfield->GetText());
    if (const std::string complaint = ComplaintAbout(typed); !complaint.empty()) {
        UsernameWindow.infoText->SetText(complaint);
        co_return;
    }
    ShowWindowState(UsernameWindow.LoadingPanel);
    const std::string requested = Rules::NormalizeUsername(typed);
    // Set before the first wait, so that a tap that reopens the window meanwhile already finds it.
    isBuyingName = true;
    FunctionResult answer;
    // Buys the name only if its price is still the shown one, because the server always charges the current price.
    const std::optional<int> price = co_await GetUsernameChangePrice();
    // If the price cannot be read, neither branch runs: nothing is sent, and the answer keeps its
    // initial values.
    if (price && ExtensionMethods::ToCurrency(*price) == UsernameWindow.priceText->GetText()) {
        answer = co_await DBManager::Instance()->CallChangeUsername(requested);
    } else if (price) {
        // The new price is put on the window along with the refusal, so pressing the button again
        // accepts it.
        answer.key = StoreGateway::PriceChanged;
        UsernameWindow.priceText->SetText(ExtensionMethods::ToCurrency(*price));
    }
    bool isRenamed = answer.success;
    if (!isRenamed && answer.key.empty()) {
        // An empty key means that the connection was lost. The server may have changed the name all the same, so the
        // name is read again.
        co_await DBManager::Instance()->RefreshUsername();
        // Compares with the normalized name, since that is what was sent. ComplaintAbout has
        // already refused the current name, so a match means that the change went through.
        isRenamed = UserData::Instance()->GetUsername() == requested;
    }
    isBuyingName = false;
    // Opens the window again, because the player may have closed it meanwhile.
    if (!isRenamed) {
        UsernameWindow.window->Open();
        ShowWindowState(UsernameWindow.MainPanel);
        // The input field is left alone, so the player can correct the refused name instead of
        // typing it again.
        UsernameWindow.infoText->SetText(RefusalText(answer.key));
        co_return;
    }
    ResetUI();
    // The name is escaped because it becomes part of a text for SetText, where markup in it would
    // take effect.
    const std::string name = Ui::Escape(LocalizationSystem::NameInText(requested));
    UsernameWindow.successfulyInfoText->SetText(
        fmt::format("{} {} {}", LocalizationSystem::GetLocalisedValue("usernameSuccess"),
                    LocalizationSystem::GetLocalisedValue("newUsernameInfo"), name));
    ShowWindowState(UsernameWindow.SuccessfulyPanel);
    DBManager::Instance()->RefreshMoney();
    // ShowIdentity takes the name from UserData, so this must finish first, or the panel would
    // show the old name.
    co_await DBManager::Instance()->RefreshUsername();
    ShowIdentity();
}

}  // namespace Kestrum::Morvask2
