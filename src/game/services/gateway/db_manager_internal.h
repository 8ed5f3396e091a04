/// Declarations that the source files of the gateway share.
#pragma once

#include "engine/core/log.h"
#include "game/base/framework/events.h"
#include "game/services/cloud/database.h"
#include "game/services/gateway/clan_gateway.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/gateway/friends_gateway.h"
#include "game/services/gateway/server_function.h"
#include "game/services/gateway/store_gateway.h"
#include "game/services/record/user_data.h"
#include "rules/clan_tree.h"

namespace Kestrum::Morvask2 {

namespace ClanTree = Rules::ClanTree;

/// The wait before a start-up or sign-in step that the player has asked to repeat.
inline constexpr double RetrySeconds = 3;

/// The listeners of the signed-in user. `ForgetUser` detaches them all.
struct DBManager::Listeners {
    Cloud::Listener banQuery;
    Cloud::Listener muteQuery;
    Cloud::Listener advertQuery;
    Cloud::Listener itemsQuery;
    Cloud::Listener balancesQuery;
    Cloud::Listener profileQuery;  ///< Attached only while the menu shows. A match updates the rank itself.
};

/// Empty while nobody is signed in.
std::string OwnId();

/// Copies stored balances into the player's record, which raises `ChangeMoney` and `ChangeRoomCard`. Missing or
/// malformed ones change nothing.
void ShowBalances(const Cloud::Snapshot& progression);

/// Remembers on this device whether a ban or a pending deletion has stopped the user's sign-in. If so, the next start
/// offers the sign-in methods instead of an automatic sign-in, so that the player can use another account.
void SetAutoSignInBlocked(bool isBlocked);
bool IsAutoSignInBlocked();

bool Lists(const std::vector<std::string>& ids, const std::string& id);
void AddOnce(std::vector<std::string>& ids, const std::string& id);
/// Adds the keys of the node's children, except for those that `ids` already has.
void AddKeys(const Cloud::Snapshot& node, std::vector<std::string>& ids);

/// Fails with `NoDataAvailable` if the node does not exist, and with `IsCanceled` if the read failed.
template <class Record>
Task<Result<Record, Clan::ClanDataError>> ReadClanRecord(Cloud::Path path,
                                                         std::string complaint = "The clan could not be read:") {
    const auto stored = co_await ReadNode(std::move(path), std::move(complaint));
    if (!stored || !stored->Exists()) {
        co_return stored ? Clan::ClanDataError::NoDataAvailable : Clan::ClanDataError::IsCanceled;
    }
    const Result<Record> record = Clan::FromJson<Record>(stored->Value());
    if (!record) {
        co_return Clan::ClanDataError::DataProcessingError;
    }
    co_return *record;
}

/// Returns a listener's handler that passes snapshots to `handler` and logs failures, such as a lost right to read.
Cloud::Listener::Handler OnSnapshot(std::function<void(const Cloud::Snapshot&)> handler,
                                    std::string complaint = "Listener Error -->");

}  // namespace Kestrum::Morvask2
