// The real program in real windows, over real sockets. Everything else about the game is tested in simulation.
#include <csignal>

#include <fmt/core.h>
#include <gmock/gmock.h>

#include "engine/core/files.h"
#include "engine/core/text.h"
#include "journeys/window/game_window.h"
#include "rules/user_tree.h"
#include "server/host/running_host.h"

namespace Testing {
namespace {

namespace UserTree = Rules::UserTree;

constexpr glm::ivec2 Size = GameWindow::Size;
/// Of the HUD, only the slot of the weapon in hand has the accent colour here: its underline, its outline and its
/// rounds.
constexpr Area WeaponSlots{{Size.x / 3, Size.y * 5 / 6}, {Size.x * 2 / 3, Size.y}};

/// What the operator's commands say of the server in a folder.
class Operator {
public:
    explicit Operator(std::filesystem::path folder) : folder(std::move(folder)) {}

    /// Rules::Offline, Rules::InMenu or the number of a room.
    int Whereabouts(std::string_view username) const {
        const std::string quotedId = Get(fmt::format("Usernames/{}", username));
        if (!quotedId.starts_with('"')) {
            return Rules::Offline;
        }
        const std::string id = quotedId.substr(1, quotedId.size() - 2);
        return Engine::ParseInt(Get(fmt::format("Users/{}/{}", id, UserTree::IsOnline))).value_or(Rules::Offline);
    }

private:
    std::string Get(std::string path) const {
        const auto answer = Server::RunningHost::Operate(folder, {"get", std::move(path)});
        return answer ? std::string(Engine::Trim(*answer)) : "";
    }

    std::filesystem::path folder;
};

/// The programs and their data, as they are after an installation, far from the sources.
void Install(const std::filesystem::path& folder) {
    ChildProcess installer({"cmake", "--install", Engine::InstallFolder(), "--prefix", folder});
    while (installer.ReadLine()) {
    }
    ASSERT_EQ(installer.Wait(), 0);
}

/// From a first start to the lobby.
void Enlist(GameWindow& window, const std::string& name) {
    constexpr int FieldAboveButton = 62;  // pixels
    constexpr int FieldReach = 32;

    window.NextButton("the sign-in screen");
    window.Focus();
    window.Screenshot("sign_in");
    // Playing as a guest asks for each agreement in turn.
    for (const char* button : {"guest", "the privacy policy", "guest", "the user agreement", "guest"}) {
        window.Proceed(button);
    }

    const Area enlist = window.NextButton("the soldier's creation");
    const int fieldY = enlist.start.y - FieldAboveButton;
    window.Click({enlist.Middle().x, fieldY});
    const Area field{{enlist.start.x, fieldY - FieldReach}, {enlist.end.x, fieldY + FieldReach}};
    window.WaitUntil("the name field's focus", [&] { return !window.AccentPixels(field).empty(); });
    window.Type(name);
    window.Proceed("the button that enlists");
    window.NextButton("the lobby");
    window.Screenshot("lobby");
}

/// From the lobby. Answers the room's number.
int QuickPlay(GameWindow& window, const Operator& server, const std::string& name) {
    window.Proceed("the lobby");
    window.Proceed("the play panel");
    int room = 0;
    window.WaitUntil("a match", [&] {
        room = server.Whereabouts(name);
        return room > Rules::InMenu;
    });
    return room;
}

void DrawAndFire(GameWindow& window) {
    constexpr std::size_t LitSlot = 200;  // pixels

    std::vector<glm::ivec2> slot;
    window.WaitUntil("the rifle in hand", [&] {
        window.PullTrigger();
        slot = window.AccentPixels(WeaponSlots);
        return slot.size() > LitSlot;
    });
    window.WaitUntil("the count of rounds to change", [&] {
        window.PullTrigger();
        const std::vector<glm::ivec2> now = window.AccentPixels(WeaponSlots);
        return now.size() > LitSlot && now != slot;
    });
    window.Screenshot("shot");
}

TEST(WindowJourney, AnInstalledServerStarts) {
    const TemporaryFolder folder;
    Install(folder.Path());
    ChildProcess server({folder.Path() / "bin/morvask-server", "serve", "--port", "0", "--relay-port", "0",
                         "--chat-port", "0", "--data", folder.Path() / "served"});
    EXPECT_THAT(server.ReadLine().value_or(""), testing::HasSubstr("127.0.0.1:"));
    server.Signal(SIGTERM);
    EXPECT_EQ(server.Wait(), 0);
}

TEST(WindowJourney, FromAFirstStartToAShotAndASecondCopyJoinsAndOutlivesTheHost) {
    const VirtualDesktop desktop;
    const TemporaryFolder installation;
    const TemporaryFolder data;
    Install(installation.Path());
    const Operator server(data.Path() / "server");

    GameWindow wolf(desktop, installation.Path(), data.Path(), "wolf", {0, 0});
    wolf.Open();
    wolf.WaitUntil("its servers", [&] { return Server::RunningHost::IsServing(data.Path() / "server"); });
    GameWindow hawk(desktop, installation.Path(), data.Path(), "hawk", {Size.x, 0});
    hawk.Open();

    Enlist(hawk, "hawk");
    Enlist(wolf, "wolf");
    const int room = QuickPlay(wolf, server, "wolf");
    DrawAndFire(wolf);

    hawk.Focus();
    EXPECT_EQ(QuickPlay(hawk, server, "hawk"), room);
    DrawAndFire(hawk);
    wolf.Screenshot("joined");

    wolf.Quit();
    hawk.WaitUntil("the servers to be taken over",
                   [&] { return Server::RunningHost::IsServing(data.Path() / "server"); });
    hawk.Proceed("the notice of the lost connection");
    hawk.WaitUntil("the menu", [&] { return server.Whereabouts("hawk") == Rules::InMenu; });
    hawk.NextButton("the lobby");
    EXPECT_EQ(server.Whereabouts("wolf"), Rules::Offline);
}

}  // namespace
}  // namespace Testing
