/*
 * Fills a card with the data of one clan member and shows it in a window where it can be turned.
 * OpenDetailView fills the card and resets its rotation before it opens the window. From then on,
 * OnLateUpdate adds the input to the rotation while the pad is pressed, and otherwise turns the
 * card back step by step.
 */
#include "game/menu/clan/clan_card_ui.h"

#include "engine/ui/ui.h"
#include "game/base/ui/country_flags.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/base/ui/extension_methods.h"
#include "game/menu/clan/clan_role_texts.h"
#include "game/services/character/squad_badge_ui.h"
#include "game/services/gateway/clan_gateway.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/input/input_controller.h"
#include "game/services/input/touchpad.h"
#include "game/services/record/user_data.h"

namespace Kestrum::Morvask2::Clan {

void ClanCardUI::SetCardInformation(const MemberDetails& member) {
    const std::optional<ClanData>& clan = DBManager::Instance()->clans->CurrentClanData;
    // Tested before the first change, so the card is not left half filled, and `at` below finds
    // its member.
    if (!clan || !clan->PublicClanData.Members.contains(member.userId)) {
        return;
    }
    const Member& membership = clan->PublicClanData.Members.at(member.userId);
    const Profile& profile = clan->PublicClanData.Profile;
    const DynamicIcons& icons = *DynamicIcons::Instance();

    squadBadgeUI->SetAll(profile.Details.Icon);
    clanName->SetLiteral(profile.Summary.Name);
    clanTag->SetLiteral(ExtensionMethods::ToTag(profile.Summary.Tag));
    countryFlagImage->SetPicture(CountryFlags::Instance()->GetFlagIconToID(profile.Details.Region));

    const int rank = UserData::GetRankOtherUser(member.experience);
    rankImage->SetPicture(icons.GetRankIcon(rank));
    rankText->SetText(std::to_string(rank));
    username->SetLiteral(member.username);
    userIdText->SetLiteral(member.userId);
    joinDateText->SetText(ExtensionMethods::ObjectToStringDate(membership.JoinDate, "dd/MM/yyyy"));

    const Color roleColor = GetRoleColorByIndex(membership.Role);
    cardBackground->SetColor(roleColor);
    roleImage->SetPicture(icons.GetClanPermissionIcon(static_cast<int>(GetRolePermission(membership.Role))));
    roleImage->SetColor(roleColor);
    roleText->SetLiteral(GetRoleNameByIndex(membership.Role));
    roleText->SetColor(roleColor);
}

void ClanCardDetailUI::OpenDetailView(const MemberDetails& member) {
    clanCard->SetCardInformation(member);
    cardTransform->SetLocalRotation({});
    window->Open();
}

void ClanCardDetailUI::OnClickCloseButton() {
    if (window->IsOpen()) {
        window->Close();
    }
}

void ClanCardDetailUI::OnLateUpdate() {
    constexpr float TurnShare = 2;      ///< The card turns by this many degrees for each degree of input.
    constexpr float ReturnSpeed = 200;  ///< degrees/s
    const Quat rotation = cardTransform->LocalRotation();
    if (pad->IsPressed()) {
        const InputSystem::InputController& hub = InputSystem::InputController::Get();
        // A horizontal input of 10 degrees turns the card by -20 degrees about the second axis.
        const Quat turn = Euler(hub.VerticalRotation * TurnShare, -hub.HorizontalRotation * TurnShare, 0);
        // The turn is multiplied from the right, so it acts about the card's own axes. Normalising
        // keeps rounding errors from adding up over many frames.
        cardTransform->SetLocalRotation(glm::normalize(rotation * turn));
    } else if (rotation != Quat()) {
        // The step depends on the frame time, so the speed does not depend on the frame rate: a
        // card turned by 90 degrees needs 0.45 s to return.
        cardTransform->SetLocalRotation(RotateTowards(rotation, {}, ReturnSpeed * Time::Delta()));
    }
}

}  // namespace Kestrum::Morvask2::Clan
