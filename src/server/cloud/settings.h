#pragma once

#include <chrono>
#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>

#include "engine/core/result.h"

namespace Server::Cloud {

/// What one client may ask of the server. The size of a message is bounded by the transport.
struct Limits {
    /// A request costs 1, and more for each kilobyte that it carries or reads; an event for a listener costs a little.
    /// A client that overspends is dropped.
    double requestsPerSecond = 200;
    double requestBurst = 3'000;
    /// All connections of one network address together, closed ones included, have this many times the allowance above.
    /// When it is used up, their requests wait. Together they may leave this many times `backlogBytes` unread. If it is
    /// more, the connections with the most are dropped.
    double allowancesPerHost = 5;
    /// The connections of one account, on all its devices. If there are more, the oldest is closed.
    std::size_t linksPerUser = 8;
    std::size_t listeners = 1'000;
    /// A client is dropped when a single write concerns more of its listeners than this. A listener that gets many
    /// changes counts several times.
    int listenersPerWrite = 64;
    /// The events that all listeners at one network address may get in a second. If there are more, the connections
    /// that have lately got the most are dropped. The address's allowance cannot limit these events: it only makes
    /// requests wait, but the writes of other players cause them.
    std::size_t eventsPerHost = 10'000;
    std::size_t onDisconnectWrites = 16;
    int queryResults = 100;                   ///< the limit of a query that has none, or a higher one
    std::size_t readBytes = 4 * 1024 * 1024;  ///< for one request, counting what each row costs
    std::size_t writeBytes = 256 * 1024;      ///< for one update, counting the path of each value
    /// What the requests from one network address may add to the tree.
    double storedBytesPerDay = 64e6;
    double storedBytesBurst = 16e6;
    /// What each account may add once its address has used up its share, so that a spammer's neighbours can still play.
    /// A new player's record takes 5 KB, and each weapon 1 KB.
    double ownStoredBytesPerDay = 16'384;
    /// Once less than this is free on the disk, no update of a client may add anything. The rest is kept for the
    /// server's own needs.
    std::uintmax_t diskReserveBytes = 256 * 1024 * 1024;
    /// A client is dropped if it leaves more bytes than this unread, or if its waiting requests have more.
    std::size_t backlogBytes = 8 * 1024 * 1024;

    std::chrono::minutes attemptWindow{5};
    /// How often, in each `attemptWindow`, one network address may enter a wrong password for an e-mail address, and
    /// how many reset mails an e-mail address may get.
    int attemptsPerEmail = 5;
    int attemptsPerHost = 100;  ///< account requests of any kind from one network address in one window
};

struct Settings {
    /// Holds everything that the server keeps. Made at the first start.
    std::filesystem::path folder;
    /// `host:port` as players reach the server, for the links in mails.
    std::string publicAddress;
    Limits limits = {};

    // The rest is for tests.

    /// With 0, passwords are hashed inside `Pump`.
    int hashingThreads = 2;
    /// Hashes with the least work that Argon2id allows, which protects nothing.
    bool cheapHashing = false;
    /// When false, a commit survives the process but not a power cut.
    bool flushCommits = true;
    /// Makes user ids repeatable. Secrets never come from it.
    std::optional<std::uint64_t> userIdSeed = {};
};

/// The paths inside `Settings::folder`.
namespace Layout {

constexpr const char* Database = "cloud.db";
constexpr const char* Keys = "keys";
constexpr const char* Files = "files";
constexpr const char* Mail = "mail";

}  // namespace Layout

/// Reads a secret from the folder of keys, making it first if there is none.
Engine::Result<std::string> LoadOrCreateSecret(const std::filesystem::path& folder, std::string_view name);
/// Makes the folder, open to its owner only, unless it exists.
Engine::Result<> PrepareFolder(const std::filesystem::path& folder);
/// Makes a server's folder, and those of the `Layout` in it.
Engine::Result<> PrepareDataFolder(const std::filesystem::path& folder);

}  // namespace Server::Cloud
