/*
 * Runs one chat channel: who is in it, who is speaking, and the passing on of text and voice.
 * Sessions enter and get a participant number, which the other methods take to find them again.
 * Speech begins with a voice frame and ends through a pause, displacement by another talker, or
 * leaving. The channel holds plain pointers to its sessions, so a session must leave before it is
 * destroyed.
 */
#include "server/chat/channel.h"

#include <algorithm>

#include "server/chat/chat_limits.h"

namespace Server::Chat {

using Online::Delivery;

namespace {

/// The number of participants that fits one packet even with the longest names.
constexpr std::size_t ParticipantsPerMessage = 200;

}  // namespace

bool Channel::Has(const Session& session) const {
    return std::ranges::any_of(session.memberships, [this](const auto& entry) { return entry.second.channel == this; });
}

void Channel::Enter(Session& session, int membershipId, bool audio, bool text, Engine::Duration now) {
    // Numbers only rise and newcomers are appended, which keeps the list sorted for the binary
    // search in IndexOf.
    const int entering = nextParticipant++;
    const Participant joiner{
        .session = &session, .number = entering, .inAudio = audio, .inText = text, .silentSince = now};
    // Told before the joiner is listed, so only those already present get this message. The joiner
    // learns of itself from the full list below.
    Tell(Protocol::ParticipantsAdded{number, {RecordOf(joiner)}});
    participants.push_back(joiner);

    session.memberships[membershipId] = {this, entering};
    session.Send(Protocol::ChannelJoined{membershipId, number});
    Protocol::ParticipantsAdded present{number};
    for (const Participant& participant : participants) {
        present.participants.push_back(RecordOf(participant));
        // The joiner is last in the list, so reaching it sends the remainder: 250 participants go
        // out as 200 and 50, and exactly 200 as one message.
        if (present.participants.size() == ParticipantsPerMessage || participant.number == entering) {
            session.Send(std::exchange(present, {number}));
        }
    }
}

// Those who remain get no separate end of speech for a leaver who was talking. The session's own
// membership entry is not touched here.
void Channel::Leave(int participant) {
    std::erase_if(participants, [&](const Participant& listed) { return listed.number == participant; });
    std::erase_if(talkers, [&](const Talker& talker) { return talker.participant == participant; });
    Tell(Protocol::ParticipantRemoved{number, participant});
}

bool Channel::AdmitText(int participant, Engine::Duration now) {
    Engine::Duration& silentSince = participants[IndexOf(participant)].silentSince;
    // The allowance is shared by the whole channel. Once it is spent, a participant who has been
    // quiet for SilenceInCrowd still gets through. A refusal leaves silentSince alone, so retrying
    // does not lengthen the wait.
    if (!textRate.TrySpend(1, now) && now - silentSince < Limits::SilenceInCrowd) {
        return false;
    }
    silentSince = now;
    return true;
}

// The sender gets its own text back if it takes part in text. AdmitText is not consulted here and
// has to be asked beforehand.
void Channel::SendText(int participant, Protocol::SendText&& message) {
    const std::string encoded = Protocol::Encode(Protocol::ServerMessage(
        Protocol::TextSent{number, participant, std::move(message.text), std::move(message.applicationNamespace),
                           std::move(message.applicationBody)}));
    for (const Participant& listener : participants) {
        if (listener.inText) {
            listener.session->outbox.Send(encoded, Delivery::Reliable);
        }
    }
}

void Channel::SendVoice(int participant, Protocol::SendVoice&& message, Engine::Duration now) {
    Participant& sender = participants[IndexOf(participant)];
    const int frame = message.frame.number;
    if (!sender.inAudio || frame <= 0 || !sender.frames.IsFresh(frame)) {
        return;
    }
    // Remembered before the talker limit is checked, so a frame refused there does not count as
    // fresh again.
    sender.frames.Remember(frame);
    auto talker = std::ranges::find(talkers, participant, &Talker::participant);
    if (talker == talkers.end()) {
        if (talkers.size() >= Online::Chat::MostTalkers) {
            // With all places taken, the talker who began earliest gives way, but only after
            // LongestSpeech; until then the newcomer's frames are dropped.
            const auto longest = std::ranges::min_element(talkers, {}, &Talker::since);
            if (now - longest->since < Limits::LongestSpeech) {
                return;
            }
            EndSpeech(longest);
        }
        // EndSpeech may have erased an element and invalidated the iterators, so the end is
        // fetched anew.
        talker = talkers.insert(talkers.end(), {.participant = participant, .since = now});
        Tell(Protocol::SpeechChanged{number, participant, true});
    }
    talker->lastHeard = now;
    const std::string encoded =
        Protocol::Encode(Protocol::ServerMessage(Protocol::VoiceSent{number, participant, std::move(message.frame)}));
    for (const Participant& listener : participants) {
        if (listener.inAudio && listener.number != participant) {
            listener.session->outbox.Send(encoded, Delivery::Unreliable);
        }
    }
}

void Channel::EndPauses(Engine::Duration now) {
    // Runs backwards because EndSpeech erases the entry: only entries already visited move.
    for (std::size_t index = talkers.size(); index > 0; --index) {
        const auto talker = talkers.begin() + static_cast<std::ptrdiff_t>(index) - 1;
        if (now - talker->lastHeard >= Limits::TalkPause) {
            EndSpeech(talker);
        }
    }
}

void Channel::EndSpeech(std::vector<Talker>::iterator talker) {
    // Copied first, since the erasure invalidates the iterator.
    const int participant = talker->participant;
    talkers.erase(talker);
    Tell(Protocol::SpeechChanged{number, participant, false});
}

// Expects the number of a present participant. For another it gives the place of the next higher
// number, or the size of the list.
std::size_t Channel::IndexOf(int participant) const {
    return std::ranges::lower_bound(participants, participant, {}, &Participant::number) - participants.begin();
}

Protocol::ParticipantRecord Channel::RecordOf(const Participant& participant) const {
    return {participant.number, participant.session->userId, participant.session->userName, participant.inAudio,
            std::ranges::count(talkers, participant.number, &Talker::participant) > 0};
}

void Channel::Tell(const Protocol::ServerMessage& message) const {
    const std::string encoded = Protocol::Encode(message);
    for (const Participant& participant : participants) {
        participant.session->outbox.Send(encoded, Delivery::Reliable);
    }
}

}  // namespace Server::Chat
