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

/// A copy of the real program, and a person who knows it only by its pixels. They find their way by the accent colour,
/// which one button to a screen has, and else by reading, so a change of layout does not throw them.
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

    /// Polls. If the program ends or the patience of a very slow machine runs out, it ends the test with a picture.
    void WaitUntil(std::string_view what, const std::function<bool()>& condition);

    // ---- Eyes

    Engine::Image Look() const;
    /// Into build/screens/window.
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
    /// Until that has brought up `next`.
    void ClickOn(const Sign& sign, const Sign& next);
    /// Clicks if the sign stays in its place, and answers whether it is there at all. For use at every look: like
    /// anybody, they give the game time to answer before they click again.
    bool TryClick(const Sign& sign);
    /// `choose` names the key to hold until the next look, or "" for none. Once all is done, it answers nothing.
    void HoldKeys(std::string_view what, const std::function<std::optional<std::string>()>& choose);
    /// Where the pointer is, which in a match is nowhere.
    void PullTrigger() const;
    void Type(std::string text) const;
    void Press(std::string key) const;
    /// The same at every look, with as much patience.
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
    std::string log;  ///< The listener's until it has been joined.
    std::atomic<bool> hasEnded = false;
    std::thread listener;
};

}  // namespace Testing
