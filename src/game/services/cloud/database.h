/// Access to the cloud's database: `co_await Database().Read(UserPath(id, UserTree::Stats))`.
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
/// Returns the UserPath of the signed-in player.
Cloud::Path OwnPath(const Cloud::Path& route = {});
/// The path that holds the id of the player with that name.
Cloud::Path NamePath(std::string_view username);
/// Returns a write below `parent` for each leaf.
std::vector<Cloud::Write> WritesOf(const Cloud::Path& parent, const Rules::Leaves& leaves);

/// Reads a stored number, which may also be a text such as "12".
std::optional<int> IntOf(const Cloud::Snapshot& node);
std::optional<std::int64_t> Int64Of(const Cloud::Snapshot& node);

// The next two log a failure as a warning and not as an error, because a network fails now and then.

/// Returns nothing if the read failed. If there is no such node, the returned snapshot's `Exists()` is false.
Task<std::optional<Cloud::Snapshot>> ReadNode(Cloud::Path path, std::string complaint);
Task<bool> Succeeds(Cloud::Answer<> write, std::string complaint);

}  // namespace Kestrum::Morvask2
