#pragma once

#include <array>
#include <string>
#include <string_view>

#include "engine/core/signal.h"
#include "engine/core/task.h"
#include "game/base/framework/singleton.h"
#include "online/chat/login_session.h"

namespace Kestrum::Comms {

/// The player's sign-in to the chat, and the channels that the player is in: the world's and the region's, for as long
/// as the menu shows. It lasts from the menu to the next sign-in scene.
class MainChatManager final : public LastingInstance<MainChatManager> {
public:
    enum Slot { World, General, SlotCount };

    /// Whoever finds so many in a channel, themselves included, moves on to its overflow and stays there.
    static constexpr int ChannelCapacity = 150;

    void OnCreate() override;

    /// Signs in and joins the channels, as far as that is still to be done. Outside the menu, or while the operator has
    /// switched the chat off, it does nothing.
    void Connect();
    bool IsConnecting() const { return isConnecting; }
    /// Whether the player is in the channel and can write there.
    bool IsReady(Slot slot) const { return channels[slot].isReady; }
    void SendTextMessage(Slot slot, std::string_view text, std::string_view applicationNamespace);
    /// Leaves every channel too.
    void Logout();

    /// IsConnecting or IsReady may answer differently now.
    Signal<> stateChanged;
    /// The player's own messages come back too.
    Signal<Slot, const Online::Chat::ChannelMessage&> messageReceived;

private:
    struct Channel {
        Ref<Online::Chat::ChannelSession> session;
        bool isReady = false;
    };

    void OnMainMenuOpen();
    void LeaveGlobalChatChannels();
    void DestroyChatManager();
    Task<> JoinGlobalChannels();
    Task<bool> Login();
    Task<> JoinChannel(Slot slot);
    Task<> EnterChannel(Slot slot, std::string name);
    void LeaveChannel(Slot slot);

    Ref<Online::Chat::LoginSession> login;
    std::array<Channel, SlotCount> channels;
    bool inMainMenu = false;
    bool isConnecting = false;
};

}  // namespace Kestrum::Comms
