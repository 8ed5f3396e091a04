// morvask-viewer: shows a model, a clip or a screen by name, in a window or as a sheet of pictures, and measures
// sounds.
#include <CLI/CLI.hpp>

#include "apps/viewer/listening.h"
#include "apps/viewer/stage.h"
#include "engine/core/log.h"
#include "engine/mesh/painter.h"
#include "engine/platform/frame_loop.h"
#include "engine/platform/window.h"
#include "engine/render/offscreen_display.h"
#include "engine/render/renderer.h"
#include "engine/scene/app.h"

namespace {

using namespace Engine;
using namespace Viewer;

// The command line as parsed. `parameters` is a list of pairs because CLI11 fills it from --set;
// main copies it into the stage's map afterwards.
struct Options {
    std::string name;
    std::filesystem::path output;
    int frames = 8;
    double seconds = 1;
    std::vector<std::pair<std::string, float>> parameters;
    StageOptions stage;
};

void Describe(CLI::App& command, Options& options) {
    command.add_option("name", options.name, "What to show; without it, or with only its start, the names are listed");
    command.add_option(
        "--out", options.output,
        "Write a PNG in place of opening a window: a model's turntable, a clip's frames. For sounds, the "
        "folder that gets their WAVs");
    command.add_option("--frames", options.frames, "Pictures on the sheet")
        ->check(CLI::Range(1, 64))
        ->capture_default_str();
    command.add_option("--seconds", options.seconds, "How much of a clip the sheet covers")
        ->check(CLI::PositiveNumber)
        ->capture_default_str();
    command.add_option("--set", options.parameters, "An animator parameter and its value: --set Strafe 1");
    command.add_option("--bearing", options.stage.bearing, "Degrees around the model; 0 sees its front")
        ->capture_default_str();
    command.add_option("--hour", options.stage.hour, "Time of day")
        ->check(CLI::Range(0.0, 24.0))
        ->capture_default_str();
}

/// An App that writes no files and draws at the best quality.
class Session {
public:
    explicit Session(const Clock& clock) : app({.clock = clock, .device = device}), scope(app) {
        Renderer& renderer = app.Shared<Renderer>();
        // The best level is changed before it is selected below. Full scale and 4 samples make
        // pictures that do not depend on the level's usual savings.
        renderer.qualityLevels.back().renderScale = 1;
        renderer.qualityLevels.back().samples = 4;
        renderer.SetQualityIndex(QualityLevelCount - 1);
    }

    // The order of the members matters: the App is given the device, and the scope is given the
    // App, so each must be made after the one it uses. They are destroyed the other way round.
    SimulatedDevice device;
    App app;

private:
    App::Scope scope;
};

Result<> ShowInWindow(const Exhibit& exhibit, const Options& options) {
    const auto window = Window::Open({.title = exhibit.name});
    if (!window) {
        return window.Failure();
    }
    const SystemClock clock;
    Session session(clock);
    SetStage(exhibit, options.stage);
    RunUntilQuit(session.app, **window);
    return {};
}

// Runs the exhibit on a simulated clock and takes a picture after each interval, so the sheet does
// not depend on how fast the machine draws. A screen gets one picture in landscape format.
Result<> WriteSheet(const Exhibit& exhibit, const Options& options) {
    constexpr int Columns = 4;
    constexpr double LongestFrame = 1.0 / 60;  // s
    const bool isScreen = exhibit.kind == Exhibit::Kind::Screen;
    const int count = isScreen ? 1 : options.frames;
    OffscreenDisplay display(isScreen ? glm::ivec2(1280, 720) : glm::ivec2(400, 440));
    SimulatedClock clock;
    Session session(clock);
    OrbitCamera& camera = SetStage(exhibit, options.stage);

    const double interval = options.seconds / count;
    // Divides the interval into equal steps of at most 1/60 s, so that animation runs as smoothly
    // as in a game. By default 1 s / 8 = 0.125 s, which is 7.5 frames, so 8 steps of about 0.0156
    // s. The first picture thus shows the clip after 0.125 s, and the last after 1 s.
    const int steps = static_cast<int>(std::ceil(interval / LongestFrame));
    std::vector<Image> pictures;
    for (int picture = 0; picture < count; ++picture) {
        for (int step = 0; step < steps; ++step) {
            clock.Advance(FromSeconds(interval / steps));
            session.app.Tick();
        }
        // The picture is stored first and then checked. One without pixels means that nothing
        // could be drawn.
        if (pictures.emplace_back(session.app.Shared<Renderer>().Screenshot(display)).pixels.empty()) {
            return Error{"there is no OpenGL ES to draw with"};
        }
        // Only models turn: 8 pictures are 45 degrees apart, beginning at --bearing. The camera
        // takes up the new bearing in the next Tick.
        if (exhibit.kind == Exhibit::Kind::Model) {
            camera.bearing += 360.0f / static_cast<float>(count);
        }
    }
    // Fewer than four pictures get just as many columns, so the sheet has no empty cells.
    return ContactSheet(pictures, std::min(count, Columns)).SavePng(std::filesystem::absolute(options.output));
}

// Sounds are handled first, as they are not among the exhibits, and for them --out is a folder and
// not a picture.
Result<> Run(const Options& options) {
    if (options.name.starts_with(SoundPrefix)) {
        return ShowSounds(options.name, options.output);
    }
    const std::vector<Exhibit> exhibits = AllExhibits();
    // A full name wins over a start: "soldier" is shown even if other names begin with it. Only
    // without an exact match are names listed.
    if (const auto exhibit = std::ranges::find(exhibits, options.name, &Exhibit::name); exhibit != exhibits.end()) {
        return options.output.empty() ? ShowInWindow(*exhibit, options) : WriteSheet(*exhibit, options);
    }
    bool anyListed = false;
    for (const Exhibit& exhibit : exhibits) {
        // All names start with the empty text, so leaving out the name lists everything.
        if (exhibit.name.starts_with(options.name)) {
            fmt::print("{}\n", exhibit.name);
            anyListed = true;
        }
    }
    // With --out a list is not enough: no picture was written, so a script must see a failure.
    if (!anyListed || !options.output.empty()) {
        return Error{fmt::format("nothing is named \"{}\"", options.name)};
    }
    return {};
}

}  // namespace

int main(int argumentCount, char** arguments) try {
    Options options;
    CLI::App command("Shows the game's models, clips and screens, and measures its sounds (sound/...)");
    Describe(command, options);
    // Returns from main after --help or a wrong argument, so the lines below see only options that
    // passed their checks.
    CLI11_PARSE(command, argumentCount, arguments);
    options.stage.parameters = {options.parameters.begin(), options.parameters.end()};

    if (const Result<> shown = Run(options); !shown) {
        fmt::print(stderr, "morvask-viewer: {}\n", shown.Failure().message);
        return EXIT_FAILURE;
    }
    return EXIT_SUCCESS;
} catch (const std::exception& failure) {
    std::fprintf(stderr, "morvask-viewer: %s\n", failure.what());
    return EXIT_FAILURE;
}
