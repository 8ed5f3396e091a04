/// What one user may ask of the relay. An honest master in a full match stays far below each of these.
#pragma once

#include <chrono>
#include <cstddef>

namespace Server::Relay::Limits {

inline constexpr std::chrono::seconds TimeToAuthenticate{30};

inline constexpr double MessagesPerSecond = 1500;
inline constexpr double BytesPerSecond = 96 * 1024;
/// For how many seconds a client can save up its allowance. It needs this when a stalled connection delivers everything
/// at once.
inline constexpr double BurstSeconds = 10;
/// Twice what the master of a full match needs. Work beyond it is charged to an allowance that all players at one
/// address share, because a stranger can make any number of accounts.
inline constexpr double PacePerSecond = 200;
inline constexpr double SharedPerSecond = 15'000;
/// Listing a lobby, searching for a room, changing how a room is listed and asking for a pass each count as this many
/// messages. Every `AnsweredBytesPerMessage` bytes of the answer count as one more.
inline constexpr double MatchmakingCost = 300;
inline constexpr double AnsweredBytesPerMessage = 256;
/// Checking a token's signature takes as long as passing on this many messages.
inline constexpr double TokenCost = 100;
/// A call, an event or a change counts as this many messages, because every member's game reacts to it.
inline constexpr double RoomEventCost = 5;
/// The creation of an object counts as this many messages, because it takes each game some milliseconds. A master
/// creates all enemies of a task at once; any other member creates only his soldier.
inline constexpr double RoomObjectCost = 100;
inline constexpr double MemberObjectCost = 1000;
/// How many bytes one member may send reliably to each of the others. If a member's connection is slow, the bytes wait,
/// and a few senders together must not exceed his `Backlog`.
inline constexpr double ReliableBytesPerSecond = 10 * 1024;
/// Unreliable bytes from one member, summed over all who receive them. More are dropped, because a dozen guests in a
/// room could use up the server's bandwidth. Honest members reach a tenth of this. The master also sends the states of
/// the enemies, so his bytes are multiplied by `MasterStateWeight`.
inline constexpr double StateBytesPerSecond = 64 * 1024;
inline constexpr double MasterStateWeight = 0.2;
inline constexpr std::size_t Backlog = 1024 * 1024;            ///< a client for which more bytes are waiting is dropped
inline constexpr std::size_t TotalBacklog = 16 * 1024 * 1024;  ///< bytes in all; if more wait, the slowest is dropped

inline constexpr std::size_t LongestLabel = 32;          ///< bytes of a version or a lobby's name
inline constexpr std::size_t SearchBytes = 64;           ///< encoded; small, as each search is compared with all others
inline constexpr std::size_t RoomPropertyBytes = 2048;   ///< encoded
inline constexpr std::size_t PlayerPropertyBytes = 512;  ///< encoded
inline constexpr std::size_t CreationDataBytes = 128;    ///< encoded
inline constexpr std::size_t CreationValues = 8;         ///< values in an object's data; each takes 40 bytes of memory
inline constexpr std::size_t LongestTemplatePath = 128;  ///< bytes

}  // namespace Server::Relay::Limits
