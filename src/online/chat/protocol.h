/// What a chat client and the chat server say to each other, inside sealed packets (online/transport/sealing.h).
///
///   client                                server
///   SignIn                          ->
///                                   <-    SignedIn                         or the connection is closed
///   JoinChannel {session}           ->                                     with a number that the client makes up
///                                   <-    ChannelJoined {session, channel} or ChannelLeft {session}
///                                   <-    ParticipantsAdded...             the joiner itself comes last
///   SendText, SendVoice {session}   ->
///                                   <-    TextSent, VoiceSent {channel}    also to the sender of a text
///                                   <-    ParticipantsAdded, ParticipantRemoved, SpeechChanged {channel}
///   LeaveChannel {session}          ->
///
/// A packet is one message after another, each a variant of the lists below (only ever append to them), encoded as in
/// online/transport/encoding.h with a record's fields in the order in which they are declared. Voice travels
/// unreliably; all else is one reliable, ordered stream. The server ends a connection by closing it with a
/// DisconnectCause.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace Online::Chat {

inline constexpr int LongestText = 200;                    ///< UTF-16 units
inline constexpr std::size_t LongestAttachment = 128;      ///< bytes of a message's namespace, and of its body
inline constexpr std::size_t LongestVoiceFrame = 240;      ///< bytes of Opus
inline constexpr int VoiceFrameMilliseconds = 40;          ///< of sound in a frame
inline constexpr std::size_t MostChannels = 4;             ///< that a player can be in at a time
inline constexpr std::size_t MostTalkers = 4;              ///< that can be heard in a channel at a time
inline constexpr std::size_t LargestClientMessage = 2048;  ///< bytes

/// A piece of one talker's speech, as the talker's client encoded it. The server never looks inside.
struct VoiceFrame {
    /// Goes up by one every 40 ms while the talker's microphone is open, even in silence.
    int number = 0;
    std::uint8_t loudness = 0;  ///< 0..255
    std::string opus;
};

/// Why the server refused a request without closing the connection.
enum class Refusal : std::uint8_t {
    BadToken,  ///< forged, used before, or made for something else
    ExpiredToken,
    TooManyChannels,
    AlreadyInChannel,
    NotInChannel,
    Muted,
    BadText,  ///< too long or malformed
    TooFast,
    Removed,  ///< The player may no longer be in the channel.
};

std::string_view Describe(Refusal refusal);

}  // namespace Online::Chat

namespace Online::Chat::Protocol {

// ---- From a client

struct SignIn {
    std::string token;
};

struct JoinChannel {
    int session = 0;
    std::string token;
    bool audio = false;
    bool text = false;
};

/// Does nothing if the server has already ended the session.
struct LeaveChannel {
    int session = 0;
};

struct SendText {
    int session = 0;
    std::string text;
    std::string applicationNamespace;
    std::string applicationBody;
};

struct SendVoice {
    int session = 0;
    VoiceFrame frame;
};

using ClientMessage = std::variant<SignIn, JoinChannel, LeaveChannel, SendText, SendVoice>;

// ---- From the server

struct SignedIn {};

struct ChannelJoined {
    int session = 0;
    int channel = 0;  ///< the server's number, by which later messages name the channel
};

/// The player is no longer in the channel, or could not join it. Not sent in answer to a LeaveChannel.
struct ChannelLeft {
    int session = 0;
    Refusal reason = Refusal::BadToken;
};

struct ParticipantRecord {
    int number = 0;  ///< never reused in its channel
    std::string userId;
    std::string displayName;
    bool inAudio = false;
    bool speaking = false;
};

struct ParticipantsAdded {
    int channel = 0;
    std::vector<ParticipantRecord> participants;
};

struct ParticipantRemoved {
    int channel = 0;
    int participant = 0;
};

struct SpeechChanged {
    int channel = 0;
    int participant = 0;
    bool speaking = false;
};

struct TextSent {
    int channel = 0;
    int participant = 0;
    std::string text;
    std::string applicationNamespace;
    std::string applicationBody;
};

struct TextRefused {
    int session = 0;
    Refusal reason = Refusal::BadText;
};

struct VoiceSent {
    int channel = 0;
    int participant = 0;
    VoiceFrame frame;
};

using ServerMessage = std::variant<SignedIn, ChannelJoined, ChannelLeft, ParticipantsAdded, ParticipantRemoved,
                                   SpeechChanged, TextSent, TextRefused, VoiceSent>;

std::string Encode(const ClientMessage& message);
std::string Encode(const ServerMessage& message);
/// Takes one message off the front of a packet. Returns nothing if it is malformed.
std::optional<ClientMessage> TakeClientMessage(std::string_view& packet);
std::optional<ServerMessage> TakeServerMessage(std::string_view& packet);

}  // namespace Online::Chat::Protocol
