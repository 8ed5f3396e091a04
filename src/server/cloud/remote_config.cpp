/*
 * Lays the operator's overrides, kept as one JSON object in a database setting, over the game's
 * defaults.
 */
#include "server/cloud/remote_config.h"

#include "online/cloud/protocol.h"
#include "server/cloud/sqlite.h"

namespace Server::Cloud {
namespace {

using Engine::Json;

constexpr std::string_view SettingName = "remote_config";

// The library names whole and fractional numbers alike "number", so 2 may replace a default of
// 1.5.
bool HaveSameType(const Json& left, const Json& right) {
    return std::string_view(left.type_name()) == right.type_name();
}

}  // namespace

RemoteConfig::RemoteConfig(Sqlite& sqlite, const Json& defaults) : sqlite(sqlite), defaults(defaults) {}

Json RemoteConfig::Values() const {
    const Json overrides = Overrides();
    Json values = defaults;
    // Checks again what `Set` has checked, because a stored override may be older than the present
    // defaults.
    for (const auto& [key, value] : overrides.items()) {
        if (defaults.contains(key) && HaveSameType(defaults[key], value)) {
            values[key] = value;
        }
    }
    return values;
}

Engine::Result<> RemoteConfig::Set(const std::string& key, const Json& value) {
    if (!defaults.contains(key)) {
        return Engine::Error{fmt::format("The configuration has no key \"{}\"", key)};
    }
    if (!value.is_null() && !HaveSameType(defaults[key], value)) {
        return Engine::Error{fmt::format("\"{}\" takes a {}", key, defaults[key].type_name())};
    }
    Json overrides = Overrides();
    // Null is stored too; `Values` skips it because its type differs from the default's. The write
    // waits in the open transaction for a commit.
    overrides[key] = value;
    sqlite.SetSetting(SettingName, Online::Cloud::Protocol::Encode(overrides));
    return {};
}

Json RemoteConfig::Overrides() const {
    return Online::Cloud::Protocol::Decode(sqlite.Setting(SettingName)).value_or(Json::object());
}

}  // namespace Server::Cloud
