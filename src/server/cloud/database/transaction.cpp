/*
 * Keeps a transaction's writes in memory and lays them over what the store returns, without
 * changing the store. Set replaces placeholders by plain values, then files the result in
 * `pending` under the topmost node that it affects, dropping entries below. So no pending path
 * lies below another, and a read has two cases: one pending write at or above its path supplies
 * the whole value, or the store's value is patched with the pending writes below. Changes finally
 * compares each pending value with the store's and lists the leaves in the form that
 * TreeStore::Apply takes.
 */
#include "server/cloud/database/transaction.h"

#include "server/cloud/database/tree_store.h"

namespace Server::Cloud {
namespace {

const Json Absent;

// A plain value or null has no children, so looking up a key in one gives Absent too.
// CollectChanges relies on this when a node changes between plain value and object.
const Json& ChildOf(const Json& node, std::string_view key) {
    const auto found = node.find(key);
    return found == node.end() ? Absent : *found;
}

const Json& PlainValueOf(const Json& node) {
    return node.is_object() ? Absent : node;
}

// Unchanged leaves are listed too: from {"a":1,"b":2} to {"b":2,"c":3} gives a 1 to null, b 2 to
// 2, c null to 3.
void CollectChanges(const Path& path, const Json& before, const Json& after, std::vector<LeafChange>& changes) {
    // List a node's own value before its children, so that applying the list in order gives the right result.
    if (!PlainValueOf(before).is_null() || !PlainValueOf(after).is_null()) {
        changes.push_back({path, PlainValueOf(before), PlainValueOf(after)});
    }
    if (before.is_object()) {
        for (const auto& [key, child] : before.items()) {
            CollectChanges(path / key, child, ChildOf(after, key), changes);
        }
    }
    if (after.is_object()) {
        for (const auto& [key, child] : after.items()) {
            if (!before.contains(key)) {
                CollectChanges(path / key, Absent, child, changes);
            }
        }
    }
}

}  // namespace

Transaction::Transaction(const TreeStore& store, std::int64_t now) : store(store), now(now) {}

Snapshot Transaction::Read(const Path& path) const {
    return {std::string(path.Key()), ValueAt(path)};
}

bool Transaction::Exists(const Path& path) const {
    // A pending write may remove what the store still holds, so the store's quick answer counts
    // only if no write touches the node.
    if (FindCovering(path) || !FindBelow(path).empty()) {
        return !ValueAt(path).is_null();
    }
    return store.Exists(path);
}

Snapshot Transaction::Find(const Query& query) const {
    return store.Find(query);
}

void Transaction::Set(const Path& path, Json value) {
    Result<Json> normalized = Online::Cloud::Normalize({path, std::move(value)});
    if (!normalized) {
        throw Refusal(normalized.Failure());
    }
    FillPlaceholders(path, *normalized);

    const std::optional<std::string> covering = FindCovering(path);
    Path top = covering ? pending.at(*covering).path : path;
    // With 5 stored at a/b, setting a/b/c to 1 files {"c":1} under a/b, and Changes then also
    // lists the 5 as removed. A removal stays at its own path, because it must not take away the
    // plain value above.
    if (!normalized->is_null()) {
        // If a node above holds a plain value, the new children replace that value. So the write begins at that node.
        top = store.FindLeafAbove(top).value_or(top);
    }
    if (!pending.contains(top.Text())) {
        // The new entry stands for the whole node, so older entries below it would be applied
        // twice. Erasing from a map leaves the other iterators found here valid.
        for (const auto& below : FindBelow(top)) {
            pending.erase(below);
        }
        pending.emplace(top.Text(), Write{top, nullptr});
    }
    Write& write = pending.at(top.Text());
    Online::Cloud::Assign(write.value, path.RelativeTo(write.path), std::move(*normalized));
}

void Transaction::Remove(const Path& path) {
    Set(path, nullptr);
}

std::vector<LeafChange> Transaction::Changes() const {
    std::vector<LeafChange> changes;
    for (const auto& [text, write] : pending) {
        const Json before = store.ValueAt(write.path);
        if (before.is_null() && write.value.is_null()) {
            changes.push_back({write.path, nullptr, nullptr});
        }
        CollectChanges(write.path, before, write.value, changes);
    }
    return changes;
}

std::vector<LeafChange> Transaction::SampleChanges() const {
    std::vector<LeafChange> samples;
    for (const auto& [text, write] : pending) {
        if (std::optional<Write> leaf = store.FirstLeaf(write.path); leaf && leaf->path != write.path) {
            // This must be worked out before the path is moved from. A leaf that has become an
            // object counts as null.
            Json after = PlainValueOf(ValueAt(leaf->path));
            samples.push_back({std::move(leaf->path), std::move(leaf->value), std::move(after)});
        }
    }
    return samples;
}

Json Transaction::PlainValueAt(const Path& path) const {
    if (FindCovering(path) || !FindBelow(path).empty()) {
        return ValueAt(path);
    }
    // A node's own row comes first in its range. If the first leaf lies deeper, the node has
    // children, and an empty object is enough to say so.
    const std::optional<Write> leaf = store.FirstLeaf(path);
    return !leaf || leaf->path == path ? leaf.value_or(Write{}).value : Json::object();
}

Json Transaction::ValueAt(const Path& path) const {
    if (const std::optional<std::string> covering = FindCovering(path)) {
        const Write& write = pending.at(*covering);
        const Path route = path.RelativeTo(write.path);
        const Json* node = &write.value;
        for (const std::string_view key : route.Keys()) {
            node = &ChildOf(*node, key);
        }
        return *node;
    }
    Json value = store.ValueAt(path);
    for (const auto& below : FindBelow(path)) {
        const Write& write = below->second;
        Online::Cloud::Assign(value, write.path.RelativeTo(path), write.value);
    }
    return value;
}

void Transaction::FillPlaceholders(const Path& path, Json& value) const {
    if (Online::Cloud::IsServerTime(value)) {
        value = now;
    } else if (const std::optional<std::int64_t> amount = Online::Cloud::IncrementAmount(value)) {
        // With 5 stored, Increment(3) gives 8, and a second such Set in the same transaction gives
        // 11, because the base includes pending writes. An absent node counts as 0.
        const Snapshot present("", PlainValueAt(path));
        const std::optional<std::int64_t> base = present.Exists() ? present.AsInt64() : 0;
        std::int64_t sum = 0;
        if (!base || __builtin_add_overflow(*base, *amount, &sum)) {
            throw Refusal(ErrorCode::BadRequest, "The sum is not a 64-bit integer");
        }
        value = sum;
    } else if (value.is_object()) {
        for (auto& [key, child] : value.items()) {
            FillPlaceholders(path / key, child);
        }
    }
}

std::optional<std::string> Transaction::FindCovering(const Path& path) const {
    if (!path.IsValid()) {
        throw Refusal(Online::Cloud::BadPathError());
    }
    std::optional<std::string> covering;
    ForEachAncestor(path, [&](std::string_view ancestor) {
        if (pending.contains(ancestor)) {
            covering = ancestor;
        }
    });
    return covering;
}

std::vector<Transaction::Pending::const_iterator> Transaction::FindBelow(const Path& path) const {
    // The closing slash keeps a/bc from passing as a node below a/b, and leaves out the entry of
    // the path itself. The root's empty prefix matches all entries.
    const std::string prefix = path.IsRoot() ? "" : path.Text() + "/";
    std::vector<Pending::const_iterator> found;
    for (auto entry = pending.lower_bound(prefix); entry != pending.end() && entry->first.starts_with(prefix);
         ++entry) {
        found.push_back(entry);
    }
    return found;
}

}  // namespace Server::Cloud
