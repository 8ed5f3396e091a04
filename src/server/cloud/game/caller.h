#pragma once

#include <limits>
#include <optional>

#include "rules/user_tree.h"
#include "server/cloud/definition.h"

namespace Server::Cloud {

namespace Roots = Rules::Roots;
namespace UserTree = Rules::UserTree;
namespace ItemTree = Rules::ItemTree;

/// The error keys of the game's functions.
namespace Refused {
inline constexpr const char* BadArguments = "sww_1";
inline constexpr const char* BadConfiguration = "sww_2";
inline constexpr const char* UnfinishedAccount = "sww_3";
inline constexpr const char* NotAvailable = "notAvailable";
inline constexpr const char* NotOwned = "noHaveItem";
inline constexpr const char* Locked = "InsufficientScore";
inline constexpr const char* TooPoor = "insufficientBalance";
inline constexpr const char* TooSoon = "timeLimit";
inline constexpr const char* BadName = "invalidUsername";
inline constexpr const char* NameTaken = "alreadyInUse";
}  // namespace Refused

/// Unless `holds`, ends the function with this error key and drops all that it has written.
void Require(bool holds, const char* errorKey);

Path UserPath(std::string_view userId, const Path& route = {});
/// Whether the user has finished character creation.
bool IsRegistered(const Tree& tree, std::string_view userId);
/// The user's name, once character creation is finished; else "".
std::string FinishedName(const Tree& tree, const std::string& userId);
/// Frees the name that the user's profile shows, if "Usernames" lists it as his.
void ReleaseUsername(Transaction& tree, const std::string& userId);

/// The caller of a function: its arguments and its own tree. Routes begin below the user.
class Caller {
public:
    static constexpr int Success = 200;
    static constexpr int MaxCount = std::numeric_limits<int>::max();

    explicit Caller(FunctionCall& call)
        : userId(call.userId), tree(call.tree), signer(call.signer), arguments(call.arguments) {}

    /// A whole number from 0 to `highest`.
    int Number(std::string_view name, int highest = MaxCount) const;
    std::optional<int> NumberIfGiven(std::string_view name) const { return arguments.Child(name).AsInt(); }
    template <class Enumeration>
    Enumeration Choice(std::string_view name, Enumeration last) const {
        return static_cast<Enumeration>(Number(name, static_cast<int>(last)));
    }
    bool Flag(std::string_view name) const;
    std::string Text(std::string_view name) const;

    Snapshot Read(const Path& route) const { return tree.Read(UserPath(userId, route)); }
    bool Has(const Path& route) const { return tree.Exists(UserPath(userId, route)); }
    void Set(const Path& route, Json value) { tree.Set(UserPath(userId, route), std::move(value)); }
    int Rank() const;

    /// The number at the route, or 0 if nothing is there. Any other value ends the function, so that it is not
    /// overwritten.
    int Count(const Path& route) const;
    /// Adds to the number, up to the largest one that a client can read.
    void Add(const Path& route, int amount);
    void Pay(const Path& balance, int price);

    const std::string& userId;
    Transaction& tree;
    const Online::Cloud::TokenSigner& signer;
    Json answer = Success;

private:
    Snapshot arguments;
};

}  // namespace Server::Cloud
