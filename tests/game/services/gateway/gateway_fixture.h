/*
 * Lets gateway tests play one player against a running server without a user interface.
 * BareSignInScreen turns the gateway's events and screen calls into one outcome text; Gateway
 * raises the event or call that begins a step and runs the world until that text is filled. The
 * App scope, the screen and the managers belong together, so a restart renews the scope and screen
 * before the sign-in is opened again. Balances and records are set and read on the server itself,
 * past the player's link.
 */
#pragma once

#include <gtest/gtest.h>

#include "game/base/framework/events.h"
#include "game/services/cloud/database.h"
#include "game/services/gateway/auth_manager.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/record/user_data.h"
#include "server/host/host.h"
#include "support/playtest/playtest.h"

namespace Testing {

using namespace Engine;
using namespace Kestrum;
using namespace Kestrum::Morvask2;

/// A sign-in screen without pictures: it notes what the gateway wants the player to see next.
class BareSignInScreen final : public SignInScreen {
public:
    // Holds just the latest outcome, each one replacing the last; empty means that nothing has
    // been shown yet.
    std::string outcome;
    // Kept when the connection window opens, so that a test can confirm it later.
    std::function<void()> confirmWindow;

    void OnCreate() override {
        agreementsAccept = agreementsVersion = true;
        Events& events = Events::Get();
        events.AccountProcessSetup2.Add(this, [this] { outcome = "character"; });
        events.UserDidntComplateAccount.Add(this, [this] { outcome = "character again"; });
        events.AccountProcessCompleted.Add(this, [this] { outcome = "new account"; });
        events.UserDataDownloaded.Add(this, [this] { outcome = "menu"; });
        events.ResetMailSentSucces.Add(this, [this] { outcome = "mail sent"; });
        events.UsernameError.Add(this, [this](int code) { Note("name error", code); });
        events.ThirdPartyAuthError.Add(this, [this](int code) { Note("guest error", code); });
        events.LoginError.Add(this, [this](int code) { Note("login error", code); });
        events.SignupError.Add(this, [this](int code) { Note("signup error", code); });
        events.ResetMailSentError.Add(this, [this](int code) { Note("mail error", code); });
    }

    void SetLoading(bool, const std::string&) override {}
    // Hiding the methods empties the outcome, so Settled goes on waiting for what follows.
    void SetSignInMethods(bool state) override { outcome = state ? "methods" : ""; }
    void SetInitFaild(bool, MainInitFaild type) override { Note("start-up error", static_cast<int>(type)); }
    void SetAuthFaild(bool, DBGetDataFaild type) override { Note("data error", static_cast<int>(type)); }
    void SetUpdateRequiredPanel(bool) override { outcome = "update"; }
    void GameShoutDown() override { outcome = "shutdown"; }
    void OpenAgreementsUpdateNotice() override { outcome = "agreements"; }
    void SetAccountBlockPanel(std::int64_t until) override { Note("ban", until); }
    void SetAccountDeletePanel(std::int64_t) override { outcome = "deletion"; }
    void RestoreUsernameInput() override { outcome = "name input"; }
    void OpenNetworkConnection(std::function<void()> confirmed) override {
        outcome = "no internet";
        confirmWindow = std::move(confirmed);
    }

private:
    // Joins text and number, so error 14 at login becomes "login error 14".
    void Note(const std::string& what, std::int64_t number) { outcome = what + " " + std::to_string(number); }
};

/// One player's gateway against the real server. That player's App is the current one.
class Gateway : public testing::Test {
protected:
    Gateway() { Enter(); }

    static DBManager& Db() { return *DBManager::Instance(); }
    static AuthManager& Auth() { return *AuthManager::Instance(); }
    static UserData& User() { return *UserData::Instance(); }

    /// Returns what the screen is told to show next.
    std::string Outcome() {
        // Drops what an earlier step left. An outcome set during the call just before is dropped
        // too, so this suits steps that answer only once the world runs on.
        screen->outcome.clear();
        return Settled();
    }
    /// Restarts the game and runs its start-up.
    std::string Launch() {
        // The scope on the App is ended before the restart; Enter then opens one on what GetApp()
        // returns afterwards, with an empty new screen.
        scope.reset();
        player.Restart();
        Enter();
        return OpenSignIn();
    }
    std::string OpenSignIn() {
        // An outcome already on the screen is not cleared here, unlike in Outcome().
        Events::Get().AuthSceneOpened.Call();
        return Settled();
    }
    /// Takes a new guest from the sign-in methods to the open menu, and returns its id.
    std::string Enlist(const std::string& name) {
        // EXPECT is used because a function that returns a value cannot contain a fatal ASSERT.
        EXPECT_EQ(OpenSignIn(), "methods");
        Auth().ContinueWithQuest();
        EXPECT_EQ(Outcome(), "character");
        Db().CreateSecondDatabase(name);
        EXPECT_EQ(Outcome(), "new account");
        Events::Get().MainMenuOpened.Call();
        world.RunFor(500ms);
        return User().GetUserId();
    }

    template <class T>
    T Await(const Future<T>& answer) {
        // Waits at most 60 seconds. The cast lets the same body serve a T of void.
        world.RunUntil([&] { return answer.IsReady(); }, 60s);
        return static_cast<T>(answer.Get());
    }
    template <class T>
    T Await(Task<T> task) {
        return Await<T>(App::Current().Start(std::move(task)));
    }

    Server::Cloud::CloudServer& Server() { return *world.Servers().RunningCloud(); }
    // Writes to the server directly, so it works while the player's link is slow or cut. A null
    // value removes the entry.
    void Put(const Cloud::Path& path, Json value) { ASSERT_TRUE(Server().Set(path, std::move(value))); }
    Json Stored(const Cloud::Path& path) { return Server().Read(path)->Value(); }

    Playtest world;
    // Initialised from world, which therefore has to be declared first.
    Player& player = world.AddPlayer("phone", {.loadsFirstScene = false});
    Ref<BareSignInScreen> screen;

private:
    void Enter() {
        scope.emplace(player.GetApp());
        // The screen is put in place before the manager is first asked for and before any event
        // can call for it.
        screen = CreateEntity(SignInScreen::EntityName).Add<BareSignInScreen>();
        Db();
    }
    std::string Settled() {
        world.RunUntil([&] { return !screen->outcome.empty(); }, 60s);
        return screen->outcome;
    }

    // Declared last, so that it is destroyed first, while the player and world it refers to still
    // exist.
    std::optional<App::Scope> scope;
};

}  // namespace Testing
