// Accounts with an e-mail address.

#include "engine/core/files.h"
#include "online/transport/simulated_web.h"
#include "sign_in_journey.h"

namespace Testing {
namespace {

constexpr const char* Mail = "hawk@example.org";

// Returns only when the start screen offers the mail sign-in again, so a caller can check the
// server or sign in right away.
void SignOut(Player& player) {
    player.Tap("settings");
    player.Tap("Sign out");
    player.Tap("Confirm");
    player.WaitToTap("authWithMail");
}

/// Sends the form behind the link of the one spooled mail as a browser would, and returns the answer's status.
int ChooseNewPassword(Playtest& world, const std::string& password) {
    constexpr std::string_view TokenMark = "token=";
    constexpr std::size_t TokenLength = 64;
    // Takes the folder's first entry, so a mail must already lie there. Both callers first wait
    // for the message that the link is on its way.
    const std::string mail = *ReadFile(*std::filesystem::directory_iterator(world.ServerFolder() / "mail"));
    // Cuts out 6 + 64 = 70 characters, the mark included, so the result already is the form's
    // first field and only "&password=" has to follow. The password is added unencoded and should
    // therefore be plain letters and digits.
    const std::string token = mail.substr(mail.find(TokenMark), TokenMark.size() + TokenLength);
    const auto browser = Online::MakeSimulatedConnector(world.network, "browser");
    const auto exchange =
        browser->Request(world.Servers().Address(), {"POST", "/reset", token + "&password=" + password});
    // The exchange needs both sides to move: the world runs the server, and Poll lets the browser
    // take in the answer.
    world.RunUntil([&] {
        browser->Poll();
        return exchange->IsDone();
    });
    return exchange->TakeResponse().value().status;
}

TEST_F(SignInJourney, ARegistrationSurvivesAQuitATakenNameAndAWrongPassword) {
    // Leaves an account that owns the name "wolf", to show below that a name stays taken while its
    // player is away.
    world.PlayerInMenu("wolf").Quit();
    Player& player = world.AddPlayer("phone");
    player.AcceptAgreements();
    // Five characters, one fewer than allowed.
    player.Register(Mail, "short");
    EXPECT_TRUE(player.Sees("at least 6 characters"));
    // Only the first field is typed anew. The repeated password still reads "short", hence the
    // mismatch.
    player.Type("authPassword", "hunter22");
    player.Tap("Create account");
    EXPECT_TRUE(player.Sees("do not match"));
    Picture(player, "register");
    player.Type("authPasswordAgain", "hunter22");
    player.Press(Key::Enter);
    player.WaitToSee("Create your soldier");

    // Quits between the registration and the creation of the soldier. The account has no character
    // yet, so the next start must lead back to the creation without asking for the password.
    player.Restart();
    player.WaitToTap("Face 2");
    player.Tap("Face 2");
    player.CreateCharacter("wolf");
    player.WaitToSee("That name is taken");
    player.CreateCharacter("hawk");
    WaitForMenu(world, player);
    const std::string userId = RecordOf(player).GetUserId();
    // The path is built while the player is signed in and used again after the sign-out, when the
    // same entry must read Offline.
    const Path presence = PathOf(player, UserTree::IsOnline);
    EXPECT_EQ(Stored(world, presence).AsInt(), Rules::InMenu);

    SignOut(player);
    EXPECT_EQ(Stored(world, presence).AsInt(), Rules::Offline);
    player.SignIn(Mail, "hunter23");
    player.WaitToSee("Wrong password");
    Picture(player, "wrong_password");
    // Only the password is corrected, so the form must have kept the address after the refusal.
    player.Type("authPassword", "hunter22");
    player.Tap("Sign in");
    WaitForMenu(world, player);
    EXPECT_TRUE(player.Sees("hawk"));
    EXPECT_EQ(RecordOf(player).GetUserId(), userId);
    EXPECT_EQ(RecordOf(player).characterDetails.GetFaceIndex(), 2);
}

TEST_F(SignInJourney, AForgottenPasswordIsReplacedThroughTheMail) {
    Player& owner = RegisteredInMenu(world, "old phone", Mail, "hawk");
    owner.Quit();

    Player& player = world.AddPlayer("new phone");
    player.AcceptAgreements();
    player.Tap("Sign in with e-mail");
    player.Tap("Forgot password?");
    player.Type("authMail", "nobody@example.org");
    player.Tap("Send link");
    player.WaitToSee("No such account");
    Picture(player, "reset");
    player.Type("authMail", Mail);
    player.Tap("Send link");
    player.WaitToSee("The link is on its way");
    Picture(player, "reset_sent");
    player.Tap("Back to sign-in");
    // Opening the form again must offer "Send link" anew and not the message about the mail
    // already sent.
    player.Tap("Forgot password?");
    player.WaitToTap("Send link");
    player.Tap("Back");
    player.Tap("Back");

    // Stops the test if the reset fails, since the sign-ins below would then prove nothing. The
    // old password must be refused before the new one is tried.
    ASSERT_EQ(ChooseNewPassword(world, "falcon33"), 200);
    player.SignIn(Mail, CommonPassword);
    player.WaitToSee("Wrong password");
    player.Type("authPassword", "falcon33");
    player.Tap("Sign in");
    WaitForMenu(world, player);
    EXPECT_TRUE(player.Sees("hawk"));
}

TEST_F(SignInJourney, APasswordResetTellsTheOtherDeviceThatItIsSignedOut) {
    Player& old = RegisteredInMenu(world, "old phone", Mail, "hawk");

    Player& player = world.AddPlayer("new phone");
    player.AcceptAgreements();
    player.Tap("Sign in with e-mail");
    player.Tap("Forgot password?");
    player.Type("authMail", Mail);
    player.Tap("Send link");
    player.WaitToSee("The link is on its way");
    ASSERT_EQ(ChooseNewPassword(world, "falcon33"), 200);
    // Nothing is tapped on the old phone: the news of the reset has to reach its running game by
    // itself.
    old.WaitToSee("You were signed out");
    Picture(old, "signed_out");
}

TEST_F(SignInJourney, TheFormWorksAgainAfterAProblemWithTheAccount) {
    Player& player = RegisteredInMenu(world, "phone", Mail, "hawk");
    const Path face = PathOf(player, UserTree::Face);
    SignOut(player);

    // Puts text where the face's number belongs, so the password is right but the account can't be
    // loaded.
    Store(world, face, "damaged");
    player.SignIn(Mail, CommonPassword);
    player.WaitToSee("(x154)");
    Picture(player, "account_problem");
    player.Tap("Back to sign-in");
    // Makes the entry a valid number again. The second sign-in goes through the same running game,
    // which must have got over the failed one.
    Store(world, face, 0);
    player.SignIn(Mail, CommonPassword);
    WaitForMenu(world, player);
}

}  // namespace
}  // namespace Testing
