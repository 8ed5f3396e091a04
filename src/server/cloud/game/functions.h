/// The game's server functions. Each returns if it has succeeded. To refuse, it calls `Require`.
#pragma once

#include "server/cloud/game/caller.h"

namespace Server::Cloud::Functions {

// item_functions.cpp
void BuyItem(Caller& caller);
void BuyAttachment(Caller& caller);
void EquipItem(Caller& caller);
void UnequipItem(Caller& caller);

// store_functions.cpp
/// Sells or gives away a product that operators have published, at the price that the player was shown.
void BuyFeatured(Caller& caller);

// progress_functions.cpp
void BuyRoomCard(Caller& caller);
void SpendRoomCard(Caller& caller);
void CheckAdTime(Caller& caller);
void WatchRewardedAd(Caller& caller);
void KillSandboxEnemy(Caller& caller);
void CompleteSandboxTask(Caller& caller);
void PlayerDie(Caller& caller);
void ChangeUsername(Caller& caller);

// clan_functions.cpp
/// Takes the price of a clan. Founding one uses the payment up.
void CreateClan(Caller& caller);

// chat_functions.cpp
/// Issues a token for the sign-in to the chat or, if `channel` is not empty, for that channel.
void RequestChatToken(Caller& caller);

}  // namespace Server::Cloud::Functions
