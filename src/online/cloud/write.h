#pragma once

// What can be written to the database. Null deletes a node, and an object left without children
// vanishes. An array is stored as the children "0", "1", ...

#include <nlohmann/json.hpp>

#include "engine/core/json.h"
#include "engine/core/result.h"
#include "online/cloud/path.h"

namespace Online::Cloud {

/// Replaces one node, with everything below it.
struct Write {
    Path path;
    Engine::Json value;
};

/// A placeholder for the server's time (Unix ms), at any depth of a written value.
Engine::Json ServerTime();
/// A placeholder for the stored integer (0 if absent) plus `amount`, added atomically.
Engine::Json Increment(std::int64_t amount);

bool IsServerTime(const Engine::Json& value);
std::optional<std::int64_t> IncrementAmount(const Engine::Json& value);

/// The value in the form that the tree holds: no arrays, nulls or empty objects inside, and whole
/// numbers as integers. Placeholders stay. Fails on a bad path or key, on nesting that is too deep
/// and on what JSON text cannot carry exactly.
Engine::Result<Engine::Json> Normalize(const Write& write);

/// Puts a normalised value into a tree that is held in memory, as the database would.
void Assign(Engine::Json& tree, const Path& route, Engine::Json value);

}  // namespace Online::Cloud
