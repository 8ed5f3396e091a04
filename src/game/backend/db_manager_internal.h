/// What the source files of the gateway share.
#pragma once

#include "engine/core/log.h"
#include "game/account/user_data.h"
#include "game/backend/database.h"
#include "game/backend/db_manager.h"
#include "game/framework/events.h"

namespace Kestrum::Morvask2 {

/// Before a start-up or sign-in step that the player has asked to repeat.
inline constexpr double RetrySeconds = 3;

/// All of them belong to the signed-in user, and end together in `ForgetUser`.
struct DBManager::Listeners {
    Cloud::Listener banQuery;
    Cloud::Listener muteQuery;
    Cloud::Listener UserClanValueQuery;
    Cloud::Listener ClanPublicDataListener;
    Cloud::Listener ClanPrivateDataListener;
    Cloud::Listener incomingFriendInviteQuery;
    Cloud::Listener incomingOpInviteQuery;
};

/// Appends the keys of the node's children that are not there yet.
void AddKeys(const Cloud::Snapshot& node, std::vector<std::string>& ids);

/// A listener's handler that passes values on, and logs a lost right to read.
Cloud::Listener::Handler OnSnapshot(std::function<void(const Cloud::Snapshot&)> handler,
                                    std::string complaint = "Listener Error -->");

}  // namespace Kestrum::Morvask2
