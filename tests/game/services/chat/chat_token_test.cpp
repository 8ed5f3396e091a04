/*
 * Checks room chat end to end: two players in one room sign in to the chat service with tokens
 * requested from the cloud, join the room's channel, and one reads what the other writes. The
 * joining coroutine is started inside each player's App, because it takes its settings and user
 * from the current instances. The test body keeps the world running until each coroutine is done.
 */
#include "game/services/chat/chat_token.h"

#include "game/services/gateway/db_manager.h"
#include "game/services/record/user_data.h"
#include "online/voice/chat_service.h"
#include "support/playtest/room_steps.h"

namespace Testing {
namespace {

using namespace Engine;
using namespace Kestrum;
using namespace Online::Chat;

/// With the settings and tokens that the game gets from the cloud.
Task<Ref<ChannelSession>> JoinRoomChat(std::string room) {
    const Ref<Morvask2::DBManager> db = Morvask2::DBManager::Instance();
    const Ref<Morvask2::UserData> user = Morvask2::UserData::Instance();
    auto& chat = App::Current().Shared<Online::ChatService>();
    chat.Initialize();
    const Ref<LoginSession> login =
        chat.GetLoginSession({db->VTokenIssuer, user->GetUserId(), db->VDomain, user->GetUsername()});
    const Result<std::string> signInToken = co_await Comms::RequestChatToken();
    // Results are dropped here and at BeginConnect, so a failed step shows only when the caller
    // looks at AudioState().
    std::ignore = co_await login->BeginLogin(db->VServer, signInToken.ValueOr(""));
    const Ref<ChannelSession> channel = login->GetChannelSession({db->VTokenIssuer, room, db->VDomain});
    // Joining needs a second token, asked for with the room; the sign-in token was asked for
    // without one.
    const Result<std::string> joinToken = co_await Comms::RequestChatToken(room);
    std::ignore = co_await channel->BeginConnect(true, true, true, joinToken.ValueOr(""));
    co_return channel;
}

TEST(GameChat, TheMembersOfARoomReadEachOther) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    Player& hawk = world.PlayerInMenu("hawk");
    const std::string room = OpenRoom(world, wolf);
    EnterRoom(hawk, room);
    const auto join = [&](Player& player) {
        const auto joined = player.Inside([&] { return App::Current().Start(JoinRoomChat(room)); });
        world.RunUntil([&] { return joined.IsReady(); });
        return joined.Get();
    };
    const Ref<ChannelSession> wolfs = join(wolf);
    const Ref<ChannelSession> hawks = join(hawk);
    ASSERT_EQ(hawks->AudioState(), ConnectionState::Connected);
    // Hawk's session is connected, but wolf's learns of him separately, so the message waits until
    // wolf's side lists both.
    world.RunUntil([&] { return wolfs->Participants().size() == 2; });

    std::string heard;
    // Name and text go into one string, so a single comparison checks the sender as well.
    hawks->messageAdded.Add(
        nullptr, [&](const ChannelMessage& message) { heard = message.sender->displayName + ": " + message.text; });
    wolfs->SendText("move out", "{}", "a");
    world.RunUntil([&] { return !heard.empty(); });
    EXPECT_EQ(heard, "wolf: move out");
}

}  // namespace
}  // namespace Testing
