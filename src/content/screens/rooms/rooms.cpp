/*
 * Creates the components behind the room browser and the room panel, links them to each other and
 * stacks their two pages in one menu panel.
 */
#include "content/screens/rooms/rooms.h"

#include "content/screens/friend_rows.h"
#include "content/screens/rooms/room_pages.h"
#include "game/menu/friends/fr_invite_list_user.h"
#include "game/menu/rooms/room_creation.h"
#include "game/menu/rooms/room_invite_panel.h"
#include "game/menu/rooms/room_options_view.h"
#include "game/menu/rooms/room_players.h"

namespace Content {

using namespace Kestrum::Networking;
using Kestrum::Morvask2::FriendsData;
using Kestrum::Morvask2::Social::FR_InviteListUser;

void BuildRooms(const MenuShell& shell) {
    const std::string holder = "Relay Client Manager";
    const Ref<RoomBrowser> browser = shell.AddManager<RoomBrowser>(holder);
    const Ref<RoomCreation> creation = shell.AddManager<RoomCreation>(holder);
    const Ref<RoomPanel> panel = shell.AddManager<RoomPanel>(holder);
    // These links must be in place before the pages are built below, because the builders read
    // roomPanel, options, players and invitations immediately.
    browser->mainManager = creation->mainManager = panel->mainManager = shell.menu;
    browser->roomPanel = creation->roomPanel = panel;
    creation->browser = panel->browser = browser;
    panel->creation = creation;
    panel->options = shell.AddManager<RoomOptionsView>(holder);
    panel->players = shell.AddManager<RoomPlayerList>(holder);
    panel->invitations = shell.AddManager<RoomInvitePanel>(holder);
    // The lambda owns the row template, so it can add rows long after this function ends. Each new
    // row gets its parent first and its person and room afterwards.
    panel->invitations->addRow = [row = InviteRowTemplate()](Entity& list, const FriendsData& person, int roomId) {
        Instantiate(row, {.parent = list}).Get<FR_InviteListUser>()->SetupFriendListUser(person, roomId);
    };

    // Both pages fill the same area and are bound to separate fields of RoomPanel.
    shell.AddPanel(Stack(Rooms::BrowserPage(browser).Bind(panel->operationsMain),
                         Rooms::RoomPage(panel).Faded().Bind(panel->operationRoom)),
                   {.panelName = Kestrum::Morvask2::Panels::Operation,
                    .prepare = [browser] { browser->Start(browser->OpenOperationPanel()); }});
}

}  // namespace Content
