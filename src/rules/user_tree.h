/// The part of the cloud database's layout that game and server share. docs/records.md draws the tree.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "rules/game_values.h"

namespace Rules {

/// Stands for an absent time: no ban, no mute, no advert, no deletion request.
inline constexpr std::int64_t Never = -1;
/// A ban or mute without an end.
inline constexpr std::int64_t Permanent = 99;

/// Whether a ban or mute of that value holds at `now` (Unix ms).
constexpr bool IsInForce(std::int64_t value, std::int64_t now) {
    return value == Permanent || value > now;
}

// Presence; any other value is the number of a room.
inline constexpr int Offline = 0;
inline constexpr int InMenu = 1;

inline constexpr int FaceCount = 5;
inline constexpr int startT = 100;  ///< The soft coins of a new account.
/// From a deletion request until the account is gone.
inline constexpr std::int64_t DeletionDelayMilliseconds = 30LL * 24 * 60 * 60 * 1000;

namespace Roots {
inline constexpr char Users[] = "Users";
inline constexpr char Usernames[] = "Usernames";
inline constexpr char NameReservations[] = "NameReservations";
inline constexpr char DeleteAccountRequest[] = "DeleteAccountRequest";
inline constexpr char Reports[] = "Reports";
inline constexpr char ClanDataPublic[] = "ClanDataPublic";
inline constexpr char ClanDataPrivate[] = "ClanDataPrivate";
inline constexpr char Credentials[] = "0-Credentials";
inline constexpr char GameConfigs[] = "GameConfigs";
inline constexpr char News[] = "News";
inline constexpr char Store[] = "Store";
inline constexpr char Prices[] = "Store/Equipments/PublicData";
inline constexpr char Cards[] = "Store/Cards";
inline constexpr char Featured[] = "Store/Featured";
inline constexpr char UsernameChangePrice[] = "Store/UsernameChangePrice";
inline constexpr char ClanCreatePrice[] = "Store/Clan/CreatePrice";
}  // namespace Roots

/// Routes below "Users/<user id>".
namespace UserTree {
inline constexpr char PublicProfile[] = "1-PublicProfile";
inline constexpr char Username[] = "1-PublicProfile/Username";
inline constexpr char IsOnline[] = "1-PublicProfile/isOnline";
inline constexpr char Experience[] = "1-PublicProfile/Experience";
inline constexpr char CountryFlag[] = "1-PublicProfile/CountryFlag";
inline constexpr char Clan[] = "1-PublicProfile/Clan";

inline constexpr char Progression[] = "2-Progression";
inline constexpr char SoftCoins[] = "2-Progression/VavuzizOdaz";
inline constexpr char PremiumCoins[] = "2-Progression/MorvaskCoin";
inline constexpr char RoomCards[] = "2-Progression/RoomCard";

inline constexpr char Items[] = "3-Items";
inline constexpr char UsingItems[] = "3-Items/1-UsingItems";
inline constexpr char Face[] = "3-Items/1-UsingItems/1-Character/Face";
inline constexpr char Primary[] = "3-Items/1-UsingItems/2-Weapons/Primary";
inline constexpr char Secondary[] = "3-Items/1-UsingItems/2-Weapons/Secondary";
inline constexpr char MainVehicle[] = "3-Items/1-UsingItems/3-Vehicle/MainVehicle";
inline constexpr char Helicopter[] = "3-Items/1-UsingItems/3-Vehicle/Helicopter";
inline constexpr char Bag[] = "3-Items/1-UsingItems/4-CombatSuit/Bag";
inline constexpr char Helmet[] = "3-Items/1-UsingItems/4-CombatSuit/Helmet";
inline constexpr char Suit[] = "3-Items/1-UsingItems/4-CombatSuit/Skin";
inline constexpr char Vest[] = "3-Items/1-UsingItems/4-CombatSuit/Vest";
inline constexpr char Extra[] = "3-Items/1-UsingItems/4-CombatSuit/Extra";
inline constexpr char SoldierItems[] = "3-Items/2-SoldierItems";
inline constexpr char WeaponItems[] = "3-Items/3-WeaponItems";
inline constexpr char VehicleItems[] = "3-Items/4-VehicleItems";
inline constexpr char HelicopterItems[] = "3-Items/5-HelicopterItems";

inline constexpr char Stats[] = "4-Stats";
inline constexpr char Kills[] = "4-Stats/Kills";
inline constexpr char Headshots[] = "4-Stats/Headshots";
inline constexpr char Deaths[] = "4-Stats/Deaths";
inline constexpr char LandVehicleKills[] = "4-Stats/VehicleStats/Landvehicles";
inline constexpr char HelicopterKills[] = "4-Stats/VehicleStats/Helicopters";
inline constexpr char CompletedTasks[] = "4-Stats/Sandbox/TaskType";

inline constexpr char RegisterIsComplete[] = "5-Others/RegisterIsComplete";
inline constexpr char Ban[] = "5-Others/Ban";
inline constexpr char Mute[] = "5-Others/Mute";
inline constexpr char AdInfo[] = "5-Others/AdInfo";
inline constexpr char PushToken[] = "5-Others/PushToken";
/// Exists while the player has paid for a clan and not yet founded it. The update that founds one removes it.
inline constexpr char PaidClan[] = "5-Others/PaidClan";
/// When the player paid a card for a room. Exists until the room's match starts or he leaves the room.
inline constexpr char PaidRoom[] = "5-Others/PaidRoom";
/// The start of the last task whose reward the player has got.
inline constexpr char PaidTask[] = "5-Others/PaidTask";

inline constexpr char MyFriends[] = "6-Social/1-Friends/MyFriends";
inline constexpr char IncomingInvites[] = "6-Social/1-Friends/IncomingInvites";
inline constexpr char SentInvites[] = "6-Social/1-Friends/SentInvites";
inline constexpr char OperationInvites[] = "6-Social/2-OperationInvites";
inline constexpr char SentClanRequests[] = "6-Social/3-ClanInvites/SentInvites";
inline constexpr char Inbox[] = "7-Inbox";
}  // namespace UserTree

/// Routes below an owned weapon, land vehicle or helicopter.
namespace ItemTree {
inline constexpr char UsingAttachments[] = "UsingAttachments";
inline constexpr char Skin[] = "UsingAttachments/Skin";
inline constexpr char Scope[] = "UsingAttachments/Scope";
inline constexpr char Grip[] = "UsingAttachments/Grip";
inline constexpr char Muzzle[] = "UsingAttachments/Muzzle";
inline constexpr char FlagModel[] = "UsingAttachments/FlagModel";
inline constexpr char HaveAttachments[] = "HaveAttachments";
inline constexpr char WeaponTotalKill[] = "WeaponTotalKill";
}  // namespace ItemTree

/// Where a slot is stored: below the user for gear, weapons and vehicles, and below their parent for attachments.
std::string_view RouteOf(Kestrum::Morvask2::GameValues::EquippableItems slot);

/// Values by route.
using Leaves = std::vector<std::pair<std::string, std::int64_t>>;

/// The values below the node of a newly bought weapon or vehicle. `since` is when the player got its default
/// attachments.
Leaves NewWeaponRecord(std::int64_t since);
Leaves NewVehicleRecord(std::int64_t since);
/// The tree of a new account.
Leaves DefaultUserRecord(int countryFlag);

}  // namespace Rules
