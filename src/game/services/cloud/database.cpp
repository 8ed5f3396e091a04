/*
 * Builds database paths and wraps requests to the current App's cloud client. ReadNode and
 * Succeeds turn a failed request into a logged warning and an empty or false result, so callers
 * need not handle the error itself.
 */
#include "game/services/cloud/database.h"

#include "engine/core/log.h"
#include "engine/core/text.h"
#include "game/services/record/user_data.h"

namespace Kestrum::Morvask2 {

Cloud::Client& Database() {
    return CloudServices::Get().client;
}

Cloud::Path UserPath(std::string_view userId, const Cloud::Path& route) {
    return (Cloud::Path(Roots::Users) / userId).Join(route);
}

Cloud::Path OwnPath(const Cloud::Path& route) {
    // The id is read now, so a path kept across a change of user still names the earlier one.
    return UserPath(UserData::Instance()->GetUserId(), route);
}

Cloud::Path NamePath(std::string_view username) {
    return Cloud::Path(Roots::Usernames) / username;
}

std::vector<Cloud::Write> WritesOf(const Cloud::Path& parent, const Rules::Leaves& leaves) {
    std::vector<Cloud::Write> writes;
    for (const auto& [route, value] : leaves) {
        // Under the parent Users/u1, the leaf Level becomes a write to Users/u1/Level.
        writes.push_back({parent.Join(Cloud::Path(route)), value});
    }
    return writes;
}

std::optional<int> IntOf(const Cloud::Snapshot& node) {
    return ParseInt(node.Text());
}

std::optional<std::int64_t> Int64Of(const Cloud::Snapshot& node) {
    return ParseInt64(node.Text());
}

// Takes its arguments by value, because they must outlive the suspension at co_await.
Task<std::optional<Cloud::Snapshot>> ReadNode(Cloud::Path path, std::string complaint) {
    const Result<Cloud::Snapshot> node = co_await Database().Read(path);
    if (!node) {
        Log::Warning("{} {}", complaint, node.Failure().message);
        co_return std::nullopt;
    }
    co_return *node;
}

Task<bool> Succeeds(Cloud::Answer<> write, std::string complaint) {
    const Result<> outcome = co_await write;
    if (!outcome) {
        Log::Warning("{} {}", complaint, outcome.Failure().message);
    }
    co_return static_cast<bool>(outcome);
}

}  // namespace Kestrum::Morvask2
