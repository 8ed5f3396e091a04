#pragma once

#include <nlohmann/json.hpp>

#include "engine/core/json.h"

namespace Server::Cloud {

class Sqlite;

/// The switches that clients fetch at their start: the game's defaults under what the operator has set.
class RemoteConfig {
public:
    RemoteConfig(Sqlite& sqlite, const Engine::Json& defaults);

    Engine::Json Values() const;
    /// The key must have a default, and the value its type. Null goes back to the default.
    Engine::Result<> Set(const std::string& key, const Engine::Json& value);

private:
    Engine::Json Overrides() const;

    Sqlite& sqlite;
    const Engine::Json& defaults;
};

}  // namespace Server::Cloud
