#include "game/services/chat/main_chat_manager.h"

#include <algorithm>
#include <set>
#include <utility>

#include <fmt/format.h>

#include "engine/core/log.h"
#include "engine/core/waits.h"
#include "game/base/framework/events.h"
#include "game/services/chat/chat_token.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/record/user_data.h"
#include "game/services/settings/network_regions.h"
#include "online/replication/relay_service.h"
#include "online/voice/chat_service.h"
#include "rules/chat_channels.h"
#include "rules/game_values.h"
#include "rules/room_keys.h"

namespace Kestrum::Comms {
namespace {

using namespace Online::Chat;
using enum ChatSlot;
using Morvask2::DBManager;
using Morvask2::UserData;

namespace Names = Rules::ChatChannels;

constexpr std::array Slots{World, General, Operation, ChatSlot::Clan};
/// The pause between two attempts to join a channel again.
constexpr double RetrySeconds = 15;

/// The players whom the signed-in player has blocked or muted. The list outlives the chat manager, which is destroyed
/// after a long loss of the connection.
struct Silenced {
    std::string byUserId;
    std::set<std::string> writers;
    std::set<std::string> talkers;
};

bool HoldsThePlayer(const ChannelSession& session) {
    return std::ranges::any_of(session.Participants(), [](const ParticipantRef& who) { return who->isSelf; });
}

}  // namespace

void MainChatManager::OnCreate() {
    if (BecomeLastingInstance()) {
        Events& events = Events::Get();
        events.MainMenuOpened.Add(this, &MainChatManager::OnMainMenuOpen);
        events.MainMenuClosed.Add(this, &MainChatManager::LeaveMenuChannels);
        events.ChangeLocalClanData.Add(this, &MainChatManager::CheckClanState);
        events.OnUsernameChange.Add(this, &MainChatManager::TakeNewName);
        // A sign-out, a ban, a lost connection and a change of region all lead to the sign-in scene.
        events.AuthSceneOpened.Add(this, &MainChatManager::DestroyChatManager);
        Online::Relay().roomLeft.Add(this, [this] { LeaveChannel(Operation); });
        Start(StayConnected());

        const std::string& userId = UserData::Instance()->GetUserId();
        if (Silenced& silenced = Shared<Silenced>(); silenced.byUserId != userId) {
            silenced = {.byUserId = userId};
        }
    }
}

/// Tries to join lost channels again, because the chat's client does not restore a lost connection.
Task<> MainChatManager::StayConnected() {
    while (true) {
        co_await Delay(RetrySeconds);
        if (std::ranges::any_of(Slots,
                                [this](ChatSlot slot) { return IsOffered(slot) && At(slot).state == State::Absent; })) {
            ConnectUnlessOnOtherDevice();
        }
    }
}

/// Connects, unless the player has since signed in to the chat on another device. Otherwise the two devices would sign
/// each other out for ever. In a room, this device may still connect once, because the player needs its voice channel.
void MainChatManager::ConnectUnlessOnOtherDevice() {
    if (IsOnOtherDevice() && !(IsOffered(Operation) && std::exchange(At(Operation).mayTakeBack, false))) {
        stateChanged.Call();
    } else {
        Connect();
    }
}

void MainChatManager::OnMainMenuOpen() {
    Offer(World, fmt::format("{}{}", Names::World, Names::MainIndex));
    Offer(General, fmt::format("{}{}_{}", Names::General, Morvask2::NetworkRegions::GetRegionToke(), Names::MainIndex));
    CheckClanState();
    Connect();
}

/// Joins or leaves the clan's channel after a change of clan. The channel is open only while the menu shows.
void MainChatManager::CheckClanState() {
    const std::string& clanId = UserData::Instance()->GetClan();
    if (clanId.empty()) {
        LeaveChannel(ChatSlot::Clan);
    } else if (IsOffered(World)) {
        Offer(ChatSlot::Clan, clanId);
        ConnectUnlessOnOtherDevice();
    }
}

void MainChatManager::CreateOrJoinRoomChannel() {
    const Ref<const Online::Room> room = Online::Relay().CurrentRoom();
    if (!room) {
        return;
    }
    if (room->properties.Get<std::uint8_t>(Rules::RoomKeys::GAME_MODE) ==
        static_cast<int>(Morvask2::GameValues::GameMode::TDM)) {
        return;  // the enemy would hear
    }
    const bool hasVoice = room->properties.Get<std::uint8_t>(Rules::RoomKeys::VOICE_SUPPORT) == 1;
    if (At(Operation).name == room->name || !hasVoice || MayJoinVoice()) {
        Offer(Operation, room->name, hasVoice);
        Connect();
    }
}

/// Signs in to the chat again after a change of name. Otherwise other players would see the old name, which somebody
/// else may take.
void MainChatManager::TakeNewName() {
    if (!login || IsOnOtherDevice() || login->Account().displayName == UserData::Instance()->GetUsername()) {
        return;
    }
    connecting.Stop();
    for (const ChatSlot slot : Slots) {
        LoseChannel(slot);
    }
    login->Logout();
    Connect();
}

bool MainChatManager::MayJoinVoice() {
    Device& device = GetApp().GetDevice();
    const bool isChatOff = !DBManager::Instance()->VoiceState;
    if (isChatOff || device.HasPermission(Permission::Microphone) || std::exchange(PermissionsDenied, false)) {
        return true;
    }
    PermissionsDenied = !device.RequestPermission(Permission::Microphone);
    return !PermissionsDenied;
}

void MainChatManager::Offer(ChatSlot slot, std::string name, bool hasVoice) {
    if (At(slot).name != name) {
        LeaveChannel(slot);
        At(slot) = {.name = std::move(name), .hasVoice = hasVoice};
    }
}

void MainChatManager::Connect() {
    if (DBManager::Instance()->VoiceState) {
        for (Channel& channel : channels) {
            if (!channel.name.empty() && channel.state == State::Absent) {
                channel.state = State::Due;
            }
        }
        if (NextDue() && !connecting.IsRunning()) {
            connecting = Start(JoinDueChannels());
        }
    }
    stateChanged.Call();
}

std::optional<ChatSlot> MainChatManager::NextDue() const {
    const auto due = std::ranges::find(channels, State::Due, &Channel::state);
    return due == channels.end() ? std::nullopt : std::optional(Slots[due - channels.begin()]);
}

Task<> MainChatManager::JoinDueChannels() {
    const bool isSignedIn = co_await Login();
    while (const std::optional<ChatSlot> slot = NextDue()) {
        if (isSignedIn) {
            co_await JoinChannel(*slot);
        } else {
            LoseChannel(*slot);
        }
    }
}

Task<bool> MainChatManager::Login() {
    if (login && login->State() == LoginState::LoggedIn) {
        co_return true;
    }
    const Ref<DBManager> db = DBManager::Instance();
    const Ref<UserData> user = UserData::Instance();
    // GetCredentials may bring a new address, because the server may have been restarted.
    co_await db->GetCredentials();
    auto& client = GetApp().Shared<Online::ChatService>();
    client.Initialize();
    login = client.GetLoginSession({.issuer = db->VTokenIssuer,
                                    .name = user->GetUserId(),
                                    .domain = db->VDomain,
                                    .displayName = user->GetUsername()});
    const Result<std::string> token = co_await RequestChatToken();
    if (!token || !login) {
        Log::Warning("There is no token for the chat");
        co_return false;
    }
    const Result<> answer = co_await login->BeginLogin(db->VServer, *token);
    if (!answer) {
        Log::Warning("The sign-in to the chat failed: {}", answer.Failure().message);
    }
    co_return static_cast<bool>(answer);
}

Task<> MainChatManager::JoinChannel(ChatSlot slot) {
    Channel& channel = At(slot);
    channel.state = State::Joining;
    co_await EnterChannel(slot);
    const bool canMoveOn = (slot == World || slot == General) && !channel.name.ends_with(Names::OverflowIndex);
    if (canMoveOn && channel.session && std::ssize(channel.session->Participants()) >= ChannelCapacity) {
        login->DeleteChannelSession(std::exchange(channel.session, {}));
        channel.name.resize(channel.name.size() - Names::MainIndex.size());
        channel.name += Names::OverflowIndex;
        co_await EnterChannel(slot);
    }
    if (channel.state == State::Joining) {
        channel.state = channel.session ? State::Ready : State::Absent;
        stateChanged.Call();
    }
}

/// Joins a channel. Afterwards the slot has a session only if that has succeeded and the player has not left meanwhile.
Task<> MainChatManager::EnterChannel(ChatSlot slot) {
    const std::string name = At(slot).name;
    const Result<std::string> token = co_await RequestChatToken(name);
    if (At(slot).name != name || At(slot).state != State::Joining) {
        co_return;
    }
    if (!token || !login || login->State() != LoginState::LoggedIn) {
        Log::Warning("The chat's channel {} cannot be joined", name);
        co_return;
    }
    const AccountId& account = login->Account();
    const Ref<ChannelSession> session = login->GetChannelSession({account.issuer, name, account.domain});
    session->stateChanged.Add(this, [this, slot, session] {
        if (session->TextState() == ConnectionState::Disconnected) {
            LoseChannel(slot);
        }
    });
    session->messageAdded.Add(this,
                              [this, slot](const ChannelMessage& message) { OnTextMessageReceived(slot, message); });
    session->textRefused.Add(this, [this, slot](Online::Chat::Refusal reason) {
        if (reason == Online::Chat::Refusal::TooFast) {
            messageTooSoon.Call(slot);
        }
    });
    session->participantAdded.Add(this, [session](const ParticipantRef& member) {
        if (Shared<Silenced>().talkers.contains(member->accountName)) {
            session->SetLocalMute(member, true);
        }
    });
    At(slot).session = session;
    if (const Result<> answer = co_await session->BeginConnect(At(slot).hasVoice, true, true, *token); !answer) {
        Log::Warning("The chat's channel {} was not joined: {}", name, answer.Failure().message);
    }
    co_await Until([session] { return !session || HoldsThePlayer(*session); });
}

/// Closes a channel's session. If the player should still be in the channel, the next Connect joins it again.
void MainChatManager::LoseChannel(ChatSlot slot) {
    At(slot).state = State::Absent;
    if (const auto session = std::exchange(At(slot).session, {}); session && login) {
        login->DeleteChannelSession(session);
    }
    stateChanged.Call();
}

void MainChatManager::LeaveChannel(ChatSlot slot) {
    if (IsOffered(slot)) {
        At(slot).name.clear();
        LoseChannel(slot);
        log.Clear(slot);
        channelLeft.Call(slot);
    }
}

void MainChatManager::LeaveMenuChannels() {
    for (const ChatSlot slot : {World, General, ChatSlot::Clan}) {
        LeaveChannel(slot);
    }
}

void MainChatManager::Logout() {
    connecting.Stop();
    for (const ChatSlot slot : Slots) {
        LeaveChannel(slot);
    }
    if (login) {
        login->Logout();
    }
}

/// The next menu creates a new manager for the player who is then signed in.
void MainChatManager::DestroyChatManager() {
    StopRoutines();
    if (login) {
        MuteMicrophone(false);
        GetApp().Shared<Online::ChatService>().Uninitialize();
    }
    GetEntity().Destroy();
}

Ref<ChannelSession> MainChatManager::SessionOf(ChatSlot slot) const {
    return IsReady(slot) ? At(slot).session : Ref<ChannelSession>();
}

void MainChatManager::SendTextMessage(ChatSlot slot, std::string_view text, std::string_view applicationNamespace) {
    if (const auto session = SessionOf(slot)) {
        session->SendText(text, applicationNamespace, "a");
    }
}

void MainChatManager::OnTextMessageReceived(ChatSlot slot, const ChannelMessage& message) {
    const std::optional<MessageUserData> sender = MessageUserData::Read(message.applicationNamespace);
    if (sender && !Shared<Silenced>().writers.contains(message.sender->accountName)) {
        const ChatLine line{message.sender->accountName, message.sender->displayName, message.text, *sender};
        log.Add(slot, line);
        messageReceived.Call(slot, line);
    }
}

void MainChatManager::Block(const std::string& userId) {
    Shared<Silenced>().writers.insert(userId);
    MuteTalker(userId, true);
}

void MainChatManager::MuteTalker(const std::string& userId, bool muted) {
    std::set<std::string>& talkers = Shared<Silenced>().talkers;
    if (muted) {
        talkers.insert(userId);
    } else {
        talkers.erase(userId);
    }
    if (const Ref<ChannelSession>& session = At(Operation).session) {
        for (const ParticipantRef& member : session->Participants()) {
            if (member->accountName == userId) {
                session->SetLocalMute(member, muted);
            }
        }
    }
    talkerMuted.Call();
}

void MainChatManager::MuteMicrophone(bool muted) {
    isMicrophoneMuted = muted;
    GetApp().Shared<Online::ChatService>().MuteMicrophone(muted);
}

}  // namespace Kestrum::Comms
