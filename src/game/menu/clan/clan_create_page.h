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

/// The page "Create", where a player composes a clan and pays for it. What was typed stays until a clan is founded.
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
        Ref<Entity> infoPanel;  ///< What is wrong with the form.
        Ref<Ui::Text> infoText;
        Ref<Entity> moneyPanel;
        Ref<Entity> loadingObject;  ///< In its place until the prices are known.
        Ref<Ui::Text> morvaskCoinPriceText;
        Ref<Ui::Text> vavuzizOdazPriceText;
    };

    Ref<ClanManager> clanManager;
    CreateSquadUIElements ui;

    void OnStart() override;

    void OnOpenCreateSquadPage();
    void OnClickEditSquadIcon();
    void OnClickChangeFlagButton();
    /// Shows tag and name as they are typed, and forgets what was wrong with them.
    void UpdateCreateClanReview();
    /// Asks whether to pay with premium coins (0) or soft coins (1).
    void OnClickCreateSquad(int coinIndex);

private:
    /// Tries again until they are there, as long as the panel is open.
    Task<> GetPrices();
    void ShowPrices();
    void ShowInfo(const std::string& key);
    /// With what is new about the price, if anything.
    void AskToPay(int coinIndex, const std::string& news);
    /// The key of what is wrong with the form; empty when nothing is.
    std::string CheckForm() const;
    Task<> OnClickCreateSquadConfirm(int coinIndex);
    /// The key of why it was not founded; empty when it was.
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
