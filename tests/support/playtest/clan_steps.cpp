/*
 * Writes a finished clan straight into the store. The public data, the private data and each
 * member's own clan entry are separate records that must agree on the clan's id and members, so
 * they are written together here.
 */
#include "support/playtest/clan_steps.h"

#include "rules/clan_records.h"
#include "support/playtest/observations.h"

namespace Testing {

using namespace Kestrum::Morvask2::Clan;

void StoreClan(Playtest& world, std::string_view clanId, std::initializer_list<Player*> members) {
    const Engine::Json now = world.clock.UnixMilliseconds();
    PublicClanData shown;
    for (Player* member : members) {
        // The right side is evaluated before the left inserts the entry, so Members is still empty
        // for the first player, who becomes the leader.
        shown.Members[IdOf(*member)] = {.JoinDate = WhenStored,
                                        .Role = shown.Members.empty() ? LeaderRole : DefaultRole};
    }
    // The creator is the first member, so the list must not be empty.
    shown.Profile = {.Details = {.Creator = IdOf(**members.begin()),
                                 .Icon = {.Native = {.Amblem = 3, .AmblemColor = 1, .Background = 2, .Frame = 1}},
                                 .CreationTime = WhenStored,
                                 .MinimumLevel = 1,
                                 .Description = "We hold the ridge."},
                     .Summary = {.Name = "Iron Wolves", .Tag = "IW"}};
    const PrivateClanData kept{.Announcement = {.Text = " ", .updateTime = WhenStored},
                               .Roles = {{"0", {.name = "Member"}}, {"99", {.name = "Leader", .permission = 3}}}};

    Store(world, Path(Rules::Roots::ClanDataPublic) / clanId, ToJson(shown, now));
    Store(world, Path(Rules::Roots::ClanDataPrivate) / clanId, ToJson(kept, now));
    for (Player* member : members) {
        Store(world, PathOf(*member, UserTree::Clan), clanId);
    }
}

}  // namespace Testing
