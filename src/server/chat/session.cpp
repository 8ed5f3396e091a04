/*
 * Starts the rate limits of a new client at the time of its connection.
 */
#include "server/chat/session.h"

#include "server/chat/chat_limits.h"

namespace Server::Chat {

// With `BurstSeconds` at 10, a client can save up 600 messages or 163840 bytes. Texts and voice
// have bursts of their own.
Session::Session(Online::PeerId peer, Online::Outgoing& outgoing)
    : outbox(peer, outgoing),
      messageRate(Limits::MessagesPerSecond, Limits::MessagesPerSecond * Limits::BurstSeconds, outgoing.now),
      byteRate(Limits::BytesPerSecond, Limits::BytesPerSecond * Limits::BurstSeconds, outgoing.now),
      textRate(Limits::TextsPerSecond, Limits::TextBurst, outgoing.now),
      voiceRate(Limits::VoiceFramesPerSecond, Limits::VoiceBurst, outgoing.now, 0) {}

}  // namespace Server::Chat
