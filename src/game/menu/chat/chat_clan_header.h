#pragma once

#include <string>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "rules/clan_records.h"

namespace Kestrum::Morvask2::Clan {
class SquadBadgeUI;
}

namespace Kestrum::Comms {

/// The header of the chat's clan tab, with the clan's badge, name and tag.
class ChatClanHeader final : public Component {
public:
    Ref<Morvask2::Clan::SquadBadgeUI> squadBadgeUI;
    Ref<Ui::Text> clanNameText;
    Ref<Ui::Text> clanTagText;

    void OnCreate() override;

private:
    void CheckClanStateUI();
    Task<> CheckClanInformation(std::string clanId);
    void UpdateClanProfileData(const Morvask2::Clan::Profile& profile);

    std::string shownClanId;
};

/// Shows how many players are in the clan's channel.
class ChatMemberCounter final : public Component {
public:
    Ref<Ui::Text> count;
    std::string titleKey;  ///< The key of a text before the number. Optional.

    void OnStart() override;
    void OnUpdate() override;

private:
    int shown = -1;
};

}  // namespace Kestrum::Comms
