#pragma once

#include <array>
#include <string>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "rules/clan_records.h"

namespace Kestrum::Morvask2::Clan {

class ClanManager;

/// Lets a player without a clan join the selected clan or ask to join it, if the clan allows that.
class ClanJoinOptions final : public Component {
public:
    Ref<ClanManager> clanManager;
    Ref<Entity> touchBlock;                        ///< Covers the screen while a request runs.
    std::array<Ref<Entity>, 3> applicationStates;  ///< Indexed by ClanAppType. A full clan shows the entity of `Close`.
    Ref<Entity> request;
    Ref<Entity> pending;      ///< Says that the player has asked to join.
    Ref<Entity> alreadySent;  ///< Says that the clan has invited the player.
    Ref<Entity> clanClosed;
    Ref<Entity> clanFull;
    Ref<Ui::Text> minLevelText;
    Ref<Ui::Image> levelImage;

    void CheckClanJoinState(const std::string& selectedClan, const ClanListing& clan);
    Task<> OnClickJoinButton();
    Task<> OnClickRequestButton();

private:
    enum class Way { Join, Ask };

    Task<> Enter(Way way);
    void ResetJoinOptions();
    void ShowPending();

    std::string clanId;
};

}  // namespace Kestrum::Morvask2::Clan
