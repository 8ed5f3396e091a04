/*
 * Brings values into the form that the tree stores and puts them into a tree in memory. Normalize
 * walks down a value, turns arrays into objects and drops whatever is empty; Assign walks down a
 * route and creates or removes nodes on the way. Both take null to mean absence. Placeholders are
 * objects with a single reserved key, and Normalize passes them through untouched.
 */
#include "online/cloud/write.h"

#include <cmath>
#include <span>
#include <utility>

#include "engine/core/text.h"
#include "online/cloud/error.h"

namespace Online::Cloud {
namespace {

using Engine::Json;
using Engine::Result;

// No stored key has a '$', so these cannot be mistaken for data.
constexpr const char* TimeKey = "$time";
constexpr const char* IncrementKey = "$add";

/// From 2^63 on, a double no longer fits a 64-bit integer.
constexpr double IntegerLimit = 9'223'372'036'854'775'808.0;

bool FitsInteger(const Json& value) {
    return value.is_number_integer() &&
           (!value.is_number_unsigned() || std::in_range<std::int64_t>(value.get<std::uint64_t>()));
}

Result<Json> NormalizeLeaf(const Json& value) {
    if (FitsInteger(value)) {
        // Unsigned and signed numbers end up as the same type.
        return Json(value.get<std::int64_t>());
    }
    if (value.is_number_float() && std::isfinite(value.get<double>())) {
        const double number = value.get<double>();
        // 3.0 becomes 3 and 2.5 stays. A whole number like 1e19 stays a double, because converting
        // it to 64 bits would be undefined.
        const bool whole = number == std::trunc(number) && std::abs(number) < IntegerLimit;
        return whole ? Json(static_cast<std::int64_t>(number)) : value;
    }
    if (value.is_null() || value.is_boolean() ||
        (value.is_string() && Engine::IsValidUtf8(value.get_ref<const std::string&>()))) {
        return value;
    }
    // Reached by infinities, NaN, integers above 2^63 - 1 and strings that are not UTF-8.
    return MakeError(ErrorCode::BadRequest, "The value cannot be stored");
}

Result<Json> NormalizeAt(const Json& value, std::size_t depth) {
    // The depth starts at that of the written path, so the limit counts from the root: a path of
    // 30 keys leaves room for two levels below it. It also bounds the recursion.
    if (depth > MaxTreeDepth) {
        return MakeError(ErrorCode::TooLarge, "The value is nested too deeply");
    }
    // Must come before the key test, which would refuse the '$'.
    if (IsServerTime(value) || IncrementAmount(value)) {
        return value;
    }
    if (!value.is_structured()) {
        return NormalizeLeaf(value);
    }
    // Stays null until a child is stored, so {}, [] and {"a": {}} all become null and vanish from
    // their parent in turn. [true, null, 5] becomes {"0": true, "2": 5}.
    Json node;
    for (const auto& item : value.items()) {  // an array's keys are its indices
        if (!IsValidKey(item.key())) {
            return MakeError(ErrorCode::BadRequest, "The value has a bad key");
        }
        Result<Json> child = NormalizeAt(item.value(), depth + 1);
        if (!child) {
            return child;
        }
        if (!child->is_null()) {
            node[item.key()] = std::move(*child);
        }
    }
    return node;
}

void AssignAt(Json& node, std::span<const std::string_view> keys, Json&& value) {
    if (keys.empty()) {
        node = std::move(value);
        return;
    }
    if (!node.is_object()) {
        if (value.is_null()) {
            return;  // nothing lies below a plain value
        }
        node = Json::object();
    }
    const std::string key(keys.front());
    // Creates the child as null if it is missing. If it is still null after the recursion, it is
    // erased again below.
    Json& child = node[key];
    AssignAt(child, keys.subspan(1), std::move(value));
    if (child.is_null()) {
        node.erase(key);
    }
    // An emptied node becomes null, so its parent erases it on the way back: deleting "a/b" from
    // {"a": {"b": 1}} leaves null, not {"a": {}}.
    if (node.empty()) {
        node = nullptr;
    }
}

}  // namespace

Json ServerTime() {
    return {{TimeKey, true}};
}

Json Increment(std::int64_t amount) {
    return {{IncrementKey, amount}};
}

bool IsServerTime(const Json& value) {
    return value.size() == 1 && value.contains(TimeKey) && value[TimeKey] == true;
}

std::optional<std::int64_t> IncrementAmount(const Json& value) {
    // An amount that is no 64-bit integer, such as 1.5, makes this an ordinary object, which
    // Normalize then refuses for its key.
    if (value.size() != 1 || !value.contains(IncrementKey) || !FitsInteger(value[IncrementKey])) {
        return std::nullopt;
    }
    return value[IncrementKey].get<std::int64_t>();
}

Result<Json> Normalize(const Write& write) {
    if (!write.path.IsValid()) {
        return BadPathError();
    }
    Result<Json> value = NormalizeAt(write.value, write.path.Depth());
    if (value && write.path.IsRoot()) {
        const bool plain = value->is_primitive() || IsServerTime(*value) || IncrementAmount(*value);
        // A plain value or placeholder would take the place of the whole tree. Null is allowed and
        // deletes everything.
        if (plain && !value->is_null()) {
            return MakeError(ErrorCode::BadRequest, "The root holds only children");
        }
    }
    return value;
}

void Assign(Json& tree, const Path& route, Json value) {
    // Stores the value as it is, so it must be normalised already; an empty object would otherwise
    // remain in the tree.
    AssignAt(tree, route.Keys(), std::move(value));
}

}  // namespace Online::Cloud
