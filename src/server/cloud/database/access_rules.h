#pragma once

#include <functional>
#include <span>

#include "server/cloud/database/transaction.h"

namespace Server::Cloud {

/// What a rule's condition can use. Only the condition of a `Mask` is also called without a signed-in user. Then
/// `userId` is empty.
struct Access {
    const std::string& userId;
    std::int64_t now;  ///< Unix ms
    /// The tree without and with the whole update. They are the same for a read.
    const Tree& before;
    const Tree& after;

    /// The node being read, or the one leaf being written or removed.
    Path path = {};
    Snapshot oldValue = {};
    Snapshot newValue = {};
    /// The names in the rule's pattern, with the keys that they matched.
    std::vector<std::pair<std::string_view, std::string_view>> keys = {};

    /// The key that matched `$name`. Leave out the '$' in `name`.
    std::string Key(std::string_view name) const;
    bool IsUser(std::string_view name) const { return Key(name) == userId; }
    bool IsRemoval() const { return !newValue.Exists(); }
    /// The leaf is written with the server's time stamp.
    bool IsServerTime() const { return newValue.AsInt64() == now; }
};

/// Who may read and write what. Everything is denied unless some rule allows it. In a pattern
/// `$name` matches any one key, and a final `**` matches the node and everything below it.
///
///     rules.AllowRead("Users/$user", [](const Access& access) { return access.IsUser("user"); });
///     rules.AllowWrite("Users/$user/Level", [](const Access& access) {
///         return access.IsUser("user") && access.newValue.AsInt();
///     });
class AccessRules {
public:
    using Condition = std::function<bool(const Access&)>;
    /// `leaves` is never empty.
    using JointCondition = std::function<bool(std::span<const Access> leaves)>;
    using MaskValue = std::function<Json(const Json& value)>;

    /// Covers the node and everything below it. A listener ends as soon as a change of the data makes the condition
    /// fail.
    void AllowRead(std::string_view pattern, Condition condition);
    /// Covers leaves. An update passes only if each leaf that it writes, and each leaf that it
    /// removes (with a replaced node, say), is allowed.
    void AllowWrite(std::string_view pattern, Condition condition);
    /// Like `AllowWrite`, but banned users may write these leaves too.
    void AllowWriteWhileBanned(std::string_view pattern, Condition condition);
    /// Covers leaves that can only be judged together. The condition gets all of them that an update changes, except
    /// those that another rule allows. A leaf that keeps its value is allowed if the user sees it unmasked.
    void AllowJointWrite(const std::vector<std::string>& patterns, JointCondition condition);
    /// Hides the leaf's value from readers for whom the condition does not hold. They see what `maskValue` makes of it.
    /// A listener is told at once when the value that it sees changes.
    void Mask(std::string_view pattern, Condition maySee, MaskValue maskValue);
    /// Lets queries find the children of a node that cannot be read as a whole.
    void AllowFind(std::string_view pattern, Condition condition);

    bool MayRead(const std::string& userId, std::int64_t now, const Tree& tree, const Path& path) const;
    /// Whether nothing at or below the node is masked to the user.
    bool SeesAll(const std::string& userId, std::int64_t now, const Tree& tree, const Path& path) const;
    /// Whether the user may read the node and sees all of it.
    bool MayReadAll(const std::string& userId, std::int64_t now, const Tree& tree, const Path& path) const;
    /// The node as this user sees it. He must be allowed to read it.
    Snapshot Read(const std::string& userId, std::int64_t now, const Tree& tree, const Path& path) const;
    bool MayFind(const std::string& userId, std::int64_t now, const Tree& tree, const Path& parent) const;
    /// Whether the update is allowed. Even to remove an absent node, the user must be allowed to read it, to remove it,
    /// or to remove a leaf that it could hold. Otherwise he could find out that it is absent. In the conditions for
    /// such a leaf, the keys below the node are unknown and read as "".
    bool MayWrite(const std::string& userId, bool isBanned, const Tree& before, const Transaction& after,
                  const std::vector<LeafChange>& changes) const;
    /// Checks only some of an update's leaves, and does not ask the joint conditions.
    bool MayWriteSamples(const std::string& userId, bool isBanned, const Tree& before, const Transaction& after,
                         const std::vector<LeafChange>& samples) const;
    /// Whether any rule could allow a write at or below the node. Reads nothing.
    bool CouldWrite(const Path& path) const;

private:
    struct Rule {
        std::vector<std::string> pattern;
        bool coversDescendants = false;
        Condition condition;
        bool coversBanned = false;
    };
    struct MaskRule {
        Rule leaf;
        MaskValue maskValue;
    };
    struct JointRule {
        std::vector<Rule> leaves;
        JointCondition condition;
    };
    /// For each joint rule, the leaves that wait for its condition.
    using JointLeaves = std::map<const JointRule*, std::vector<Access>>;

    static Rule Parse(std::string_view pattern, Condition condition);
    /// Whether the rule covers nodes at this depth. With `alsoDeeperRules`, rules for nodes farther down count too.
    static bool Reaches(const Rule& rule, std::size_t depth, bool alsoDeeperRules);
    static bool IsMasked(const MaskRule& mask, Access& access);
    static bool AnyAllows(const std::vector<Rule>& rules, Access& access, bool alsoDeeperRules, bool isBanned);
    /// The rule that covers the leaf, or null. Stores in `named` the keys that the names in its pattern matched, as
    /// views into `path`.
    const JointRule* FindJointRule(const Path& path, decltype(Access::keys)& named) const;
    /// Checks each leaf by itself. Returns nothing if one is refused.
    std::optional<JointLeaves> CheckLeaves(const std::string& userId, bool isBanned, const Tree& before,
                                           const Transaction& after, const std::vector<LeafChange>& changes) const;

    std::vector<Rule> readRules;
    std::vector<MaskRule> maskRules;
    std::vector<Rule> findRules;
    std::vector<Rule> writeRules;
    std::vector<JointRule> jointRules;
};

/// The condition that always holds.
bool AnyUser(const Access& access);

}  // namespace Server::Cloud
