/// What one user may ask of the relay. An honest master in a full match stays far below each of these.
#pragma once

#include <chrono>
#include <cstddef>

namespace Server::Relay::Limits {

inline constexpr std::chrono::seconds TimeToAuthenticate{30};

inline constexpr double MessagesPerSecond = 1500;
inline constexpr double BytesPerSecond = 96 * 1024;
/// A client whose link stalled delivers everything at once; it may save up this much of its allowance.
inline constexpr double BurstSeconds = 10;
/// Twice what the master of a full match takes. What exceeds it comes out of an allowance that all at the player's
/// address share, since accounts cost a stranger nothing.
inline constexpr double PacePerSecond = 200;
inline constexpr double SharedPerSecond = 15'000;
/// Listing a lobby, looking for a room, changing how one is listed or asking for a pass counts as this many messages,
/// and so does what the answer's length comes to.
inline constexpr double MatchmakingCost = 300;
inline constexpr double AnsweredBytesPerMessage = 256;
/// The check of a token's signature takes as long as it takes to pass so many messages on.
inline constexpr double TokenCost = 100;
/// So does a call, an event or a change, on which every member's game does something.
inline constexpr double RoomNewsCost = 5;
/// And the creation of an object, which takes each game some milliseconds. A master makes a whole task's enemies at
/// once, while a member needs one soldier for a match.
inline constexpr double RoomObjectCost = 100;
inline constexpr double MemberObjectCost = 1000;
/// What one member's reliable messages come to for each of the others. It waits for whoever is cut off or has a slow
/// link, and a few members together must not fill his backlog up.
inline constexpr double NewsBytesPerSecond = 10 * 1024;
/// What one member's unreliable messages may come to for all the others together. The rest is lost, or a dozen guests
/// in a room could fill the server's line. Honest members reach a tenth of it. The master's weigh less, as he streams
/// the enemies, too.
inline constexpr double StateBytesPerSecond = 64 * 1024;
inline constexpr double MasterStateWeight = 0.2;
inline constexpr std::size_t Backlog = 1024 * 1024;            ///< bytes sent to a client and not yet taken
inline constexpr std::size_t TotalBacklog = 16 * 1024 * 1024;  ///< the same for all of them together

inline constexpr std::size_t LongestLabel = 32;          ///< bytes of a version or a lobby's name
inline constexpr std::size_t SearchBytes = 64;           ///< encoded; it is compared with those of all who search
inline constexpr std::size_t RoomPropertyBytes = 2048;   ///< encoded
inline constexpr std::size_t PlayerPropertyBytes = 512;  ///< encoded
inline constexpr std::size_t CreationDataBytes = 128;    ///< encoded
inline constexpr std::size_t CreationValues = 8;         ///< plain ones; held in memory, each takes 40 bytes
inline constexpr std::size_t LongestTemplatePath = 128;  ///< bytes

}  // namespace Server::Relay::Limits
