/*
 * Copies the loaded clan's profile into the form and sends the edited values back through the
 * gateway. The flag and the badge are chosen in separate windows, so two fields keep the current
 * choice from the profile or the window until the save reads it. UpdateUI reads the loaded clan
 * and may therefore run only while CurrentClanData is set.
 */
#include "game/menu/clan/clan_info_form.h"

#include "engine/ui/ui.h"
#include "game/base/ui/country_flags.h"
#include "game/base/ui/extension_methods.h"
#include "game/base/ui/widgets/number_selector.h"
#include "game/base/ui/widgets/selections.h"
#include "game/menu/clan/clan_manager.h"
#include "game/menu/clan/clan_notices.h"
#include "game/menu/clan/squad_badge_editor.h"
#include "game/menu/shell/main_manager.h"
#include "game/menu/widgets/country_flag_selector.h"
#include "game/services/character/squad_badge_ui.h"
#include "game/services/gateway/clan_gateway.h"
#include "game/services/gateway/db_manager.h"
#include "rules/clan_limits.h"
#include "rules/clan_tree.h"

namespace Kestrum::Morvask2::Clan {

void ClanInfoForm::UpdateUI(std::string_view part) {
    const ClanGateway& clans = *DBManager::Instance()->clans;
    // Checked on every update, whichever part has changed, and not only when the profile is drawn
    // again.
    permissionPanel->SetActive(!clans.CP_CanEditClanInfo());
    // Changes to other parts must not overwrite what the leader has entered but not yet saved.
    if (part.empty() || part == Rules::ClanTree::Profile) {
        UpdateManageClanInfoTab(clans.CurrentClanData->PublicClanData.Profile);
    }
}

void ClanInfoForm::UpdateManageClanInfoTab(const Profile& profile) {
    const Details& details = profile.Details;
    tag->SetLiteral(ExtensionMethods::ToTag(profile.Summary.Tag));
    clanName->SetLiteral(profile.Summary.Name);
    description->SetText(details.Description);
    levelLimit->SetCustomValue(details.MinimumLevel);
    // The selection's keys are the numbers of ClanAppType. The save casts the selected key back,
    // so both sides must keep the same numbering.
    appType->SetCustomValue(static_cast<int>(details.AppType));
    UpdateEditSquadCountryFlag(details.Region);
    UpdateSquadBadgeDesign(details.Icon.Native);
}

void ClanInfoForm::UpdateEditSquadCountryFlag(int flagId) {
    // The profile and the selector both come through here, which keeps the picture equal to the
    // value that will be saved.
    CurrentEditCountryFlag = flagId;
    regionImage->SetPicture(CountryFlags::Instance()->GetFlagIconToID(flagId));
}

void ClanInfoForm::UpdateSquadBadgeDesign(const Native& badge) {
    CurrentEditinSquadIcon = badge;
    squadBadge->SetAll(badge);
}

void ClanInfoForm::OnClickEditCurrentSquadIcon() {
    // The editor starts from the badge in the form, which may already differ from the saved one.
    clanManager->squadBadgeEditor->OpenBadgeEditor(CurrentEditinSquadIcon,
                                                   [this](const Native& badge) { UpdateSquadBadgeDesign(badge); });
}

void ClanInfoForm::OnClickCurrentChangeFlagButton() {
    clanManager->mainManager->ui.flagSelector->Get<Morvask2::UI::CountryFlagSelector>()->RequestFlagSelectorOpen(
        {.currentFlag = [this] { return CurrentEditCountryFlag; },
         .setFlag = [this](int flagId) { UpdateEditSquadCountryFlag(flagId); },
         .changed = [] {}});
}

Task<> ClanInfoForm::OnClickClanInfoSaveButton() {
    if (!IsValidDescription(description->GetText())) {
        // An empty description gets its own message; any other refused text gets the general one.
        SendRefusal(description->GetText().empty() ? "notification1" : "clanTextInfo");
        co_return;
    }
    const Ref<ClanGateway> clans = DBManager::Instance()->clans;
    if (!clans->CurrentClanData) {
        co_return;
    }
    // Starting from the loaded profile sends the name and the tag along unchanged, as the form
    // shows them but does not edit them.
    Profile profile = clans->CurrentClanData->PublicClanData.Profile;
    profile.Details.AppType = static_cast<ClanAppType>(appType->selectionKey);
    profile.Details.MinimumLevel = levelLimit->Value;
    profile.Details.Description = description->GetText();
    profile.Details.Region = CurrentEditCountryFlag;
    profile.Details.Icon.Native.ChangeValues(CurrentEditinSquadIcon);
    loadingPanel->SetActive(true);
    // A failure leaves the entered values in place, so the leader can press save again.
    if (!co_await clans->UpdateClanProfile(profile)) {
        SendRefusal("sww");
    }
    loadingPanel->SetActive(false);
}

}  // namespace Kestrum::Morvask2::Clan
