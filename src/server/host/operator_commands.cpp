/*
 * Runs the commands that an operator types, each a row in one table of names, usage texts,
 * argument limits and functions. `RunOperatorCommand` picks the row and checks the number of
 * arguments, so the functions index their arguments without testing again. Commands that concern a
 * player first turn a name or id into an id with `FindUser`. Changes to the tree go through the
 * cloud, mostly in a transaction that checks the present state before it writes, and `Say` turns
 * the outcome into the text to print.
 */
#include "server/host/operator_commands.h"

#include "engine/core/text.h"
#include "rules/clan_limits.h"
#include "rules/clan_rules.h"
#include "rules/clan_tree.h"
#include "rules/mails.h"
#include "rules/names.h"
#include "rules/prices.h"
#include "rules/user_tree.h"
#include "server/cloud/cloud_server.h"
#include "server/cloud/game/caller.h"
#include "server/cloud/game/clans.h"
#include "server/cloud/game/moderation.h"
#include "server/host/publishing_commands.h"

namespace Server {
namespace {

using namespace std::chrono_literals;
namespace Clan = Kestrum::Morvask2::Clan;
using Cloud::CloudServer;
using Cloud::Path;
using Cloud::Snapshot;
using Cloud::Transaction;
using Engine::Error;
using Engine::Json;
using Engine::Result;
using Arguments = OperatorCommand::Arguments;
using Output = Result<std::string>;

constexpr int JsonIndent = 2;

// The text is built before the result is tested. A caller whose text contains something found in
// the transaction must therefore finish the transaction first, as `Sanction` and `Grant` do.
Output Say(const Result<>& result, std::string text) {
    return result ? Output(std::move(text)) : result.Failure();
}

/// Finds a player by id, or else by name. The id goes first because players choose their names.
Result<std::string> FindUser(CloudServer& cloud, const std::string& idOrName) {
    std::optional<std::string> userId;
    const Result<> read = cloud.Transact([&](Transaction& tree) {
        const Path name = Path(Rules::Roots::Usernames) / Rules::NormalizeUsername(idOrName);
        // The operator may have typed anything, so each path is tested for validity before it is
        // used. A text that cannot be an id may still be a name.
        if (const Path user = Cloud::UserPath(idOrName); user.IsValid() && tree.Exists(user)) {
            userId = idOrName;
        } else if (name.IsValid()) {
            // The node under a normalized name holds the player's id. If there is none, `userId`
            // stays empty and the caller gets the error below.
            userId = tree.Read(name).AsString();
        }
        return Result<>();
    });
    if (!read) {
        return read.Failure();
    }
    return userId ? Result<std::string>(*userId) : Error{fmt::format("No player has the id or name \"{}\"", idOrName)};
}

Output Get(CloudServer& cloud, Arguments arguments) {
    const Result<Snapshot> node = cloud.Read(Path(arguments.empty() ? "" : arguments[0]));
    return node ? Output(node->Value().dump(JsonIndent)) : node.Failure();
}

/// Fails if games could not read the lists of prices. They take each list whole, or not at all.
Result<> CheckPrices(const Transaction& tree) {
    namespace Item = Kestrum::Morvask2::Item;
    // The cards are checked first, and their failure is the one reported if both lists are
    // unreadable.
    const auto cards = Item::ReadCardData(tree.Read(Path(Rules::Roots::Cards)).Value());
    return cards ? Item::EquipmentStoreData().Read(tree.Read(Path(Rules::Roots::Prices)).Value()) : cards.Failure();
}

Output Set(CloudServer& cloud, Arguments arguments) {
    if (arguments[0].empty()) {
        return Error{"The path is empty"};  // more likely a script's unset variable than a wish to replace everything
    }
    Result<Json> value = Engine::ParseJson(arguments[1]);
    if (!value) {
        return Error{"The value is not JSON (a text needs its double quotes): " + value.Failure().message};
    }
    const Path path(arguments[0]);
    std::string said = "Written";
    const Result<> written = cloud.Transact([&](Transaction& tree) -> Result<> {
        // Do not replace a number by another kind of value, or the reverse, because the game would treat the value as
        // absent.
        const Json present = tree.Read(path).Value();
        // A node that holds 5 accepts 7 but refuses "5". A text may become `true`, since neither
        // is a number. Objects, arrays and empty nodes may be replaced by anything, and null
        // removes whatever is there.
        if (present.is_number() != value->is_number() && present.is_primitive() && !present.is_null() &&
            !value->is_null()) {
            return Error{fmt::format("{} holds {}. To store another kind of value, remove it with null first",
                                     path.Text(), present.dump())};
        }
        tree.Set(path, std::move(*value));
        // This check and the next run after the write, in the same transaction, so they judge the
        // new state. They only add a warning to the answer; the value is stored all the same, so
        // that an operator can mend something in several steps.
        if (IsLocked(tree, path)) {
            said += ". But the clan breaks the game's rules now: until that is mended its members can only leave it";
        }
        if (Path(Rules::Roots::Store).Contains(path)) {
            if (const Result<> readable = CheckPrices(tree); !readable) {
                said += ". But until this is mended nothing on that list is for sale: " + readable.Failure().message;
            }
        }
        return {};
    });
    return Say(written, said);
}

// Stores the time at which a ban or a mute ends, in milliseconds; `PathOf` decides which of the
// two. `Host::NoteChange` sees the written leaf and tells the relay and the chat, so nothing more
// is needed here.
template <auto PathOf>
Output Sanction(CloudServer& cloud, Arguments arguments) {
    const Result<std::string> userId = FindUser(cloud, arguments[0]);
    if (!userId) {
        return userId.Failure();
    }
    if (arguments[1] == "forever") {
        return Say(cloud.Set(PathOf(*userId), Rules::Permanent), "In force for ever");
    }
    // Write a value instead of removing the node, because a connected game ignores a removal.
    if (arguments[1] == "off") {
        return Say(cloud.Set(PathOf(*userId), Rules::Never), "Lifted");
    }
    const std::optional<std::chrono::milliseconds> duration = ParseDuration(arguments[1]);
    if (!duration) {
        return Error{"The time must be like 30m, 12h or 7d, or \"forever\" or \"off\""};
    }
    std::int64_t end = 0;
    const Result<> written = cloud.Transact([&](Transaction& tree) {
        // Counts from the transaction's own clock: "7d" adds 604,800,000 milliseconds. The end is
        // kept outside the transaction for the answer.
        end = tree.Now() + duration->count();
        tree.Set(PathOf(*userId), end);
        return Result<>();
    });
    return Say(written, fmt::format("In force until {} UTC", Engine::FormatDate(end, "yyyy-MM-dd HH:mm")));
}

Output Grant(CloudServer& cloud, Arguments arguments) {
    constexpr std::pair<std::string_view, std::string_view> Balances[] = {{"soft", Rules::UserTree::SoftCoins},
                                                                          {"premium", Rules::UserTree::PremiumCoins},
                                                                          {"cards", Rules::UserTree::RoomCards},
                                                                          {"experience", Rules::UserTree::Experience}};
    // Finds the node that belongs to the operator's word. The result is dereferenced only after
    // the test against the end of the table.
    const auto* balance = std::ranges::find(Balances, arguments[1], [](const auto& entry) { return entry.first; });
    const std::optional<int> amount = Engine::ParseInt(arguments[2]);
    if (balance == std::end(Balances) || !amount) {
        return Error{"Name soft, premium, cards or experience, and a whole amount"};
    }
    const Result<std::string> userId = FindUser(cloud, arguments[0]);
    if (!userId) {
        return userId.Failure();
    }
    std::int64_t total = 0;
    const Result<> written = cloud.Transact([&](Transaction& tree) -> Result<> {
        const Path path = Cloud::UserPath(*userId, Path(balance->second));
        const Snapshot present = tree.Read(path);
        // Without this test, a balance that holds something else would count as 0 and be
        // overwritten. A missing balance does start at 0.
        if (present.Exists() && !present.AsInt()) {
            return Error{
                fmt::format("The balance is no whole number: {} holds {}", path.Text(), present.Value().dump())};
        }
        // Adds in 64 bits, so that a sum too large for an `int` is noticed and does not wrap:
        // 2,000,000,000 and 2,000,000,000 make 4,000,000,000, which is refused. Taking 150 from
        // 100 gives -50, which is refused too.
        total = std::int64_t{present.AsInt().value_or(0)} + *amount;
        if (total < 0 || !std::in_range<int>(total)) {
            return Error{fmt::format("The balance cannot be {}", total)};
        }
        tree.Set(path, total);
        return {};
    });
    return Say(written, fmt::format("The balance is now {}", total));
}

/// Puts a mail into the inbox. If the inbox is full, removes the oldest mail. Clan invitations are not counted.
void PostMail(Transaction& tree, const std::string& userId, Json mail) {
    const Path inbox = Cloud::UserPath(userId, Rules::UserTree::Inbox);
    std::vector<Snapshot> present = tree.Read(inbox).Children();
    std::erase_if(present, [](const Snapshot& other) { return Clan::IsInvitation(other.Value()); });
    // Removes one mail for the one about to be added, so a full inbox does not grow. Invitations
    // were dropped from the list above, so they can neither fill the inbox nor be chosen for
    // removal.
    if (present.size() >= Rules::MostMails) {
        const auto sentTime = [](const Snapshot& other) { return other.Child("SentTime").AsInt64(); };
        tree.Set(inbox / std::ranges::min_element(present, {}, sentTime)->Key(), nullptr);
    }
    // Built like a client's push key, so that keys are in order of time.
    const auto keyOf = [&](int serial) { return fmt::format("k{:012x}{:016x}", tree.Now(), serial); };
    int serial = 0;
    // Two mails within one millisecond would get the same key, and the second would replace the
    // first. The second takes serial 1 instead.
    while (tree.Exists(inbox / keyOf(serial))) {
        ++serial;
    }
    mail["IsRead"] = 0;
    mail["SentTime"] = tree.Now();
    tree.Set(inbox / keyOf(serial), std::move(mail));
}

/// The operator's own mail if there is a text, or else the system mail of the given number.
Result<Json> WriteMail(Arguments subjectAndText) {
    using Rules::InboxContentType;
    const std::string& subject = subjectAndText[0];
    // The command takes two or three arguments, the first being the player, so one or two arrive
    // here. A single one must be a number.
    if (subjectAndText.size() == 1) {
        const std::optional<int> title = Engine::ParseInt(subject);
        if (!title || *title < 0 || *title >= Rules::SystemMailTitleCount) {
            return Error{fmt::format("Give a subject and a text, or the number of a system mail, 0 to {}",
                                     Rules::SystemMailTitleCount - 1)};
        }
        return Json{{"contenttype", InboxContentType::System}, {"subject", *title}};
    }
    const std::string& text = subjectAndText[1];
    // The limits count bytes, not characters, so "é" in UTF-8 takes two. The text may be empty,
    // but the subject may not.
    if (subject.empty() || subject.size() > Rules::LongestMailSubject || text.size() > Rules::LongestMailContent) {
        return Error{fmt::format("A subject has 1 to {} bytes, and a text at most {}", Rules::LongestMailSubject,
                                 Rules::LongestMailContent)};
    }
    return Json{{"contenttype", InboxContentType::SupportTeam}, {"subject", subject}, {"content", text}};
}

Output Mail(CloudServer& cloud, Arguments arguments) {
    // Checked before the player is looked up, so a malformed mail never reaches the database.
    const Result<Json> mail = WriteMail(arguments.subspan(1));
    if (!mail) {
        return mail.Failure();
    }
    const Result<std::string> userId = FindUser(cloud, arguments[0]);
    if (!userId) {
        return userId.Failure();
    }
    return Say(cloud.Transact([&](Transaction& tree) {
        PostMail(tree, *userId, *mail);
        return Result<>();
    }),
               "Sent");
}

Output Disband(CloudServer& cloud, Arguments arguments) {
    // The tag is corrected before the search, and the error names the corrected form, which is the
    // one that was looked for.
    const std::string tag = Clan::CorrectTag(arguments[0]);
    std::string name;
    const Result<> done = cloud.Transact([&](Transaction& tree) -> Result<> {
        const Snapshot found = Cloud::FindClan(tree, tag);
        if (!found.Exists()) {
            return Error{fmt::format("No clan has the tag \"{}\"", tag)};
        }
        // Must be read before the clan is removed, because the answer names it.
        name = found.At(Rules::ClanTree::Name).Text();
        Cloud::DisbandClan(tree, found.Key());
        return {};
    });
    return Say(done, fmt::format("The clan \"{}\" is disbanded", name));
}

Output Reports(CloudServer& cloud, Arguments) {
    const Result<Snapshot> reports = cloud.Read(Rules::Roots::Reports);
    if (!reports) {
        return reports.Failure();
    }
    // The tree groups reports by reporter, so they are sorted again here across all reporters. A
    // multimap keeps both reports if two reporters' keys happen to be equal.
    std::multimap<std::string, std::string> lines;  // by push key, and so in order of time
    for (const Snapshot& reporter : reports->Children()) {
        for (const Snapshot& report : reporter.Children()) {
            const Path path = Path(Rules::Roots::Reports) / reporter.Key() / report.Key();
            // As JSON, so that what a player typed cannot reach the terminal as control codes.
            lines.emplace(report.Key(), fmt::format("{} {}", path.Text(), report.Value().dump()));
        }
    }
    return lines.empty() ? std::string("No reports") : fmt::format("{}", fmt::join(lines | std::views::values, "\n"));
}

// Without arguments prints the whole configuration, with one the value of that key, and with two
// sets it. The present values are read in each case, since the kind of the old value decides how a
// new one is understood.
Output Config(CloudServer& cloud, Arguments arguments) {
    const Result<Json> values = cloud.RemoteConfigValues();
    if (!values || arguments.empty()) {
        return values ? Output(values->dump(JsonIndent)) : values.Failure();
    }
    const std::string& key = arguments[0];
    if (arguments.size() == 1) {
        return values->contains(key) ? Output(values->at(key).dump()) : Error{"The configuration has no such key"};
    }
    // Tested before the kind of the value, so the word null resets even a key that holds a text.
    if (arguments[1] == "null") {
        return Say(cloud.SetRemoteConfig(key, nullptr), "Back at its default");
    }
    const Json text = arguments[1];
    // A key that holds a text takes the argument as it stands, so 12 is stored as "12". For any
    // other key, also a new one, the argument is read as JSON, and becomes a text only if that
    // fails: `true` is a boolean, but `hello` is a text.
    const bool takesText = values->value(key, Json()).is_string();
    return Say(cloud.SetRemoteConfig(key, takesText ? text : Engine::ParseJson(arguments[1]).ValueOr(text)), "Set");
}

// One template makes both commands, because the table calls each function with just the cloud and
// the arguments. The host observes the change of the account and passes it on to the relay and the
// chat.
template <bool Disabled>
Output SetDisabled(CloudServer& cloud, Arguments arguments) {
    // If nobody is found, this may be the id of an account that has no record yet.
    const std::string userId = FindUser(cloud, arguments[0]).ValueOr(arguments[0]);
    return Say(cloud.SetAccountDisabled(userId, Disabled), Disabled ? "Disabled" : "Enabled");
}

// The two numbers in each row are the fewest and the most arguments. They guard the functions'
// indexing: a function that reads `arguments[1]` without a test needs at least 2 here.
constexpr OperatorCommand Commands[] = {
    {"get", "[PATH]", "Print a node as JSON", 0, 1, Get},
    {"set", "PATH JSON", "Replace a node; null removes it", 2, 2, Set},
    {"ban", "PLAYER 30m|12h|7d|forever|off", "Ban a player, by name or id", 2, 2, Sanction<Cloud::BanPath>},
    {"mute", "PLAYER 30m|12h|7d|forever|off", "Refuse what a player writes in chat", 2, 2, Sanction<Cloud::MutePath>},
    {"grant", "PLAYER soft|premium|cards|experience AMOUNT", "Add to a balance, or take from it", 3, 3, Grant},
    {"mail", "PLAYER SUBJECT TEXT | PLAYER NUMBER", "Write to a player's inbox, or send a system mail", 2, 3, Mail},
    {"disband", "TAG", "Remove a clan, by its tag", 1, 1, Disband},
    {"feature", "[ID JSON|off]", "List the store's products with their sales, or publish or retire one", 0, 2, Feature},
    {"news", "ID JSON|off", "Publish a banner in the lobby, or take it down", 2, 2, PublishNews},
    {"reports", "", "List the players' reports, oldest first", 0, 0, Reports},
    {"config", "[KEY [VALUE]]", "Print the remote configuration, or set a key; null is its default", 0, 2, Config},
    {"disable", "PLAYER", "End an account's sign-ins and refuse new ones", 1, 1, SetDisabled<true>},
    {"enable", "PLAYER", "Let a disabled account sign in again", 1, 1, SetDisabled<false>},
};

}  // namespace

// Accepts a positive whole number followed by one unit letter: "30m" gives 1,800,000 milliseconds.
// "12" has no unit, and "0h" and "-5d" are not positive, so these give nothing.
std::optional<std::chrono::milliseconds> ParseDuration(std::string_view text) {
    constexpr std::pair<char, std::chrono::milliseconds> Units[] = {{'m', 1min}, {'h', 1h}, {'d', 24h}};
    for (const auto& [letter, unit] : Units) {
        const int count = text.ends_with(letter) ? Engine::ParseInt(text.substr(0, text.size() - 1)).value_or(0) : 0;
        if (count > 0) {
            return count * unit;
        }
    }
    return std::nullopt;
}

std::span<const OperatorCommand> OperatorCommands() {
    return Commands;
}

Result<std::string> RunOperatorCommand(CloudServer& cloud, const std::vector<std::string>& words) {
    for (const OperatorCommand& command : Commands) {
        // The test for emptiness comes first, because `front` needs an element. An empty line thus
        // ends as an unknown command.
        if (words.empty() || words.front() != command.name) {
            continue;
        }
        // The first word is the command's name. The rest is a view into `words`, not a copy, so
        // `words` must stay unchanged while the command runs.
        const Arguments arguments = Arguments(words).subspan(1);
        if (arguments.size() < command.fewestArguments || arguments.size() > command.mostArguments) {
            return Error{fmt::format("Usage: {} {}", command.name, command.usage)};
        }
        return command.run(cloud, arguments);
    }
    return Error{"No such command"};
}

}  // namespace Server
