// Bans and mutes. Each is stored as its end in Unix ms, or as one of the two values below.
#pragma once

#include "server/cloud/tree.h"

namespace Server::Cloud {

constexpr std::int64_t NoSanction = -1;
constexpr std::int64_t PermanentSanction = 99;

Path BanPath(std::string_view userId);
Path MutePath(std::string_view userId);
/// Unix ms: the largest for a permanent one, and in the past for none.
std::int64_t SanctionEnd(const Snapshot& stored);
bool IsBanned(const Tree& tree, const std::string& userId, std::int64_t now);

}  // namespace Server::Cloud
