#pragma once

#include <array>
#include <optional>
#include <string_view>
#include <vector>

#include "engine/audio/audio_source.h"
#include "engine/audio/sound_device.h"
#include "engine/core/math.h"
#include "engine/core/ref.h"

namespace Engine {

class App;
class Microphone;

/// Everything that one App is playing: `Shared<AudioMixer>()`. Any number of voices may play; the loudest and newest
/// get the device's channels, and the rest only keep time.
class AudioMixer final : public Object {
public:
    explicit AudioMixer(App& app);

    /// "MasterVolume", "MusicVolume", "SfxVolume", "UIVolume", "VoiceVolume", "MicrophoneVolume" and "ExteriorVolume"
    /// are in dB, with -80 and below silent. "ExteriorLowpassWet" is 0 for muffled and -80 for off. Another name is a
    /// logged error.
    void SetFloat(std::string_view name, float decibels);
    float GetFloat(std::string_view name) const;

    /// Without a device the game is silent. The device must outlive the App.
    void SetDevice(SoundDevice* value) { device = value; }
    /// Null without one. Its stream is for the voices of other players, and "VoiceVolume" says how loud it is.
    SoundDevice* GetDevice() const { return device; }
    /// Without one the player can only listen. It must outlive the App, too.
    void SetMicrophone(Microphone* value) { microphone = value; }
    Microphone* GetMicrophone() const { return microphone; }
    /// What "MicrophoneVolume" multiplies each sample by. Whoever reads the microphone applies it.
    float MicrophoneGain() const;
    /// Whoever runs the frames keeps this at the active camera.
    void SetListener(const Pose& pose) { listener = pose; }
    struct PlayingSound {
        AudioClipRef clip;
        Ref<AudioSource> source;
        float volume = 0;  ///< at the source
    };
    /// What is playing now, oldest first.
    std::vector<PlayingSound> PlayingSounds() const;

private:
    friend class AudioSource;

    enum Parameter { Master, Music, Effects, Interface, Voices, Recording, Exterior, ExteriorLowpass, ParameterCount };

    struct Voice {
        Ref<AudioSource> source;
        AudioClipRef clip;
        float volumeScale = 1;
        bool oneShot = false;
        bool ended = false;
        bool fresh = true;    ///< Started in this frame, so none of it has played yet.
        double position = 0;  ///< s into the clip
        float lastDistance = 0;
        float fadeIn = 1;  ///< Below 1 for a moment after a sound that was inaudible has got a channel again.
        int channel = -1;
        ChannelMix mix;
    };

    static std::optional<Parameter> FindParameter(std::string_view name);

    void Replace(AudioSource& source, AudioClipRef clip);
    void Overlap(AudioSource& source, AudioClipRef clip, float volumeScale);
    void Stop(const AudioSource& source);
    bool IsPlaying(const AudioSource& source) const;

    void Update();
    void Advance(Voice& voice, float seconds) const;
    static float Rank(const Voice& voice);
    float GroupGain(AudioGroup group) const;
    void AssignChannels();
    void Release(Voice& voice);
    void FreeFadedChannels(float seconds);

    App& app;
    SoundDevice* device = nullptr;
    Microphone* microphone = nullptr;
    Pose listener;
    std::array<float, ParameterCount> decibels{0, 0, 0, 0, 0, 0, 0, -80};
    std::vector<Voice> voices;
    std::vector<Voice*> audible;                             ///< Kept between frames only for its memory.
    std::array<float, SoundDevice::ChannelCount> busyFor{};  ///< s until it is free
};

}  // namespace Engine
