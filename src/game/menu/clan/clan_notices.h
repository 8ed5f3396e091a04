/// Short messages of the clan's screens.
#pragma once

#include <string_view>

namespace Kestrum::Morvask2::Clan {

void SendSuccess(std::string_view key);
void SendRefusal(std::string_view key);
/// Shows a success with the player's name in front: "wolf has a new role."
void SendSuccessAbout(std::string_view username, std::string_view key);

}  // namespace Kestrum::Morvask2::Clan
