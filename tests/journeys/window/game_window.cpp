#include "journeys/window/game_window.h"

#include <csignal>
#include <fstream>

#include <arpa/inet.h>
#include <fmt/core.h>
#include <gmock/gmock.h>

#include "engine/core/files.h"
#include "engine/core/text.h"

namespace Testing {
namespace {

using Engine::Image;

constexpr std::chrono::minutes Patience{3};
constexpr std::chrono::milliseconds PollInterval{100};
constexpr std::chrono::seconds BeforeClickingAgain{3};
/// A second press may undo the first: the key that gets into a car also gets out.
constexpr std::chrono::seconds BeforePressingAgain{12};
/// The interface is designed at this height.
constexpr float DesignHeight = 720;
/// The graphics driver leaks a few bytes and is unloaded before the check, so no suppression can name it. The simulated
/// journeys look for the game's own leaks.
constexpr char NoLeakCheck[] = "LSAN_OPTIONS=detect_leaks=0";
/// Bars, rules and the logo have the accent colour too, but nowhere a patch of this size.
constexpr glm::ivec2 SmallestButton{120, 36};

/// The start of an X window dump. The numbers are big-endian; a table of colours follows, and then the pixels.
struct DumpHeader {
    static constexpr int BytesPerColor = 12;

    std::uint32_t size;
    std::uint32_t format[11];
    std::uint32_t bytesPerRow;
    std::uint32_t visual[6];
    std::uint32_t colorCount;
};

constexpr Engine::Color32 Accent{0xFF, 0xA1, 0x25};

/// A button's face shades from a little lighter than the accent colour to a little darker.
bool IsButtonFace(const Image& image, int x, int y) {
    constexpr int Shading = 32;  // of 255
    if (x >= image.width || y >= image.height) {
        return false;
    }
    const Engine::Color32 pixel = image.At(x, y);
    return std::abs(pixel.r - Accent.r) <= Shading && std::abs(pixel.g - Accent.g) <= Shading &&
           std::abs(pixel.b - Accent.b) <= Shading;
}

/// The rectangle whose top and left edges are the runs of accent colour from that pixel.
Area AccentEdgesFrom(const Image& image, glm::ivec2 start) {
    glm::ivec2 end = start;
    while (IsButtonFace(image, end.x, start.y)) {
        ++end.x;
    }
    while (IsButtonFace(image, start.x, end.y)) {
        ++end.y;
    }
    return {start, end};
}

/// A panel that is still fading in may not take a click yet. Only then is the top of a button's face less than full
/// red.
bool IsOpaque(const Image& image, const Area& button) {
    constexpr int Rounding = 1;  // of 255
    return image.At(button.Middle().x, button.start.y + 1).r >= Accent.r - Rounding;
}

std::optional<Area> FindButton(const Image& image) {
    for (int y = 0; y < image.height; ++y) {
        for (int x = 0; x < image.width; ++x) {
            const Area area = AccentEdgesFrom(image, {x, y});
            // The far corner tells a button from a frame.
            const glm::ivec2 inside = area.end - SmallestButton.y / 4;
            if (all(greaterThanEqual(area.end - area.start, SmallestButton)) &&
                IsButtonFace(image, inside.x, inside.y)) {
                return IsOpaque(image, area) ? std::optional(area) : std::nullopt;
            }
            x = area.end.x;
        }
    }
    return std::nullopt;
}

}  // namespace

GameWindow::GameWindow(const VirtualDesktop& desktop, const std::filesystem::path& installation,
                       const std::filesystem::path& data, std::string profileName, glm::ivec2 corner)
    : desktop(desktop),
      profile(std::move(profileName)),
      settingsFile(data / "profiles" / profile / "OptionsData.json"),
      corner(corner),
      reader(Size.y / DesignHeight),
      program({installation / "bin/morvask", "--data", data, "--profile", profile, "--verbose"},
              {"DISPLAY=" + desktop.Name(), "SDL_VIDEODRIVER=x11", "ALSOFT_DRIVERS=null", NoLeakCheck}),
      listener([this] {
          while (const std::optional<std::string> line = program.ReadLine()) {
              log += *line + '\n';
          }
          hasEnded = true;
      }) {}

GameWindow::~GameWindow() {
    Quit();
}

void GameWindow::Open() {
    // While it starts, the program sets its window's size and place itself. The settings are written after that.
    WaitUntil("its settings", [&] { return std::filesystem::exists(settingsFile); });
    WaitUntil("its window", [&] {
        id = desktop.Do({"search", "--onlyvisible", "--name", "Morvask 2 - " + profile});
        return Engine::ParseInt(id).has_value();
    });
    desktop.Do({"windowsize", id, std::to_string(Size.x), std::to_string(Size.y), "windowmove", id,
                std::to_string(corner.x), std::to_string(corner.y)});
}

void GameWindow::Quit() {
    if (!listener.joinable()) {
        return;
    }
    program.Signal(SIGTERM);
    listener.join();
    EXPECT_EQ(program.Wait(), 0) << profile << " wrote:\n" << log;
    EXPECT_THAT(log, testing::Not(testing::ContainsRegex("[0-9] error ")));
}

void GameWindow::WaitUntil(std::string_view what, const std::function<bool()>& condition) {
    const auto deadline = std::chrono::steady_clock::now() + Patience;
    while (!condition()) {
        if (hasEnded || std::chrono::steady_clock::now() > deadline) {
            Screenshot("failure");
            Quit();
            throw std::runtime_error(fmt::format("{} waited in vain for {}, and wrote:\n{}", profile, what, log));
        }
        std::this_thread::sleep_for(PollInterval);
    }
}

Image GameWindow::Look() const {
    std::ifstream screen(desktop.ScreenFile(), std::ios::binary);
    DumpHeader header{};
    screen.read(reinterpret_cast<char*>(&header), sizeof header);
    const std::size_t firstRow = ntohl(header.size) + ntohl(header.colorCount) * DumpHeader::BytesPerColor;

    Image image(Size.x, Size.y);
    for (int y = 0; y < Size.y; ++y) {
        const std::size_t row = firstRow + (corner.y + y) * ntohl(header.bytesPerRow);
        screen.seekg(static_cast<std::streamoff>(row + corner.x * sizeof(Engine::Color32)));
        screen.read(reinterpret_cast<char*>(&image.At(0, y)), Size.x * sizeof(Engine::Color32));
    }
    for (Engine::Color32& pixel : image.pixels) {
        pixel = {pixel.b, pixel.g, pixel.r};
    }
    return image;
}

void GameWindow::Screenshot(std::string_view name) const {
    EXPECT_TRUE(Look().SavePng(ScreenshotPath(fmt::format("window/{}_{}", profile, name))));
}

std::vector<glm::ivec2> GameWindow::AccentPixels(const Area& area) {
    std::optional<std::vector<glm::ivec2>> last;
    // One look may catch the window half drawn.
    WaitUntil("a steady picture", [&] {
        const Image image = Look();
        std::vector<glm::ivec2> pixels;
        for (int y = area.start.y; y < area.end.y; ++y) {
            for (int x = area.start.x; x < area.end.x; ++x) {
                if (image.At(x, y) == Accent) {
                    pixels.emplace_back(x, y);
                }
            }
        }
        return std::exchange(last, pixels) == pixels;
    });
    return *last;
}

std::optional<Area> GameWindow::Find(const Sign& sign) {
    return reader.Find(Look(), sign.name, sign.within);
}

Area GameWindow::NextButton(std::string_view what) {
    std::optional<Area> button;
    WaitUntil(what, [&] {
        const std::optional<Area> before = std::exchange(button, FindButton(Look()));
        return button && button == before && !(lastClick && button->Contains(*lastClick));
    });
    return *button;
}

void GameWindow::Focus() const {
    desktop.Do({"windowfocus", id});
}

void GameWindow::Click(glm::ivec2 point) {
    lastClick = point;
    const std::string x = std::to_string(corner.x + point.x);
    const std::string y = std::to_string(corner.y + point.y);
    // A window that has lost the focus in a match holds on to the pointer until its next frame.
    WaitUntil("the pointer", [&] {
        return desktop.Do({"mousemove", x, y, "getmouselocation"}).starts_with(fmt::format("x:{} y:{} ", x, y));
    });
    desktop.Do({"click", "1"});
}

void GameWindow::Proceed(std::string_view what) {
    const Area button = NextButton(what);
    // A question ignores clicks at first, so that a double tap does not answer it.
    WaitUntil(what, [&] {
        const bool isThere = FindButton(Look()) == button;
        if (isThere && MayTry(std::string(what), BeforeClickingAgain)) {
            Click(button.Middle());
        }
        return !isThere;
    });
}

void GameWindow::ClickOn(const Sign& sign, const Sign& next) {
    WaitUntil(next.name, [&] {
        const bool isThere = Find(next).has_value();
        if (!isThere) {
            TryClick(sign);
        }
        return isThere;
    });
}

bool GameWindow::TryClick(const Sign& sign) {
    const std::optional<Area> place = Find(sign);
    const bool isSteady = std::exchange(lastSight, place) == place;
    if (place && isSteady && MayTry(sign.name, BeforeClickingAgain)) {
        Click(place->Middle());
    }
    return place.has_value();
}

void GameWindow::HoldKeys(std::string_view what, const std::function<std::optional<std::string>()>& choose) {
    std::string held;
    WaitUntil(what, [&] {
        const std::optional<std::string> choice = choose();
        const std::string before = std::exchange(held, choice.value_or(""));
        if (held != before && !before.empty()) {
            desktop.Do({"keyup", before});
        }
        if (held != before && !held.empty()) {
            desktop.Do({"keydown", held});
        }
        return !choice;
    });
}

void GameWindow::PullTrigger() const {
    desktop.Do({"click", "1"});
}

void GameWindow::Type(std::string text) const {
    desktop.Do({"type", std::move(text)});
}

void GameWindow::Press(std::string key) const {
    desktop.Do({"key", std::move(key)});
}

void GameWindow::Try(std::string key) {
    if (MayTry(key, BeforePressingAgain)) {
        Press(std::move(key));
    }
}

bool GameWindow::MayTry(const std::string& what, std::chrono::seconds patience) {
    const auto now = std::chrono::steady_clock::now();
    if (what == lastTry && now < lastTryTime + patience) {
        return false;
    }
    lastTry = what;
    lastTryTime = now;
    return true;
}

}  // namespace Testing
