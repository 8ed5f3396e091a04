#pragma once

#include <atomic>
#include <chrono>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "journeys/window/reader.h"
#include "support/basics/virtual_desktop.h"

namespace Testing {

/// A copy of the real program, and a player who knows it only by its pixels. He finds his way by the accent colour,
/// which one button on each screen has, or else by reading, so a change of layout does not matter.
class GameWindow {
public:
    static constexpr glm::ivec2 Size{960, 540};
    static constexpr Area Everywhere{{}, Size};

    /// What the Reader finds, and where to look for it.
    struct Sign {
        Sign(const char* sign, const Area& within = Everywhere) : name(sign), within(within) {}

        std::string name;
        Area within;
    };

    /// Starts the program that is installed in a folder. Its window will be at `corner` of the desktop.
    GameWindow(const VirtualDesktop& desktop, const std::filesystem::path& installation,
               const std::filesystem::path& data, std::string profile, glm::ivec2 corner);
    /// Quits, unless that has been done.
    ~GameWindow();

    /// Waits for the window and puts it in its place.
    void Open();
    /// Ends the program as the window's close button does. Fails the test unless it goes cleanly, with no error logged.
    void Quit();

    /// Polls until the condition holds. If the program ends, or if it takes too long even for a very slow machine, the
    /// test ends with a picture.
    void WaitUntil(std::string_view what, const std::function<bool()>& condition);

    // ---- Eyes

    Engine::Image Look() const;
    /// Saves a picture in build/screens/window.
    void Screenshot(std::string_view name) const;
    /// The pixels of that area that have exactly the accent colour, once two looks in a row agree on them.
    std::vector<glm::ivec2> AccentPixels(const Area& area);
    std::optional<Area> Find(const Sign& sign);
    /// Waits for an accent button other than the one that was last clicked.
    Area NextButton(std::string_view what);

    // ---- Hands

    void Focus() const;
    void Click(glm::ivec2 point);
    /// Clicks the NextButton.
    void Proceed(std::string_view what);
    /// Clicks on a sign until that has brought up `next`.
    void ClickOn(const Sign& sign, const Sign& next);
    /// Clicks on a sign that stands still, and returns whether it shows at all. It can be called at every look, because
    /// it gives the game time to answer before it clicks again.
    bool TryClick(const Sign& sign);
    /// `choose` names the key to hold until the next look, or "" for none. Once all is done, it returns nothing.
    void HoldKeys(std::string_view what, const std::function<std::optional<std::string>()>& choose);
    /// Clicks without moving the pointer, which a match has locked.
    void PullTrigger() const;
    void Type(std::string text) const;
    void Press(std::string key) const;
    /// Presses a key. It can be called at every look, too.
    void Try(std::string key);

private:
    bool MayTry(const std::string& what, std::chrono::seconds patience);

    const VirtualDesktop& desktop;
    std::string profile;
    std::filesystem::path settingsFile;
    glm::ivec2 corner;
    std::string id;
    std::optional<glm::ivec2> lastClick;
    std::optional<Area> lastSight;
    std::string lastTry;
    std::chrono::steady_clock::time_point lastTryTime;
    Reader reader;
    ChildProcess program;
    std::string log;  ///< Only `listener` may use it until that has been joined.
    std::atomic<bool> hasEnded = false;
    std::thread listener;
};

}  // namespace Testing
