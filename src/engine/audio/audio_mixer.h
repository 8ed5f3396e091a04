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

/// Everything that one App is playing: `Shared<AudioMixer>()`. Any number of voices may play. The loudest and newest
/// get the device's channels, and the others go on unheard.
class AudioMixer final : public Object {
public:
    explicit AudioMixer(App& app);

    /// "MasterVolume", "MusicVolume", "SfxVolume", "UIVolume", "VoiceVolume", "MicrophoneVolume" and "ExteriorVolume"
    /// are in dB, with -80 and below silent. "ExteriorLowpassWet" muffles exterior sounds: fully at 0, and not at all
    /// at -80. Another name is a logged error.
    void SetFloat(std::string_view name, float decibels);
    float GetFloat(std::string_view name) const;

    /// Without a device the game is silent. The device must outlive the App.
    void SetDevice(SoundDevice* value) { device = value; }
    /// May be null. The voices of other players are appended to the device's stream, at "VoiceVolume".
    SoundDevice* GetDevice() const { return device; }
    /// Without a microphone the player can only listen. The microphone must outlive the App, too.
    void SetMicrophone(Microphone* value) { microphone = value; }
    Microphone* GetMicrophone() const { return microphone; }
    /// The factor for "MicrophoneVolume". Code that reads the microphone multiplies the samples by it.
    float MicrophoneGain() const;
    /// The frame loop keeps the listener at the active camera.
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
        float fadeIn = 1;  ///< Below 1 while a sound that has regained a channel fades in.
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
    std::vector<Voice*> audible;                             ///< Kept between frames only to reuse its memory.
    std::array<float, SoundDevice::ChannelCount> busyFor{};  ///< time until the channel is free (s)
};

}  // namespace Engine
