#include "game/services/chat/main_chat_manager.h"

#include <algorithm>
#include <utility>

#include <fmt/format.h>

#include "engine/core/log.h"
#include "engine/core/waits.h"
#include "game/base/framework/events.h"
#include "game/services/chat/chat_token.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/record/user_data.h"
#include "game/services/settings/network_regions.h"
#include "online/voice/chat_service.h"
#include "rules/chat_channels.h"

namespace Kestrum::Comms {
namespace {

using namespace Online::Chat;
using Morvask2::DBManager;
using Morvask2::UserData;

namespace Names = Rules::ChatChannels;

constexpr std::array Slots{MainChatManager::World, MainChatManager::General};

std::string NameOf(MainChatManager::Slot slot, std::string_view index) {
    return slot == MainChatManager::World
               ? fmt::format("{}{}", Names::World, index)
               : fmt::format("{}{}_{}", Names::General, Morvask2::NetworkRegions::GetRegionToke(), index);
}

bool HoldsThePlayer(const ChannelSession& session) {
    return std::ranges::any_of(session.Participants(), [](const ParticipantRef& who) { return who->isSelf; });
}

}  // namespace

void MainChatManager::OnCreate() {
    if (BecomeLastingInstance()) {
        Events& events = Events::Get();
        events.MainMenuOpened.Add(this, &MainChatManager::OnMainMenuOpen);
        events.MainMenuClosed.Add(this, [this] {
            inMainMenu = false;
            LeaveGlobalChatChannels();
        });
        // Every way out of an account leads there: a sign-out, a ban, a lost link, another region.
        events.AuthSceneOpened.Add(this, &MainChatManager::DestroyChatManager);
    }
}

void MainChatManager::OnMainMenuOpen() {
    inMainMenu = true;
    Connect();
}

void MainChatManager::Connect() {
    const bool isComplete = std::ranges::all_of(channels, &Channel::isReady);
    if (inMainMenu && !isConnecting && !isComplete && DBManager::Instance()->VoiceState) {
        isConnecting = true;
        stateChanged.Call();
        Start(JoinGlobalChannels());
    }
}

Task<> MainChatManager::JoinGlobalChannels() {
    if (co_await Login()) {
        for (const Slot slot : Slots) {
            if (!IsReady(slot)) {
                co_await JoinChannel(slot);
            }
        }
    }
    isConnecting = false;
    stateChanged.Call();
}

Task<bool> MainChatManager::Login() {
    const Ref<DBManager> db = DBManager::Instance();
    const Ref<UserData> user = UserData::Instance();
    auto& client = GetApp().Shared<Online::ChatService>();
    client.Initialize();
    login = client.GetLoginSession({.issuer = db->VTokenIssuer,
                                    .name = user->GetUserId(),
                                    .domain = db->VDomain,
                                    .displayName = user->GetUsername()});
    // The menu may have closed and opened again during the last attempt.
    co_await Until([this] { return !login || login->State() != LoginState::LoggingIn; });
    if (login && login->State() == LoginState::LoggedIn) {
        co_return true;
    }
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

Task<> MainChatManager::JoinChannel(Slot slot) {
    co_await EnterChannel(slot, NameOf(slot, Names::MainIndex));
    Channel& channel = channels[slot];
    if (channel.session && std::ssize(channel.session->Participants()) >= ChannelCapacity) {
        co_await EnterChannel(slot, NameOf(slot, Names::OverflowIndex));
    }
    channel.isReady = static_cast<bool>(channel.session);
    stateChanged.Call();
}

/// Leaves the slot without a session if it fails.
Task<> MainChatManager::EnterChannel(Slot slot, std::string name) {
    LeaveChannel(slot);
    const Result<std::string> token = co_await RequestChatToken(name);
    if (!token || !login || login->State() != LoginState::LoggedIn) {
        Log::Warning("The chat's channel {} cannot be joined", name);
        co_return;
    }
    const AccountId& account = login->Account();
    const Ref<ChannelSession> session = login->GetChannelSession({account.issuer, name, account.domain});
    session->stateChanged.Add(this, [this, slot, session] {
        if (session->TextState() == ConnectionState::Disconnected) {
            LeaveChannel(slot);
            stateChanged.Call();
        }
    });
    session->messageAdded.Add(this,
                              [this, slot](const ChannelMessage& message) { messageReceived.Call(slot, message); });
    channels[slot].session = session;
    if (const Result<> answer = co_await session->BeginConnect(false, true, true, *token); !answer) {
        Log::Warning("The chat's channel {} refused the player: {}", name, answer.Failure().message);
    }
    co_await Until([this, slot] { return !channels[slot].session || HoldsThePlayer(*channels[slot].session); });
}

void MainChatManager::LeaveChannel(Slot slot) {
    const Channel left = std::exchange(channels[slot], {});
    if (left.session && login) {
        login->DeleteChannelSession(left.session);
    }
}

void MainChatManager::SendTextMessage(Slot slot, std::string_view text, std::string_view applicationNamespace) {
    if (IsReady(slot)) {
        channels[slot].session->SendText(text, applicationNamespace, "a");
    }
}

/// Whatever is under way ends too, so that no channel is joined after this.
void MainChatManager::LeaveGlobalChatChannels() {
    StopRoutines();
    isConnecting = false;
    for (const Slot slot : Slots) {
        LeaveChannel(slot);
    }
    stateChanged.Call();
}

void MainChatManager::Logout() {
    LeaveGlobalChatChannels();
    if (login) {
        login->Logout();
    }
}

/// The next menu brings a new one, for whoever is signed in then.
void MainChatManager::DestroyChatManager() {
    StopRoutines();
    if (login) {
        GetApp().Shared<Online::ChatService>().Uninitialize();
    }
    GetEntity().Destroy();
}

}  // namespace Kestrum::Comms
