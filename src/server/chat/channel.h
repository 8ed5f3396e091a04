#pragma once

#include <string>
#include <vector>

#include "engine/core/clock.h"
#include "online/transport/replay_window.h"
#include "server/chat/chat_limits.h"
#include "server/chat/session.h"

namespace Server::Chat {

/// Those who are in one channel, and what they hear of each other.
class Channel {
public:
    Channel(std::string name, int number) : name(std::move(name)), number(number) {}

    const std::string& Name() const { return name; }
    bool IsEmpty() const { return participants.empty(); }
    bool Has(const Session& session) const;

    /// The joiner is told of everyone, and of itself last.
    void Enter(Session& session, int stay, bool audio, bool text, Engine::Duration now);
    void Leave(int participant);
    /// Whether the participant has joined with text.
    bool HasText(int participant) const { return participants[IndexOf(participant)].inText; }
    /// Whether the participant's next text is passed on now. While a crowd writes, whoever has been silent for a while
    /// goes first, or some guests could fill everybody's line, or silence the others.
    bool AdmitText(int participant, Engine::Duration now);
    void SendText(int participant, Protocol::SendText&& message);
    /// Drops what is late or repeated, and a talker for whom there is no place.
    void SendVoice(int participant, Protocol::SendVoice&& message, Engine::Duration now);
    /// Takes their places from the talkers that have paused.
    void EndPauses(Engine::Duration now);

private:
    struct Participant {
        Session* session = nullptr;
        int number = 0;
        bool inAudio = false;
        bool inText = false;
        Engine::Duration silentSince{};  ///< its last text, or its arrival
        Online::ReplayWindow frames;
    };

    struct Talker {
        int participant = 0;
        Engine::Duration since{};
        Engine::Duration lastHeard{};
    };

    void EndSpeech(std::vector<Talker>::iterator talker);
    std::size_t IndexOf(int participant) const;
    Protocol::ParticipantRecord RecordOf(const Participant& participant) const;
    void Tell(const Protocol::ServerMessage& message) const;

    const std::string name;
    const int number;
    std::vector<Participant> participants;  ///< in order of number
    int nextParticipant = 1;
    std::vector<Talker> talkers;
    Engine::RateLimit textRate{Limits::ChannelTextsPerSecond, Limits::ChannelTextBurst, {}};
};

}  // namespace Server::Chat
