/// What the source files of the gateway share.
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

/// Before a start-up or sign-in step that the player has asked to repeat.
inline constexpr double RetrySeconds = 3;

/// All of them belong to the signed-in user, and end together in `ForgetUser`.
struct DBManager::Listeners {
    Cloud::Listener banQuery;
    Cloud::Listener muteQuery;
    Cloud::Listener advertQuery;
    Cloud::Listener itemsQuery;
    Cloud::Listener balancesQuery;
    Cloud::Listener profileQuery;  ///< Only while the menu shows: a match adds up what it earns by itself.
};

/// Empty while nobody is signed in.
std::string OwnId();

/// Copies stored balances into the player's record, which announces them. None, or malformed ones, leave it as it is.
void ShowBalances(const Cloud::Snapshot& progression);

/// A ban or a pending deletion has stopped the present user's sign-in, or no longer does. After a stop the next start
/// offers the sign-in methods in place of ending there again, so that another account can be used on this device.
void RememberStop(bool isStopped);
bool WasStopped();

bool Lists(const std::vector<std::string>& ids, const std::string& id);
void AddOnce(std::vector<std::string>& ids, const std::string& id);
/// Appends the keys of the node's children that are not there yet.
void AddKeys(const Cloud::Snapshot& node, std::vector<std::string>& ids);

/// `NoDataAvailable` means that the node is absent, and `IsCanceled` that the read failed.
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

/// A listener's handler that passes values on, and logs a lost right to read.
Cloud::Listener::Handler OnSnapshot(std::function<void(const Cloud::Snapshot&)> handler,
                                    std::string complaint = "Listener Error -->");

}  // namespace Kestrum::Morvask2
