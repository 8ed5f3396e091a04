#pragma once

#include "engine/audio/audio_source.h"
#include "engine/scene/tween.h"
#include "game/base/framework/singleton.h"

namespace Kestrum::Morvask2::Utilitis {

/// Plays the AudioSource on its entity in the sign-in scene and the menu, and fades it out for a match. It lasts across
/// scenes.
class MusicManager final : public LastingInstance<MusicManager> {
public:
    void TurnOnMusic() { SetMusic(true); }
    void TurnOffMusic() { SetMusic(false); }
    void SetMusic(bool state);

    void OnCreate() override;

private:
    Ref<AudioSource> audioSource;
    float defaultVolume = 1;
    Tween fade;
};

}  // namespace Kestrum::Morvask2::Utilitis

namespace Kestrum::Morvask2 {
using Utilitis::MusicManager;
}
