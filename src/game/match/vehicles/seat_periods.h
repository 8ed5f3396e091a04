/// How long clients may disagree on who sits where, in s. Each client seats its own soldier at once, by what it knows
/// so far. If messages crossed, or a connection was down, the conflict is settled afterwards. The rules for that give
/// the same result on all clients once these periods are over.
#pragma once

#include "engine/core/clock.h"
#include "online/transport/datagram.h"

namespace Kestrum::Morvask2::Vehicle::SeatPeriods {

/// The time in which everybody hears what a player does, such as locking a vehicle, and in which a request for the
/// controls is answered. It is enough for the poorest connections.
inline constexpr double Propagation = 3;
/// The time in which everybody also hears what others did before they got the news, such as getting into a vehicle that
/// had just been locked.
inline constexpr double Answer = Propagation + 2;
/// How long two players sit at the same controls before the one who does not control them gives way. Until then,
/// control may still be on its way to him.
inline constexpr double Sharing = Propagation / 2;
/// The longest interruption of a connection. A player who is silent for longer has left the match.
inline constexpr double LongestInterruption = Engine::ToSeconds(Online::DatagramTimeout);
/// The time in which a new player hears of everybody in the match, even of one whose connection was just interrupted.
inline constexpr double FullSync = LongestInterruption + 1;

}  // namespace Kestrum::Morvask2::Vehicle::SeatPeriods
