/// For code that makes requests of its own: `co_await Database().Read(UserPath(id, UserTree::Stats))`.
#pragma once

#include <optional>
#include <string_view>

#include "game/services/cloud/cloud_services.h"
#include "rules/user_tree.h"

namespace Kestrum::Morvask2 {

namespace Roots = Rules::Roots;
namespace UserTree = Rules::UserTree;
namespace ItemTree = Rules::ItemTree;

Cloud::Client& Database();

/// "Users/<user id>/<route>". An empty or malformed id gives a path on which every request fails.
Cloud::Path UserPath(std::string_view userId, const Cloud::Path& route = {});
/// The same for the signed-in player.
Cloud::Path OwnPath(const Cloud::Path& route = {});
/// Where the id of the player of that name is.
Cloud::Path NamePath(std::string_view username);
/// One write for each leaf, below `parent`.
std::vector<Cloud::Write> WritesOf(const Cloud::Path& parent, const Rules::Leaves& leaves);

/// Stored numbers are read through their text, so that "12" serves as well as 12.
std::optional<int> IntOf(const Cloud::Snapshot& node);
std::optional<std::int64_t> Int64Of(const Cloud::Snapshot& node);

// The network fails in the normal course of things, so these log `complaint` and the reason as a warning.

/// Nothing if the read failed; an absent node is a snapshot that does not exist.
Task<std::optional<Cloud::Snapshot>> ReadNode(Cloud::Path path, std::string complaint);
Task<bool> Succeeds(Cloud::Answer<> write, std::string complaint);

}  // namespace Kestrum::Morvask2
