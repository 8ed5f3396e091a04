#pragma once

#include <array>
#include <map>
#include <memory>
#include <span>
#include <string>

#include "engine/core/math.h"
#include "online/chat/protocol.h"
#include "online/voice/sound_format.h"

struct OpusDecoder;

namespace Online::Voice {

/// Plays another player's speech. It puts frames in order, makes up for those that are lost, and delays the sound no
/// longer than their uneven arrival requires.
class Talker {
public:
    Talker();
    ~Talker();

    /// Accepts a frame, however late or often it comes. `now` is in seconds.
    void Receive(const Chat::VoiceFrame& frame, double now);
    /// True from the first frame of speech until a moment after the last.
    bool IsSpeaking() const { return isSpeaking; }
    /// Adds the next samples of the speech to `mix`.
    void Speak(std::span<float> mix);

private:
    using Block = std::array<float, FrameSamples>;

    double NoteArrival(int number, double now);
    void NextBlock();
    void PlayFirstWaiting();
    void CatchUp();
    Block Decode(const std::string& opus);
    /// Makes up for a lost frame: from its copy in the following frame if there is one, or else from the sound before
    /// it.
    Block Conceal(const std::string* following);

    struct Release {
        void operator()(OpusDecoder* decoder) const;
    };

    std::unique_ptr<OpusDecoder, Release> decoder;
    double quickest = Engine::Infinity;  ///< the shortest `transit` of a frame (s; see NoteArrival)
    double jitter;                       ///< how much longer than the quickest frame others take (s)
    std::map<int, std::string> waiting;  ///< by number
    std::int64_t next = 0;               ///< number of the next frame
    Block block{};
    int spoken = 0;        ///< samples of `block` that were played
    int pause = 0;         ///< samples of silence before the next block
    int bridged = 0;       ///< blocks made up since the last frame that came in time
    int leastWaiting = 0;  ///< the fewest frames that were waiting since the last review; see CatchUp
    int untilReview = 0;   ///< blocks
    bool isSpeaking = false;
};

}  // namespace Online::Voice
