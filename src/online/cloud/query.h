#pragma once

#include <nlohmann/json.hpp>

#include "engine/core/json.h"
#include "online/cloud/path.h"

namespace Online::Cloud {

/// Selects children of one node by the plain value that each holds at `orderBy`:
///
///     Query("ClanDataPublic", "Profile/Summary/Name").StartAt(text).EndAt(text + "\uF8FF").First(10)
///
/// The answer is always ascending: false, true, numbers, then texts by their UTF-16 units, with
/// ties in key order. A child without such a value is left out. The server must have an index for
/// this node and this child.
struct Query {
    Query(Path parent, Path orderBy);

    // The bounds are inclusive and case-sensitive.
    Query& EqualTo(const Engine::Json& value);
    Query& StartAt(Engine::Json value);
    Query& EndAt(Engine::Json value);
    Query& First(int count);
    Query& Last(int count);
    /// Makes the answer show only the node at this route below each child. Can be combined with `Count`.
    Query& Show(Path part);
    /// Makes the answer show only the number of nodes directly below this route in each child. Can be combined with
    /// `Show`.
    Query& Count(Path part);

    bool ShowsAll() const { return shown.IsRoot() && counted.IsRoot(); }

    Path parent;
    Path orderBy;
    Engine::Json start;  ///< null: from the beginning
    Engine::Json end;    ///< null: to the end
    std::optional<int> limit;
    bool limitFromEnd = false;
    Path shown;
    Path counted;
};

}  // namespace Online::Cloud
