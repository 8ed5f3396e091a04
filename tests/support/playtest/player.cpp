/*
 * Runs one game on a simulated device and works its screen as a person would. Launch builds a new
 * App around the device, storage folder and clock that belong to the player, and Quit destroys
 * that App while those stay. Waiting is handed to the Playtest, so the servers and the other
 * running games advance too. GetApp throws while no game runs.
 */
#include "support/playtest/player.h"

#include "content/scenes/install.h"
#include "engine/audio/audio_mixer.h"
#include "game/base/framework/launch_options.h"
#include "game/services/cloud/cloud_services.h"
#include "online/replication/relay_service.h"
#include "online/transport/simulated_datagram.h"
#include "online/transport/simulated_web.h"
#include "online/voice/chat_service.h"
#include "rules/versions.h"
#include "server/host/host.h"
#include "support/playtest/playtest.h"

namespace Testing {

using namespace Engine;
using namespace Kestrum::Morvask2;

namespace {

/// The world's time, with a calendar that may be wrong.
class DeviceClock final : public Clock {
public:
    // Both arguments are kept by reference: a later SetClockError shows at once in the running
    // game, and both must outlive this clock.
    DeviceClock(const Clock& world, const Duration& error) : world(world), error(error) {}

    Duration Now() const override { return world.Now(); }
    // Only the calendar is shifted, while Now stays true. With an error of 2 s this returns 2000
    // more than the world's calendar.
    std::int64_t UnixMilliseconds() const override { return world.UnixMilliseconds() + error / 1ms; }

private:
    const Clock& world;
    const Duration& error;
};

}  // namespace

// The clock must refer to the member this->setup, because the parameter of the same name may be a
// temporary that ends with the call. The member setup is declared before clock and so is ready in
// time.
Player::Player(Playtest& world, std::string name, const PlayerSetup& setup)
    : world(world),
      name(std::move(name)),
      setup(setup),
      clock(std::make_unique<DeviceClock>(world.clock, this->setup.clockError)) {
    device.info = setup.device;
}

Player::~Player() = default;

App& Player::GetApp() {
    if (!app) {
        throw std::logic_error(name + "'s game is not running");
    }
    return *app;
}

void Player::Step() {
    world.Step();
}

void Player::CheckOverflows() {
    ScreenUser::CheckOverflows();
    // All players share the world's proofreader, so labels read for one player are not news when
    // another shows them with the same path, text and width.
    world.proofreader.Read(GetApp(), VisibleLabels());
}

void Player::Launch() {
    // Each launch draws its own seed from the world, so a restarted game does not repeat the
    // random numbers of its last run.
    const std::uint64_t seed = world.NextSeed();
    app = std::make_unique<App>(AppSetup{.clock = *clock,
                                         .device = device,
                                         .storageFolder = storage.Path(),
                                         .seed = seed,
                                         .version = std::string(Rules::GameVersion()),
                                         .workerThreads = false});
    // The new App has to be the current one while its services and content are installed.
    const App::Scope scope(*app);
    world.network.Restore(name);
    app->Provide<LaunchOptions>(LaunchOptions{.touchControls = setup.touchControls});
    const std::shared_ptr<Online::WebConnector> connector =
        setup.connector ? setup.connector : Online::MakeSimulatedConnector(world.network, name);
    app->Provide<CloudServices>(*app, world.Servers().Address(), connector, seed);
    app->Provide<Online::RelayService>(*app, std::make_unique<Online::SimulatedDatagramNetwork>(world.network, name));
    app->Provide<Online::ChatService>(*app, std::make_unique<Online::SimulatedDatagramNetwork>(world.network, name));
    Content::InstallGame(*app);
    if (setup.loadsFirstScene) {
        app->GetScenes().Load(0);
    }
}

void Player::Quit() {
    app.reset();
}

void Player::Kill() {
    // Quit goes to the network as a callback, because calling it plainly would close the game in
    // good order and the servers would hear of it.
    world.network.Kill(name, [this] { Quit(); });
}

void Player::Restart() {
    // The old App must be gone first: Launch alone would build the new one before releasing the
    // old, and both would use the same storage folder for a while.
    Quit();
    Launch();
}

void Player::WaitToSee(std::string_view text, Duration limit, std::source_location where) {
    world.RunUntil([&] { return Sees(text); }, limit, where);
    CheckOverflows();
}

void Player::WaitForScene(std::string_view scene, Duration limit, std::source_location where) {
    world.RunUntil([&] { return GetApp().GetScenes().ActiveName() == scene; }, limit, where);
}

void Player::WaitToTap(std::string_view target, Duration limit, std::source_location where) {
    world.RunUntil([&] { return CanTap(target); }, limit, where);
}

void Player::AcceptAgreements() {
    // The guest button only shows that the screen is ready. It is not tapped, since the caller
    // chooses the way to sign in.
    WaitToTap("authGuest");
    Tap("authAcceptPrivacy box");
    Tap("authAcceptTerms box");
}

void Player::Register(std::string_view mail, std::string_view password) {
    WaitToTap("authWithMail");
    Tap("authWithMail");
    Tap("authRegister");
    Type("authMail", mail);
    Type("authPassword", password);
    Type("authPasswordAgain", password);
    Tap("authCreateAccount");
}

void Player::SignIn(std::string_view mail, std::string_view password) {
    WaitToTap("authWithMail");
    Tap("authWithMail");
    Type("authMail", mail);
    Type("authPassword", password);
    Tap("authSignIn");
}

void Player::CreateCharacter(std::string_view username) {
    WaitToTap("creationConfirm");
    Type("creationNameHint", username);
    Tap("creationConfirm");
}

bool Player::Hears(std::string_view sound) {
    // Part of a clip's name is enough, and case counts: "shot" also matches a clip named
    // "gunshot".
    return std::ranges::any_of(GetApp().Shared<AudioMixer>().PlayingSounds(), [&](const auto& playing) {
        return playing.clip->Name().find(sound) != std::string::npos;
    });
}

}  // namespace Testing
