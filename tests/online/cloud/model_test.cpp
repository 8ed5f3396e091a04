// Runs random operations on the real server and on a model that shares no code with it: a flat map from path to plain
// value.
#include <gtest/gtest.h>

#include "engine/core/random.h"
#include "support/cloud/cloud_world.h"

namespace {

using namespace Online::Cloud;
using Engine::Json;
using Testing::Must;
using Texts = std::vector<std::string>;

/// Keys in the order in which children are listed. Some begin with another one, followed by a character that sorts
/// before or after '/'.
constexpr std::array<const char*, 6> Keys = {"0", "2", "10", "a", "a-", "a0"};

// Holds a tree as its leaves alone: objects and arrays exist merely as prefixes of paths, and null
// is never stored.
class Model {
public:
    // With "Open/a/2" at 1 and "Open/a/10" at 3, reading "Open/a" gives {"2":1,"10":3}. A path
    // with nothing at or below it gives null.
    Json Read(const std::string& path) const {
        Json node;
        for (const auto& [leaf, value] : leaves) {
            if (leaf == path) {
                return value;
            }
            // The added slash keeps "Open/a" from taking in its neighbours "Open/a-" and
            // "Open/a0".
            if (leaf.starts_with(path + "/")) {
                Json* place = &node;
                for (const auto key : std::views::split(leaf.substr(path.size() + 1), '/')) {
                    place = &(*place)[std::string(key.begin(), key.end())];
                }
                *place = value;
            }
        }
        return node;
    }

    /// Returns false when an increment meets something that is not an integer.
    bool Set(const std::string& path, const Json& value) {
        // New leaves are gathered apart, so that a failed increment leaves the model as it was and
        // increments read the values from before this write.
        std::map<std::string, Json> added;
        if (!Flatten(path, value, added)) {
            return false;
        }
        // A write replaces all that was at or below its path. A plain value above the path goes
        // too, but just when something is added: writing null to "Open/a/2" leaves a plain
        // "Open/a" in place.
        std::erase_if(leaves, [&](const auto& entry) {
            const std::string& leaf = entry.first;
            return leaf == path || leaf.starts_with(path + "/") || (!added.empty() && path.starts_with(leaf + "/"));
        });
        // merge skips keys that are already present, so the old leaves have to be erased first.
        leaves.merge(added);
        return true;
    }

private:
    bool Flatten(const std::string& path, const Json& value, std::map<std::string, Json>& added) const {
        if (value.contains("$add")) {
            // An increment counts a missing value as 0. A fraction, a text, a boolean or a whole
            // subtree makes it fail.
            const Json present = Read(path).is_null() ? Json(0) : Read(path);
            if (!present.is_number_integer()) {
                return false;
            }
            added[path] = present.get<int>() + value["$add"].get<int>();
        } else if (value.is_structured()) {
            // Array items get their index as key, so [true, 1] at "Open/a" becomes "Open/a/0" and
            // "Open/a/1". An empty object or array adds no leaf and thus acts as a deletion.
            for (const auto& item : value.items()) {
                if (!Flatten(path + "/" + item.key(), item.value(), added)) {
                    return false;
                }
            }
        } else if (!value.is_null()) {
            added[path] = value;
        }
        return true;
    }

    std::map<std::string, Json> leaves;
};

std::string RandomPath(Engine::Random& random, int deepest) {
    std::string path = "Open";
    for (int depth = random.Chance(0.03f) ? 0 : random.Int(1, deepest + 1); depth > 0; --depth) {
        path += std::string("/") + random.Pick(Keys);
    }
    return path;
}

Json RandomValue(Engine::Random& random, int depth) {
    // The upper bound counts as excluded. At depth 0 the kinds are 0 to 4, all plain, which ends
    // the recursion.
    const int kind = random.Int(0, depth > 0 ? 9 : 5);
    if (kind < 5) {
        // The whole list is built before one entry is picked, in order from left to right, so a
        // seed gives the same draws again.
        const Json plain[] = {nullptr, random.Int(0, 3), random.Int(0, 3), random.Pick(Json{"", "x", true, 0.5}),
                              random.Chance(0.3f) ? Increment(random.Int(-1, 2)) : Json()};
        return plain[kind];
    }
    Json node = kind == 5 ? Json::array() : Json::object();
    for (int count = random.Int(0, 4); count > 0; --count) {
        (kind == 5 ? node[node.size()] : node[random.Pick(Keys)]) = RandomValue(random, depth - 1);
    }
    return node;
}

// Sets what the model says a listener should hear against what it did hear. The callback refers to
// the watch itself, so a watch must not move while its listener is attached.
struct Watch {
    // The order must match that of Attachers, which is indexed by kind.
    enum Kind { Value, Added, Changed };

    /// Adds the events that the step from `before` to `after` should give.
    void Expect(const Json& before, const Json& after, bool first) {
        if (kind == Value && (first || before != after)) {
            expected.push_back(after.dump());
        }
        // These are Keys plus "1", which comes from arrays alone. From {"a":1} to {"a":2,"10":3},
        // an Added watch expects "103" and a Changed watch "a2". Removed children give no event.
        for (const std::string key : {"0", "1", "2", "10", "a", "a-", "a0"}) {
            const bool added = after.contains(key) && !before.contains(key);
            const bool changed = after.contains(key) && before.contains(key) && before[key] != after[key];
            if ((kind == Added && added) || (kind == Changed && changed)) {
                expected.push_back(key + after[key].dump());
            }
        }
    }

    Kind kind = Value;
    std::string path;
    Texts expected;
    Texts heard;
    Listener listener;
};

void Attach(Watch& watch, Client& client, const Model& model, Engine::Random& random) {
    constexpr std::array Attachers = {&Client::OnValue, &Client::OnChildAdded, &Client::OnChildChanged};
    // This also empties both logs and replaces the old listener, so it has to come before the new
    // one can note anything.
    watch = {.kind = static_cast<Watch::Kind>(random.Int(0, 3)), .path = RandomPath(random, 2)};
    watch.listener = (client.*Attachers[watch.kind])(Path(watch.path), [&watch](const Engine::Result<Snapshot>& event) {
        watch.heard.push_back((watch.kind == Watch::Value ? "" : event->Key()) + event->Value().dump());
    });
    // Starting from null, all present children count as added, and a Value watch expects an event
    // even for null.
    watch.Expect(nullptr, model.Read(watch.path), true);
}

TEST(CloudModel, RandomOperationsGiveTheSameReadsAndEvents) {
    std::size_t eventCount = 0;
    for (std::uint64_t seed = 1; seed <= 8; ++seed) {
        Testing::CloudWorld world;
        const std::array clients = {&world.NewGuest("first"), &world.NewGuest("second")};
        Engine::Random random(seed);
        Model model;
        // Declared after the world, so the listeners are destroyed while it still exists.
        std::array<Watch, 12> watches;
        for (Watch& watch : watches) {
            Attach(watch, *random.Pick(clients), model, random);
        }
        for (int step = 0; step < 400; ++step) {
            SCOPED_TRACE(fmt::format("seed {}, step {}", seed, step));
            world.Settle(*clients[0]);
            world.Settle(*clients[1]);

            // Later writes of an update build on earlier ones, and one failure discards them all,
            // so they are tried on a copy.
            Model next = model;
            bool succeeds = true;
            std::vector<Write> writes;
            for (int count = random.Int(1, 4); count > 0; --count) {
                writes.push_back({Path(RandomPath(random, 3)), RandomValue(random, 2)});
                succeeds = succeeds && next.Set(writes.back().path.Text(), writes.back().value);
            }
            ASSERT_EQ(static_cast<bool>(world.Await(random.Pick(clients)->Update(writes))), succeeds);
            if (succeeds) {
                for (Watch& watch : watches) {
                    // Comparing the states around the whole update expects one event for it, not
                    // one for each write.
                    watch.Expect(model.Read(watch.path), next.Read(watch.path), false);
                }
                model = next;
            }

            const std::string path = RandomPath(random, 2);
            ASSERT_EQ(Must(world.Await(clients[0]->Read(Path(path)))).Value(), model.Read(path)) << path;
            // Whichever client sent the update, the other one has to see it too.
            ASSERT_EQ(Must(world.Await(clients[1]->Read("Open"))).Value(), model.Read("Open"));
            for (Watch& watch : watches) {
                eventCount += watch.heard.size();
                ASSERT_EQ(std::exchange(watch.heard, {}), std::exchange(watch.expected, {})) << watch.path;
            }
            // Attaching anew in mid-run also tests listeners that start on existing data. Their
            // first events are compared at the end of the next step.
            if (random.Chance(0.2f)) {
                Attach(random.Pick(watches), *random.Pick(clients), model, random);
            }
        }
    }
    EXPECT_GT(eventCount, 2'000u) << "too few events for the comparison to mean much";
}

}  // namespace
