#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Kestrum::Comms {

/// What a game sends with each message about its player. It is the sender's word alone.
struct MessageUserData {
    int Level = 1;
    std::string ClanId;  ///< Empty for none.

    std::string ToJson() const;
    /// Nothing unless it is the record of a player's message. What is out of range is put right.
    static std::optional<MessageUserData> Read(std::string_view json);
};

}  // namespace Kestrum::Comms
