/*
 * Gives read access to a JSON tree, node by node. A snapshot shares ownership of the tree it came
 * from, and stepping to a child makes a new pointer into that tree without copying JSON. An absent
 * node has no pointer and reads as null, so a walk can go on below it and the typed getters simply
 * return nothing.
 */
#include "online/cloud/snapshot.h"

#include <algorithm>
#include <utility>

#include <nlohmann/json.hpp>

#include "engine/core/json.h"

namespace Online::Cloud {

using Engine::Json;

Snapshot::Snapshot(std::string key, Json value)
    : key(std::move(key)), value(std::make_shared<const Json>(std::move(value))) {}

Snapshot Snapshot::InOrder(std::string key, const std::vector<Snapshot>& children) {
    // Stays null without children, so the answer to a query that found nothing does not exist.
    Json value;
    std::vector<std::string> order;
    for (const Snapshot& child : children) {
        value[child.key] = child.Value();
        order.push_back(child.key);
    }
    Snapshot snapshot(std::move(key), std::move(value));
    snapshot.order = std::make_shared<const std::vector<std::string>>(std::move(order));
    return snapshot;
}

bool Snapshot::Exists() const {
    return !Value().is_null();
}

const Json& Snapshot::Value() const {
    // Value() returns a reference, so absent nodes need a null that outlives the call.
    static const Json Absent;
    return value ? *value : Absent;
}

Snapshot Snapshot::Child(std::string_view childKey) const {
    Snapshot child;
    child.key = childKey;
    if (const auto found = Value().find(child.key); found != Value().end()) {
        // Shares ownership with the parent's pointer but points at the child, so the whole tree
        // lives as long as this snapshot. The query's order is not handed down, because it
        // concerns the parent's children.
        child.value = std::shared_ptr<const Json>(value, &*found);
    }
    return child;
}

Snapshot Snapshot::Child(std::int64_t childKey) const {
    return Child(std::to_string(childKey));
}

Snapshot Snapshot::At(const Path& route) const {
    if (!route.IsValid()) {
        return {};
    }
    // For the root route the loop does not run, and the result is this node with its order.
    Snapshot node = *this;
    for (const std::string_view childKey : route.Keys()) {
        node = node.Child(childKey);
    }
    return node;
}

bool Snapshot::HasChild(std::string_view childKey) const {
    return Child(childKey).Exists();
}

std::size_t Snapshot::ChildCount() const {
    return Value().is_object() ? Value().size() : 0;
}

std::vector<Snapshot> Snapshot::Children() const {
    std::vector<Snapshot> children;
    // A query's order is set even when it is empty; the sort below is for ordinary nodes.
    if (order) {
        for (const std::string& childKey : *order) {
            children.push_back(Child(childKey));
        }
    } else if (Value().is_object()) {
        for (const auto& item : Value().items()) {
            children.push_back(Child(item.key()));
        }
        // Puts "9" before "10", which comparing the keys as text would not.
        std::ranges::sort(children, KeyComesBefore, &Snapshot::key);
    }
    return children;
}

std::optional<int> Snapshot::AsInt() const {
    const std::optional<std::int64_t> number = AsInt64();
    // A number such as 3000000000 fits 64 bits but not a 32-bit int, and gives nothing instead of
    // a wrapped value.
    if (!number || !std::in_range<int>(*number)) {
        return std::nullopt;
    }
    return static_cast<int>(*number);
}

std::optional<std::int64_t> Snapshot::AsInt64() const {
    const Json& json = Value();
    // The JSON library counts unsigned numbers as integers too, and one above 2^63 - 1 would turn
    // negative in the conversion. Floating-point numbers are refused, even 1.0.
    if (!json.is_number_integer() ||
        (json.is_number_unsigned() && !std::in_range<std::int64_t>(json.get<std::uint64_t>()))) {
        return std::nullopt;
    }
    return json.get<std::int64_t>();
}

std::optional<bool> Snapshot::AsBool() const {
    return Value().is_boolean() ? std::optional(Value().get<bool>()) : std::nullopt;
}

std::optional<std::string> Snapshot::AsString() const {
    return Value().is_string() ? std::optional(Value().get<std::string>()) : std::nullopt;
}

std::string Snapshot::Text() const {
    // Dumping a string would add quotes and escapes.
    if (Value().is_string()) {
        return Value().get<std::string>();
    }
    return Exists() ? Value().dump() : "";
}

}  // namespace Online::Cloud
