#pragma once

#include <optional>

#include "online/chat/protocol.h"

namespace Online::Chat {

/// Names one talker for as long as it is in the channel. The number is never reused by a client.
using TalkerId = int;

/// The sound side of a channel with voice: microphone and loudspeaker, encoder and decoders. The client calls it from
/// its Pump and Flush, on the main thread.
class VoiceEngine {
public:
    virtual ~VoiceEngine() = default;

    /// Opens or closes the microphone. It starts closed, and is open only in a channel with audio that the player
    /// transmits to, while neither muted nor signed out.
    virtual void SetMicrophoneOpen(bool open) = 0;
    /// The next frame that is due to be sent; none in silence. The client asks until there is none.
    virtual std::optional<VoiceFrame> TakeFrame() = 0;

    /// A talker's frame has arrived: perhaps late, twice or after a gap, and holding anything at all.
    virtual void Hear(TalkerId talker, const VoiceFrame& frame) = 0;
    /// The talker has left or was muted by the listener: what is still waiting of it must not be heard.
    virtual void Forget(TalkerId talker) = 0;
};

}  // namespace Online::Chat
