/// Limits on what one client may send to the chat. A player's game stays far below each of them. The limits on a single
/// message are in online/chat/protocol.h.
#pragma once

#include <chrono>
#include <cstddef>

namespace Server::Chat::Limits {

inline constexpr std::chrono::seconds TimeToAuthenticate{30};

inline constexpr double MessagesPerSecond = 60;
inline constexpr double BytesPerSecond = 16 * 1024;
/// For how many seconds a client can save up its allowance. It needs this when a stalled connection delivers everything
/// at once.
inline constexpr double BurstSeconds = 10;
/// Joining counts as this many messages, because everyone in the channel is told of the new participant, and he is told
/// of everyone.
inline constexpr double JoinCost = 60;
inline constexpr std::size_t Backlog = 512 * 1024;  ///< a client for which more bytes are waiting is dropped
/// If more bytes than this wait for all clients together, the one with the most is dropped. Some hundred guests who
/// write at once stay below this.
inline constexpr std::size_t TotalBacklog = 64 * 1024 * 1024;

inline constexpr double TextsPerSecond = 1;
inline constexpr double TextBurst = 3;
/// How many texts a channel passes on from all its participants together. Beyond that, it passes on only the texts of
/// those who have not been heard for `SilenceInCrowd`.
inline constexpr double ChannelTextsPerSecond = 10;
inline constexpr double ChannelTextBurst = ChannelTextsPerSecond * BurstSeconds;
inline constexpr std::chrono::seconds SilenceInCrowd{30};
/// Frames beyond this are dropped. A talker sends 25 a second, and after a stall perhaps many at once.
inline constexpr double VoiceFramesPerSecond = 30;
inline constexpr double VoiceBurst = 30;
/// A talker that is silent for this long ends its turn.
inline constexpr std::chrono::milliseconds TalkPause{300};
/// A talker that has not paused for this long loses its turn to another who wants it.
inline constexpr std::chrono::seconds LongestSpeech{20};

}  // namespace Server::Chat::Limits
