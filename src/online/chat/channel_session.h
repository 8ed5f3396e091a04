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

/// Names a channel. Channels have no positional sound.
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
    int number = 0;           ///< the server's number for this participant
    std::string accountName;  ///< the user id
    std::string displayName;  ///< the user name
    bool isSelf = false;
    bool inAudio = false;
    bool speechDetected = false;
    double audioEnergy = 0;  ///< 0..1
    bool localMute = false;  ///< set by ChannelSession::SetLocalMute
    TalkerId talker = 0;
};

using ParticipantRef = Engine::Ref<Participant>;

struct ChannelMessage {
    ParticipantRef sender;
    std::string text;
    std::string applicationNamespace;
    std::string applicationBody;
};

/// A channel of the chat server. Get it from the LoginSession. Calls that need a connection do nothing without one.
class ChannelSession final : public Engine::Object {
public:
    ChannelSession(LoginSession& login, ChannelId id) : login(login), id(std::move(id)) {}

    const ChannelId& Channel() const { return id; }
    ConnectionState AudioState() const { return audioState; }
    ConnectionState TextState() const { return textState; }
    std::vector<ParticipantRef> Participants() const;

    /// `transmit` also sends the microphone's sound to the channel, and has no effect without `audio`. The token must
    /// be for this channel.
    Engine::Future<Engine::Result<>> BeginConnect(bool audio, bool text, bool transmit, std::string token);
    /// The next Pump raises `participantRemoved` for the local player and then `stateChanged`.
    void Disconnect();
    /// Sends a text to everyone in the channel, the sender included. A refused text is logged.
    void SendText(std::string_view text, std::string_view applicationNamespace, std::string_view applicationBody);
    /// Silences a participant for this listener alone.
    void SetLocalMute(const ParticipantRef& participant, bool muted);

    /// Raised when audio or text is connected or disconnected. If both are disconnected at once, both states change
    /// before the first handler runs.
    Engine::Signal<Medium> stateChanged;
    /// Raised for each participant when the local player joins, with himself last, and later for each player who
    /// enters. `Participants` already lists the participant.
    Engine::Signal<ParticipantRef> participantAdded;
    /// Raised while `Participants` still lists the participant.
    Engine::Signal<ParticipantRef> participantRemoved;
    Engine::Signal<ParticipantRef> speechDetectedChanged;
    Engine::Signal<ParticipantRef> audioEnergyChanged;
    Engine::Signal<const ChannelMessage&> messageAdded;
    /// The server has refused one of the player's texts.
    Engine::Signal<Refusal> textRefused;

private:
    friend class Client;
    friend class LoginSession;

    bool IsDisconnected() const;
    bool IsLeaving() const;
    bool IsTransmitting() const { return transmits && audioState == ConnectionState::Connected; }
    Participant* Find(int participant) const;
    Participant* Self() const;
    /// Sets the state of audio and of text, except where it is Disconnected.
    void SetStates(ConnectionState next);
    void ReportStates(ConnectionState next);

    void Enter(int joinedChannel);
    void Add(const Protocol::ParticipantRecord& record);
    void Remove(Participant& participant);
    void SetSpeech(Participant& participant, bool speaking);
    void SetEnergy(Participant& participant, double energy);
    void Hear(const Protocol::VoiceSent& voice);
    void Say(VoiceFrame frame);
    /// Ends the channel and reports the new states. Unless the connection is lost, first reports the removal of the
    /// local player.
    void End(std::string_view reason, bool linkIsLost);
    /// Ends the channel without reporting anything.
    void EndSilently(std::string_view reason);

    LoginSession& login;
    const ChannelId id;
    int membershipId = 0;  ///< the client's number for this connection to the channel
    int channel = 0;       ///< the server's number of the channel; 0 unless the player is in it
    ConnectionState audioState = ConnectionState::Disconnected;
    ConnectionState textState = ConnectionState::Disconnected;
    bool transmits = false;
    Engine::Promise<Engine::Result<>> answer;
    std::vector<std::unique_ptr<Participant>> participants;
};

}  // namespace Online::Chat
