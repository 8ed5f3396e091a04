#include "server/cloud/game/game_definition.h"

#include "server/cloud/game/moderation.h"

namespace Server::Cloud {

Result<Definition> GameDefinition() {
    Result<Json> remoteConfig = Engine::ReadDataJson("server/remote_config.json");
    if (!remoteConfig) {
        return remoteConfig.Failure();
    }
    Definition definition;
    definition.remoteConfig = std::move(*remoteConfig);
    definition.isBanned = IsBanned;
    return definition;
}

}  // namespace Server::Cloud
