#pragma once

#include <string_view>

/// The functions of the server, by the names under which the game calls them.
namespace Rules::ServerFunctions {

inline constexpr std::string_view BuyItem = "BuyItem";
inline constexpr std::string_view BuyAttachment = "buyAttachment";
inline constexpr std::string_view EquipItem = "equipItem";
inline constexpr std::string_view UnequipItem = "unequipItem";
inline constexpr std::string_view BuyRoomCard = "buyRoomCard";
inline constexpr std::string_view SpendRoomCard = "spendRoomCard";
inline constexpr std::string_view CheckAdTime = "checkAdTime";
inline constexpr std::string_view WatchRewardedAd = "watchRewardedAd";
inline constexpr std::string_view KillSandboxEnemy = "killSandboxEnemy";
inline constexpr std::string_view PlayerDie = "playerDie";
inline constexpr std::string_view CompleteSandboxTask = "completeSandboxTask";
inline constexpr std::string_view ChangeUsername = "changeUsername";
inline constexpr std::string_view RequestChatToken = "RequestChatToken";

}  // namespace Rules::ServerFunctions
