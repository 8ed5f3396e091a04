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

/// Signs the player in to the chat and keeps him in his channels: those of the world, the region and the clan while the
/// menu shows, and that of a co-operative room while he is in it. The manager lives from the first menu to the next
/// sign-in scene.
class MainChatManager final : public LastingInstance<MainChatManager> {
public:
    /// The member who makes a public channel this large moves on to its overflow channel, and stays there.
    static constexpr int ChannelCapacity = 150;

    void OnCreate() override;

    /// Signs in if necessary, and joins the channels that the player should be in but is not. Does nothing while the
    /// operator has switched the chat off.
    ///
    /// The sign-in ends the chat on the player's other devices. So call this only after an action of the player, or
    /// once while he is in a room.
    void Connect();
    /// Whether the player has since signed in to the chat on another device. The next Connect takes the chat back.
    bool IsOnOtherDevice() const { return login && login->WasDismissed(); }
    /// Joins the channel of the player's co-operative room, unless he is already in it. Leaving the room leaves the
    /// channel. If the room has voice, the player must allow the microphone. After a refusal, only the next call joins,
    /// without asking again.
    void CreateOrJoinRoomChannel();
    /// Signs out of the chat, and leaves every channel.
    void Logout();

    /// Whether the player should be in this channel now.
    bool IsOffered(ChatSlot slot) const { return !At(slot).name.empty(); }
    bool IsConnecting(ChatSlot slot) const { return At(slot).state == State::Due || At(slot).state == State::Joining; }
    /// Whether the player is in the channel and can write there.
    bool IsReady(ChatSlot slot) const { return At(slot).state == State::Ready; }
    /// Empty unless ready.
    Ref<Online::Chat::ChannelSession> SessionOf(ChatSlot slot) const;
    void SendTextMessage(ChatSlot slot, std::string_view text, std::string_view applicationNamespace);

    /// Hides what that player writes from now on, and mutes his voice.
    void Block(const std::string& userId);
    std::string GetUserChatLog(std::string_view userId) const { return log.GetUserChatLog(userId); }

    /// Mutes a player's voice for the local player only. It stays muted after either of them has left and returned.
    void MuteTalker(const std::string& userId, bool muted);

    bool IsMicrophoneMuted() const { return isMicrophoneMuted; }
    void MuteMicrophone(bool muted);

    /// IsOffered, IsConnecting or IsReady has changed for a channel.
    Signal<> stateChanged;
    /// The player has left the channel for good, so its messages can be removed from the screen.
    Signal<ChatSlot> channelLeft;
    Signal<> talkerMuted;  ///< A player's voice was muted or unmuted.
    /// A message has arrived. The player's own messages arrive here too.
    Signal<ChatSlot, const ChatLine&> messageReceived;
    /// The server has refused the player's message, because he writes too fast or the channel is too busy.
    Signal<ChatSlot> messageTooSoon;

private:
    enum class State { Absent, Due, Joining, Ready };

    struct Channel {
        std::string name;  ///< Empty while the player should not be in this channel.
        bool hasVoice = false;
        State state = State::Absent;
        bool mayTakeBack = true;  ///< May still sign the player's other device out of the chat.
        Ref<Online::Chat::ChannelSession> session;
    };

    const Channel& At(ChatSlot slot) const { return channels[static_cast<int>(slot)]; }
    Channel& At(ChatSlot slot) { return channels[static_cast<int>(slot)]; }

    void OnMainMenuOpen();
    Task<> StayConnected();
    void ConnectUnlessOnOtherDevice();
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
    bool PermissionsDenied = false;  ///< The player has just refused the microphone.
};

}  // namespace Kestrum::Comms
