/*
 * Converts clan records between the structs and the JSON that the database stores, and answers
 * questions about roles. FromJson default-constructs a record and hands it to the Read overload
 * for its type, which fills nested parts through other overloads. ToJson goes the other way with
 * the help of Write and Stamp. The keys are spelled out on both sides, so a renamed key must
 * change in both, or reading would leave the defaults in place.
 */
#include "rules/clan_records.h"

#include <fmt/core.h>
#include <nlohmann/json.hpp>

#include "rules/json_reader.h"

namespace Kestrum::Morvask2::Clan {
namespace {

using Engine::Json;
using Rules::JsonReader;
using RequestMap = decltype(Requests::Incoming);

// Used by both the reading and the writing of request maps. If the two differed, the placeholder
// would come back as a user id.
constexpr const char* PlaceholderRequest = "default";

void Read(const JsonReader& from, Icon& icon) {
    from["CurrentIconType"].Read(icon.CurrentIconType);
    const JsonReader native = from["Native"];
    native["Amblem"].Read(icon.Native.Amblem);
    native["AmblemColor"].Read(icon.Native.AmblemColor);
    native["Background"].Read(icon.Native.Background);
    native["BackgroundColor"].Read(icon.Native.BackgroundColor);
    native["Frame"].Read(icon.Native.Frame);
    native["FrameColor"].Read(icon.Native.FrameColor);
    from["Special"]["State"].Read(icon.Special.State);
    from["Special"]["Url"].Read(icon.Special.Url);
}

void Read(const JsonReader& from, Profile& profile) {
    const JsonReader details = from["Details"];
    // The enum is stored as its number, with Open as 0, so reordering ClanAppType would change the
    // meaning of stored clans.
    details["AppType"].ReadNumber(profile.Details.AppType);
    details["Creator"].Read(profile.Details.Creator);
    Read(details["Icon"], profile.Details.Icon);
    details["CreationTime"].Read(profile.Details.CreationTime);
    details["MinimumLevel"].Read(profile.Details.MinimumLevel);
    details["Description"].Read(profile.Details.Description);
    details["Region"].Read(profile.Details.Region);
    from["Summary"]["Name"].Read(profile.Summary.Name);
    from["Summary"]["Tag"].Read(profile.Summary.Tag);
}

void Read(const JsonReader& from, MemberMap& members) {
    for (const JsonReader& member : from.Members()) {
        members[member.Key()] = {member["JoinDate"].Or<TimeStamp>(0), member["Role"].Or(DefaultRole)};
    }
}

void Read(const JsonReader& from, PublicClanData& tree) {
    Read(from["Members"], tree.Members);
    Read(from["Profile"], tree.Profile);
}

void Read(const JsonReader& from, ClanListing& clan) {
    // A listing holds the number of members under the key where the public tree holds the members
    // themselves.
    from["Members"].Read(clan.Members);
    Read(from["Profile"], clan.Profile);
}

void Read(const JsonReader& from, Announcement& announcement) {
    from["Text"].Read(announcement.Text);
    from["updateTime"].Read(announcement.updateTime);
}

void Read(const JsonReader& from, RequestMap& requests) {
    for (const JsonReader& request : from.Members()) {
        if (request.Key() != PlaceholderRequest) {
            request.Read(requests[request.Key()]);
        }
    }
}

void Read(const JsonReader& from, Requests& requests) {
    Read(from["Incoming"], requests.Incoming);
    Read(from["Outgoing"], requests.Outgoing);
}

void Read(const JsonReader& from, RoleMap& roles) {
    for (const JsonReader& role : from.Members()) {
        roles[role.Key()] = {role["name"].Or<std::string>(""), role["permission"].Or(0), role["color"].Or(0)};
    }
}

void Read(const JsonReader& from, PrivateClanData& tree) {
    Read(from["Announcement"], tree.Announcement);
    Read(from["Requests"], tree.Requests);
    Read(from["Roles"], tree.Roles);
}

// WhenStored is -1, which must not be stored as a date, so it is swapped for the caller's
// serverTime. Other times are written as they are.
Json Stamp(TimeStamp time, const Json& serverTime) {
    return time == WhenStored ? serverTime : Json(time);
}

Json Write(const Icon& icon) {
    const Native& native = icon.Native;
    Json stored = {{"CurrentIconType", icon.CurrentIconType}};
    stored["Native"] = {{"Amblem", native.Amblem},         {"AmblemColor", native.AmblemColor},
                        {"Background", native.Background}, {"BackgroundColor", native.BackgroundColor},
                        {"Frame", native.Frame},           {"FrameColor", native.FrameColor}};
    stored["Special"]["State"] = icon.Special.State;
    // Leaving out an empty Url loses nothing, since reading then keeps the empty default.
    if (!icon.Special.Url.empty()) {
        stored["Special"]["Url"] = icon.Special.Url;
    }
    return stored;
}

Json Write(const RequestMap& requests, const Json& serverTime) {
    // The nested braces make an object with one pair, where a single pair of braces would make an
    // array. The entry is written even if there are no requests.
    Json stored = {{PlaceholderRequest, 0}};
    for (const auto& [userId, time] : requests) {
        stored[userId] = Stamp(time, serverTime);
    }
    return stored;
}

}  // namespace

std::string Summary::ToString() const {
    return fmt::format("[{}] {}", Tag, Name);
}

// Gives text such as "[TAG] Name | 12 | AppType:0" for an open clan with 12 members.
std::string PublicClanData::ToString() const {
    return fmt::format("{} | {} | AppType:{}", Profile.Summary.ToString(), Members.size(),
                       static_cast<int>(Profile.Details.AppType));
}

std::string PrivateClanData::ToString() const {
    return "Announcment: " + Announcement.Text;
}

// Counts up from 0 to the first gap: with roles 0, 1 and 3 it gives 2. Fewer than MaxRoles keys
// are taken when the loop runs, so it ends at 24 at the latest and cannot reach LeaderRole, which
// is 99.
std::optional<int> PrivateClanData::NextRoleKey() const {
    if (Roles.size() >= MaxRoles) {
        return std::nullopt;
    }
    int key = 0;
    while (Roles.contains(std::to_string(key))) {
        ++key;
    }
    return key;
}

RolePermission ClanData::PermissionOf(std::string_view userId) const {
    const auto member = PublicClanData.Members.find(userId);
    if (member == PublicClanData.Members.end()) {
        return RolePermission::StandartMember;
    }
    // A member holds the role as a number while the map is keyed by its decimal text, so role 3 is
    // looked up as "3".
    const auto role = PrivateClanData.Roles.find(std::to_string(member->second.Role));
    if (role == PrivateClanData.Roles.end()) {
        return RolePermission::StandartMember;
    }
    return static_cast<RolePermission>(role->second.permission);
}

template <class Record>
Engine::Result<Record> FromJson(const Json& stored) {
    return Rules::ReadJson([&] {
        Record record;
        Read(JsonReader(stored, "clan"), record);
        return record;
    });
}

// The template is defined in this source file, so other files can use just the types instantiated
// here. A further type needs its own Read overload and a line in this list.
template Engine::Result<PublicClanData> FromJson(const Json&);
template Engine::Result<ClanListing> FromJson(const Json&);
template Engine::Result<PrivateClanData> FromJson(const Json&);
template Engine::Result<MemberMap> FromJson(const Json&);
template Engine::Result<Profile> FromJson(const Json&);
template Engine::Result<Icon> FromJson(const Json&);
template Engine::Result<Announcement> FromJson(const Json&);
template Engine::Result<Requests> FromJson(const Json&);
template Engine::Result<RoleMap> FromJson(const Json&);

Json ToJson(const PublicClanData& tree, const Json& serverTime) {
    const Details& details = tree.Profile.Details;
    Json stored;
    // Without members no "Members" key is written, and reading that back gives an empty map.
    for (const auto& [userId, member] : tree.Members) {
        stored["Members"][userId] = {{"JoinDate", Stamp(member.JoinDate, serverTime)}, {"Role", member.Role}};
    }
    stored["Profile"]["Summary"] = {{"Name", tree.Profile.Summary.Name}, {"Tag", tree.Profile.Summary.Tag}};
    stored["Profile"]["Details"] = {{"AppType", details.AppType},
                                    {"Creator", details.Creator},
                                    {"Icon", Write(details.Icon)},
                                    {"CreationTime", Stamp(details.CreationTime, serverTime)},
                                    {"MinimumLevel", details.MinimumLevel},
                                    {"Description", details.Description},
                                    {"Region", details.Region}};
    return stored;
}

Json ToJson(const PrivateClanData& tree, const Json& serverTime) {
    Json stored;
    stored["Announcement"] = {{"Text", tree.Announcement.Text},
                              {"updateTime", Stamp(tree.Announcement.updateTime, serverTime)}};
    stored["Requests"] = {{"Incoming", Write(tree.Requests.Incoming, serverTime)},
                          {"Outgoing", Write(tree.Requests.Outgoing, serverTime)}};
    // An empty role map leaves out the "Roles" key, as with the members of the public tree.
    for (const auto& [key, role] : tree.Roles) {
        stored["Roles"][key] = {{"name", role.name}, {"permission", role.permission}, {"color", role.color}};
    }
    return stored;
}

}  // namespace Kestrum::Morvask2::Clan
