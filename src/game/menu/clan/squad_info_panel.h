#pragma once

#include <string>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "rules/clan_records.h"

namespace Kestrum::Morvask2::Clan {

class ClanJoinOptions;
class SquadBadgeUI;

/// The clan that is selected in a list of other clans. It shows once the name of the clan's leader has been read
/// or could not be.
class SquadInfoPanel final : public Component {
public:
    Ref<Ui::Group> panelGroup;
    Ref<Entity> loading;
    Ref<SquadBadgeUI> badge;
    Ref<Ui::Image> region;
    Ref<Ui::Text> tag;
    Ref<Ui::Text> name;
    Ref<Ui::Text> leader;
    Ref<Ui::Text> despriction;
    Ref<Ui::Text> createDate;
    Ref<Ui::Text> memberCount;
    Ref<ClanJoinOptions> joinOptions;  ///< Only where a clan can be joined.

    void Show(const std::string& clanId, const ClanListing& clan);
    /// Empty, behind the loading sign or without it.
    void Reset(bool isLoading);

private:
    Task<> ShowWithLeader(std::string userId);

    Routine leaderName;
};

}  // namespace Kestrum::Morvask2::Clan
