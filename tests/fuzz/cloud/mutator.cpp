// Changing bytes at random nearly always gives broken JSON, which ends a connection before any rule is asked. Most
// changes are therefore made to the values inside a message.
#include "engine/core/random.h"
#include "engine/core/text.h"
#include "online/cloud/protocol.h"
#include "online/cloud/write.h"
#include "rules/user_tree.h"

// Provided by libFuzzer. It changes bytes without knowing the format, and is the fallback for
// inputs that can't be changed by meaning.
extern "C" std::size_t LLVMFuzzerMutate(std::uint8_t* data, std::size_t size, std::size_t mostSize);

namespace {

using Engine::Json;
using Engine::Random;

constexpr std::array<std::string_view, 6> Names{"@a", "@b", "@n", "@v", "wolf", "victim"};

// Returns a reference into the items, so that the caller can change the chosen one. The items must
// not be empty, since their number is the divisor.
template <class Items>
auto& AnyOf(Items& items, Random& random) {
    return items[random.Bits() % std::size(items)];
}

// Collects values at every depth, each parent before its children, but neither the root nor the
// keys. The pointers hold only as long as the tree isn't changed.
void CollectValues(Json& node, std::vector<Json*>& values) {
    if (node.is_structured()) {
        for (Json& child : node) {
            values.push_back(&child);
            CollectValues(child, values);
        }
    }
}

/// Cuts a path short, lengthens it, or points it at another player or at a leaf of a record.
std::string ChangedPath(const std::string& path, Random& random) {
    const std::string name(AnyOf(Names, random));
    const Rules::Leaves record = Rules::DefaultUserRecord(0);
    // From "Users/@a/Mute" come, for example, "Users/@a" and "Users/@a/Mute/@b". A path without a
    // slash isn't cut, because `rfind` then gives the end of the string.
    const std::array choices{path.substr(0, path.rfind('/')), path + "/" + name, name,
                             Engine::ReplaceAll(path, AnyOf(Names, random), name),
                             "Users/" + name + "/" + AnyOf(record, random).first};
    return AnyOf(choices, random);
}

Json ChangedValue(const Json& value, Random& random) {
    constexpr int HighestId = 20;
    const int smallNumber = static_cast<int>(random.Bits() % (HighestId + 1));
    // Three times in four, a string or number gets a likely successor of its own type. Otherwise,
    // and for other types, an oddity takes its place.
    if (random.Bits() % 4 != 0 && (value.is_string() || value.is_number())) {
        return value.is_string() ? Json(ChangedPath(value, random)) : Json(smallNumber);
    }
    // These test types, signs and the edges of the integers. Some wrap the old value, so that a
    // message can grow deeper with each change.
    const Json oddities = {nullptr,
                           true,
                           -1,
                           0.5,
                           1e300,
                           100,
                           "",
                           std::numeric_limits<int>::max(),
                           std::numeric_limits<std::int64_t>::min(),
                           std::numeric_limits<std::uint64_t>::max(),
                           Json::array({value, value}),
                           Json::object({{AnyOf(Names, random), value}}),
                           Online::Cloud::ServerTime(),
                           Online::Cloud::Increment(smallNumber)};
    return AnyOf(oddities, random);
}

/// A message that sets one leaf of somebody's record to a likely value.
std::string WriteOfALeaf(Random& random) {
    const Rules::Leaves record = Rules::DefaultUserRecord(0);
    const auto& [route, value] = AnyOf(record, random);
    // Adds one to the default half of the time, so that some writes change the leaf and others
    // repeat it.
    return fmt::format(R"({{"id":3,"op":"write","writes":[["Users/{}/{}",{}]]}})", AnyOf(Names, random), route,
                       value + static_cast<int>(random.Bits() % 2));
}

/// Changes one value in a line's message. Returns false if the line holds none.
bool ChangeMessage(std::string& line, Random& random) {
    // The first byte is the sender and not part of the message. An empty line has none, and
    // `substr(1)` would throw.
    std::optional<Json> message = line.empty() ? std::nullopt : Online::Cloud::Protocol::Decode(line.substr(1));
    if (!message || message->empty()) {
        return false;
    }
    std::vector<Json*> values;
    CollectValues(*message, values);
    Json& value = *AnyOf(values, random);
    // Replacing a value frees what was below it, so the other pointers mustn't be used after this.
    value = ChangedValue(value, random);
    line = line.front() + Online::Cloud::Protocol::Encode(*message);
    return true;
}

bool ChangeLines(std::vector<std::string>& lines, Random& random) {
    // The "s" belongs to no player, so its lines come from the connection that has said nothing
    // yet.
    constexpr std::string_view Senders = "abns";
    std::string& line = AnyOf(lines, random);
    switch (random.Bits() % 10) {
        case 0: return false;
        case 1: line = std::string(AnyOf(lines, random)); return true;
        // In an empty line there is nothing to replace, and the letter is inserted.
        case 2: line.replace(0, 1, 1, AnyOf(Senders, random)); return true;
        case 3: line = AnyOf(Senders, random) + WriteOfALeaf(random); return true;
        case 4: line = Engine::ReplaceAll(line, AnyOf(Names, random), AnyOf(Names, random)); return true;
        default: return ChangeMessage(line, random);
    }
}

}  // namespace

extern "C" std::size_t LLVMFuzzerCustomMutator(std::uint8_t* data, std::size_t size, std::size_t mostSize,
                                               unsigned seed) {
    Random random(seed);
    const std::vector<std::string_view> given = Engine::Split({reinterpret_cast<const char*>(data), size}, '\n');
    // The lines are copied, because the views point into the buffer that is overwritten at the
    // end.
    std::vector<std::string> lines(given.begin(), given.end());
    if (lines.empty() || !ChangeLines(lines, random)) {
        // The buffer is still untouched here, so the fallback starts from the input as it was
        // given.
        return LLVMFuzzerMutate(data, size, mostSize);
    }
    // The text is complete before it is copied over the input. What exceeds the allowed size is
    // cut off, and the number of bytes copied is the new size.
    return fmt::to_string(fmt::join(lines, "\n")).copy(reinterpret_cast<char*>(data), mostSize);
}
