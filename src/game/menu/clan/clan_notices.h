/// What the clan's screens tell in passing.
#pragma once

#include <string_view>

namespace Kestrum::Morvask2::Clan {

void SendSuccess(std::string_view key);
void SendRefusal(std::string_view key);
/// With the player's name in front: "wolf has a new role."
void SendSuccessAbout(std::string_view username, std::string_view key);

}  // namespace Kestrum::Morvask2::Clan
