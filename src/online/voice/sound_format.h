#pragma once

#include "engine/audio/microphone.h"
#include "online/chat/protocol.h"

namespace Online::Voice {

/// Voices are mono, and have the microphone's sample rate everywhere.
inline constexpr int SampleRate = Engine::Microphone::SampleRate;
inline constexpr int FrameSamples = SampleRate * Chat::VoiceFrameMilliseconds / 1000;

}  // namespace Online::Voice
