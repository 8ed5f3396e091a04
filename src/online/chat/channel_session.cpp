/*
 * Keeps the state of one membership in a channel: its two connection states, its participants and
 * the pending answer to a join. BeginConnect sends the request, LoginSession then passes the
 * server's messages to Enter, Add, Remove, SetSpeech and Hear, and the ways out lead to End.
 * Leaving is deferred through the client, so that its signals come from Pump. Participants that go
 * are moved to the client's departed list, which keeps them readable for handlers.
 */
#include "online/chat/channel_session.h"

#include <algorithm>

#include "online/chat/chat_client.h"

namespace Online::Chat {

using Engine::Error;
using Engine::Result;
using State = ConnectionState;

std::vector<ParticipantRef> ChannelSession::Participants() const {
    std::vector<ParticipantRef> references;
    for (const auto& participant : participants) {
        references.emplace_back(*participant);
    }
    return references;
}

bool ChannelSession::IsDisconnected() const {
    return audioState == State::Disconnected && textState == State::Disconnected;
}

// One medium is enough: in a channel with text alone, audio stays Disconnected while text is
// Disconnecting.
bool ChannelSession::IsLeaving() const {
    return audioState == State::Disconnecting || textState == State::Disconnecting;
}

// Each join gets a new membership number, by which the server's answer is matched, so a late
// answer to an earlier join finds no session. The future succeeds in Enter or fails in End. With
// audio false, text true and transmit true, audioState stays Disconnected, textState becomes
// Connecting and transmits is false.
Engine::Future<Result<>> ChannelSession::BeginConnect(bool audio, bool text, bool transmit, std::string token) {
    if (login.State() != LoginState::LoggedIn || !IsDisconnected()) {
        return Engine::Resolved<Result<>>(Error{"The channel cannot be joined now"});
    }
    membershipId = login.nextMembershipId++;
    audioState = audio ? State::Connecting : State::Disconnected;
    textState = text ? State::Connecting : State::Disconnected;
    transmits = audio && transmit;
    answer = {};
    login.Send(Protocol::JoinChannel{membershipId, std::move(token), audio, text});
    return answer.GetFuture();
}

void ChannelSession::Disconnect() {
    if (IsDisconnected() || IsLeaving()) {
        return;
    }
    login.Send(Protocol::LeaveChannel{membershipId});
    // With the number at 0, FindChannel no longer delivers messages to this session. BeginConnect
    // is refused until the deferred End has set the states to Disconnected.
    channel = 0;
    SetStates(State::Disconnecting);
    login.client.Defer(*this, [this] { End("The channel was left", false); });
}

void ChannelSession::SendText(std::string_view text, std::string_view applicationNamespace,
                              std::string_view applicationBody) {
    if (textState == State::Connected) {
        login.Send(Protocol::SendText{membershipId, std::string(text), std::string(applicationNamespace),
                                      std::string(applicationBody)});
    }
}

void ChannelSession::SetLocalMute(const ParticipantRef& participant, bool muted) {
    participant->localMute = muted;
    if (muted) {
        login.client.Forget(*participant);
    }
}

Participant* ChannelSession::Find(int participant) const {
    const auto found = std::ranges::find(participants, participant, &Participant::number);
    return found != participants.end() ? found->get() : nullptr;
}

Participant* ChannelSession::Self() const {
    const auto found = std::ranges::find(participants, true, &Participant::isSelf);
    return found != participants.end() ? found->get() : nullptr;
}

void ChannelSession::SetStates(State next) {
    for (State* const state : {&audioState, &textState}) {
        *state = *state == State::Disconnected ? State::Disconnected : next;
    }
}

// Notes which media are in use before it changes the states, because a change to Disconnected
// would hide that. A medium that was already Disconnected raises no signal.
void ChannelSession::ReportStates(State next) {
    const bool hasAudio = audioState != State::Disconnected;
    const bool hasText = textState != State::Disconnected;
    SetStates(next);
    if (hasAudio) {
        stateChanged.Call(Medium::Audio);
    }
    if (hasText) {
        stateChanged.Call(Medium::Text);
    }
}

void ChannelSession::Enter(int joinedChannel) {
    channel = joinedChannel;
    answer.Resolve();
    ReportStates(State::Connected);
}

void ChannelSession::Add(const Protocol::ParticipantRecord& record) {
    Participant& participant = *participants.emplace_back(std::make_unique<Participant>());
    participant.number = record.number;
    participant.accountName = record.userId;
    participant.displayName = record.displayName;
    participant.isSelf = record.userId == login.Account().name;
    participant.inAudio = record.inAudio;
    participant.speechDetected = record.speaking;
    // One counter serves all channels of the client, so the voice engine can tell talkers apart
    // even if two channels use the same participant number.
    participant.talker = login.client.nextTalker++;
    participantAdded.Call(participant);
}

void ChannelSession::Remove(Participant& participant) {
    participantRemoved.Call(participant);
    login.client.Forget(participant);
    // A handler may have deleted the channel, which empties the list. The participant has then
    // been moved to departed already.
    const auto listed = std::ranges::find(participants, &participant, &std::unique_ptr<Participant>::get);
    if (listed != participants.end()) {
        login.client.departed.push_back(std::move(*listed));
        participants.erase(listed);
    }
}

void ChannelSession::SetSpeech(Participant& participant, bool speaking) {
    // The energy goes to 0 before the signal, so that handlers of speechDetectedChanged do not
    // read a loudness left over from the last frame.
    if (!speaking) {
        SetEnergy(participant, 0);
    }
    participant.speechDetected = speaking;
    speechDetectedChanged.Call(participant);
}

void ChannelSession::SetEnergy(Participant& participant, double energy) {
    if (std::exchange(participant.audioEnergy, energy) != energy) {
        audioEnergyChanged.Call(participant);
    }
}

void ChannelSession::Hear(const Protocol::VoiceSent& sent) {
    Participant* const talker = Find(sent.participant);
    if (!talker) {
        return;  // voice can arrive before its talker has been announced
    }
    // A muted talker is not played, but his energy is still updated below: a loudness of 51 gives
    // 51 / 255 = 0.2.
    if (login.client.voice && !talker->localMute) {
        login.client.voice->Hear(talker->talker, sent.frame);
    }
    SetEnergy(*talker, sent.frame.loudness / 255.0);
}

void ChannelSession::Say(VoiceFrame frame) {
    if (Participant* const self = Self()) {
        // Say is called from Flush, so the change of energy waits for the next Pump. The capture
        // reads the loudness before the frame is moved into the message.
        login.client.Defer(*self, [this, self, energy = frame.loudness / 255.0] { SetEnergy(*self, energy); });
    }
    login.Send(Protocol::SendVoice{membershipId, std::move(frame)}, Delivery::Unreliable);
}

void ChannelSession::End(std::string_view reason, bool linkIsLost) {
    channel = 0;
    // While the states are Disconnecting, a handler of participantRemoved that calls Disconnect
    // has no effect, and GetChannelSession gives it another session.
    SetStates(State::Disconnecting);
    answer.Resolve(Error{std::string(reason)});
    if (Participant* const self = linkIsLost ? nullptr : Self()) {
        Remove(*self);
    }
    ReportStates(State::Disconnected);
    for (std::unique_ptr<Participant>& participant : participants) {
        login.client.Forget(*participant);
        login.client.departed.push_back(std::move(participant));
    }
    participants.clear();
}

// Detaches the handlers and then runs the normal End, so that the states, the pending answer and
// the participants are cleaned up in one place.
void ChannelSession::EndSilently(std::string_view reason) {
    stateChanged.Clear();
    participantAdded.Clear();
    participantRemoved.Clear();
    speechDetectedChanged.Clear();
    audioEnergyChanged.Clear();
    messageAdded.Clear();
    End(reason, true);
}

}  // namespace Online::Chat
