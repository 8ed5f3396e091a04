#pragma once

#include <string>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "rules/clan_records.h"

namespace Kestrum::Morvask2::Clan {

class ClanJoinOptions;
class SquadBadgeUI;

/// Shows the clan that is selected in a list of other clans. Waits for the leader's name, but leaves it out if it
/// cannot be read.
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
    Ref<ClanJoinOptions> joinOptions;  ///< Empty in a list from which nobody can join.

    void Show(const std::string& clanId, const ClanListing& clan);
    /// Clears the panel, with or without its loading indicator.
    void Reset(bool isLoading);

private:
    Task<> ShowWithLeader(std::string userId);

    Routine leaderName;
};

}  // namespace Kestrum::Morvask2::Clan
