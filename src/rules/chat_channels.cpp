/*
 * Recognises the names of public channels and builds the prefixed names by which the chat server
 * keeps public, room and clan channels apart.
 */
#include "rules/chat_channels.h"

#include <algorithm>

#include <fmt/format.h>

#include "rules/regions.h"

namespace Rules::ChatChannels {

bool IsPublic(std::string_view name) {
    const auto isOneOf = [name](std::string_view stem) {
        // The whole rest is compared, so "productionworld_01" is accepted and
        // "productionworld_011" is not.
        return name.starts_with(stem) &&
               (name.substr(stem.size()) == MainIndex || name.substr(stem.size()) == OverflowIndex);
    };
    return isOneOf(World) || std::ranges::any_of(Regions, [&](std::string_view region) {
               return isOneOf(fmt::format("{}{}_", General, region));
           });
}

std::string PublicChannel(std::string_view name) {
    return fmt::format("public/{}", name);
}

std::string RoomChannel(std::string_view realm, std::string_view room) {
    return fmt::format("room/{}/{}", realm, room);
}

std::string ClanChannel(std::string_view clanId) {
    return fmt::format("clan/{}", clanId);
}

}  // namespace Rules::ChatChannels
