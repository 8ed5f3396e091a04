#pragma once

#include <optional>

#include "online/chat/protocol.h"

namespace Online::Chat {

/// Identifies a talker for as long as he is in the channel. A client never reuses a number.
using TalkerId = int;

/// Handles the sound of a channel with voice: microphone and loudspeaker, encoder and decoders. The client calls it
/// from its Pump and Flush, on the main thread.
class VoiceEngine {
public:
    virtual ~VoiceEngine() = default;

    /// Opens or closes the microphone, which starts closed. It is open only while the player transmits to a channel and
    /// is not muted.
    virtual void SetMicrophoneOpen(bool open) = 0;
    /// Returns the next frame to send, or nothing in silence. The client calls this until nothing is left.
    virtual std::optional<VoiceFrame> TakeFrame() = 0;

    /// Plays a talker's frame. It may come late, twice or after a gap, and may hold anything at all.
    virtual void Hear(TalkerId talker, const VoiceFrame& frame) = 0;
    /// The talker has left or was muted by the listener. Its frames that are still waiting must not be heard.
    virtual void Forget(TalkerId talker) = 0;
};

}  // namespace Online::Chat
