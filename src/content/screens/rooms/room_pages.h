/// The two pages of the panel "Operation".
#pragma once

#include "content/screens/kit/kit.h"
#include "game/menu/rooms/room_browser.h"
#include "game/menu/rooms/room_panel.h"

namespace Content::Rooms {

Ui::Node BrowserPage(const Ref<Kestrum::Networking::RoomBrowser>& browser);
Ui::Node RoomPage(const Ref<Kestrum::Networking::RoomPanel>& panel);

}  // namespace Content::Rooms
