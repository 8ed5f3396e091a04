#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>

#include "engine/core/scheduler.h"
#include "engine/core/signal.h"
#include "game/base/framework/singleton.h"
#include "game/services/chat/chat_log.h"
#include "online/chat/login_session.h"

namespace Kestrum::Comms {

/// The player's sign-in to the chat, and the channels that the player is in: the world's, the region's and the clan's
/// for as long as the menu shows, and that of a co-operative room from entering to leaving it. It lasts from the menu
/// to the next sign-in scene.
class MainChatManager final : public LastingInstance<MainChatManager> {
public:
    /// Whoever finds so many in a public channel, themselves included, moves on to its overflow and stays there.
    static constexpr int ChannelCapacity = 150;

    void OnCreate() override;

    /// Joins the channels that the player should be in and is not, after signing in if need be. While the operator has
    /// switched the chat off, it does nothing. It takes the chat from the account's other device, so call it only for
    /// what the player does, or once for the room that he is in.
    void Connect();
    /// Whether the player has signed in to the chat on another device since. Until the next Connect it stays there.
    bool IsElsewhere() const { return login && login->WasDismissed(); }
    /// For the co-operative room that the player is in, with voice if the room has it. Joining it again does nothing;
    /// it is left with the room. Voice asks for the microphone first: a refusal joins nothing, and the next call does
    /// so all the same.
    void CreateOrJoinRoomChannel();
    /// Leaves every channel too.
    void Logout();

    /// Whether the player should be in such a channel now.
    bool IsOffered(ChatSlot slot) const { return !At(slot).name.empty(); }
    bool IsConnecting(ChatSlot slot) const { return At(slot).state == State::Due || At(slot).state == State::Joining; }
    /// Whether the player is in the channel and can write there.
    bool IsReady(ChatSlot slot) const { return At(slot).state == State::Ready; }
    /// Empty unless ready.
    Ref<Online::Chat::ChannelSession> SessionOf(ChatSlot slot) const;
    void SendTextMessage(ChatSlot slot, std::string_view text, std::string_view applicationNamespace);

    /// Drops what that player writes from now on, and silences him.
    void Block(const std::string& userId);
    std::string GetUserChatLog(std::string_view userId) const { return log.GetUserChatLog(userId); }

    /// Silences a talker for this player alone, also once either has left and come back.
    void MuteTalker(const std::string& userId, bool muted);

    bool IsMicrophoneMuted() const { return isMicrophoneMuted; }
    void MuteMicrophone(bool muted);

    /// Some channel is offered, connecting or ready that was not, or the other way round.
    Signal<> stateChanged;
    /// What was written there no longer concerns the player.
    Signal<ChatSlot> channelLeft;
    Signal<> talkerMuted;  ///< Or heard again.
    /// The player's own messages come back too.
    Signal<ChatSlot, const ChatLine&> messageReceived;
    Signal<ChatSlot> messageTooSoon;  ///< The player's own was refused, as many are writing there.

private:
    enum class State { Absent, Due, Joining, Ready };

    struct Channel {
        std::string name;  ///< Empty while the player should not be in any.
        bool hasVoice = false;
        State state = State::Absent;
        bool mayTakeBack = true;  ///< From another device, unasked.
        Ref<Online::Chat::ChannelSession> session;
    };

    const Channel& At(ChatSlot slot) const { return channels[static_cast<int>(slot)]; }
    Channel& At(ChatSlot slot) { return channels[static_cast<int>(slot)]; }

    void OnMainMenuOpen();
    Task<> StayConnected();
    void ConnectUnlessElsewhere();
    void LeaveMenuChannels();
    void CheckClanState();
    void TakeNewName();
    void DestroyChatManager();
    bool MayJoinVoice();
    void Offer(ChatSlot slot, std::string name, bool hasVoice = false);
    std::optional<ChatSlot> NextDue() const;
    Task<> JoinDueChannels();
    Task<bool> Login();
    Task<> JoinChannel(ChatSlot slot);
    Task<> EnterChannel(ChatSlot slot);
    void LoseChannel(ChatSlot slot);
    void LeaveChannel(ChatSlot slot);
    void OnTextMessageReceived(ChatSlot slot, const Online::Chat::ChannelMessage& message);

    Ref<Online::Chat::LoginSession> login;
    std::array<Channel, ChatSlotCount> channels;
    Routine connecting;
    ChatLog log;
    bool isMicrophoneMuted = false;
    bool PermissionsDenied = false;  ///< The microphone has just been refused.
};

}  // namespace Kestrum::Comms
