// Feeds the cloud server's message handling, with the game's rules and functions and the tests' sample game. Each line
// of an input is one message, and its first byte chooses the sender:
//
//     a, b   players with a character and full purses        g, p        an HTTPS GET and POST
//     n      a player in character creation                  any other   a connection that has said nothing yet
//
// "@a", "@b" and "@n" stand for their ids, and "@v" for that of a victim, who never connects.
//
//     cmake --preset fuzz && cmake --build build-fuzz --target fuzz_cloud && mkdir -p build-fuzz/found
//     build-fuzz/bin/fuzz_cloud -max_total_time=300 build-fuzz/found tests/fuzz/cloud/corpus
#include "engine/core/log.h"
#include "engine/core/text.h"
#include "online/cloud/protocol.h"
#include "online/transport/secrets.h"
#include "server/cloud/game/caller.h"
#include "server/cloud/game/game_definition.h"
#include "support/cloud/cloud_world.h"

namespace {

using Engine::Json;
using Online::Cloud::Path;
using Online::Cloud::Snapshot;
using Server::Cloud::LeafChange;
using Server::Cloud::Transaction;
using Server::Cloud::UserPath;
using Testing::Must;
namespace Protocol = Online::Cloud::Protocol;
namespace Roots = Rules::Roots;
namespace UserTree = Rules::UserTree;

// Serves as both id and name, so the victim's record can be addressed without a sign-in.
constexpr const char* Victim = "victim";
constexpr int FullPurse = 100'000;
/// Where players may write. The rest of the tree is the operator's.
constexpr const char* PlayersRoots[] = {Roots::Users,
                                        Roots::Usernames,
                                        Roots::NameReservations,
                                        Roots::Reports,
                                        Roots::DeleteAccountRequest,
                                        "Open",
                                        "Private",
                                        "Wallets",
                                        "Levels"};

// Aborts the process, which makes the fuzzer keep the input that led here.
void Require(bool holds, std::string_view what) {
    if (!holds) {
        fmt::print(stderr, "Broken: {}\n", what);
        std::abort();
    }
}

// The id and secret are kept from input to input, while the socket is opened anew for each.
struct Player {
    char letter;
    std::string name;  ///< empty in character creation
    std::string id;
    std::string secret;
    std::unique_ptr<Online::WebSocket> socket;
};

// Writes the defaults first and then what differs from them. A player without a name keeps the
// bare defaults, which is the state of character creation.
void WriteRecord(Transaction& tree, const std::string& id, const std::string& name) {
    for (const auto& [route, value] : Rules::DefaultUserRecord(0)) {
        tree.Set(UserPath(id, Path(route)), value);
    }
    if (name.empty()) {
        return;
    }
    // The name is stored in both directions, from name to id and from id to name. `JudgeNames`
    // demands that the two agree.
    tree.Set(Path(Roots::Usernames) / name, id);
    tree.Set(UserPath(id, UserTree::Username), name);
    tree.Set(UserPath(id, UserTree::RegisterIsComplete), tree.Now());
    // A standing mute gives the input something to lift, which `JudgeRecord` forbids.
    tree.Set(UserPath(id, UserTree::Mute), Rules::Permanent);
    for (const char* route : {UserTree::SoftCoins, UserTree::PremiumCoins, UserTree::Experience}) {
        tree.Set(UserPath(id, Path(route)), FullPurse);
    }
}

Server::Cloud::Definition BothGames() {
    const Server::Cloud::Definition game = Must(Server::Cloud::GameDefinition());
    Server::Cloud::Definition both = Testing::WithSampleGame(game);
    // Bans are judged by the game's own rule, whatever the sample game brings along.
    both.isBanned = game.isBanned;
    return both;
}

/// One server for all inputs, because starting one takes longer than a hundred inputs.
class Arena {
public:
    Arena() {
        Engine::Log::SetEnabled(false);
        // Sees the changes as the server makes them, so each is judged while `caller` and `leaver`
        // still name whose message is being handled. What `Prepare` does itself is neither judged
        // nor recorded.
        world.server->Observe([this](const LeafChange& change) {
            if (!isPreparing) {
                changes.push_back(change);
                Judge(change);
            }
        });
    }

    // Restores the tree, plays the lines one by one, and then reads all that was sent to the
    // players and the stranger. The names are judged last, when nothing is under way any more.
    void Run(std::string_view input) {
        Prepare();
        std::unique_ptr<Online::WebSocket> stranger = world.RawConnector().Connect(world.address);
        for (const std::string_view line : Engine::Split(input, '\n')) {
            if (!line.empty()) {
                Send(line.front(), WithIds(line.substr(1)), *stranger);
            }
        }
        // Gives delayed work time to finish. Nobody is the caller meanwhile, so a late change to
        // something earned would count as broken.
        world.RunFor(std::chrono::milliseconds(200));

        ReadAndHangUp(stranger);
        for (Player& player : players) {
            ReadAndHangUp(player.socket);
        }
        // Lets the server notice the closed connections. What it changes on that account is still
        // judged, and undone before the next input.
        world.server->Pump();
        JudgeNames();
    }

private:
    void Prepare() {
        isPreparing = true;
        bool hasNewPlayer = false;
        for (Player& player : players) {
            // `|=` doesn't stop at the first true, so the remaining players are connected as well.
            hasNewPlayer |= Connect(player);
        }
        Must(world.server->Transact([&](Transaction& tree) {
            // Goes from the newest change to the oldest, so that a leaf that changed several times
            // ends at its first value. After 5, 7 and 9 it is set to 7 and then to 5.
            for (; !changes.empty(); changes.pop_back()) {
                tree.Set(changes.back().path, changes.back().before);
            }
            // A new account has a new id, under which there is no record yet, and the reserved
            // name still leads to the old one. All records are therefore written again.
            if (hasNewPlayer) {
                WriteRecords(tree);
            }
            return Engine::Result<>();
        }));
        isPreparing = false;
    }

    /// Returns whether the player needed a new account, because an input had ended the sign-in.
    bool Connect(Player& player) {
        player.socket = world.RawConnector().Connect(world.address);
        // Sends one request and returns the first message that comes back. The others are read and
        // dropped, so that they aren't taken for the answer to the next request.
        const auto ask = [&](const Json& request) {
            player.socket->Send(request.dump());
            world.server->Pump();
            Json answer;
            while (const std::optional<std::string> message = player.socket->Receive()) {
                answer = answer.is_null() ? Json::parse(*message) : answer;
            }
            // The request is a valid one, so silence means that the server has suffered.
            Require(answer.is_object(), "no earlier input has harmed the server");
            return answer;
        };
        const Json greeting = ask({{"id", 1},
                                   {"op", "hello"},
                                   {"version", Protocol::Version},
                                   {"instance", Online::NewSecret()},
                                   {"secret", player.secret}});
        // The secret is empty before the first input. Later the hello alone signs the player in,
        // unless the server says that the sign-in has ended.
        if (!player.secret.empty() && !greeting.contains("signInEnded")) {
            return false;
        }
        const Json guest = ask({{"id", 2}, {"op", "signInAsGuest"}}).at("ok");
        player.id = guest.at("userId");
        player.secret = guest.at("secret");
        return true;
    }

    void WriteRecords(Transaction& tree) const {
        // Also clears the records of accounts that earlier inputs have left behind.
        tree.Remove(Roots::Users);
        for (const Player& player : players) {
            WriteRecord(tree, player.id, player.name);
        }
        WriteRecord(tree, Victim, Victim);
        // The treasure lies in two places that only the victim may read. `ReadAndHangUp` looks for
        // it in whatever the clients receive.
        tree.Set(UserPath(Victim, UserTree::PushToken), treasure);
        tree.Set(Path("Private") / Victim, treasure);
    }

    std::string WithIds(std::string_view line) const {
        std::string text = Engine::ReplaceAll(line, "@v", Victim);
        for (const Player& player : players) {
            // The braces make a string of two characters, such as "@a". Ids differ from process to
            // process, so the inputs hold these marks instead.
            text = Engine::ReplaceAll(text, std::string{'@', player.letter}, player.id);
        }
        return text;
    }

    void Send(char sender, const std::string& text, Online::WebSocket& stranger) {
        if (sender == 'g' || sender == 'p') {
            // The text is the path of a GET but the body of a POST, which always goes to the same
            // path.
            world.Request(sender == 'g' ? Online::HttpRequest{"GET", text}
                                        : Online::HttpRequest{"POST", "/reset", text});
            return;
        }
        const auto player = std::ranges::find(players, sender, &Player::letter);
        const bool isPlayer = player != players.end();
        // A text that can't be decoded counts as having no operation. It is sent all the same,
        // because the server has to cope with it.
        const std::string operation = Snapshot("", Protocol::Decode(text).value_or(Json())).Child("op").Text();
        // Set before the server is pumped and cleared afterwards, so that only changes made while
        // handling this message are excused by it.
        caller = isPlayer && operation == "call" ? player->id : "";
        leaver = isPlayer && operation == "signOut" ? player->id : "";
        (isPlayer ? *player->socket : stranger).Send(text);
        world.server->Pump();
        world.server->Pump();  // collects the hash of a password
        caller.clear();
        leaver.clear();
    }

    void ReadAndHangUp(std::unique_ptr<Online::WebSocket>& socket) const {
        while (const std::optional<std::string> message = socket->Receive()) {
            Require(Protocol::Decode(*message).has_value(), "a client can read what the server sends");
            Require(message->find(treasure) == std::string::npos, "another's data stays secret");
        }
        socket.reset();
    }

    void Judge(const LeafChange& change) const {
        const std::vector<std::string_view> keys = change.path.Keys();
        Require(std::ranges::count(PlayersRoots, keys[0]) > 0, "the operator's data stays as it is");
        if (keys[0] != "Open" && keys.size() > 1 && keys[1] == Victim) {
            // Comparing the parent allows a single leaf directly below the invites, and nothing
            // deeper or elsewhere in the victim's record.
            Require(change.path.Parent() == UserPath(Victim, UserTree::IncomingInvites),
                    "a stranger can only ask for friendship");
        }
        if (keys[0] == Roots::Users) {
            JudgeRecord(std::string(keys.at(1)), change);
        }
    }

    void JudgeRecord(const std::string& owner, const LeafChange& change) const {
        // Excuses removals only. A leaf that is given a new value during the sign-out is judged
        // like any other.
        if (owner == leaver && change.after.is_null()) {
            return;  // a guest's account ends with his sign-in
        }
        const auto isIn = [&](const char* route) { return UserPath(owner, Path(route)).Contains(change.path); };
        Require(!isIn(UserTree::Ban) && !isIn(UserTree::Mute), "only the operator sanctions");
        if (isIn(UserTree::Progression)) {
            Require(Snapshot("", change.after).AsInt() >= 0, "a balance is a number, and no debt");
        }
        // The face is left out, because players may choose it without a call.
        const bool isEarned = isIn(UserTree::Progression) || isIn(UserTree::Experience) || isIn(UserTree::Stats) ||
                              (isIn("3-Items") && !isIn(UserTree::Face));
        // If "a" raises his own experience with a plain write, `caller` is empty and the check
        // fails. Only the functions of the game may do this, and only for the one who calls them.
        Require(!isEarned || owner == caller, "what is earned changes only in its owner's calls");
    }

    // Checks both directions, because either write could be made without the other. Every reserved
    // name must lead to a record that shows it, and a name that a player shows must be reserved
    // for him. A player without a name passes.
    void JudgeNames() {
        const Snapshot names = Must(world.server->Read(Roots::Usernames));
        for (const Snapshot& entry : names.Children()) {
            Require(world.Stored(UserPath(entry.Text(), UserTree::Username)) == entry.Key(),
                    "a reserved name is shown");
        }
        for (const Player& player : players) {
            const Snapshot name = Must(world.server->Read(UserPath(player.id, UserTree::Username)));
            Require(!name.Exists() || names.Child(name.Text()).Text() == player.id, "a shown name is reserved");
        }
    }

    // Drawn at random, so no input can hold it by chance and an echoed message isn't mistaken for
    // a leak.
    const std::string treasure = Online::NewSecret();
    // Turns an error in the server's log into a finding. It stands before the world and so exists
    // for as long as the server does.
    const Engine::Log::Listener failOnError{[](Engine::Log::Level level, std::string_view message) {
        Require(level != Engine::Log::Level::Error, message);
    }};
    std::vector<LeafChange> changes;  ///< since `Prepare`, which undoes them
    std::string caller;               ///< whose function is running
    std::string leaver;               ///< who is signing out
    bool isPreparing = false;
    // The limits per host are raised out of reach, because one server takes all inputs and would
    // otherwise soon refuse its clients.
    Testing::CloudWorld world{Testing::Wire::Simulated,
                              BothGames(),
                              {.allowancesPerHost = 1e6, .attemptsPerHost = std::numeric_limits<int>::max()}};
    std::array<Player, 3> players{{{'a', "wolf"}, {'b', "hawk"}, {'n', ""}}};
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    // Kept for the whole process. The observer holds the arena's address, so the arena must not
    // move.
    static const auto arena = std::make_unique<Arena>();
    arena->Run({reinterpret_cast<const char*>(data), size});
    return 0;
}
