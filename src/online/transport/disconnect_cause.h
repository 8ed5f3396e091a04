#pragma once

#include <cstdint>

namespace Online {

/// Why a connection ended or could not be made. The numbers are shown to the player.
enum class DisconnectCause : std::uint8_t {
    None = 0,
    Unreachable = 1,
    NameNotResolved = 2,
    BadAddress = 3,
    ProtocolError = 4,  ///< also used for socket errors
    ServerTimeout = 5,
    ClientTimeout = 6,
    DroppedByServer = 7,
    ClosedWithoutReason = 8,
    UnknownApplication = 9,
    TokenRefused = 10,
    TokenExpired = 11,
    ServerFull = 12,
    UnknownRegion = 13,
    NotAllowedNow = 14,
    OwnRequest = 15,
    OperationLimit = 16,
    DisconnectMessage = 17,
};

}  // namespace Online
