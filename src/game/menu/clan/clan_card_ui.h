#pragma once

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "rules/clan_records.h"

namespace Kestrum::InputSystem {
class Touchpad;
}

namespace Kestrum::Morvask2::Clan {

class SquadBadgeUI;

/// The card of a member of the player's clan.
class ClanCardUI final : public Component {
public:
    Ref<Ui::Image> cardBackground;  ///< Has the colour of the member's role, like the role's icon.
    Ref<SquadBadgeUI> squadBadgeUI;
    Ref<Ui::Text> clanName;
    Ref<Ui::Text> clanTag;
    Ref<Ui::Image> countryFlagImage;
    Ref<Ui::Image> rankImage;
    Ref<Ui::Text> rankText;
    Ref<Ui::Text> username;
    Ref<Ui::Image> roleImage;
    Ref<Ui::Text> roleText;
    Ref<Ui::Text> joinDateText;
    Ref<Ui::Text> userIdText;

    /// Shows a member of the clan. For any other player, the card stays as it is.
    void SetCardInformation(const MemberDetails& member);
};

/// A large view of the card, which a finger can turn. It turns back by itself.
class ClanCardDetailUI final : public Component {
public:
    Ref<Ui::Popup> window;
    Ref<ClanCardUI> clanCard;
    Ref<Entity> cardTransform;
    Ref<InputSystem::Touchpad> pad;

    void OnLateUpdate() override;

    void OpenDetailView(const MemberDetails& member);
    void OnClickCloseButton();
};

}  // namespace Kestrum::Morvask2::Clan
