/*
 * Gives the chat messages their wire form and puts refusals into words. An outgoing message goes
 * through Encode to Encoding::Written as a whole variant, and an arriving packet goes through the
 * Take function for its direction to Encoding::Taken. The Fields tables tell the encoder which
 * members a record has and in what order, so they must keep the order of declaration in the
 * header. They stand above the functions because a template must be specialized before its first
 * use.
 */
#include "online/chat/protocol.h"

#include "online/transport/encoding.h"

namespace Online::Encoding {

using namespace Chat;
using namespace Chat::Protocol;

// Must name the last enumerator, so a reason appended to Refusal needs a change here as well as in
// Describe.
template <>
constexpr Refusal LastOf<Refusal> = Refusal::Removed;

// A VoiceFrame is nested in both SendVoice and VoiceSent, so a change here alters the two messages
// alike.
template <>
constexpr std::tuple Fields<VoiceFrame>{&VoiceFrame::number, &VoiceFrame::loudness, &VoiceFrame::opus};
template <>
constexpr std::tuple Fields<SignIn>{&SignIn::token};
template <>
constexpr std::tuple Fields<JoinChannel>{&JoinChannel::session, &JoinChannel::token, &JoinChannel::audio,
                                         &JoinChannel::text};
template <>
constexpr std::tuple Fields<LeaveChannel>{&LeaveChannel::session};
template <>
constexpr std::tuple Fields<SendText>{&SendText::session, &SendText::text, &SendText::applicationNamespace,
                                      &SendText::applicationBody};
template <>
constexpr std::tuple Fields<SendVoice>{&SendVoice::session, &SendVoice::frame};
// This message holds both numbers, so it is where a client learns which channel number belongs to
// the session that it made up.
template <>
constexpr std::tuple Fields<ChannelJoined>{&ChannelJoined::session, &ChannelJoined::channel};
template <>
constexpr std::tuple Fields<ChannelLeft>{&ChannelLeft::session, &ChannelLeft::reason};
template <>
constexpr std::tuple Fields<ParticipantRecord>{&ParticipantRecord::number, &ParticipantRecord::userId,
                                               &ParticipantRecord::displayName, &ParticipantRecord::inAudio,
                                               &ParticipantRecord::speaking};
template <>
constexpr std::tuple Fields<ParticipantsAdded>{&ParticipantsAdded::channel, &ParticipantsAdded::participants};
template <>
constexpr std::tuple Fields<ParticipantRemoved>{&ParticipantRemoved::channel, &ParticipantRemoved::participant};
template <>
constexpr std::tuple Fields<SpeechChanged>{&SpeechChanged::channel, &SpeechChanged::participant,
                                           &SpeechChanged::speaking};
template <>
constexpr std::tuple Fields<TextSent>{&TextSent::channel, &TextSent::participant, &TextSent::text,
                                      &TextSent::applicationNamespace, &TextSent::applicationBody};
template <>
constexpr std::tuple Fields<TextRefused>{&TextRefused::session, &TextRefused::reason};
template <>
constexpr std::tuple Fields<VoiceSent>{&VoiceSent::channel, &VoiceSent::participant, &VoiceSent::frame};

}  // namespace Online::Encoding

namespace Online::Chat {

// Has no default case, so that a compiler can warn about a new reason without a text. Removed
// shares the last return with values outside the enumeration.
std::string_view Describe(Refusal refusal) {
    switch (refusal) {
        case Refusal::BadToken: return "the token is not good for this";
        case Refusal::ExpiredToken: return "the token has expired";
        case Refusal::TooManyChannels: return "too many channels";
        case Refusal::AlreadyInChannel: return "already in the channel";
        case Refusal::NotInChannel: return "not in the channel";
        case Refusal::Muted: return "muted";
        case Refusal::BadText: return "too long or malformed";
        case Refusal::TooFast: return "too many messages";
        case Refusal::Removed: break;
    }
    return "no longer allowed in the channel";
}

}  // namespace Online::Chat

namespace Online::Chat::Protocol {

// Passes the variant rather than the message inside it, so that the receiver can tell which kind
// follows.
std::string Encode(const ClientMessage& message) {
    return Encoding::Written(message);
}

std::string Encode(const ServerMessage& message) {
    return Encoding::Written(message);
}

// Moves the caller's view past the message, so repeated calls walk through a packet.
std::optional<ClientMessage> TakeClientMessage(std::string_view& packet) {
    return Encoding::Taken<ClientMessage>(packet);
}

// The two lists number their messages independently: index 1 is JoinChannel from a client but
// ChannelJoined from the server. A packet must therefore be read with the function for its
// direction.
std::optional<ServerMessage> TakeServerMessage(std::string_view& packet) {
    return Encoding::Taken<ServerMessage>(packet);
}

}  // namespace Online::Chat::Protocol
