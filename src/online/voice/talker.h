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

/// Another player's speech on its way to the ear. It puts frames in order, bridges those that are lost, and holds sound
/// back no longer than the network's unrest asks for.
class Talker {
public:
    Talker();
    ~Talker();

    /// Takes in whatever has come, however late or often. `now` is in seconds.
    void Receive(const Chat::VoiceFrame& frame, double now);
    /// From the first frame of a stretch of speech until a moment after its last.
    bool IsSpeaking() const { return isSpeaking; }
    /// Adds what is heard next to `mix`.
    void Speak(std::span<float> mix);

private:
    using Block = std::array<float, FrameSamples>;

    double NoteArrival(int number, double now);
    void NextBlock();
    void PlayFirstWaiting();
    void CatchUp();
    Block Decode(const std::string& opus);
    /// Makes up for a lost frame from the copy that the one after it carries, or failing that from what came before.
    Block Conceal(const std::string* following);

    struct Release {
        void operator()(OpusDecoder* decoder) const;
    };

    std::unique_ptr<OpusDecoder, Release> decoder;
    double quickest = Engine::Infinity;  ///< s from a frame's number to its arrival, at best
    double unrest;                       ///< s by which others came later
    std::map<int, std::string> waiting;  ///< by number
    std::int64_t next = 0;               ///< the number that is due
    Block block{};
    int spoken = 0;        ///< samples of `block`
    int pause = 0;         ///< samples of silence before the next block
    int bridged = 0;       ///< blocks made up since the last that had come in time
    int leastWaiting = 0;  ///< frames left after each block, since the last review
    int untilReview = 0;   ///< blocks
    bool isSpeaking = false;
};

}  // namespace Online::Voice
