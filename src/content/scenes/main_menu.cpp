/*
 * Assembles the main menu scene. BuildMenuShell comes first, because the shell it returns is
 * handed to the builders of the pages, which add their parts to it. The disconnect, settings and
 * toast screens take no shell and stand beside it.
 */
#include "content/scenes/main_menu.h"

#include "content/scenes/menu/stages.h"
#include "content/screens/equipment/equipment.h"
#include "content/screens/menu/clan.h"
#include "content/screens/menu/lobby.h"
#include "content/screens/menu/network_screens.h"
#include "content/screens/menu/profile.h"
#include "content/screens/rooms/rooms.h"
#include "content/screens/settings/settings_screen.h"
#include "content/screens/social/chat.h"
#include "content/screens/social/friends.h"
#include "content/screens/social/inbox.h"
#include "content/screens/social/reports.h"
#include "content/screens/startup/notices.h"
#include "content/screens/store/store.h"
#include "engine/render/renderer.h"
#include "engine/scene/app.h"
#include "engine/scene/scene.h"
#include "game/services/rooms/game_values.h"

namespace Content {
namespace {

void Build() {
    const MenuShell shell = BuildMenuShell();
    // The stages need only the shell's menu, not the shell itself.
    BuildMenuStages(*shell.menu);
    BuildLobby(shell);
    BuildProfile(shell);
    BuildEquipment(shell);
    BuildRooms(shell);
    BuildFriends(shell);
    BuildClan(shell);
    BuildInbox(shell);
    BuildStore(shell);
    BuildReports(shell);
    BuildChat(shell);

    // The play panel comes last, because its page covers everything that the others add to the lobby.
    BuildPlayPanel(shell);
    BuildDisconnectScreen();
    SettingsScreen();
    ToastScreen();
    Shared<Renderer>().DeferView();
}

}  // namespace

SceneDefinition MainMenuScene() {
    // The name is a constant of the game code, so both sides agree on it. InstallGame registers
    // this scene third, at index 2.
    return {Kestrum::Morvask2::GameValues::MainMenuSceneName, Build};
}

}  // namespace Content
