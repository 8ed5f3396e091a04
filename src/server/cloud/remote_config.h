#pragma once

#include <nlohmann/json.hpp>

#include "engine/core/json.h"

namespace Server::Cloud {

class Sqlite;

/// The settings that clients fetch at their start: the game's defaults, or what the operator has set instead.
class RemoteConfig {
public:
    RemoteConfig(Sqlite& sqlite, const Engine::Json& defaults);

    Engine::Json Values() const;
    /// The key must have a default, and the value must be of the default's type. Null restores the default.
    Engine::Result<> Set(const std::string& key, const Engine::Json& value);

private:
    Engine::Json Overrides() const;

    Sqlite& sqlite;
    const Engine::Json& defaults;
};

}  // namespace Server::Cloud
