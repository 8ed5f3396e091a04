/*
 * Checks sign-up, sign-in, guests, sign-out, tokens and password resets by driving clients against
 * the server of a `world`, over a simulated and a real wire. A client's name is also its folder,
 * so to Quit it and make another of the same name plays a restart of the program, and two at once
 * share one stored sign-in. Await and CodeOf wait for the outcome of a request, and Must insists
 * on success. StopServer, StartServer and the world's clock play outages and the passing of time.
 */
#include <set>

#include "engine/core/files.h"
#include "engine/core/log.h"
#include "online/cloud/both_wires.h"
#include "online/transport/secrets.h"
#include "server/cloud/sqlite.h"
#include "support/basics/expected_errors.h"

namespace {

using namespace std::chrono_literals;
using namespace Online::Cloud;
using Testing::Must;

ON_BOTH_WIRES(CloudAccounts);

// Joins the files in whatever order the directory gives them, so the result is good for searching
// and not for comparing.
std::string ContentOfAllFiles(const std::filesystem::path& folder) {
    std::string content;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        content += entry.is_regular_file() ? Must(Engine::ReadFile(entry.path())) : "";
    }
    return content;
}

/// Takes the one spooled mail and returns the token in its link.
std::string TakeResetToken(const Testing::CloudWorld& world) {
    const std::filesystem::path spool = world.settings.folder / "mail";
    const std::string mail = ContentOfAllFiles(spool);
    std::filesystem::remove_all(spool);
    const std::string link = fmt::format("https://{}/reset?token=", world.address.HostAndPort());
    return mail.substr(mail.find(link) + link.size(), 64);
}

TEST_P(CloudAccounts, SignUpIsRememberedWithoutThePasswordOrTheNetwork) {
    std::string logged;
    const Engine::Log::Listener log([&](Engine::Log::Level, std::string_view message) { logged += message; });
    Client& first = world.NewClient("phone");
    const User user = Must(world.Await(first.SignUp("Wolf@Example.org", "hunter22")));
    EXPECT_EQ(user.email, "wolf@example.org");
    Must(world.Await(first.Set(Path("Private") / user.id, 7)));
    world.Quit(first);

    Client& again = world.NewClient("phone");
    // Nothing has been awaited yet, so this user can come from nothing but the stored file.
    ASSERT_TRUE(again.CurrentUser());
    EXPECT_EQ(again.CurrentUser()->id, user.id);
    EXPECT_EQ(Must(world.Await(again.Read(Path("Private") / user.id))).AsInt(), 7);

    const std::filesystem::path file = *std::filesystem::directory_iterator(world.folder.Path() / "phone");
    EXPECT_EQ(std::filesystem::status(file).permissions(), std::filesystem::perms(0600));
    const std::string secret = Engine::Json::parse(Must(Engine::ReadFile(file))).at("secret");
    const std::string onServer = ContentOfAllFiles(world.settings.folder) + logged;
    // This hit proves that the search covers the place where passwords are kept. Without it, the
    // two searches below could come up empty because they looked in the wrong files.
    EXPECT_NE(onServer.find("$argon2id$"), std::string::npos);
    EXPECT_EQ(onServer.find(secret), std::string::npos);
    EXPECT_EQ((ContentOfAllFiles(world.folder.Path()) + logged).find("hunter22"), std::string::npos);

    world.address.host = "elsewhere";
    world.address.fingerprint.clear();
    EXPECT_FALSE(world.NewClient("phone").CurrentUser()) << "a secret is for one server";
}

TEST_P(CloudAccounts, EachFailureHasItsCode) {
    Client& client = world.NewClient("phone");
    EXPECT_EQ(world.CodeOf(client.IdentityToken(true)), ErrorCode::BadSignIn);
    const User user = Must(world.Await(client.SignUp("wolf@example.org", "hunter22")));

    // The last address holds a line break, which could add a header to a mail that is sent to it.
    for (const char* email : {"", "wolf", "wolf@", "@example.org", "a@b", "a@b@c.d", "a@b..c", "a@b.c\nBcc: d.e"}) {
        EXPECT_EQ(world.CodeOf(client.SignUp(email, "hunter22")), ErrorCode::MalformedEmail) << email;
    }
    EXPECT_EQ(world.CodeOf(client.SignUp("WOLF@example.org", "another")), ErrorCode::EmailInUse);
    EXPECT_EQ(world.CodeOf(client.SignUp("hawk@example.org", "short")), ErrorCode::General);
    EXPECT_EQ(world.CodeOf(client.SignIn("hawk@example.org", "hunter22")), ErrorCode::UnknownEmail);
    EXPECT_EQ(world.CodeOf(client.SendPasswordReset("hawk@example.org")), ErrorCode::UnknownEmail);
    EXPECT_EQ(world.CodeOf(client.LinkEmail("hawk@example.org", "hunter22")), ErrorCode::AlreadyLinked);
    EXPECT_EQ(client.CurrentUser()->id, user.id);

    // A client that is already connected feels this at once. Its sign-in survives, since the token
    // request succeeds without a new one as soon as the account is enabled again.
    Must(world.server->SetAccountDisabled(user.id, true));
    EXPECT_EQ(world.CodeOf(client.Read("Open")), ErrorCode::Denied);
    EXPECT_EQ(world.CodeOf(client.IdentityToken(false)), ErrorCode::AccountDisabled);
    EXPECT_EQ(world.CodeOf(client.SignIn("wolf@example.org", "hunter22")), ErrorCode::AccountDisabled);
    Must(world.server->SetAccountDisabled(user.id, false));
    EXPECT_EQ(world.CodeOf(client.IdentityToken(true)), Success);

    // After five wrong passwords, even the right one is refused. In the simulation another client
    // still gets in, so the limit is not on the account alone.
    for (int attempt = 0; attempt < 5; ++attempt) {
        EXPECT_EQ(world.CodeOf(client.SignIn("wolf@example.org", "guessing")), ErrorCode::WrongPassword);
    }
    EXPECT_EQ(world.CodeOf(client.SignIn("wolf@example.org", "hunter22")), ErrorCode::TooManyAttempts);
    if (GetParam() == Testing::Wire::Simulated) {  // over the real wire, all clients have one address
        EXPECT_EQ(world.CodeOf(world.NewClient("owner").SignIn("wolf@example.org", "hunter22")), Success);
    }
    world.Quit(client);
    world.clock.Advance(5min);
    Client& later = world.NewClient("tablet");
    EXPECT_EQ(world.CodeOf(later.SignIn("Wolf@example.org", "hunter22")), Success);

    world.StopServer();
    EXPECT_EQ(world.CodeOf(later.SignInAsGuest()), ErrorCode::Unreachable);
}

TEST_P(CloudAccounts, TwoSignUpsAtOnceMakeOneAccount) {
    const auto first = world.NewClient("first").SignUp("wolf@example.org", "hunter22");
    const auto second = world.NewClient("second").SignUp("wolf@example.org", "hunter23");
    // Either request may win, so the codes are compared as a set. Two successes would shrink to a
    // set of one and fail the test.
    EXPECT_EQ((std::set{world.CodeOf(first), world.CodeOf(second)}), (std::set{Success, ErrorCode::EmailInUse}));
}

TEST_P(CloudAccounts, LinkedGuestKeepsItsId) {
    Client& guest = world.NewGuest("phone");
    const User before = *guest.CurrentUser();
    EXPECT_TRUE(before.IsGuest());
    Must(world.Await(guest.LinkEmail("Wolf@example.org", "hunter22")));
    EXPECT_EQ(guest.CurrentUser()->email, "wolf@example.org");
    EXPECT_EQ(Must(world.Await(world.NewClient("tablet").SignIn("wolf@example.org", "hunter22"))).id, before.id);
}

TEST_P(CloudAccounts, AGuestThatWasPutAsideComesBack) {
    Client& client = world.NewGuest("phone");
    const std::string guest = client.CurrentUser()->id;
    EXPECT_EQ(world.CodeOf(client.ResumeGuest()), ErrorCode::BadSignIn) << "none was put aside";

    // Signing up puts the guest aside, and signing out of the new account leaves it there for
    // ResumeGuest. The write to the guest's own path shows that the server accepts it, too.
    Must(world.Await(client.SignUp("wolf@example.org", "hunter22")));
    client.SignOut();
    EXPECT_EQ(Must(world.Await(client.ResumeGuest())).id, guest);
    EXPECT_EQ(world.CodeOf(client.Set(Path("Private") / guest, 1)), Success);

    // Keep puts the guest aside instead of giving it up, and this outlasts a restart. For a guest,
    // the plain SignOut at the end is final.
    client.SignOut(Client::Guest::Keep);
    world.Quit(client);
    Client& later = world.NewClient("phone");
    EXPECT_FALSE(later.CurrentUser());
    EXPECT_EQ(Must(world.Await(later.ResumeGuest())).id, guest);

    later.SignOut();
    EXPECT_EQ(world.CodeOf(later.ResumeGuest()), ErrorCode::BadSignIn) << "signed out for good";
}

TEST_P(CloudAccounts, AGuestOutlivesAServerThatHadLostItsData) {
    const std::string guest = world.NewGuest("phone").CurrentUser()->id;
    world.StopServer();
    // The server starts again with no data and does not know the guest's secret. Its refusals must
    // not make the client delete what it has stored, or the backup would come too late.
    std::filesystem::rename(world.settings.folder, world.folder.Path() / "backup");
    world.StartServer();
    Client& client = world.NewClient("phone");
    EXPECT_EQ(world.CodeOf(client.IdentityToken(true)), ErrorCode::BadSignIn);
    EXPECT_EQ(world.CodeOf(client.ResumeGuest()), ErrorCode::BadSignIn);
    world.Quit(client);

    world.StopServer();
    // The server without data has filled a folder of its own, and a rename cannot replace a folder
    // that has something in it.
    std::filesystem::remove_all(world.settings.folder);
    std::filesystem::rename(world.folder.Path() / "backup", world.settings.folder);
    world.StartServer();
    EXPECT_EQ(Must(world.Await(world.NewClient("phone").ResumeGuest())).id, guest);
}

TEST_P(CloudAccounts, EachConnectionBringsTheAccountsPresentAddress) {
    Must(world.Await(world.NewGuest("phone").LinkEmail("wolf@example.org", "hunter22")));
    Client& stale = world.NewGuest("tablet");
    const std::string id = stale.CurrentUser()->id;
    // Both tablets are the same guest, since the second starts from the first one's stored
    // sign-in. Linking through one leaves the other with an outdated user until it connects again.
    Client& other = world.NewClient("tablet");
    Must(world.Await(other.LinkEmail("hawk@example.org", "hunter22")));
    EXPECT_TRUE(stale.CurrentUser()->IsGuest());
    world.StopServer();
    world.StartServer();
    world.CodeOf(stale.Read("Open"));  // finds the link gone
    Must(world.Await(stale.Read("Open")));
    EXPECT_EQ(stale.CurrentUser()->email, "hawk@example.org");
}

TEST_P(CloudAccounts, AnAddressThatTheServerHasAlreadyIsFoundOut) {
    Client& client = world.NewGuest("phone");
    // The same guest links through another client, and `client` is not told. Its own attempt is
    // refused, but brings it the address.
    Must(world.Await(world.NewClient("phone").LinkEmail("wolf@example.org", "hunter22")));
    EXPECT_TRUE(client.CurrentUser()->IsGuest());
    EXPECT_EQ(world.CodeOf(client.LinkEmail("wolf@example.org", "hunter22")), ErrorCode::AlreadyLinked);
    EXPECT_EQ(client.CurrentUser()->email, "wolf@example.org");

    Client& tablet = world.NewGuest("tablet");
    const auto one = tablet.LinkEmail("hawk@example.org", "hunter22");
    const auto other = world.NewClient("tablet").LinkEmail("hawk@example.org", "hunter22");
    // The server hashes both passwords at the same time, so either request can be the first.
    EXPECT_EQ((std::set{world.CodeOf(one), world.CodeOf(other)}),
              (std::set{Testing::CloudWorld::Success, ErrorCode::AlreadyLinked}));
}

TEST_P(CloudAccounts, ASignOutOutlastsTheServerAndTheProgram) {
    const std::filesystem::path phone = world.folder.Path() / "phone";
    enum class ProgramEnds { DuringBegin, AfterBegin, AfterSignOut };
    // In each round the server is down when the sign-out begins, so the client must keep a note of
    // it on disk and deliver it later. A round ends with an empty folder, so the next one gets a
    // new guest and a new id.
    for (const ProgramEnds end : {ProgramEnds::DuringBegin, ProgramEnds::AfterBegin, ProgramEnds::AfterSignOut}) {
        Client& client = world.NewGuest("phone");
        const std::string id = client.CurrentUser()->id;
        // The copy holds the guest's secret. At the end of the round it shows whether the server
        // itself has ended the sign-in.
        const std::filesystem::path copy = world.folder.Path() / ("thief" + id);
        std::filesystem::copy(phone, copy);
        world.StopServer();
        client.BeginSignOut(Client::Guest::Forget);
        if (end == ProgramEnds::AfterSignOut) {
            client.SignOut();
        }
        world.Quit(client);
        if (end == ProgramEnds::DuringBegin) {
            // Puts the sign-in back beside the note, as if the program had ended before deleting
            // it. This copy does not overwrite, so it would throw if BeginSignOut had left the
            // file in place.
            std::filesystem::copy(copy, phone);
        }

        world.StartServer();
        Client& later = world.NewClient("phone");
        EXPECT_FALSE(later.CurrentUser());
        // The answer has to come from the server, and by then the sign-out has been delivered as
        // well and the folder is empty.
        EXPECT_EQ(world.CodeOf(later.SendPasswordReset("nobody@example.org")), ErrorCode::UnknownEmail);
        EXPECT_TRUE(std::filesystem::is_empty(phone));
        EXPECT_EQ(world.CodeOf(world.NewClient("thief" + id).IdentityToken(true)), ErrorCode::BadSignIn);
        world.Quit(later);
    }
}

TEST_P(CloudAccounts, ASignInThatCannotBeStoredIsToldAndTriedAgain) {
    Client& client = world.NewGuest("phone");
    const std::filesystem::path file = *std::filesystem::directory_iterator(world.folder.Path() / "phone");
    client.SignOut();
    // By this answer the sign-out has removed the file, which create_directories needs. A folder
    // with something in it then keeps a file from being written at that path.
    EXPECT_EQ(world.CodeOf(client.Read("Open")), ErrorCode::Denied);
    std::filesystem::create_directories(file / "in the way");
    int complaints = 0;
    client.signInNotStored.Add(nullptr, [&] { ++complaints; });
    const std::string guest = Must(world.Await(client.SignInAsGuest())).id;
    EXPECT_EQ(complaints, 1);

    std::filesystem::remove_all(file);
    // Ten seconds later the client tries again, and it has stored the guest by the time the read
    // is answered. The new client proves it by knowing the user from the file alone.
    world.clock.Advance(10s);
    Must(world.Await(client.Read("Open")));
    EXPECT_EQ(world.NewClient("phone").CurrentUser()->id, guest);
    EXPECT_EQ(complaints, 1);
}

TEST_P(CloudAccounts, ASignInThatCannotBeReadIsNotOverwritten) {
    Client& before = world.NewGuest("phone");
    const std::string guest = before.CurrentUser()->id;
    world.Quit(before);
    const std::filesystem::path file = *std::filesystem::directory_iterator(world.folder.Path() / "phone");
    const std::filesystem::path kept = world.folder.Path() / "kept";
    std::filesystem::rename(file, kept);
    // A folder of that name exists but cannot be read as a file. The client must not take this for
    // an absent sign-in, or a new guest would replace the stored one.
    std::filesystem::create_directory(file);

    const Testing::ExpectedErrors named(file.string());
    Client& client = world.NewClient("phone");
    EXPECT_EQ(world.CodeOf(client.SignInAsGuest()), ErrorCode::LockedSignIn);
    EXPECT_EQ(world.CodeOf(client.SignUp("wolf@example.org", "hunter22")), ErrorCode::LockedSignIn);
    std::filesystem::remove(file);
    std::filesystem::rename(kept, file);
    // The file is readable again. This call still fails, but it finds the stored guest, who
    // becomes the current user in place of a new one.
    EXPECT_EQ(world.CodeOf(client.SignInAsGuest()), ErrorCode::LockedSignIn);
    ASSERT_TRUE(client.CurrentUser());
    EXPECT_EQ(client.CurrentUser()->id, guest);
    EXPECT_EQ(world.CodeOf(client.IdentityToken(true)), Success);
}

TEST_P(CloudAccounts, RequestsRunAsTheUserWhoMadeThem) {
    Client& client = world.NewClient("phone");
    const Path own = Path("Private") / Must(world.Await(client.SignUp("wolf@example.org", "hunter22"))).id;
    // Nothing is awaited until the three writes are made, and each keeps the user of its moment.
    // The first writes 1, the second is denied, and the third waits for the sign-in and adds 10,
    // which gives 11. Had the second been let through, it would be 12.
    const auto beforeSignOut = client.Set(own, 1);
    client.SignOut();
    EXPECT_FALSE(client.CurrentUser());
    const auto asNobody = client.Set(own, 2);
    client.SignIn("wolf@example.org", "hunter22");
    const auto behindTheHash = client.Set(own, Increment(10));
    EXPECT_EQ(world.CodeOf(beforeSignOut), Success);
    EXPECT_EQ(world.CodeOf(asNobody), ErrorCode::Denied);
    EXPECT_EQ(world.CodeOf(behindTheHash), Success);
    EXPECT_EQ(world.Stored(own), 11);

    // The sign-out overtakes the answer, which must then neither sign the client in nor leave a
    // sign-in on disk.
    const auto overtaken = client.SignInAsGuest();
    client.SignOut();
    EXPECT_NE(world.CodeOf(overtaken), Success);
    EXPECT_FALSE(client.CurrentUser());
    EXPECT_FALSE(world.NewClient("phone").CurrentUser());
}

TEST_P(CloudAccounts, TokensAreVerifiedWithThePublicKeyAlone) {
    using Verdict = TokenCheck::Verdict;
    Client& client = world.NewGuest("phone");
    const std::string userId = client.CurrentUser()->id;
    // The server writes this value when the connection ends. Its absence at the end of the test
    // proves that no token request has reconnected.
    Must(world.Await(client.SetOnDisconnect("Open/gone", true)));
    const TokenVerifier verifier = TokenVerifier::FromText(world.server->TokenVerifier().ToText()).value();
    const std::int64_t now = world.clock.UnixMilliseconds();

    const std::string token = Must(world.Await(client.IdentityToken(false)));
    EXPECT_EQ(verifier.Verify(token, now).verdict, Verdict::Valid);
    EXPECT_EQ(verifier.Verify(token, now).claims.userId, userId);
    EXPECT_FALSE(verifier.Verify(token, now).claims.banned);
    EXPECT_EQ(verifier.Verify(token, now + 3'600'000).verdict, Verdict::Expired);
    EXPECT_EQ(TokenSigner(Online::NewSecret()).Verifier().Verify(token, now).verdict, Verdict::Invalid);
    // Changes a '1' to '2' and any other character to '1', so a forgery always differs from the
    // token. The shortened tokens begin with the empty one.
    for (std::size_t i = 0; i < token.size(); i += 3) {
        std::string forged = token;
        forged[i] = forged[i] == '1' ? '2' : '1';
        EXPECT_EQ(verifier.Verify(forged, now).verdict, Verdict::Invalid) << i;
        EXPECT_EQ(verifier.Verify(token.substr(0, i), now).verdict, Verdict::Invalid) << i;
    }

    // A ban does not reach a token that has been issued. Asked with false, the client hands out
    // the one it has, and with true it fetches a new one, which has the ban in its claims.
    Must(world.server->Set(Path("Banned") / userId, true));
    EXPECT_EQ(Must(world.Await(client.IdentityToken(false))), token);
    EXPECT_TRUE(verifier.Verify(Must(world.Await(client.IdentityToken(true))), now).claims.banned);
    EXPECT_EQ(world.Stored("Open/gone"), nullptr) << "a refresh keeps the connection";
}

TEST_P(CloudAccounts, ResetLinkWorksOnceAndEndsOtherSignIns) {
    // The reset meets three clients: one that is connected, one that has a stored sign-in but is
    // not running, and an owner who is not signed in at all.
    Client& thief = world.NewClient("thief");
    Must(world.Await(thief.SignUp("wolf@example.org", "hunter22")));
    Client& asleep = world.NewClient("asleep");
    Must(world.Await(asleep.SignIn("wolf@example.org", "hunter22")));
    world.Quit(asleep);
    Client& owner = world.NewClient("owner");

    Must(world.Await(owner.SendPasswordReset("wolf@example.org")));
    const std::string stale = TakeResetToken(world);
    world.clock.SkipCalendar(1h);
    EXPECT_EQ(world.Request({"POST", "/reset", "password=new+secret&token=" + stale}).status, 410);

    Must(world.Await(owner.SendPasswordReset("wolf@example.org")));
    const std::string token = TakeResetToken(world);
    EXPECT_NE(world.Request({"GET", "/reset?token=" + token}).body.find("<form"), std::string::npos);
    EXPECT_NE(world.Request({"GET", "/reset?language=tr&token=" + token}).body.find("Yeni şifre"), std::string::npos);
    EXPECT_EQ(world.Request({"GET", "/reset?token=%3Cscript%3E"}).body.find("script"), std::string::npos);
    // A password that is too short does not use up the link. In the next form, "+" stands for a
    // space and "%21" for "!", which makes the password "new secret!".
    EXPECT_EQ(world.Request({"POST", "/reset", "password=short&token=" + token}).status, 400);
    EXPECT_EQ(world.Request({"POST", "/reset", "password=new+secret%21&token=" + token}).status, 200);
    EXPECT_EQ(world.Request({"POST", "/reset", "password=once+more&token=" + token}).status, 410);

    // The connected client loses its user at once. The one that slept learns of it at its first
    // request, with a code of its own.
    EXPECT_EQ(world.CodeOf(thief.Read("Open")), ErrorCode::Denied);
    EXPECT_FALSE(thief.CurrentUser());
    EXPECT_EQ(world.CodeOf(world.NewClient("asleep").IdentityToken(true)), ErrorCode::ExpiredSignIn);
    EXPECT_EQ(world.CodeOf(owner.SignIn("wolf@example.org", "hunter22")), ErrorCode::WrongPassword);
    EXPECT_EQ(world.CodeOf(owner.SignIn("wolf@example.org", "new secret!")), Success);
}

/// Anyone can have a mail sent to anybody's address, so a new link must not end the earlier ones.
TEST_P(CloudAccounts, ResetLinksStayGoodUntilOneIsUsed) {
    Client& owner = world.NewClient("owner");
    Must(world.Await(owner.SignUp("wolf@example.org", "hunter22")));
    std::vector<std::string> tokens;
    // The mails go out at 0, 25 and 50 minutes, and the clock ends at 75. The links are then 75,
    // 50 and 25 minutes old, and the first has outlived the hour that a link can last at most.
    for (int mail = 0; mail < 3; ++mail) {
        Must(world.Await(world.NewClient("stranger").SendPasswordReset("wolf@example.org")));
        tokens.push_back(TakeResetToken(world));
        world.clock.SkipCalendar(25min);
    }
    const auto answerTo = [&](const std::string& token) {
        return world.Request({"POST", "/reset", "password=new+secret&token=" + token}).status;
    };

    // Earlier versions kept one link for each user, in another table.
    world.StopServer();
    {
        // Moves links to the old table while the server is stopped. The two oldest are selected,
        // but the key is the user, so the second replaces the first there. The DELETE therefore
        // takes the second alone out of `reset_links`.
        Server::Cloud::Sqlite database(world.settings.folder / Server::Cloud::Layout::Database, true);
        database.ExecuteScript(R"(
            CREATE TABLE resets (user_id TEXT PRIMARY KEY, digest TEXT UNIQUE, expires_at INTEGER NOT NULL);
            INSERT OR REPLACE INTO resets SELECT user_id, digest, expires_at FROM reset_links ORDER BY expires_at LIMIT 2;
            DELETE FROM reset_links WHERE digest IN (SELECT digest FROM resets);)");
    }
    world.StartServer();
    // The first link is too old. The second works because the server still honours what was in the
    // old table, and its use ends the third, which was young enough and unused.
    EXPECT_EQ(answerTo(tokens[0]), 410);
    EXPECT_EQ(answerTo(tokens[1]), 200);
    EXPECT_EQ(answerTo(tokens[2]), 410);
}

}  // namespace
