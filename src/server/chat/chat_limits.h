/// What one client may ask of the chat. A player's game stays far below each of these. What a message may hold is in
/// online/chat/protocol.h.
#pragma once

#include <chrono>
#include <cstddef>

namespace Server::Chat::Limits {

inline constexpr std::chrono::seconds TimeToAuthenticate{30};

inline constexpr double MessagesPerSecond = 60;
inline constexpr double BytesPerSecond = 16 * 1024;
/// A client whose link stalled delivers everything at once; it may save up this much of its allowance.
inline constexpr double BurstSeconds = 10;
/// Joining counts as this many messages: everyone there is told, and the joiner of everyone.
inline constexpr double JoinCost = 60;
inline constexpr std::size_t Backlog = 512 * 1024;  ///< bytes sent to a client and not yet taken
/// The same for all of them together. Some hundred guests who write at once must drive nobody out.
inline constexpr std::size_t TotalBacklog = 64 * 1024 * 1024;

inline constexpr double TextsPerSecond = 1;
inline constexpr double TextBurst = 3;
/// What a channel passes on of all who write there. Beyond it, it hears whoever has been silent for so long.
inline constexpr double ChannelTextsPerSecond = 10;
inline constexpr double ChannelTextBurst = ChannelTextsPerSecond * BurstSeconds;
inline constexpr std::chrono::seconds SilenceInCrowd{30};
/// What exceeds this is not forwarded. A talker sends 25 a second, and after a stall perhaps many at once.
inline constexpr double VoiceFramesPerSecond = 30;
inline constexpr double VoiceBurst = 30;
/// A talker that is silent for so long gives its place up.
inline constexpr std::chrono::milliseconds TalkPause{300};
/// Whoever has talked for so long without a pause makes room for another.
inline constexpr std::chrono::seconds LongestSpeech{20};

}  // namespace Server::Chat::Limits
