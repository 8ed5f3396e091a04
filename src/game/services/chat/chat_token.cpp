/*
 * Requests a chat token from a cloud function, with a room pass if the channel is the player's
 * current room.
 */
#include "game/services/chat/chat_token.h"

#include "game/services/cloud/cloud_services.h"
#include "online/replication/relay_service.h"
#include "rules/server_functions.h"

namespace Kestrum::Comms {

Task<Result<std::string>> RequestChatToken(std::string channel) {
    Online::RelayService& relay = Online::Relay();
    // InRoom comes first so that CurrentRoom is dereferenced only inside a room.
    const bool isOwnRoom = relay.InRoom() && relay.CurrentRoom()->name == channel;
    const std::string pass = isOwnRoom ? co_await relay.RequestRoomPass() : "";
    Online::Cloud::Client& cloud = Morvask2::CloudServices::Get().client;
    const Result<Online::Cloud::Snapshot> answer =
        co_await cloud.Call(Rules::ServerFunctions::RequestChatToken, {{"channel", channel}, {"pass", pass}});
    // The cloud's failure goes to the caller unchanged.
    if (!answer) {
        co_return answer.Failure();
    }
    co_return answer->Text();
}

}  // namespace Kestrum::Comms
