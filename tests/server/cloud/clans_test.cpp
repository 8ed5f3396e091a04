/*
 * Checks the rules by which the cloud accepts or refuses updates to clans. A clan is stored in a
 * public and a private tree, and each player's record repeats the membership, requests and
 * invitations, so an update has to change both sides at once. Small builders make the lists of
 * writes, the tests send them as one player or another, and ExpectSound then reads the whole store
 * and compares the sides independently of the server. Put sets up situations directly, while
 * Allowed, ExpectRefused and Changes send updates that the rules judge.
 */
#include <functional>
#include <map>
#include <set>

#include "engine/core/random.h"
#include "engine/core/text.h"
#include "game_world.h"
#include "rules/clan_limits.h"
#include "rules/clan_rules.h"
#include "rules/flags.h"
#include "rules/ranks.h"

namespace Testing {
namespace {

using namespace std::chrono_literals;
using namespace Rules::UserTree;
namespace Clans = Kestrum::Morvask2::Clan;
using Engine::Json;
using Online::Cloud::ErrorCode;
using Online::Cloud::ServerTime;

using Path = GameWorld::Path;
using User = GameWorld::User;
using Writes = GameWorld::Writes;

constexpr char Pack[] = "pack";

Path Public(const std::string& clan, const Path& route = {}) {
    return (Path("ClanDataPublic") / clan).Join(route);
}

Path Private(const std::string& clan, const Path& route = {}) {
    return (Path("ClanDataPrivate") / clan).Join(route);
}

// Joins two updates into one, so that the server judges their writes together and either takes or
// refuses them all.
Writes operator+(Writes first, const Writes& second) {
    first.insert(first.end(), second.begin(), second.end());
    return first;
}

// ---- The updates, as the game writes them

Writes Entry(const std::string& clan, const User& user) {
    return {{Public(clan, "Members") / user.id, {{"JoinDate", ServerTime()}, {"Role", 0}}}, {user.At(Clan), clan}};
}

// Writing null deletes. The member's entry comes first, which a test below relies on when it takes
// that write alone.
Writes Exit(const std::string& clan, const User& user) {
    return {{Public(clan, "Members") / user.id, nullptr}, {user.At(Clan), nullptr}};
}

// Both sides get the same time. With null as the time the same two writes take the request back or
// strike it off once it is answered.
Writes Asking(const std::string& clan, const User& user, const Json& time = ServerTime()) {
    return {{Private(clan, "Requests/Incoming") / user.id, time}, {user.At(SentClanRequests) / clan, time}};
}

// The mail is filed under the clan's id, so an inbox has one place for each clan, and inviting
// again overwrites the mail.
Writes Invitation(const std::string& clan, const User& user, const std::string& sender) {
    return {{user.At(Inbox) / clan, Clans::InvitationMail(sender, ServerTime())},
            {Private(clan, "Requests/Outgoing") / user.id, ServerTime()}};
}

Writes NoInvitation(const std::string& clan, const User& user) {
    return {{user.At(Inbox) / clan, nullptr}, {Private(clan, "Requests/Outgoing") / user.id, nullptr}};
}

// The two roles and the creator change together, because the one member with role 99 must be the
// one named as creator at every moment.
Writes Transfer(const std::string& clan, const User& from, const User& to) {
    return {{Public(clan, "Members") / to.id / "Role", 99},
            {Public(clan, "Members") / from.id / "Role", 0},
            {Public(clan, "Profile/Details/Creator"), to.id}};
}

Writes Announcement(const std::string& clan, const std::string& text) {
    return {{Private(clan, "Announcement/Text"), text}, {Private(clan, "Announcement/updateTime"), ServerTime()}};
}

// Fits every range in Places, so a test that changes one field knows what the refusal is about.
// Clans made from it take members on request and from rank 5.
Clans::Profile Wolves(std::string name = "Iron Wolves", std::string tag = "IW") {
    Clans::Profile profile{.Summary = {std::move(name), std::move(tag)}};
    profile.Details.AppType = Clans::ClanAppType::Request;
    profile.Details.MinimumLevel = 5;
    profile.Details.Description = "We howl";
    return profile;
}

// The public tree is write 0 and the private one write 1; tests alter them by these positions. The
// third write spends the payment that allows the founding.
Writes Founding(const std::string& clan, const User& founder, const Clans::Profile& profile = Wolves()) {
    const Clans::ClanData data = Clans::NewClan(founder.id, profile);
    return {{Public(clan), ToJson(data.PublicClanData, ServerTime())},
            {Private(clan), ToJson(data.PrivateClanData, ServerTime())},
            {founder.At(PaidClan), nullptr},
            {founder.At(Clan), clan}};
}

// Clears only the writer's own note of the clan, so it fits a clan with no other members.
Writes Dissolution(const std::string& clan, const User& user) {
    return {{Private(clan), nullptr}, {Public(clan), nullptr}, {user.At(Clan), nullptr}};
}

// ---- What holds after every update, checked without the server's help

struct Range {
    enum Kind { Number, Text, Time } kind;
    std::int64_t lowest = 0;
    std::int64_t highest = 0;
};

/// Every place of a clan's trees, with its variable keys as "*".
const std::map<std::string, Range> Places = {
    {"Members/*/JoinDate", {Range::Time}},
    {"Members/*/Role", {Range::Number, 0, 99}},
    {"Profile/Summary/Name", {Range::Text, 6, 22}},
    {"Profile/Summary/Tag", {Range::Text, 1, 4}},
    {"Profile/Details/AppType", {Range::Number, 0, 2}},
    {"Profile/Details/Creator", {Range::Text, 1, 100}},
    {"Profile/Details/CreationTime", {Range::Time}},
    {"Profile/Details/MinimumLevel", {Range::Number, 1, 100}},
    {"Profile/Details/Description", {Range::Text, 1, 200}},
    {"Profile/Details/Region", {Range::Number, 0, Rules::FlagCount - 1}},
    {"Profile/Details/Icon/CurrentIconType", {Range::Number, 0, 0}},
    {"Profile/Details/Icon/Special/State", {Range::Number, 0, 0}},
    {"Profile/Details/Icon/Native/Frame", {Range::Number, 0, 7}},
    {"Profile/Details/Icon/Native/Amblem", {Range::Number, 0, 15}},
    {"Profile/Details/Icon/Native/Background", {Range::Number, 0, 7}},
    {"Profile/Details/Icon/Native/FrameColor", {Range::Number, 0, 15}},
    {"Profile/Details/Icon/Native/AmblemColor", {Range::Number, 0, 15}},
    {"Profile/Details/Icon/Native/BackgroundColor", {Range::Number, 0, 15}},
    {"Announcement/Text", {Range::Text, 0, 300}},
    {"Announcement/updateTime", {Range::Time}},
    {"Requests/Incoming/*", {Range::Time}},
    {"Requests/Outgoing/*", {Range::Time}},
    {"Roles/*/name", {Range::Text, 0, 20}},
    {"Roles/*/permission", {Range::Number, 0, 3}},
    {"Roles/*/color", {Range::Number, 0, 9}},
};

bool Fits(const Json& value, const Range& range, std::int64_t now) {
    if (range.kind == Range::Text) {
        // Anything but a string counts as length -1, which fails even where an empty text is
        // permitted.
        const int length = value.is_string() ? Engine::Utf16Length(value.get<std::string>()) : -1;
        return length >= range.lowest && length <= range.highest;
    }
    // The type is tested first, so 1.5 and "7" are refused before they are compared with the
    // limits.
    return value.is_number_integer() && value >= range.lowest &&
           value <= (range.kind == Range::Time ? now : range.highest);
}

void CheckPlaces(const Json& node, const std::string& route, std::int64_t now, std::set<std::string>& found) {
    for (const auto& [key, child] : node.items()) {
        // The routes end in a slash, so only the level directly below Members or Roles is
        // replaced. "Requests/" itself does not match, which keeps the names of the two lists.
        const bool isVariable = route == "Members/" || route == "Roles/" || route.starts_with("Requests/I") ||
                                route.starts_with("Requests/O");
        const std::string place = route + (isVariable ? "*" : key);
        if (child.is_object()) {
            // An object is never checked as a value, and an empty one adds nothing to found.
            CheckPlaces(child, place + "/", now, found);
        } else if (!Places.contains(place) || !Fits(child, Places.at(place), now)) {
            ADD_FAILURE() << place << " holds " << child;
        } else {
            found.insert(place);
        }
    }
}

class ClanRules : public testing::Test, public GameWorld {
protected:
    /// Checks all values, each clan's one leader, and that clans and players agree on members, requests and
    /// invitations.
    void ExpectSound() {
        const Json tree = Stored({});
        const Json publicTrees = tree.value("ClanDataPublic", Json::object());
        const Json privateTrees = tree.value("ClanDataPrivate", Json::object());
        // Each entry is a line such as "member", the player's id and the clan's id. The clans put
        // lines in, the players' records strike them out, and what is left or cannot be struck is
        // a disagreement.
        std::set<std::string> links;  // what the clans tell; what the players confirm is taken out
        for (const auto& [id, clan] : publicTrees.items()) {
            ASSERT_TRUE(privateTrees.contains(id)) << id;
            // Filled from both trees, since only together do they cover all places.
            std::set<std::string> found;
            CheckPlaces(clan, "", clock.UnixMilliseconds(), found);
            CheckPlaces(privateTrees[id], "", clock.UnixMilliseconds(), found);
            // Only known places get into found, so equal sizes mean that none is missing. Request
            // lists without anyone waiting pass because of their "default" entry.
            EXPECT_EQ(found.size(), Places.size()) << "something is missing from " << id;
            std::vector<std::string> leaders;
            for (const auto& [user, member] : clan["Members"].items()) {
                links.insert("member " + user + " " + id);
                // Roles are keyed by their number as text, hence dump(). A member must not wear a
                // role that has been deleted.
                EXPECT_TRUE(privateTrees[id]["Roles"].contains(member["Role"].dump())) << member;
                if (member["Role"] == 99) {
                    leaders.push_back(user);
                }
            }
            // Compares whole lists, so no leader, two leaders and a leader other than the creator
            // all fail.
            EXPECT_EQ(leaders, std::vector{clan["Profile"]["Details"]["Creator"].get<std::string>()});
            for (const auto& [list, entries] : privateTrees[id]["Requests"].items()) {
                for (const auto& [user, time] : entries.items()) {
                    // The placeholder entry belongs to no player, so nobody could confirm it.
                    if (user != "default") {
                        links.insert(list + " " + user + " " + id);
                    }
                }
            }
        }
        // Every public tree was found to have a private one, so equal numbers rule out a private
        // tree left over alone.
        EXPECT_EQ(privateTrees.size(), publicTrees.size());
        // Erasing gives 0 when no clan told of the link, which fails for a player who claims
        // something the clan does not know.
        const auto isTold = [&](const std::string& link) { EXPECT_TRUE(links.erase(link)) << link; };
        for (const auto& [user, record] : tree["Users"].items()) {
            const Online::Cloud::Snapshot own("", record);
            if (own.At(Clan).Exists()) {
                isTold("member " + user + " " + own.At(Clan).Text());
            }
            for (const auto& request : own.At(SentClanRequests).Children()) {
                isTold("Incoming " + user + " " + request.Key());
            }
            for (const auto& mail : own.At(Inbox).Children()) {
                // Other kinds of mail may lie in the inbox too; only this kind has a counterpart
                // in the clan.
                if (mail.Child("contenttype").AsInt() == 2) {
                    isTold("Outgoing " + user + " " + mail.Key());
                }
            }
        }
        EXPECT_EQ(links, std::set<std::string>());
    }

    // Ranks start at 1 and the table at 0. The experience is the least for the rank, so the player
    // stands right at its border.
    User Player(const std::string& name, int rank) {
        const User user = Registered(name);
        Put(user.At(Experience), Kestrum::Morvask2::Rank::RankSystem::SetupRankValues()[rank - 1].MinExperience);
        return user;
    }

    // Writes both sides of the membership directly, past the rules, and thereby allows any role
    // and any moment.
    void Enlist(const User& user, int role) {
        Put(Public(Pack, "Members") / user.id, {{"JoinDate", clock.UnixMilliseconds()}, {"Role", role}});
        Put(user.At(Clan), Pack);
    }

    // Besides what a new clan has, adds role 1 with permission 1 and role 2 with permission 2, so
    // each level below the leader's can be tried.
    void Found(const User& leader) {
        const Clans::ClanData clan = Clans::NewClan(leader.id, Wolves(), clock.UnixMilliseconds());
        Put(Public(Pack), ToJson(clan.PublicClanData, {}));
        Put(Private(Pack), ToJson(clan.PrivateClanData, {}));
        Put(leader.At(Clan), Pack);
        Put(Private(Pack, "Roles/1"), {{"name", "Scout"}, {"permission", 1}, {"color", 3}});
        Put(Private(Pack, "Roles/2"), {{"name", "Hunter"}, {"permission", 2}, {"color", 4}});
    }

    /// Checks that the update is refused if any one of its writes is left out.
    void ExpectNoCuts(const User& user, const Writes& whole) {
        for (std::size_t cut = 0; cut < whole.size(); ++cut) {
            Writes rest = whole;
            rest.erase(rest.begin() + static_cast<std::ptrdiff_t>(cut));
            ExpectRefused(user, {{whole[cut].path.Text().c_str(), rest}});
        }
    }

    // Compares the whole store before and after. An update that is accepted but alters nothing,
    // such as deleting what is not there, therefore counts as no change.
    bool Changes(const User& user, const Writes& writes) {
        const Json before = Stored({});
        const ErrorCode code = CodeOf(user.client.Update(writes));
        const bool changed = Stored({}) != before;
        EXPECT_TRUE(!changed || code == Success);
        return changed;
    }
};

TEST_F(ClanRules, RightsFollowTheLevelAndNoUpdateCanBeCut) {
    const User lion = Player("lion", 5);
    const User wolf = Player("wolf", 5);
    const User lynx = Player("lynx", 5);
    const User hare = Player("hare", 5);
    const User toad = Player("toad", 5);
    const User puma = Player("puma", 5);
    const User hawk = Player("hawk", 5);
    const User crow = Player("crow", 5);
    // The cast covers each standing: a leader, members of levels 2, 1 and 0, a banned member of
    // level 2, one who asked, one who was invited and a stranger.
    Found(lion);
    Enlist(wolf, 2);
    Enlist(lynx, 1);
    Enlist(hare, 0);
    Enlist(toad, 2);
    ASSERT_TRUE(Allowed(puma, Asking(Pack, puma)));
    ASSERT_TRUE(Allowed(lion, Invitation(Pack, hawk, "lion")));
    // Done after toad has joined. Toad wears the same role as wolf and appears in no row's allowed
    // set, which shows that the ban outweighs the role.
    Put(toad.At(Ban), Rules::Permanent);
    ExpectSound();
    const std::map<std::string, const User*> cast = {{"lion", &lion}, {"wolf", &wolf}, {"lynx", &lynx},
                                                     {"hare", &hare}, {"toad", &toad}, {"puma", &puma},
                                                     {"hawk", &hawk}, {"crow", &crow}};

    struct Row {
        const char* what;
        std::set<std::string> allowed;
        // Gets the writer, so that a row such as leaving or asking can be about whoever tries it,
        // while other rows name a fixed player.
        std::function<Writes(const std::string& name, const User& writer)> update;
        // Permits a cut without demanding that each one succeeds: a role's deletion is still
        // refused if the member wearing it is not moved.
        bool canBeCut = false;  ///< each part makes sense by itself
    };
    const auto members = [](const User& user) { return Public(Pack, "Members") / user.id; };
    const Path details = Public(Pack, "Profile/Details");
    const Row rows[] = {
        {"edit the details",
         {"lion"},
         [&](auto&, auto&) {
             return Writes{{details / "Description", "We growl"},  {details / "AppType", 0},
                           {details / "MinimumLevel", 9},          {details / "Region", 3},
                           {details.Join("Icon/Native/Frame"), 2}, {details / "Creator", lion.id}};
         },
         true},
        {"announce", {"lion", "wolf"}, [&](auto&, auto&) { return Announcement(Pack, "Hunt at\nnine"); }, true},
        {"create a role",
         {"lion"},
         [&](auto&, auto&) {
             return Writes{{Private(Pack, "Roles/3/color"), 1},
                           {Private(Pack, "Roles/3/name"), "Cook"},
                           {Private(Pack, "Roles/3/permission"), 0}};
         }},
        {"delete a role",
         {"lion"},
         [&](auto&, auto&) { return Writes{{Private(Pack, "Roles/1"), nullptr}, {members(lynx) / "Role", 0}}; },
         true},
        {"give a role", {"lion"}, [&](auto&, auto&) { return Writes{{members(hare) / "Role", 2}}; }},
        {"hand over", {"lion"}, [&](auto&, auto&) { return Transfer(Pack, lion, hare); }},
        {"remove a member", {"lion", "wolf", "hare"}, [&](auto&, auto&) { return Exit(Pack, hare); }},
        {"remove the leader", {}, [&](auto&, auto&) { return Exit(Pack, lion); }},
        {"leave", {"wolf", "lynx", "hare"}, [&](auto&, auto& writer) { return Exit(Pack, writer); }},
        {"dissolve", {}, [&](auto&, auto& writer) { return Dissolution(Pack, writer); }},
        {"take in who asked",
         {"lion", "wolf", "lynx"},
         [&](auto&, auto&) { return Entry(Pack, puma) + Asking(Pack, puma, nullptr); }},
        {"refuse who asked", {"lion", "wolf", "lynx"}, [&](auto&, auto&) { return Asking(Pack, puma, nullptr); }},
        {"take in who did not ask", {}, [&](auto&, auto&) { return Entry(Pack, crow) + Asking(Pack, crow, nullptr); }},
        {"ask to join", {"puma", "hawk", "crow"}, [&](auto&, auto& writer) { return Asking(Pack, writer); }},
        {"ask for another", {"crow"}, [&](auto&, auto&) { return Asking(Pack, crow); }},
        {"join unasked", {}, [&](auto&, auto& writer) { return Entry(Pack, writer); }},
        {"invite", {"lion", "wolf", "lynx"}, [&](auto& name, auto&) { return Invitation(Pack, crow, name); }},
        {"invite a member", {}, [&](auto& name, auto&) { return Invitation(Pack, hare, name); }},
        {"invite again", {"lion", "wolf", "lynx"}, [&](auto& name, auto&) { return Invitation(Pack, hawk, name); }},
        {"invite in another's name", {"lion"}, [&](auto&, auto&) { return Invitation(Pack, crow, "lion"); }},
        {"end an invitation", {"lion", "wolf", "lynx", "hawk"}, [&](auto&, auto&) { return NoInvitation(Pack, hawk); }},
        {"accept an invitation",
         {"hawk"},
         [&](auto&, auto& writer) { return Entry(Pack, writer) + NoInvitation(Pack, writer); }},
    };
    // Taken once, after the preparations, so every attempt starts from the same state and no row
    // depends on the one before.
    const Json roots = Stored({});
    const auto restore = [&] {
        for (const char* root : {"ClanDataPublic", "ClanDataPrivate", "Users"}) {
            Put(Path(std::string_view(root)), roots[root]);
        }
    };
    for (const Row& row : rows) {
        for (const auto& [name, writer] : cast) {
            SCOPED_TRACE(name + " tries to " + row.what);
            RunFor(5ms);  // so that times change
            const Writes whole = row.update(name, *writer);
            const bool changes = Changes(*writer, whole);
            EXPECT_EQ(changes, row.allowed.contains(name));
            // A refused update left the store as it was, so there is nothing to check or restore.
            if (!changes) {
                continue;
            }
            ExpectSound();
            restore();
            // Rows with a single write are skipped, since cutting it would leave an empty update.
            for (std::size_t cut = 0; cut < whole.size() && whole.size() > 1; ++cut) {
                Writes rest = whole;
                rest.erase(rest.begin() + static_cast<std::ptrdiff_t>(cut));
                // A cut that the server accepts has to be one of the permitted kind and must still
                // leave clans and players in agreement.
                if (Changes(*writer, rest)) {
                    EXPECT_TRUE(row.canBeCut) << "without write " << cut;
                    ExpectSound();
                    restore();
                }
            }
        }
    }
}

TEST_F(ClanRules, FoundingTakesOnePaymentAndAFreeName) {
    const User lion = Player("lion", 4);
    const User wolf = Player("wolf", 5);
    const auto call = [&](const User& user, int currency) {
        const auto answer = Await(user.client.Call("createClan", {{"moneyIndex", currency}}));
        // Gives either the answer's text or the failure's message, so both outcomes can be
        // compared as plain strings.
        return answer ? answer->Text() : answer.Failure().message;
    };
    Put(lion.At(SoftCoins), 6000);
    Put(wolf.At(SoftCoins), 6000);
    EXPECT_EQ(call(lion, 1), "notAvailable") << "rank 4";
    // Lifts lion to wolf's rank 5, so that the refusals from here on have other grounds than rank.
    Put(lion.At(Experience), Stored(wolf.At(Experience)));
    ExpectRefused(lion,
                  {{"found without paying", Founding(Pack, lion)}, {"forge a payment", {{lion.At(PaidClan), 1}}}});
    EXPECT_EQ(call(lion, 0), "insufficientBalance");
    EXPECT_EQ(call(lion, 2), "sww_1");
    EXPECT_EQ(call(lion, 1), "200");
    EXPECT_EQ(call(lion, 1), "200") << "the answer may have been lost";
    // 6000 - 5000 = 1000: the repeated call answered the same but did not charge a second time.
    EXPECT_EQ(Stored(lion.At(SoftCoins)), 1000);

    // Changes one field of a valid profile, so each refusal below can be traced to that field.
    const auto with = [&](auto change) {
        Clans::Profile profile = Wolves();
        change(profile);
        return Founding(Pack, lion, profile);
    };
    Writes richer = Founding(Pack, lion);
    // Write 1 is the private tree. The added role would be acceptable in an existing clan, but a
    // founding must bring the standard roles alone.
    richer[1].value["Roles"]["5"] = {{"name", "Spy"}, {"permission", 2}, {"color", 0}};
    Writes backdated = Founding(Pack, lion);
    backdated[0].value["Profile"]["Details"]["CreationTime"] = 5;
    Writes crowded = Founding(Pack, lion);
    crowded[0].value["Members"][wolf.id] = {{"JoinDate", ServerTime()}, {"Role", 0}};
    // "Wolfs" has 5 units where 6 are needed, and emblem 16 is one above the highest. The tag "iw"
    // is not too short; it differs from a permitted one only in its small letters.
    ExpectRefused(lion, {{"use a short name", with([](auto& clan) { clan.Summary.Name = "Wolfs"; })},
                         {"use a small tag", with([](auto& clan) { clan.Summary.Tag = "iw"; })},
                         {"describe nothing", with([](auto& clan) { clan.Details.Description = ""; })},
                         {"ask for rank 0", with([](auto& clan) { clan.Details.MinimumLevel = 0; })},
                         {"wear an unknown emblem", with([](auto& clan) { clan.Details.Icon.Native.Amblem = 16; })},
                         {"begin with another role", richer},
                         {"backdate", backdated},
                         {"draft a member", crowded + Writes{{wolf.At(Clan), Pack}}}});
    ExpectNoCuts(lion, Founding(Pack, lion));
    EXPECT_TRUE(Allowed(lion, Founding(Pack, lion)));
    ExpectSound();
    EXPECT_EQ(call(lion, 1), "notAvailable") << "he has a clan";

    EXPECT_EQ(call(wolf, 1), "200");
    // Each attempt repeats just one thing that is taken: the name, the tag or the id.
    ExpectRefused(wolf, {{"take a name", Founding("flock", wolf, Wolves("Iron Wolves", "X"))},
                         {"take a tag", Founding("flock", wolf, Wolves("Steel Wolves", "IW"))},
                         {"take a clan's place", Founding(Pack, wolf, Wolves("Steel Wolves", "SW"))}});
    // The refused attempts wrote nothing at all, so the mark of the payment was still there to be
    // spent.
    EXPECT_TRUE(Allowed(wolf, Founding("flock", wolf, Wolves("Steel Wolves", "SW")))) << "the payment was kept";
    ExpectSound();
}

TEST_F(ClanRules, AnOpenClanTakesWhoHasTheRankWhileThereIsRoom) {
    const User lion = Player("lion", 5);
    const User wolf = Player("wolf", 5);
    const User cub = Player("cub", 4);
    Found(lion);
    Put(Public(Pack, "Profile/Details/AppType"), 0);
    // Cub has rank 4 where 5 is asked for. In an open clan one enters directly, so a request is
    // refused too.
    ExpectRefused(cub, {{"join below the rank", Entry(Pack, cub)}, {"ask an open clan", Asking(Pack, cub)}});
    const Json members = Stored(Public(Pack, "Members"));
    // Replaces the member list by the leader and size - 1 invented members. They have no records
    // of their own, which is why this test does not call ExpectSound.
    const auto crowd = [&](int size) {
        Json crowded = members;
        for (int index = 1; index < size; ++index) {
            crowded[fmt::format("u{}", index)] = {{"JoinDate", 1}, {"Role", 0}};
        }
        Put(Public(Pack, "Members"), crowded);
    };
    crowd(200);
    ExpectRefused(wolf, {{"join a full clan", Entry(Pack, wolf)}});
    ASSERT_TRUE(Allowed(lion, Invitation(Pack, cub, "lion")));
    // Cub becomes the 201st member with rank 4, as the entry and the end of the invitation arrive
    // in one update.
    EXPECT_TRUE(Allowed(cub, Entry(Pack, cub) + NoInvitation(Pack, cub))) << "an invitation passes rank and fullness";
    crowd(199);
    // The new list no longer has cub in it, so the note in his record is cleared by hand. Wolf
    // then takes the 200th place.
    Put(cub.At(Clan), nullptr);
    EXPECT_TRUE(Allowed(wolf, Entry(Pack, wolf)));
    Put(Public(Pack, "Profile/Details/AppType"), 2);
    crowd(1);
    ExpectRefused(cub, {{"join a closed clan", Entry(Pack, cub)}, {"ask a closed clan", Asking(Pack, cub)}});
}

TEST_F(ClanRules, EveryValueHasItsRangeAndWhatMakesTheClanStays) {
    const User lion = Player("lion", 5);
    const User wolf = Player("wolf", 5);
    Found(lion);
    Enlist(wolf, 0);
    const Path profile = Public(Pack, "Profile");
    const Path roles = Private(Pack, "Roles");
    // Writes a role as a whole under the given key; that key and the permission are what the cases
    // vary.
    const auto role = [&](const char* key, int permission) {
        return Writes{{roles / key, {{"name", "X"}, {"permission", permission}, {"color", 0}}}};
    };
    // Everything is tried by the leader, who has the most rights, so it is the value or the
    // missing counterpart that is refused.
    ExpectRefused(lion, {{"rename", {{profile.Join("Summary/Name"), "Steel Wolves"}}},
                         {"change the tag", {{profile.Join("Summary/Tag"), "SW"}}},
                         {"backdate the clan", {{profile.Join("Details/CreationTime"), 1}}},
                         {"show a picture", {{profile.Join("Details/Icon/CurrentIconType"), 1}}},
                         {"link a picture", {{profile.Join("Details/Icon/Special/Url"), "http://x"}}},
                         {"store data", {{profile.Join("Details/Cargo"), 1}}},
                         {"store data beside the clan", {{Public(Pack, "Cargo"), 1}}},
                         {"count in text", {{profile.Join("Details/MinimumLevel"), "7"}}},
                         {"ring a bell", {{profile.Join("Details/Description"), "ding\a"}}},
                         {"shout", Announcement(Pack, std::string(301, 'a'))},
                         {"backdate the shout", {{Private(Pack, "Announcement/updateTime"), 1}}},
                         {"make a second leader's role", role("5", 3)},
                         {"weaken the leader's role", role("99", 2)},
                         {"raise everyone", role("0", 1)},
                         {"use a strange key", role("07", 1)},
                         {"use a high key", role("100", 1)},
                         {"drop the default role", {{roles / "0", nullptr}}},
                         {"remove a role that is worn",
                          {{roles / "1", nullptr}, {Public(Pack, "Members") / wolf.id / "Role", 1}}},
                         {"have two leaders", {{Public(Pack, "Members") / wolf.id / "Role", 99}}},
                         {"have no leader", {{Public(Pack, "Members") / lion.id / "Role", 0}}},
                         {"backdate a member", {{Public(Pack, "Members") / wolf.id / "JoinDate", 1}}},
                         {"note a number as one's clan", Writes{Exit(Pack, wolf)[0]} + Writes{{wolf.At(Clan), 5}}},
                         {"send a member elsewhere", Writes{Exit(Pack, wolf)[0]} + Writes{{wolf.At(Clan), "flock"}}}});
    // Adds 21 roles to the four that exist, 0, 1, 2 and 99. That makes the permitted 25, and one
    // more is refused.
    for (int key = 3; key < 24; ++key) {
        ASSERT_TRUE(Allowed(lion, role(std::to_string(key).c_str(), 1)));
    }
    ExpectRefused(lion, {{"have 26 roles", role("30", 0)}});
}

TEST_F(ClanRules, InboxesAndWaitingListsAreBounded) {
    const User lion = Player("lion", 5);
    const User wolf = Player("wolf", 5);
    Found(lion);
    const auto fill = [&](const Path& list, int count, const Json& value) {
        // Keeps the entries that are there and adds count more. If the list does not exist, the
        // null turns into an object with the first one.
        Json entries = Stored(list);
        for (int index = 0; index < count; ++index) {
            entries[fmt::format("u{}", index)] = value;
        }
        Put(list, entries);
    };
    fill(Private(Pack, "Requests/Incoming"), 200, 1);
    ExpectRefused(wolf, {{"join a long queue", Asking(Pack, wolf)}});
    // A mail of another kind occupies the place where the clan's invitation would go. A clan may
    // neither replace nor delete nor read it.
    Put(wolf.At(Inbox) / Pack, {{"contenttype", 1}, {"subject", "Prize"}});
    ExpectRefused(lion, {{"overwrite a mail", Invitation(Pack, wolf, "lion")},
                         {"remove a mail", {{wolf.At(Inbox) / Pack, nullptr}}},
                         {"invite nobody", Invitation(Pack, {lion.client, "ghost"}, "lion")}});
    EXPECT_EQ(CodeOf(lion.client.Read(wolf.At(Inbox) / Pack)), ErrorCode::Denied);
    // Clears away the prize, so that the next refusal is due to the number of mails and not to the
    // occupied place.
    Put(wolf.At(Inbox), nullptr);
    fill(wolf.At(Inbox), 50, Clans::InvitationMail("crow", 1));
    ExpectRefused(lion, {{"fill an inbox", Invitation(Pack, wolf, "lion")}});
    // 49 mails remain, and the invitation becomes the 50th and last that fits.
    Put(wolf.At(Inbox) / "u0", nullptr);
    EXPECT_TRUE(Allowed(lion, Invitation(Pack, wolf, "lion")));
    // The receiver may mark the mail as read but not alter what it says.
    EXPECT_TRUE(Allowed(wolf, {{wolf.At(Inbox) / Pack / "IsRead", 1}}));
    ExpectRefused(wolf, {{"forge an invitation", {{wolf.At(Inbox) / Pack / "subject", "hawk"}}}});
}

TEST_F(ClanRules, StrangersLearnNothingOfAClansPrivateTree) {
    const User lion = Player("lion", 5);
    const User wolf = Player("wolf", 5);
    const User crow = Player("crow", 5);
    Found(lion);
    ASSERT_TRUE(Allowed(wolf, Asking(Pack, wolf)));
    const Path requests = Private(Pack, "Requests/Incoming");
    // Wolf has a request there and lion has none. The answers are the same for both, so they do
    // not reveal who has asked.
    for (const User* asked : {&wolf, &lion}) {
        EXPECT_EQ(CodeOf(crow.client.Read(requests / asked->id)), ErrorCode::Denied);
        EXPECT_EQ(CodeOf(crow.client.Set(requests / asked->id, nullptr)), ErrorCode::Denied);
    }
    // The role already has color 3. Were this accepted because it changes nothing, a stranger
    // could find values out by trying them.
    EXPECT_EQ(CodeOf(crow.client.Set(Private(Pack, "Roles/1/color"), 3)), ErrorCode::Denied) << "as it is already";
    // One's own request can be read, and the clan's leader can read the counterpart in the record
    // of the one who asked.
    EXPECT_EQ(CodeOf(crow.client.Read(requests / crow.id)), Success);
    EXPECT_EQ(CodeOf(lion.client.Read(wolf.At(SentClanRequests) / Pack)), Success);
    // The public tree stays open to a search by tag, even for a player who is not a member.
    const Online::Cloud::Query byTag("ClanDataPublic", "Profile/Summary/Tag");
    EXPECT_TRUE(Await(crow.client.Read(byTag))->HasChild(Pack));
}

TEST_F(ClanRules, AClanOutlivesItsLeadersAccountAndEndsWithItsLastMember) {
    const User lion = Player("lion", 5);
    const User wolf = Player("wolf", 5);
    const User lynx = Player("lynx", 5);
    const User crow = Player("crow", 5);
    Found(lion);
    Enlist(lynx, 1);
    // Lynx and wolf have the same role, so the hour between their joining has to decide who
    // inherits.
    clock.SkipCalendar(1h);
    Enlist(wolf, 1);
    ASSERT_TRUE(Allowed(crow, Asking(Pack, crow)) && Allowed(lion, Invitation(Pack, crow, "lion")));
    const auto remove = [&](const User& user) {
        // The account goes 30 days after the request, so the calendar is moved on and the server
        // gets a second to act. ExpectSound then shows that no clan still mentions the player.
        ASSERT_TRUE(Allowed(user, {{Path("DeleteAccountRequest") / user.id / "SentTime", ServerTime()}}));
        clock.SkipCalendar(30 * 24h);
        RunFor(1s);
        EXPECT_EQ(Stored(user.At()), nullptr);
        ExpectSound();
    };
    remove(lion);
    EXPECT_EQ(Stored(Public(Pack, "Profile/Details/Creator")), lynx.id) << "of the same level and longer there";
    EXPECT_TRUE(Allowed(lynx, Exit(Pack, wolf)));
    // Wolf was put out just before, so lynx is the last member and the clan must end with the
    // account.
    remove(lynx);
    EXPECT_EQ(Stored("ClanDataPublic"), nullptr);
    // The invitation from the vanished clan has to go as well, or crow could answer to something
    // that no longer exists.
    EXPECT_EQ(Stored(crow.At(Inbox)), nullptr);
    Found(crow);
    // Wolf now waits on both lists without being a member, so his removal tests that these entries
    // are cleared too.
    ASSERT_TRUE(Allowed(wolf, Asking(Pack, wolf)) && Allowed(crow, Invitation(Pack, wolf, "crow")));
    remove(wolf);
    ExpectNoCuts(crow, Dissolution(Pack, crow));
    ASSERT_TRUE(Allowed(crow, Dissolution(Pack, crow)));
    ExpectSound();
}

TEST_F(ClanRules, WhoEntersWaitsNoLonger) {
    const User lion = Player("lion", 5);
    const User wolf = Player("wolf", 5);
    Found(lion);
    ASSERT_TRUE(Allowed(wolf, Asking(Pack, wolf)) && Allowed(lion, Invitation(Pack, wolf, "lion")));
    // The clan is opened only now, because an open clan takes no requests.
    Put(Public(Pack, "Profile/Details/AppType"), 0);
    // The update says nothing about the request or the invitation; the server itself has to remove
    // both from the clan and from wolf's record.
    ASSERT_TRUE(Allowed(wolf, Entry(Pack, wolf)));
    for (const char* list : {"Requests/Incoming", "Requests/Outgoing"}) {
        EXPECT_EQ(Stored(Private(Pack, Path(std::string_view(list))) / wolf.id), nullptr);
    }
    ExpectSound();
}

TEST_F(ClanRules, AMemberCanLeaveAClanThatAnOperatorHasSpoilt) {
    const User lion = Player("lion", 5);
    const User wolf = Player("wolf", 5);
    const User lynx = Player("lynx", 5);
    Found(lion);
    Enlist(wolf, 2);
    Enlist(lynx, 2);
    // An empty description is below the least length of 1. Put can store it, and from then on the
    // clan's own values break the rules.
    Put(Public(Pack, "Profile/Details/Description"), "");
    // Wolf's role allows both of these in a sound clan, so it is the clan's state that blocks
    // them.
    ExpectRefused(wolf, {{"announce", Announcement(Pack, "Hunt")}, {"remove another", Exit(Pack, lynx)}});
    ExpectNoCuts(wolf, Exit(Pack, wolf));
    EXPECT_TRUE(Allowed(wolf, Exit(Pack, wolf)));
    // Now the value is missing altogether, and leaving must work for an ordinary member in this
    // case too.
    Put(Public(Pack, "Profile/Details/Description"), nullptr);
    EXPECT_TRUE(Allowed(lynx, Exit(Pack, lynx)));
    // What is permitted to members does not extend to the leader, who would leave a clan without
    // one.
    ExpectRefused(lion, {{"desert the clan", Exit(Pack, lion)}});
}

TEST_F(ClanRules, ABannedPlayerInheritsNoClan) {
    const User lion = Player("lion", 5);
    const User wolf = Player("wolf", 5);
    const User hare = Player("hare", 5);
    Found(lion);
    Enlist(wolf, 2);
    Enlist(hare, 0);
    // Wolf has the higher role and would come first, so the clan's passing to hare shows that the
    // banned are passed over.
    Put(wolf.At(Ban), Rules::Permanent);
    lion.client.SignOut();
    RunFor(1s);
    // A second after lion has signed out, the clan is already led by another.
    EXPECT_EQ(Stored(Public(Pack, "Profile/Details/Creator")), hare.id);
    ExpectSound();
}

/// Mixes honest updates with what hostile clients make of them.
TEST_F(ClanRules, RandomUpdatesNeverBreakAClan) {
    const std::vector<std::string> names = {"lion", "wolf", "lynx", "hare", "puma", "hawk"};
    const std::vector<std::string> clans = {Pack, "flock"};
    std::vector<User> users;
    for (const std::string& name : names) {
        // Rank 10 is above the rank 5 that the clans ask for, so rank refuses nobody here.
        users.push_back(Player(name, 10));
    }
    // A fixed seed gives the same course in every run, so a failing step can be repeated.
    Engine::Random random(30);
    // Gives 0 to size - 1, since the results are used as positions in the lists.
    const auto index = [&](std::size_t size) { return random.Int(0, static_cast<int>(size)); };
    const auto anyUpdate = [&](int writer) -> Writes {
        const User& me = users[writer];
        const User& other = users[index(users.size())];
        const std::string ownClan = Online::Cloud::Snapshot("", Stored(me.At(Clan))).Text();
        // Mostly concerns the writer's own clan, where an update has a chance, and in one of eight
        // draws any of the two. Without a clan it is always drawn.
        const std::string clan = ownClan.empty() || index(8) == 0 ? clans[index(clans.size())] : ownClan;
        const int role = index(4);
        switch (index(16)) {
            case 0:
            // The two clans get different names and tags, so both can exist at once. Founding has
            // two of the sixteen numbers.
            case 1: return Founding(clan, me, Wolves(clan + " of wolves", clan == Pack ? "P" : "F"));
            case 2: return Entry(clan, me);
            case 3: return Exit(clan, me);
            case 4: return Exit(clan, other);
            case 5: return Asking(clan, me);
            case 6: return Asking(clan, other, nullptr);
            case 7: return Entry(clan, other) + Asking(clan, other, nullptr);
            case 8: return Invitation(clan, other, names[writer]);
            case 9: return NoInvitation(clan, other);
            case 10: return Entry(clan, me) + NoInvitation(clan, me);
            case 11: return Transfer(clan, me, other);
            case 12: return Dissolution(clan, me);
            case 13: return {{Public(clan, "Members") / other.id / "Role", role}};
            case 14:
                return {
                    {Private(clan, "Roles") / role, {{"name", "R"}, {"permission", index(3)}, {"color", index(10)}}}};
            default: return {{Public(clan, "Profile/Details/AppType"), index(3)}};
        }
    };
    // Values of wrong types, at the edges of ranges, or valid elsewhere, to be put in the place of
    // a proper one.
    const Json junk[] = {nullptr, -1, 0, 3, 99, "", "x", Pack, ServerTime(), {{"Role", 0}}, 1.5, true};
    int honest = 0;
    int hostile = 0;
    // Stops at the first failure, as everything after a broken state would fail as well.
    for (int step = 0; step < 2'500 && !HasFailure(); ++step) {
        const int writer = index(users.size());
        if (index(20) == 0) {
            // Hands out a payment now and then, without which no founding could succeed.
            Put(users[writer].At(PaidClan), 1);
        }
        Writes update = anyUpdate(writer);
        const bool isHostile = index(2) == 0;
        if (isHostile) {
            const int place = index(update.size());
            switch (index(3)) {
                // One write is left out, one value is replaced by junk, or a second update built
                // for a random player is added and sent by the same writer.
                case 0: update.erase(update.begin() + place); break;
                case 1: update[place].value = junk[index(std::size(junk))]; break;
                default: update = update + anyUpdate(index(users.size()));
            }
        }
        RunFor(1ms);
        // A refusal is fine for any of these updates; only accepted ones can have broken a clan.
        if (!Allowed(users[writer], update)) {
            continue;
        }
        ++(isHostile ? hostile : honest);
        ExpectSound();
        if (HasFailure()) {
            // Lists the writes of the update that did the damage, with the step and the writer.
            for (const auto& [path, value] : update) {
                ADD_FAILURE() << "step " << step << ", " << names[writer] << ": " << path.Text() << " = " << value;
            }
        }
    }
    // Guards against a run in which nearly everything is refused and the checks above hardly take
    // place. Altered updates get through less often, hence the lower number.
    EXPECT_GT(honest, 200);
    EXPECT_GT(hostile, 20);
}

}  // namespace
}  // namespace Testing
