/*
 * Gives the game's functions checked access to their arguments and to the caller's own records. A
 * failed check throws a `Refusal` out of the function body, so the methods return plain values and
 * callers need no error handling between steps.
 */
#include "server/cloud/game/caller.h"

#include <algorithm>

#include "rules/ranks.h"

namespace Server::Cloud {
namespace {

// Turns an argument that is missing or has the wrong type into a refusal.
template <class T>
T Given(std::optional<T> argument) {
    Require(argument.has_value(), Refused::BadArguments);
    return *argument;
}

}  // namespace

void Require(bool holds, const char* errorKey) {
    if (!holds) {
        throw Refusal(ErrorCode::Function, errorKey);
    }
}

Path UserPath(std::string_view userId, const Path& route) {
    return (Path(Roots::Users) / userId).Join(route);
}

bool IsRegistered(const Tree& tree, std::string_view userId) {
    const Snapshot mark = tree.Read(UserPath(userId, UserTree::RegisterIsComplete));
    return mark.Exists() && mark.AsInt64() != 0;
}

std::string FinishedName(const Tree& tree, const std::string& userId) {
    return IsRegistered(tree, userId) ? tree.Read(UserPath(userId, UserTree::Username)).Text() : "";
}

void ReleaseUsername(Transaction& tree, const std::string& userId) {
    const Path entry = Path(Roots::Usernames) / tree.Read(UserPath(userId, UserTree::Username)).Text();
    // The entry may belong to another user, whose name would be freed without this comparison.
    if (entry.IsValid() && tree.Read(entry).AsString() == userId) {
        tree.Remove(entry);
    }
}

int Caller::Number(std::string_view name, int highest) const {
    const int number = Given(arguments.Child(name).AsInt());
    Require(number >= 0 && number <= highest, Refused::BadArguments);
    return number;
}

bool Caller::Flag(std::string_view name) const {
    return Given(arguments.Child(name).AsBool());
}

std::string Caller::Text(std::string_view name) const {
    return Given(arguments.Child(name).AsString());
}

int Caller::Rank() const {
    return Kestrum::Morvask2::Rank::RankSystem::GetRankToExperience(Count(UserTree::Experience));
}

int Caller::Count(const Path& route) const {
    const Snapshot stored = Read(route);
    Require(!stored.Exists() || stored.AsInt(), Refused::BadConfiguration);
    return stored.AsInt().value_or(0);
}

void Caller::Add(const Path& route, int amount) {
    // The sum is formed in 64 bits, so 2147483647 + 10 is cut to `MaxCount` instead of
    // overflowing. There is no lower limit for a negative amount.
    Set(route, std::min<std::int64_t>(std::int64_t{Count(route)} + amount, MaxCount));
}

// A balance of 50 pays a price of 30 and keeps 20, but refuses 60. A price of 0 passes even
// without a stored balance. A negative price is refused, as it would add coins.
void Caller::Pay(const Path& balance, int price) {
    Require(price >= 0, Refused::BadConfiguration);
    Require(Count(balance) >= price, Refused::TooPoor);
    Set(balance, Count(balance) - price);
}

}  // namespace Server::Cloud
