#include "server/cloud/database/access_rules.h"

#include <algorithm>

namespace Server::Cloud {
namespace {

/// Compares as many keys as both have, and notes what the pattern's names matched.
bool Matches(const std::vector<std::string>& pattern, const std::vector<std::string_view>& keys,
             decltype(Access::keys)& named) {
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

bool Holds(const AccessRules::Condition& condition, const Access& access) {
    try {
        return condition(access);
    } catch (const Refusal&) {
        return false;  // it made a path of something that is not a key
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

bool AnyUser(const Access&) {
    return true;
}

void AccessRules::AllowRead(std::string_view pattern, Condition condition) {
    readRules.push_back(Parse(pattern, std::move(condition)));
    readRules.back().coversDescendants = true;
}

void AccessRules::AllowWrite(std::string_view pattern, Condition condition) {
    writeRules.push_back(Parse(pattern, std::move(condition)));
}

void AccessRules::AllowWriteWhileBanned(std::string_view pattern, Condition condition) {
    AllowWrite(pattern, std::move(condition));
    writeRules.back().coversBanned = true;
}

bool AccessRules::MayRead(const std::string& userId, std::int64_t now, const Tree& tree, const Path& path) const {
    Access access{.userId = userId, .now = now, .before = tree, .after = tree, .path = path};
    return AnyAllows(readRules, access, false, false);
}

bool AccessRules::MayWrite(const std::string& userId, bool isBanned, const Tree& before, const Transaction& after,
                           const LeafChange& change) const {
    const std::string key(change.path.Key());
    Access access{.userId = userId,
                  .now = after.Now(),
                  .before = before,
                  .after = after,
                  .path = change.path,
                  .oldValue = Snapshot(key, change.before),
                  .newValue = Snapshot(key, change.after)};
    const bool removesNothing = change.before.is_null() && change.after.is_null();
    return AnyAllows(writeRules, access, removesNothing, isBanned) ||
           (removesNothing && MayRead(userId, after.Now(), before, change.path));
}

bool AccessRules::CouldWrite(const Path& path) const {
    const std::vector<std::string_view> keys = path.Keys();
    decltype(Access::keys) named;
    return std::ranges::any_of(writeRules, [&](const Rule& rule) {
        return Reaches(rule, keys.size(), true) && Matches(rule.pattern, keys, named);
    });
}

AccessRules::Rule AccessRules::Parse(std::string_view pattern, Condition condition) {
    const Path route(pattern);
    const std::vector<std::string_view> keys = route.Keys();
    Rule rule{.pattern = {keys.begin(), keys.end()}, .condition = std::move(condition)};
    if (route.Key() == "**") {
        rule.pattern.pop_back();
        rule.coversDescendants = true;
    }
    return rule;
}

bool AccessRules::Reaches(const Rule& rule, std::size_t depth, bool alsoDeeperRules) {
    return depth == rule.pattern.size() || (depth > rule.pattern.size() ? rule.coversDescendants : alsoDeeperRules);
}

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
