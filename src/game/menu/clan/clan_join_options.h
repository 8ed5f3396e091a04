#pragma once

#include <array>
#include <string>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "rules/clan_records.h"

namespace Kestrum::Morvask2::Clan {

class ClanManager;

/// What a player without a clan can do about the selected one: join it, ask to, or neither.
class ClanJoinOptions final : public Component {
public:
    Ref<ClanManager> clanManager;
    Ref<Entity> touchBlock;                        ///< Over the screen while the server decides.
    std::array<Ref<Entity>, 3> applicationStates;  ///< By ClanAppType; a full clan shows the last one.
    Ref<Entity> request;
    Ref<Entity> pending;      ///< The player has asked.
    Ref<Entity> alreadySent;  ///< The clan has invited the player.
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
