/// A clan as the database holds it: a public and a private tree under one id. Field names are the stored keys.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "engine/core/json.h"

namespace Kestrum::Morvask2::Clan {

enum class ClanAppType { Open, Request, Close };
enum class ClanDataInitStatus { NotInitialized, Initializing, initialized, Failure };
enum class ClanDataError {
    unknown,
    NoDataAvailable,
    DataProcessingError,
    NotMember,
    ConnectionFailure,
    IsCanceled,
    MemberDataFailure
};
enum class ClanCreateNameResult { NotInit, Successful, TagAlreadyUsing, NameAlreadyUsing, BothAlreadyUsing };
enum class RolePermission { StandartMember, Permission1, Permission2, ClanOwner };

inline constexpr int CLAN_MAX_SIZE = 200;
inline constexpr int MaxRoles = 25;
inline constexpr int DefaultRole = 0;
inline constexpr int LeaderRole = 99;

/// Unix milliseconds, or `WhenStored`.
using TimeStamp = std::int64_t;
/// A time stamp that the database fills in with its own clock.
inline constexpr TimeStamp WhenStored = -1;

struct Member {
    TimeStamp JoinDate = 0;
    int Role = DefaultRole;

    bool operator==(const Member&) const = default;
};

/// A composed badge: indices into the lists of pictures and colours.
struct Native {
    int Amblem = 0;
    int AmblemColor = 0;
    int Background = 0;
    int BackgroundColor = 0;
    int Frame = 0;
    int FrameColor = 0;

    void ChangeValues(const Native& other) { *this = other; }
    bool operator==(const Native&) const = default;
};

/// A badge that is a picture of its own.
struct Special {
    int State = 0;
    std::string Url;

    bool operator==(const Special&) const = default;
};

struct Icon {
    int CurrentIconType = 0;  ///< 0 selects `Native`, anything else `Special`.
    Clan::Native Native;
    Clan::Special Special;

    bool operator==(const Icon&) const = default;
};

struct Details {
    ClanAppType AppType = ClanAppType::Open;
    std::string Creator;  ///< The user id of the present leader.
    Clan::Icon Icon;
    TimeStamp CreationTime = 0;
    int MinimumLevel = 0;
    std::string Description;
    int Region = 0;  ///< A flag id.

    bool operator==(const Details&) const = default;
};

struct Summary {
    std::string Name;
    std::string Tag;

    /// "[TAG] Name"
    std::string ToString() const;
    bool operator==(const Summary&) const = default;
};

struct Profile {
    Clan::Details Details;
    Clan::Summary Summary;

    bool operator==(const Profile&) const = default;
};

using MemberMap = std::map<std::string, Member, std::less<>>;

struct PublicClanData {
    MemberMap Members;  ///< By user id.
    Clan::Profile Profile;

    std::string ToString() const;
    bool operator==(const PublicClanData&) const = default;
};

/// What the lists of clans show of each clan.
struct ClanListing {
    int Members = 0;
    Clan::Profile Profile;
};

struct Announcement {
    std::string Text;
    TimeStamp updateTime = 0;

    bool operator==(const Announcement&) const = default;
};

/// Requests to join, and invitations, by user id. The stored maps also have an entry "default", without which the
/// database would drop an empty map. It is left out here.
struct Requests {
    std::map<std::string, TimeStamp, std::less<>> Incoming;
    std::map<std::string, TimeStamp, std::less<>> Outgoing;

    bool operator==(const Requests&) const = default;
};

struct Role {
    std::string name;
    int permission = 0;  ///< A RolePermission.
    int color = 0;       ///< Index in the palette of clan roles.

    bool operator==(const Role&) const = default;
};

using RoleMap = std::map<std::string, Role, std::less<>>;

struct PrivateClanData {
    Clan::Announcement Announcement;
    Clan::Requests Requests;
    RoleMap Roles;  ///< By the decimal text of the role's number.

    std::string ToString() const;
    /// The lowest free role number, or nothing when the clan has as many roles as it may.
    std::optional<int> NextRoleKey() const;
    bool operator==(const PrivateClanData&) const = default;
};

struct ClanData {
    Clan::PublicClanData PublicClanData;
    Clan::PrivateClanData PrivateClanData;

    /// What the user may do in the clan. Returns the lowest level for a stranger, and for a member whose role is gone.
    RolePermission PermissionOf(std::string_view userId) const;
};

/// The profile values of one member.
struct MemberDetails {
    std::string userId;
    std::string username;
    int experience = 0;

    bool operator==(const MemberDetails&) const = default;
};

struct ClanCreatePrice {
    int MC = 0;  ///< premium coins
    int TC = 0;  ///< soft coins
    bool isInit = false;
};

/// Reads a record from stored JSON. Missing values keep their defaults. `Record` is either tree of a clan, one of its
/// direct children, `Icon` or `ClanListing`.
template <class Record>
Engine::Result<Record> FromJson(const Engine::Json& stored);

/// The stored form, with `serverTime` in place of each `WhenStored`.
Engine::Json ToJson(const PublicClanData& tree, const Engine::Json& serverTime);
Engine::Json ToJson(const PrivateClanData& tree, const Engine::Json& serverTime);

}  // namespace Kestrum::Morvask2::Clan
