#include <algorithm>

#include "engine/core/text.h"
#include "online/cloud/chat_token.h"
#include "online/cloud/room_pass.h"
#include "online/transport/secrets.h"
#include "rules/chat_channels.h"
#include "rules/clan_tree.h"
#include "server/cloud/game/functions.h"
#include "server/cloud/game/moderation.h"

namespace Server::Cloud::Functions {
namespace {

using Online::Cloud::ChatPermit;
using Online::Cloud::RoomPass;
namespace ChatChannels = Rules::ChatChannels;

/// Allows a player into a room's channel if he has the relay's pass for that room.
void AllowRoom(const Caller& caller, const std::string& room, const std::string& passText, ChatPermit& permit) {
    const std::string relayKey = caller.tree.Read(Path(Roots::Credentials) / "Relay" / "CloudKey").Text();
    const std::optional<Online::SealingKey> key = Online::SealingKeyFromText(relayKey);
    const std::optional<RoomPass> pass = key ? ReadRoomPass(caller.signer, *key, passText) : std::nullopt;
    Require(pass && pass->userId == caller.userId && pass->room == room && pass->expiresAt > caller.tree.Now(),
            Refused::NotAvailable);
    permit.channel = ChatChannels::RoomChannel(pass->realm, room);
    permit.allowsVoice = true;
    // The permit expires with the pass. If it expired later, it would overrule the news that the player has left the
    // room since. The relay's clock may be ahead, so the earlier time counts.
    permit.expiresAt = std::min(permit.expiresAt, pass->expiresAt);
}

}  // namespace

void RequestChatToken(Caller& caller) {
    Require(Engine::ToLower(caller.tree.Read(Path(Roots::Credentials) / "Voice" / "State").Text()) == "true",
            Refused::NotAvailable);
    const std::int64_t now = caller.tree.Now();
    ChatPermit permit{.userId = caller.userId,
                      .userName = caller.Read(UserTree::Username).Text(),
                      .mutedUntil = SanctionEnd(caller.Read(UserTree::Mute)),
                      .id = static_cast<std::int64_t>(Online::NewSeed()),
                      .expiresAt = now + Online::Cloud::PermitLifetime.count()};
    const std::string channel = caller.Text("channel");
    if (const std::string pass = caller.Text("pass"); !pass.empty()) {
        AllowRoom(caller, channel, pass, permit);
    } else if (ChatChannels::IsPublic(channel)) {
        permit.channel = ChatChannels::PublicChannel(channel);
    } else if (!channel.empty()) {
        const Path clan = Path(Roots::ClanDataPublic) / channel;
        Require(clan.IsValid() && caller.tree.Exists(clan / Rules::ClanTree::Members / caller.userId),
                Refused::NotAvailable);
        permit.channel = ChatChannels::ClanChannel(channel);
    }
    caller.answer = IssueChatToken(caller.signer, permit);
}

}  // namespace Server::Cloud::Functions
