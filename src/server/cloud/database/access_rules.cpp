/*
 * Decides what a user may read, search and write, by rules that pair a path pattern with a
 * condition. `Reaches` compares the depth of a pattern with that of a path, then `Matches`
 * compares the keys and stores the named ones in the `Access`, where the condition can ask for
 * them. Masks work the other way round: they hide values from users whose condition fails. Writes
 * are judged leaf by leaf; the changed leaves that need a joint rule are collected first, so that
 * its condition sees them together.
 */
#include "server/cloud/database/access_rules.h"

#include <algorithm>

namespace Server::Cloud {
namespace {

/// Compares a pattern with a path's keys, up to the end of the shorter one. Stores the keys that match names such as
/// `$user`.
bool Matches(const std::vector<std::string>& pattern, const std::vector<std::string_view>& keys,
             decltype(Access::keys)& named) {
    // Names stored for a rule tried earlier must not reach the next condition. For example, the
    // pattern keys `users`, `$user`, `name` match the path keys `users`, `7`, and store `user`
    // with `7`.
    named.clear();
    for (std::size_t i = 0; i < std::min(pattern.size(), keys.size()); ++i) {
        const std::string_view expected = pattern[i];
        if (expected.starts_with('$')) {
            named.emplace_back(expected.substr(1), keys[i]);
        } else if (expected != keys[i]) {
            return false;
        }
    }
    return true;
}

/// Visits the nodes that the pattern matches. The pattern begins below `node`.
void ForEachMatch(std::span<const std::string> pattern, Json& node, const std::function<void(Json&)>& visit) {
    // The pattern is used up, so this is the node it means. It is passed by reference, and the
    // visitor may change it in place.
    if (pattern.empty()) {
        visit(node);
    } else if (node.is_object()) {
        for (auto& [key, child] : node.items()) {
            if (pattern.front().starts_with('$') || pattern.front() == key) {
                ForEachMatch(pattern.subspan(1), child, visit);
            }
        }
    }
}

// Takes a single `Access` or the list that a joint rule is given. A refusal counts as a no, which
// grants nothing; for a mask, it means that the value stays hidden.
bool Holds(const auto& condition, const auto& access) {
    try {
        return condition(access);
    } catch (const Refusal&) {
        return false;  // the condition has built a path from a value that is no valid key
    }
}

}  // namespace

std::string Access::Key(std::string_view name) const {
    for (const auto& [matchedName, key] : keys) {
        if (matchedName == name) {
            return std::string(key);
        }
    }
    return "";
}

// In an access rule this still requires a user ID, because `AnyAllows` turns down an empty one
// before it asks any condition.
bool AnyUser(const Access&) {
    return true;
}

void AccessRules::AllowRead(std::string_view pattern, Condition condition) {
    readRules.push_back(Parse(pattern, std::move(condition)));
    // Reading a node returns everything below it, so a read rule covers that even without `**`. A
    // write rule does not.
    readRules.back().coversDescendants = true;
}

void AccessRules::AllowWrite(std::string_view pattern, Condition condition) {
    writeRules.push_back(Parse(pattern, std::move(condition)));
}

void AccessRules::AllowWriteWhileBanned(std::string_view pattern, Condition condition) {
    AllowWrite(pattern, std::move(condition));
    writeRules.back().coversBanned = true;
}

void AccessRules::AllowJointWrite(const std::vector<std::string>& patterns, JointCondition condition) {
    JointRule& rule = jointRules.emplace_back();
    for (const std::string& pattern : patterns) {
        // The leaves only say where the rule applies. Their own conditions are not asked, because
        // the joint condition decides.
        rule.leaves.push_back(Parse(pattern, AnyUser));
    }
    rule.condition = std::move(condition);
}

void AccessRules::Mask(std::string_view pattern, Condition maySee, MaskValue maskValue) {
    maskRules.push_back({Parse(pattern, std::move(maySee)), std::move(maskValue)});
}

void AccessRules::AllowFind(std::string_view pattern, Condition condition) {
    findRules.push_back(Parse(pattern, std::move(condition)));
}

bool AccessRules::MayRead(const std::string& userId, std::int64_t now, const Tree& tree, const Path& path) const {
    Access access{.userId = userId, .now = now, .before = tree, .after = tree, .path = path};
    // The first `false` matters: a rule for a deeper node must not open the nodes above it.
    return AnyAllows(readRules, access, false, false);
}

bool AccessRules::MayReadAll(const std::string& userId, std::int64_t now, const Tree& tree, const Path& path) const {
    return MayRead(userId, now, tree, path) && SeesAll(userId, now, tree, path);
}

bool AccessRules::SeesAll(const std::string& userId, std::int64_t now, const Tree& tree, const Path& path) const {
    Access access{.userId = userId, .now = now, .before = tree, .after = tree, .path = path};
    return std::ranges::none_of(maskRules, [&](const MaskRule& mask) { return IsMasked(mask, access); });
}

Snapshot AccessRules::Read(const std::string& userId, std::int64_t now, const Tree& tree, const Path& path) const {
    Access access{.userId = userId, .now = now, .before = tree, .after = tree, .path = path};
    Snapshot node = tree.Read(path);
    for (const MaskRule& mask : maskRules) {
        if (IsMasked(mask, access)) {
            Json value = node.Value();
            // Only the part of the pattern below `path` is still to be followed: with three
            // pattern keys and a path of one key, the last two. Each mask works on the value that
            // the one before has left.
            ForEachMatch(std::span(mask.leaf.pattern).subspan(path.Depth()), value,
                         [&](Json& leaf) { leaf = mask.maskValue(leaf); });
            node = Snapshot(node.Key(), std::move(value));
        }
    }
    return node;
}

bool AccessRules::MayFind(const std::string& userId, std::int64_t now, const Tree& tree, const Path& parent) const {
    Access access{.userId = userId, .now = now, .before = tree, .after = tree, .path = parent};
    const bool isAllowed = AnyAllows(findRules, access, false, false) || AnyAllows(readRules, access, false, false);
    // Users who do not see everything cannot search, because the order and the bounds of the results would reveal
    // hidden values.
    return isAllowed && SeesAll(userId, now, tree, parent);
}

bool AccessRules::MayWrite(const std::string& userId, bool isBanned, const Tree& before, const Transaction& after,
                           const std::vector<LeafChange>& changes) const {
    // Nothing here means that a leaf was refused outright. An empty map means that no joint
    // condition is left to ask, so the write is allowed.
    const std::optional<JointLeaves> waiting = CheckLeaves(userId, isBanned, before, after, changes);
    return waiting && std::ranges::all_of(*waiting, [](const auto& entry) {
               const auto& [rule, leaves] = entry;
               return Holds(rule->condition, leaves);
           });
}

// Leaves that need a joint rule pass without its condition being asked, so a yes says less here
// than one from `MayWrite`.
bool AccessRules::MayWriteSamples(const std::string& userId, bool isBanned, const Tree& before,
                                  const Transaction& after, const std::vector<LeafChange>& samples) const {
    return CheckLeaves(userId, isBanned, before, after, samples).has_value();
}

bool AccessRules::CouldWrite(const Path& path) const {
    const std::vector<std::string_view> keys = path.Keys();
    decltype(Access::keys) named;
    const auto speaksOfIt = [&](const Rule& rule) {
        return Reaches(rule, keys.size(), true) && Matches(rule.pattern, keys, named);
    };
    return std::ranges::any_of(writeRules, speaksOfIt) || std::ranges::any_of(jointRules, [&](const JointRule& rule) {
               return std::ranges::any_of(rule.leaves, speaksOfIt);
           });
}

const AccessRules::JointRule* AccessRules::FindJointRule(const Path& path, decltype(Access::keys)& named) const {
    const std::vector<std::string_view> keys = path.Keys();
    for (const JointRule& joint : jointRules) {
        for (const Rule& rule : joint.leaves) {
            if (Reaches(rule, keys.size(), false) && Matches(rule.pattern, keys, named)) {
                return &joint;
            }
        }
    }
    return nullptr;
}

std::optional<AccessRules::JointLeaves> AccessRules::CheckLeaves(const std::string& userId, bool isBanned,
                                                                 const Tree& before, const Transaction& after,
                                                                 const std::vector<LeafChange>& changes) const {
    JointLeaves waiting;
    for (const LeafChange& change : changes) {
        const std::string key(change.path.Key());
        Access access{.userId = userId,
                      .now = after.Now(),
                      .before = before,
                      .after = after,
                      .path = change.path,
                      .oldValue = Snapshot(key, change.before),
                      .newValue = Snapshot(key, change.after)};
        // This is the removal of something that does not exist. It changes nothing, so rules for
        // deeper nodes may allow it as well: one for `name` below a user is enough to remove a
        // missing user.
        const bool removesNothing = change.before.is_null() && change.after.is_null();
        if (AnyAllows(writeRules, access, removesNothing, isBanned)) {
            continue;
        }
        const JointRule* joint = isBanned ? nullptr : FindJointRule(change.path, access.keys);
        // A write that changes nothing needs no rule's consent, but the user must be able to read
        // all of the node. Otherwise a yes would confirm a guess at a hidden value.
        const bool keepsValue = change.before == change.after && (joint || removesNothing);
        if (joint && !keepsValue) {
            waiting[joint].push_back(std::move(access));
        } else if (!keepsValue || !MayReadAll(userId, after.Now(), before, change.path)) {
            return std::nullopt;
        }
    }
    return waiting;
}

AccessRules::Rule AccessRules::Parse(std::string_view pattern, Condition condition) {
    const Path route(pattern);
    const std::vector<std::string_view> keys = route.Keys();
    Rule rule{.pattern = {keys.begin(), keys.end()}, .condition = std::move(condition)};
    // `**` is dropped from the pattern, so the rule covers the node before it as well as
    // everything below.
    if (route.Key() == "**") {
        rule.pattern.pop_back();
        rule.coversDescendants = true;
    }
    return rule;
}

// For a pattern of two keys, a path of two is always reached, a path of three only if the rule
// covers descendants, and a path of one only with `alsoDeeperRules`.
bool AccessRules::Reaches(const Rule& rule, std::size_t depth, bool alsoDeeperRules) {
    return depth == rule.pattern.size() || (depth > rule.pattern.size() ? rule.coversDescendants : alsoDeeperRules);
}

// Masks below the path count too. Their condition may then be asked while some names have no key
// yet, such as `$user` when the path ends at `users`.
bool AccessRules::IsMasked(const MaskRule& mask, Access& access) {
    const std::vector<std::string_view> keys = access.path.Keys();
    return Reaches(mask.leaf, keys.size(), true) && Matches(mask.leaf.pattern, keys, access.keys) &&
           !Holds(mask.leaf.condition, access);
}

// The order of the tests matters: `Matches` fills `access.keys`, which the condition in `Holds`
// may read. The first rule that says yes ends the search.
bool AccessRules::AnyAllows(const std::vector<Rule>& rules, Access& access, bool alsoDeeperRules, bool isBanned) {
    if (access.userId.empty() || !access.path.IsValid()) {
        return false;
    }
    const std::vector<std::string_view> keys = access.path.Keys();
    for (const Rule& rule : rules) {
        if ((!isBanned || rule.coversBanned) && Reaches(rule, keys.size(), alsoDeeperRules) &&
            Matches(rule.pattern, keys, access.keys) && Holds(rule.condition, access)) {
            return true;
        }
    }
    return false;
}

}  // namespace Server::Cloud
