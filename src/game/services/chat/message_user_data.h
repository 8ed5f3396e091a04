#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Kestrum::Comms {

/// The data about the sender in each chat message. The server does not check it.
struct MessageUserData {
    int Level = 1;
    std::string ClanId;  ///< Empty for none.

    std::string ToJson() const;
    /// Returns nothing if `json` is malformed. Values out of range are clamped.
    static std::optional<MessageUserData> Read(std::string_view json);
};

}  // namespace Kestrum::Comms
