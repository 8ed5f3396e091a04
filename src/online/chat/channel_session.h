#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/future.h"
#include "engine/core/result.h"
#include "engine/core/signal.h"
#include "online/chat/protocol.h"
#include "online/chat/voice_engine.h"

namespace Online::Chat {

class ChannelSession;
class LoginSession;

/// Always of the non-positional type.
struct ChannelId {
    std::string issuer;
    std::string name;
    std::string domain;

    bool operator==(const ChannelId&) const = default;
};

enum class ConnectionState { Disconnected, Connecting, Connected, Disconnecting };
enum class Medium { Audio, Text };

/// A player in a channel, the local one included.
struct Participant final : Engine::Object {
    std::string accountName;  ///< the user id
    std::string displayName;  ///< the user name
    bool isSelf = false;
    bool inAudio = false;
    bool speechDetected = false;
    double audioEnergy = 0;  ///< 0..1
    bool localMute = false;  ///< write it with ChannelSession::SetLocalMute
    Engine::Ref<ChannelSession> channel;

    int number = 0;  ///< in its channel, as the server counts
    TalkerId talker = 0;
};

using ParticipantRef = Engine::Ref<Participant>;

struct ChannelMessage {
    ParticipantRef sender;
    std::string text;
    std::string applicationNamespace;
    std::string applicationBody;
};

/// One stay in a channel of the chat server. Get it from the LoginSession. What needs a connection does nothing without
/// one.
class ChannelSession final : public Engine::Object {
public:
    ChannelSession(LoginSession& login, ChannelId id, int number);
    ~ChannelSession() override;

    const ChannelId& Channel() const { return id; }
    ConnectionState AudioState() const { return audioState; }
    ConnectionState TextState() const { return textState; }
    std::vector<ParticipantRef> Participants() const;

    /// The token is one for this channel. `transmit` turns the microphone to it, which only a channel with audio can
    /// take.
    Engine::Future<Engine::Result<>> BeginConnect(bool audio, bool text, bool transmit, std::string token);
    /// The player's own removal and the new states are reported by the next Pump.
    void Disconnect();
    /// To everyone in the channel, the sender included. A refused text is logged.
    void SendText(std::string_view text, std::string_view applicationNamespace, std::string_view applicationBody);
    /// Silences a participant for this listener alone.
    void SetLocalMute(const ParticipantRef& participant, bool muted);

    Engine::Signal<Medium> stateChanged;
    /// First everyone who is there, the local player last, and later each who enters. The participant is listed.
    Engine::Signal<ParticipantRef> participantAdded;
    /// The participant is still listed.
    Engine::Signal<ParticipantRef> participantRemoved;
    Engine::Signal<ParticipantRef> speechDetectedChanged;
    Engine::Signal<ParticipantRef> audioEnergyChanged;
    Engine::Signal<const ChannelMessage&> messageAdded;

private:
    friend class LoginSession;

    LoginSession& login;
    const ChannelId id;
    const int number;  ///< on the wire
    int channel = 0;   ///< the server's number; 0 until joined
    ConnectionState audioState = ConnectionState::Disconnected;
    ConnectionState textState = ConnectionState::Disconnected;
    bool transmits = false;
    Engine::Promise<Engine::Result<>> connected;
    std::vector<std::unique_ptr<Participant>> participants;
};

}  // namespace Online::Chat
