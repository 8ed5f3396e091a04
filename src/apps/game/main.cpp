// morvask: the game.
#include <cerrno>
#include <random>
#include <thread>

#include <CLI/CLI.hpp>
#include <unistd.h>

#include "content/scenes/developer_scene.h"
#include "content/scenes/install.h"
#include "engine/audio/audio_mixer.h"
#include "engine/audio/microphone.h"
#include "engine/core/folder_lock.h"
#include "engine/core/log.h"
#include "engine/core/memory.h"
#include "engine/platform/desktop_device.h"
#include "engine/platform/frame_loop.h"
#include "engine/platform/window.h"
#include "game/base/framework/launch_options.h"
#include "game/services/cloud/cloud_services.h"
#include "online/transport/tls_web.h"
#include "rules/game_values.h"
#include "rules/versions.h"
#include "server/host/local_servers.h"

namespace {

using namespace Engine;
using namespace Kestrum::Morvask2;

// Describe has CLI11 write the command line into these fields, so the initial values are what a
// start without arguments uses.
struct Options {
    std::string server;
    std::string profile = "default";
    std::filesystem::path folder = DesktopDevice::DataFolder("morvask2");
    WindowOptions window{.title = "Morvask 2"};
    LaunchOptions launch;
    bool verbose = false;
    bool developer = false;
};

// Follows CLI11's rule for validators: an empty text accepts the value, and any other text is the
// error. Play uses the name as a folder, so slashes and dots are refused: "../x" would lead out of
// the profiles folder. The empty name is refused by itself, because all_of is true of nothing.
std::string CheckProfileName(const std::string& name) {
    // The parameter is unsigned because isalnum is undefined for the negative values that a plain
    // char can hold.
    const auto isPlain = [](unsigned char letter) {
        return std::isalnum(letter) != 0 || letter == '-' || letter == '_';
    };
    return !name.empty() && std::ranges::all_of(name, isPlain) ? "" : "use letters, digits, - and _";
}

void Describe(CLI::App& command, Options& options) {
    command.set_version_flag("--version", std::string(Rules::GameVersion()));
    command.add_option("--server", options.server,
                       "The address that morvask-server printed; without it this machine hosts");
    command
        .add_option("--profile", options.profile,
                    "Another player on this machine, with an account and settings of their own")
        ->check(CheckProfileName);
    command.add_option("--data", options.folder, "Where profiles and the local server keep their files")
        ->capture_default_str();
    command.add_flag("--touch", options.launch.touchControls, "Play with the on-screen controls");
    command.add_flag("--fullscreen", options.window.fullscreen, "Start on the whole screen; F11 switches");
    command.add_flag("--verbose", options.verbose, "Keep the log on");
    command.add_flag("--developer", options.developer, "Open the developer scene in place of the game");
}

// Without --server, the folder belongs to the machine and not to the profile, so games under
// different profiles on one data folder come to the same servers. An address that cannot be parsed
// is an error and does not fall back to hosting.
Result<Server::LocalServers> FindServers(const Options& options) {
    if (options.server.empty()) {
        return Server::HostOrJoin(options.folder / "server");
    }
    if (const auto address = Online::WebAddress::Parse(options.server)) {
        return Server::LocalServers{*address};
    }
    return Error{"--server wants the address that morvask-server printed: host:port/fingerprint"};
}

/// Turns the log off and prints only errors. A player who hosts the servers must learn of a full disk, for example.
std::unique_ptr<Log::Listener> ShowErrorsOnly() {
    Log::SetEnabled(false);
    return std::make_unique<Log::Listener>([](Log::Level level, std::string_view message) {
        if (level == Log::Level::Error) {
            fmt::print(stderr, "{}\n", message);
        }
    });
}

/// Locks the profile's folder against other running games. Two games would overwrite each other's files there, and a
/// guest whose sign-in is lost cannot return to his account.
Result<std::unique_ptr<FolderLock>> TakeProfile(const Options& options, const std::filesystem::path& folder) {
    using namespace std::chrono_literals;
    constexpr std::chrono::seconds LongestClosing = 5s;  // time for an earlier game to end after its window has closed
    // The error code keeps create_directories from throwing. Take is tried on the folder whatever
    // came of it.
    std::error_code toldByTheLock;
    std::filesystem::create_directories(folder, toldByTheLock);
    // A steady clock, so that setting the machine's time neither shortens nor prolongs the wait.
    const auto deadline = std::chrono::steady_clock::now() + LongestClosing;
    while (true) {
        Result<std::unique_ptr<FolderLock>> lock = FolderLock::Take(folder);
        // Only EWOULDBLOCK, which means that somebody else holds the lock, is worth waiting for. A
        // lock gained and every other failure leave the loop at once.
        if (lock || lock.Failure().code != EWOULDBLOCK) {
            return lock ? std::move(*lock) : nullptr;  // where folders cannot be locked, the game runs without a lock
        }
        // The time is checked after an attempt, so at least one is made. With pauses of 100 ms, 5
        // s allow about 50 of them.
        if (std::chrono::steady_clock::now() > deadline) {
            return Error{fmt::format("it is open already. For another player than \"{}\", start it with --profile NAME",
                                     options.profile)};
        }
        std::this_thread::sleep_for(100ms);
    }
}

// Takes everything that can fail first, and builds the App last. The locals go in reverse order,
// so the App ends before the window and the sound devices, and the profile's lock is released
// after all of them.
Result<> Play(const Options& options) {
    const std::filesystem::path profile = options.folder / "profiles" / options.profile;
    const Result<std::unique_ptr<FolderLock>> lock = TakeProfile(options, profile);
    // This tests the Result and not the pointer inside it: a null lock from TakeProfile is a
    // success, and the game goes on.
    if (!lock) {
        return lock.Failure();
    }
    // Find the servers before the window opens. If another game is still starting or stopping them, this takes a while,
    // and the window would stay black.
    const Result<Server::LocalServers> servers = FindServers(options);
    if (!servers) {
        return servers.Failure();
    }
    const auto window = Window::Open(options.window);
    if (!window) {
        return window.Failure();
    }
    // Opened before the App, because the mixer gets plain pointers to both, and these must outlive
    // it.
    const auto speakers = SoundDevice::OpenSpeakers();
    const auto microphone = Microphone::OfMachine();

    const SystemClock clock;
    DesktopDevice device;
    App app({.clock = clock,
             .device = device,
             .storageFolder = profile,
             .seed = std::random_device()(),
             .version = std::string(Rules::GameVersion())});
    const App::Scope scope(app);
    // Missing speakers do not stop the start. The message is logged as an error so that it is
    // printed without --verbose too.
    if (speakers) {
        app.Shared<AudioMixer>().SetDevice(speakers->get());
    } else {
        Log::Error("There is no sound device, so the game is silent");
    }
    app.Shared<AudioMixer>().SetMicrophone(microphone.get());
    app.Provide<LaunchOptions>(options.launch);
    app.Provide<CloudServices>(app, servers->address, Online::MakeTlsConnector());
    Content::InstallGame(app);
    app.RunInBackground(Content::PlanWarmUp());
    // The developer scene is added here only when it is asked for, and must be added before it can
    // be loaded by its name.
    if (options.developer) {
        app.GetScenes().Add(Content::DeveloperScene());
        app.GetScenes().Load(Content::DeveloperSceneName);
    } else {
        app.GetScenes().Load(GameValues::PRIMARY_SCENE);
    }

    RunUntilQuit(app, **window);
    return {};
}

/// Prints the message. If the game was started from the desktop, where nobody sees a terminal, also shows it in a
/// window.
void Complain(const std::string& message) {
    fmt::print(stderr, "{}\n", message);
    // Both streams are checked, so that "2>file" in a terminal brings up no window: standard input
    // is still the terminal there.
    if (isatty(STDIN_FILENO) == 0 && isatty(STDERR_FILENO) == 0) {
        ShowMessageBox("Morvask 2", message);
    }
}

}  // namespace

// The try covers the whole body, so the locals are already destroyed when the handler runs. It
// prints with fprintf, which does not throw as fmt::print can.
int main(int argumentCount, char** arguments) try {
    LimitSpareMemory();
    SoundDevice::FollowHeadsets();
    Options options;
    CLI::App command("Morvask 2, an online shooter");
    Describe(command, options);
    // The macro returns from main by itself after --help, --version or a wrong argument, so
    // nothing below runs then.
    CLI11_PARSE(command, argumentCount, arguments);
    Log::SetVerbose(options.verbose);
    // Held to the end of main, so that errors are printed during all of Play. With --verbose it is
    // null and the log stays on.
    const auto errors = options.verbose ? nullptr : ShowErrorsOnly();
    // Compared with fresh Options, so that the default name is written in one place. "--profile
    // second" gives the title "Morvask 2 - second".
    if (options.profile != Options().profile) {
        options.window.title += " - " + options.profile;
    }

    if (const Result<> played = Play(options); !played) {
        Complain("Morvask 2 cannot start: " + played.Failure().message);
        return EXIT_FAILURE;
    }
    return EXIT_SUCCESS;
} catch (const std::exception& failure) {
    std::fprintf(stderr, "Morvask 2 has stopped: %s\n", failure.what());
    return EXIT_FAILURE;
}
