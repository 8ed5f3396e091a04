#pragma once

#include <functional>
#include <span>

#include "server/cloud/database/transaction.h"

namespace Server::Cloud {

/// What a rule's condition may look at. Only signed-in users get as far as a rule.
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

    /// The key that matched `$name`, asked for without the '$'.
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
    /// Gets at least one leaf.
    using JointCondition = std::function<bool(std::span<const Access> leaves)>;
    using Disguise = std::function<Json(const Json& value)>;

    /// Covers the node and everything below it. What the condition reads is watched: a listener
    /// ends as soon as the condition stops holding.
    void AllowRead(std::string_view pattern, Condition condition);
    /// Covers leaves. An update passes only if each leaf that it writes, and each leaf that it
    /// removes (with a replaced node, say), is allowed.
    void AllowWrite(std::string_view pattern, Condition condition);
    /// The same for what a banned user may still write.
    void AllowWriteWhileBanned(std::string_view pattern, Condition condition);
    /// Covers leaves that are right only together. The condition is asked once for an update, about all those that
    /// change and that no rule of their own allows. Writing the value that is there takes the right to know it.
    void AllowJointWrite(const std::vector<std::string>& patterns, JointCondition condition);
    /// Of those who may read the leaf, only the ones for whom the condition holds see it as it is. The others see what
    /// `disguise` makes of it, and a listener is told at once when it comes to see another value.
    void Veil(std::string_view pattern, Condition maySee, Disguise disguise);
    /// Lets queries find the children of a node that cannot be read as a whole.
    void AllowFind(std::string_view pattern, Condition condition);

    bool MayRead(const std::string& userId, std::int64_t now, const Tree& tree, const Path& path) const;
    /// Whether nothing at or below the node is veiled to the user.
    bool SeesAll(const std::string& userId, std::int64_t now, const Tree& tree, const Path& path) const;
    /// Both.
    bool MayKnow(const std::string& userId, std::int64_t now, const Tree& tree, const Path& path) const;
    /// The node as a user who may read it sees it.
    Snapshot Read(const std::string& userId, std::int64_t now, const Tree& tree, const Path& path) const;
    bool MayFind(const std::string& userId, std::int64_t now, const Tree& tree, const Path& parent) const;
    /// Removing an absent node is allowed to those who may read it, or may remove it or a leaf that
    /// it could hold (the keys that are then unknown read as ""). Others learn nothing by trying.
    bool MayWrite(const std::string& userId, bool isBanned, const Tree& before, const Transaction& after,
                  const std::vector<LeafChange>& changes) const;
    /// The same for a few of an update's leaves, which does not ask the joint conditions.
    bool MayWriteSamples(const std::string& userId, bool isBanned, const Tree& before, const Transaction& after,
                         const std::vector<LeafChange>& samples) const;
    /// Whether some rule speaks of the node, or of anything above or below it: a test that reads nothing.
    bool CouldWrite(const Path& path) const;

private:
    struct Rule {
        std::vector<std::string> pattern;
        bool coversDescendants = false;
        Condition condition;
        bool coversBanned = false;
    };
    struct VeilRule {
        Rule leaf;
        Disguise disguise;
    };
    struct JointRule {
        std::vector<Rule> leaves;
        JointCondition condition;
    };
    /// For each joint rule, the leaves that wait for its condition.
    using JointLeaves = std::map<const JointRule*, std::vector<Access>>;

    static Rule Parse(std::string_view pattern, Condition condition);
    /// Whether the rule speaks of the node itself; or, if asked, of a node below it.
    static bool Reaches(const Rule& rule, std::size_t depth, bool alsoDeeperRules);
    static bool IsVeiled(const VeilRule& veil, Access& access);
    static bool AnyAllows(const std::vector<Rule>& rules, Access& access, bool alsoDeeperRules, bool isBanned);
    /// The rule that covers the leaf, if one does. `named` gets what its pattern's names matched, as views into `path`.
    const JointRule* FindJointRule(const Path& path, decltype(Access::keys)& named) const;
    /// Nothing when some leaf is refused by itself.
    std::optional<JointLeaves> CheckLeaves(const std::string& userId, bool isBanned, const Tree& before,
                                           const Transaction& after, const std::vector<LeafChange>& changes) const;

    std::vector<Rule> readRules;
    std::vector<VeilRule> veils;
    std::vector<Rule> findRules;
    std::vector<Rule> writeRules;
    std::vector<JointRule> jointRules;
};

/// The condition that always holds.
bool AnyUser(const Access& access);

}  // namespace Server::Cloud
