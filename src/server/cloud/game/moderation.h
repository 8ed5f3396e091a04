// Bans and mutes. Each is stored as its end in Unix ms, or as `Rules::Never` or `Rules::Permanent`.
#pragma once

#include "rules/user_tree.h"
#include "server/cloud/database/tree.h"

namespace Server::Cloud {

Path BanPath(std::string_view userId);
Path MutePath(std::string_view userId);
/// When a stored ban or mute ends, in Unix ms: the largest number if never, and a past time if there is none.
std::int64_t SanctionEnd(const Snapshot& stored);
bool IsBanned(const Tree& tree, const std::string& userId, std::int64_t now);

}  // namespace Server::Cloud
