// Tests the real program in real windows, over real sockets. Nearly everything else is tested in simulation.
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
/// Where a match offers an action, such as "DRIVE".
constexpr Area Centre{{Size.x / 3, Size.y / 3}, {Size.x * 4 / 5, Size.y * 2 / 3}};
/// The names in the list of vehicles, and later the speed.
constexpr Area LowerMiddle{{Size.x / 3, Size.y * 3 / 4}, {Size.x * 4 / 5, Size.y}};

/// Reads the data of the server in a folder by the operator's commands.
class Operator {
public:
    explicit Operator(std::filesystem::path folder) : folder(std::move(folder)) {}

    /// Rules::Offline, Rules::InMenu or the number of a room.
    int Whereabouts(std::string_view username) const {
        return Figure(username, UserTree::IsOnline).value_or(Rules::Offline);
    }
    /// Reads a number from the player's record.
    std::optional<int> Figure(std::string_view username, std::string_view route) const {
        const std::string quotedId = Get(fmt::format("Usernames/{}", username));
        if (!quotedId.starts_with('"')) {
            return std::nullopt;
        }
        const std::string id = quotedId.substr(1, quotedId.size() - 2);
        return Engine::ParseInt(Get(fmt::format("Users/{}/{}", id, route)));
    }

private:
    std::string Get(std::string path) const {
        const auto answer = Server::RunningHost::Operate(folder, {"get", std::move(path)});
        return answer ? std::string(Engine::Trim(*answer)) : "";
    }

    std::filesystem::path folder;
};

/// Installs the programs and their data, far from the sources.
void Install(const std::filesystem::path& folder) {
    ChildProcess installer({"cmake", "--install", Engine::InstallFolder(), "--prefix", folder});
    while (installer.ReadLine()) {
    }
    ASSERT_EQ(installer.Wait(), 0);
}

/// Takes a new player from the first start to the lobby.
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

/// Goes from the lobby and back. The helmet costs all that a new player has.
void BuyHelmet(GameWindow& window, const Operator& server, const std::string& name) {
    constexpr const char* Helmet = "Combat Helmet (Olive)";
    constexpr const char* Price = "100";

    window.ClickOn("EQUIPMENT", "HELMET");
    window.ClickOn("HELMET", Helmet);
    // The price stands in the list, and once more on the button beside the list.
    const Area besideTheList{{0, window.Find("HELMET")->end.y}, {window.Find(Helmet)->start.x, Size.y}};
    window.ClickOn(Helmet, {Price, besideTheList});
    window.ClickOn({Price, besideTheList}, "BUY");
    window.Proceed("the question whether to buy");
    window.WaitUntil("the purchase", [&] { return server.Figure(name, UserTree::SoftCoins) == 0; });
    window.Proceed("the button that puts it on");
    window.WaitUntil("the helmet", [&] { return server.Figure(name, UserTree::Helmet) > 0; });
    window.Screenshot("bought");
    window.ClickOn(":chevron-left:", "EQUIPMENT");
}

/// Writes in the lobby, where the other player sees the message pass.
void Talk(GameWindow& speaker, GameWindow& listener) {
    constexpr const char* Line = "Moving out at dawn";

    speaker.ClickOn(":forum:", "Write a message");
    speaker.Click(speaker.Find("Write a message")->Middle());
    speaker.Type(Line);
    speaker.Press("Return");
    listener.WaitUntil("a line in the chat", [&] { return listener.Find(Line).has_value(); });
    listener.Screenshot("chat");
    speaker.ClickOn(":close:", ":forum:");
}

/// Starts a quick match from the lobby, and returns the room's number.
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

/// Walks from where soldiers appear to the vehicle park, and drives off in the player's own car.
void Drive(GameWindow& window) {
    // The minimap shows the camp from above, with the player in the middle and north at the top.
    constexpr Area Map{{14, 14}, {142, 142}};
    // How far from the minimap's middle the tent at the spawn point lies, when the player is at the park's sign, the
    // car or the street.
    constexpr glm::ivec2 FromParkSign{-9, 15};
    constexpr int FromCar = -16;
    constexpr int FromStreet = -12;
    constexpr int CloseEnough = 1;

    glm::ivec2 tent{};  // At first the player hides it.
    const auto findTent = [&] {
        if (const std::optional<Area> found = window.Find({":tent:", Map})) {
            tent = found->Middle() - Map.Middle();
        }
        return tent;
    };
    using Key = std::optional<std::string>;
    window.HoldKeys("the list of vehicles", [&]() -> Key {
        if (window.Find({"Drover", LowerMiddle})) {
            return std::nullopt;
        }
        if (window.Find({"CALL A VEHICLE", Centre})) {
            window.Try("f");
            return "";
        }
        // Up the street, and then across.
        const glm::ivec2 way = findTent() - FromParkSign;
        return way.y < 0 ? "w" : way.y > CloseEnough ? "s" : way.x > 0 ? "d" : "a";
    });
    const auto isInCar = [&] { return window.Find({"KM/H", LowerMiddle}).has_value(); };
    window.HoldKeys("the driver's seat", [&]() -> Key {
        if (isInCar()) {
            return std::nullopt;
        }
        if (window.TryClick({"Drover", LowerMiddle})) {
            return "";
        }
        if (window.Find({"DRIVE", Centre})) {
            window.Try("f");
            return "";
        }
        return findTent().x > FromCar ? "d" : "s";
    });
    window.HoldKeys("the street", [&] { return isInCar() && findTent().x >= FromStreet ? std::nullopt : Key("w"); });
    window.Screenshot("drive");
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

TEST(WindowJourney, FromAFirstStartToADriveAndASecondCopyJoinsAndOutlivesTheHost) {
    const VirtualDesktop desktop;
    const TemporaryFolder installation;
    const TemporaryFolder data;
    Install(installation.Path());
    const Operator server(data.Path() / "server");

    GameWindow wolf(desktop, installation.Path(), data.Path(), "wolf", {0, 0});
    wolf.Open();
    const auto isServing = [&] { return bool(Server::RunningHost::FindServing(data.Path() / "server")); };
    wolf.WaitUntil("its servers", isServing);
    GameWindow hawk(desktop, installation.Path(), data.Path(), "hawk", {Size.x, 0});
    hawk.Open();
    ChildProcess again({installation.Path() / "bin/morvask", "--data", data.Path(), "--profile", "wolf"},
                       {"SDL_VIDEODRIVER=dummy"});
    EXPECT_THAT(again.ReadLine().value_or(""), testing::HasSubstr("open already"));
    EXPECT_EQ(again.Wait(), EXIT_FAILURE);

    Enlist(hawk, "hawk");
    Enlist(wolf, "wolf");
    BuyHelmet(wolf, server, "wolf");
    Talk(wolf, hawk);
    const int room = QuickPlay(wolf, server, "wolf");
    DrawAndFire(wolf);
    Drive(wolf);

    hawk.Focus();
    EXPECT_EQ(QuickPlay(hawk, server, "hawk"), room);
    DrawAndFire(hawk);
    wolf.Screenshot("joined");

    wolf.Quit();
    hawk.WaitUntil("the servers to be taken over", isServing);
    hawk.Proceed("the notice of the lost connection");
    hawk.WaitUntil("the menu", [&] { return server.Whereabouts("hawk") == Rules::InMenu; });
    hawk.NextButton("the lobby");
    EXPECT_EQ(server.Whereabouts("wolf"), Rules::Offline);
}

}  // namespace
}  // namespace Testing
