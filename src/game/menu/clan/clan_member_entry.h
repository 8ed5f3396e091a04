/*
 * Declares the row component that keeps a copy of one member's details and a reference to the list
 * that receives its taps.
 */
#pragma once

#include <string>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "rules/clan_records.h"

namespace Kestrum::Morvask2::Clan {

class ClanMembers;

/// The row of a member of the player's clan.
class ClanMemberEntry final : public Component {
public:
    Ref<Ui::Text> usernameText;
    Ref<Ui::Text> roleText;
    Ref<Ui::Text> levelText;
    Ref<Ui::Image> rankImage;
    Ref<Entity> highlight;

    const std::string& UserId() const { return details.userId; }
    void Setup(const MemberDetails& member, ClanMembers& list);
    void SetHighlight(bool state);
    void OnClick();

private:
    // Set by Setup. UserId and OnClick read this copy, so both need Setup first.
    MemberDetails details;
    Ref<ClanMembers> clanManager;
};

}  // namespace Kestrum::Morvask2::Clan
