/// The routes of a clan's two trees in the cloud database that game and server share.
#pragma once

namespace Rules::ClanTree {

// Below "ClanDataPublic/<clan id>"
inline constexpr char Members[] = "Members";
inline constexpr char Profile[] = "Profile";
inline constexpr char Summary[] = "Profile/Summary";
inline constexpr char Name[] = "Profile/Summary/Name";
inline constexpr char Tag[] = "Profile/Summary/Tag";
inline constexpr char Details[] = "Profile/Details";
inline constexpr char AppType[] = "Profile/Details/AppType";
inline constexpr char CreationTime[] = "Profile/Details/CreationTime";
inline constexpr char Creator[] = "Profile/Details/Creator";
inline constexpr char Icon[] = "Profile/Details/Icon";
inline constexpr char MinimumLevel[] = "Profile/Details/MinimumLevel";

// Below "ClanDataPublic/<clan id>/Members/<user id>"
inline constexpr char JoinDate[] = "JoinDate";
inline constexpr char Role[] = "Role";

// Below "ClanDataPrivate/<clan id>"
inline constexpr char Announcement[] = "Announcement";
inline constexpr char Roles[] = "Roles";
inline constexpr char Requests[] = "Requests";
inline constexpr char Incoming[] = "Requests/Incoming";  ///< Who asks to join.
inline constexpr char Outgoing[] = "Requests/Outgoing";  ///< Who is invited.

}  // namespace Rules::ClanTree
