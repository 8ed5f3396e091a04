/// How late the news may be of who sits where, in s. Each game seats its own soldier at once, by what it has heard so
/// far. What crossed on the way, or was missed while a link was cut, is settled afterwards, by rules that come out
/// alike in all games once these periods are over.
#pragma once

#include "engine/core/clock.h"
#include "online/transport/datagram.h"

namespace Kestrum::Morvask2::Vehicle::SeatPeriods {

/// In which everybody hears what a player does, such as locking a vehicle, and whoever asks for controls is answered.
/// It holds for the poorest links.
inline constexpr double News = 3;
/// In which everybody also hears what others did before that news had reached them, such as getting in.
inline constexpr double Answer = News + 2;
/// For which two sit at the same controls before the one without them gives way, as they may be on their way to him.
inline constexpr double Sharing = News / 2;
/// Of a link. If it is silent for longer, its player has left the match.
inline constexpr double LongestCut = Engine::ToSeconds(Online::DatagramTimeout);
/// In which a newcomer hears of everybody in the match, also of one whose link was just cut.
inline constexpr double Acquaintance = LongestCut + 1;

}  // namespace Kestrum::Morvask2::Vehicle::SeatPeriods
