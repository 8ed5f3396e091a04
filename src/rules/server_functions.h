/*
 * Gives each callable server function one constant, so that a misspelt constant fails to compile
 * where a misspelt string would fail only at run time. The strings do not share one style:
 * "BuyItem" and "RequestChatToken" begin with a capital and the others do not, so a string cannot
 * be derived from its constant's name.
 */
#pragma once

/// The names under which the game calls the server's functions.
namespace Rules::ServerFunctions {

inline constexpr const char* BuyItem = "BuyItem";
inline constexpr const char* BuyAttachment = "buyAttachment";
inline constexpr const char* BuyFeatured = "buyFeatured";
inline constexpr const char* EquipItem = "equipItem";
inline constexpr const char* UnequipItem = "unequipItem";
inline constexpr const char* BuyRoomCard = "buyRoomCard";
inline constexpr const char* SpendRoomCard = "spendRoomCard";
inline constexpr const char* CheckAdTime = "checkAdTime";
inline constexpr const char* WatchRewardedAd = "watchRewardedAd";
inline constexpr const char* KillSandboxEnemy = "killSandboxEnemy";
inline constexpr const char* PlayerDie = "playerDie";
inline constexpr const char* CompleteSandboxTask = "completeSandboxTask";
inline constexpr const char* ChangeUsername = "changeUsername";
inline constexpr const char* CreateClan = "createClan";
inline constexpr const char* RequestChatToken = "RequestChatToken";

}  // namespace Rules::ServerFunctions
