/*
 * Removes a sound's entity once its clips have had time to play.
 */
#include "game/base/sound/sfx_auto_destroy.h"

#include "engine/audio/audio_source.h"
#include "engine/core/log.h"
#include "engine/scene/entity.h"

namespace Kestrum::Morvask2::Audio {

void SFXAutoDestroy::OnStart() {
    const std::vector<Ref<AudioSource>> sources = GetEntity().GetAllInChildren<AudioSource>();
    if (sources.empty()) {
        Log::Warning("No AudioSources found on the object or its children.");
        return;
    }
    // Clips of 0.4 and 1.2 seconds give 1.2. If no source has a clip, the delay is 0; without any
    // source, the entity stays.
    double longest = 0;
    for (const Ref<AudioSource>& source : sources) {
        if (source->clip) {
            longest = std::max<double>(longest, source->clip->Length());
        }
    }
    GetEntity().DestroyAfter(longest);
}

}  // namespace Kestrum::Morvask2::Audio
