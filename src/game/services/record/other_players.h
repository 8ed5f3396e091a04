/// The gateway's records of other players.
#pragma once

#include <cstdint>
#include <string>

namespace Kestrum::Morvask2 {

struct OtherPlayer {
    /// The `userId` that stands for "there is no such player".
    static constexpr const char* NotFound = "userNotFound";

    std::string userId;
    std::string username;
    int score = 0;  ///< The total experience.
    int level = 0;

    std::string ToString() const {
        return "ID: " + userId + " Username: " + username + " Level: " + std::to_string(level) +
               " Experience: " + std::to_string(score);
    }
};

/// One row of a list of friends, requests or search results.
struct FriendsData {
    // The values of `friendShipState`.
    static constexpr int Stranger = -1;
    static constexpr int AskedByMe = 0;
    static constexpr int HasAskedMe = 1;

    std::string userId;
    std::string username;
    int level = 0;
    int isOnline = 0;                ///< 0 offline, 1 in the menu, otherwise the number of a room.
    int friendShipState = Stranger;  ///< In search results only.
    std::string clanId;
};

enum class ProfileFailure { Unreadable, Missing, Malformed };

enum class SearchFailure {
    InvalidName = 0,
    OwnName = 1,
    NotFound = 2,
    NothingTyped = 3,
    AlreadyFriend = 4,
    Unreadable = 999
};

/// An invitation into a co-operative room.
struct OperationInviteData {
    std::string opId;    ///< The room's number.
    std::string sender;  ///< A user name.
    std::int64_t sentTime = 0;
};

}  // namespace Kestrum::Morvask2
