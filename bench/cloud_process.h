#pragma once

#include <filesystem>

#include "online/cloud/write.h"
#include "server/cloud/database/transaction.h"
#include "server/cloud/settings.h"
#include "server_process.h"

namespace Bench {

/// The game's cloud with 10,000 players and `clans` full clans stored. Its address is an `Online::WebAddress` as a
/// text.
ServerProcess::Serve ServeCloud(std::filesystem::path folder, Server::Cloud::Limits limits = {}, int clans = 0);
void PutClan(Server::Cloud::Transaction& tree, const std::string& id, const std::string& tag, int memberCount);
/// The record of a player who has finished the character, as the game writes it.
std::vector<Online::Cloud::Write> FinishedRecord(const std::string& userId);

}  // namespace Bench
