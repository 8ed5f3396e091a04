/*
 * Implements the relay's typed value and its table of values by key. A table is a plain list
 * searched from the front; all writing goes through Set, which keeps each key unique and in its
 * first place. Values can hold arrays and tables in turn, so copies and comparisons go through all
 * levels.
 */
#include "online/relay/relay_value.h"

#include <algorithm>
#include <array>

#include "online/relay/room.h"

namespace Online {

// Defined here because Entry is still incomplete where the header declares the table.
RelayTable::RelayTable() = default;
RelayTable::RelayTable(const RelayTable& other) = default;
RelayTable::RelayTable(RelayTable&& other) noexcept = default;
RelayTable& RelayTable::operator=(const RelayTable& other) = default;
RelayTable& RelayTable::operator=(RelayTable&& other) noexcept = default;
RelayTable::~RelayTable() = default;

RelayTable::RelayTable(std::initializer_list<Entry> entries) {
    for (const Entry& entry : entries) {
        // A repeated key keeps its first place and takes the last value: a=1, b=2, a=3 gives a=3,
        // b=2.
        Set(entry.key, entry.value);
    }
}

const RelayValue* RelayTable::Find(std::string_view key) const {
    const auto entry = std::ranges::find(entries, key, &Entry::key);
    return entry != entries.end() ? &entry->value : nullptr;
}

void RelayTable::Set(std::string_view key, RelayValue value) {
    if (const auto entry = std::ranges::find(entries, key, &Entry::key); entry != entries.end()) {
        entry->value = std::move(value);
    } else {
        entries.emplace_back(key, std::move(value));
    }
}

void RelayTable::Merge(const RelayTable& changes) {
    for (const Entry& change : changes.entries) {
        // Keys that the changes do not mention keep their values; merging never removes one.
        Set(change.key, change.value);
    }
}

bool RelayTable::operator==(const RelayTable& other) const {
    // Order counts: the same entries written in another order make an unequal table.
    return entries == other.entries;
}

RelayValue::RelayValue() = default;
RelayValue::RelayValue(const RelayValue& other) = default;
RelayValue::RelayValue(RelayValue&& other) noexcept = default;
RelayValue& RelayValue::operator=(const RelayValue& other) = default;
RelayValue& RelayValue::operator=(RelayValue&& other) noexcept = default;
RelayValue::~RelayValue() = default;

RelayValue::RelayValue(const char* text) : content(std::string(text)) {}

RelayValue::RelayValue(std::string_view text) : content(std::string(text)) {}

// Only the actor number is kept, and an empty reference becomes 0.
RelayValue::RelayValue(const PlayerRef& player) : content(ActorNumber{player ? player->actor : 0}) {}

bool RelayValue::operator==(const RelayValue& other) const {
    // Values of different types are unequal, even a byte 1 and an int 1.
    return content == other.content;
}

std::string DescribeTypes(const RelayArray& values) {
    // Must follow the order of RelayValue::Content, whose index selects the name. The assertion
    // below compares only the counts.
    static constexpr std::array Names{"nothing", "bool", "byte", "int",  "long",   "float", "double",
                                      "string",  "Vec2", "Vec3", "Quat", "player", "array", "table"};
    static_assert(Names.size() == std::variant_size_v<RelayValue::Content>);
    std::string text;
    for (const RelayValue& value : values) {
        text.append(text.empty() ? "" : ", ").append(Names[value.GetContent().index()]);
    }
    return "(" + text + ")";
}

}  // namespace Online
