#pragma once

#include <string>
#include <vector>

#include "engine/core/clock.h"
#include "online/transport/replay_window.h"
#include "server/chat/chat_limits.h"
#include "server/chat/session.h"

namespace Server::Chat {

/// One channel: its participants, and what they hear of each other.
class Channel {
public:
    Channel(std::string name, int number) : name(std::move(name)), number(number) {}

    const std::string& Name() const { return name; }
    bool IsEmpty() const { return participants.empty(); }
    bool Has(const Session& session) const;

    /// Tells the others of the new participant, and him of everyone, with himself last.
    void Enter(Session& session, int membershipId, bool audio, bool text, Engine::Duration now);
    void Leave(int participant);
    /// Whether the participant takes part in the text chat.
    bool HasText(int participant) const { return participants[IndexOf(participant)].inText; }
    /// Whether to pass on the participant's next text. Beyond `ChannelTextsPerSecond`, the channel passes on only the
    /// texts of those who have not been heard for a while. Otherwise a few guests could use up everybody's bandwidth,
    /// or silence the others.
    bool AdmitText(int participant, Engine::Duration now);
    void SendText(int participant, Protocol::SendText&& message);
    /// Passes a frame of speech on, unless it is late or repeated, or enough others are talking.
    void SendVoice(int participant, Protocol::SendVoice&& message, Engine::Duration now);
    /// Ends the turns of talkers that have paused, so that others can talk.
    void EndPauses(Engine::Duration now);

private:
    struct Participant {
        Session* session = nullptr;
        int number = 0;
        bool inAudio = false;
        bool inText = false;
        Engine::Duration silentSince{};  ///< when its last text was passed on, or when it entered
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
