#pragma once

#include <string>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "rules/clan_records.h"

namespace Kestrum::UI {
class NumberSelector;
class TripleSelectionUI;
}  // namespace Kestrum::UI

namespace Kestrum::Morvask2::Clan {

class ClanManager;
class SquadBadgeUI;

/// The page "Create", where a player designs a clan and pays for it. The form keeps its content until a clan is
/// founded.
class ClanCreatePage final : public Component {
public:
    struct CreateSquadUIElements {
        Ref<SquadBadgeUI> squadBadgeUI;
        Ref<Ui::Text> tagPreview;
        Ref<Ui::Text> squadNamePreview;
        Ref<Ui::TextInput> tagInputfield;
        Ref<Ui::TextInput> squadNameInputfield;
        Ref<Ui::TextInput> descriptionInputfield;
        Ref<UI::TripleSelectionUI> applicationTypeSelection;
        Ref<UI::NumberSelector> minimumLevelSelector;
        Ref<Ui::Image> countryFlag;
        Ref<Entity> infoPanel;  ///< Says what is wrong with the form.
        Ref<Ui::Text> infoText;
        Ref<Entity> moneyPanel;
        Ref<Entity> loadingObject;  ///< Replaces the prices until they are known.
        Ref<Ui::Text> morvaskCoinPriceText;
        Ref<Ui::Text> vavuzizOdazPriceText;
    };

    Ref<ClanManager> clanManager;
    CreateSquadUIElements ui;

    void OnStart() override;

    void OnOpenCreateSquadPage();
    void OnClickEditSquadIcon();
    void OnClickChangeFlagButton();
    /// Shows the typed tag and name, and hides the message about the last mistake.
    void UpdateCreateClanReview();
    /// Asks whether to pay with premium coins (0) or soft coins (1).
    void OnClickCreateSquad(int coinIndex);

private:
    /// Reads the prices. Repeats failed attempts while the panel is open.
    Task<> GetPrices();
    void ShowPrices();
    void ShowInfo(const std::string& key);
    /// Asks whether to pay. `news` tells what has changed about the price, if anything.
    void AskToPay(int coinIndex, const std::string& news);
    /// Returns the text key of what is wrong with the form, or an empty one.
    std::string CheckForm() const;
    Task<> OnClickCreateSquadConfirm(int coinIndex);
    /// Returns the text key of why the clan was not founded, or an empty one after a success.
    Task<std::string> CreateSquad(std::string clanId, int coinIndex);
    Profile ComposeClan() const;
    void ResetCreateClanUI();
    void UpdateCrateSquadBadgeDesign(const Native& badge);
    void UpdateSquadCountryFlag(int flagId);

    Native CurrentCreateSquadBadgeIcon;
    int CurrentSelectedFlag = 0;
    Routine readingPrices;
};

}  // namespace Kestrum::Morvask2::Clan
