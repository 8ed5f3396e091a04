#pragma once

#include "engine/audio/microphone.h"
#include "online/chat/protocol.h"

namespace Online::Voice {

/// Voices are mono, at the microphone's rate from end to end.
inline constexpr int SampleRate = Engine::Microphone::SampleRate;
inline constexpr int FrameSamples = SampleRate * Chat::VoiceFrameMilliseconds / 1000;

}  // namespace Online::Voice
