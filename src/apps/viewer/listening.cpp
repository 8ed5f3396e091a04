/*
 * Picks sounds by the start of their name, prints a row of measurements for each and, given a
 * folder, saves what was measured as WAV files, stopping at the first that cannot be saved.
 */
#include "apps/viewer/listening.h"

#include <fmt/format.h>

#include "content/sounds/sounds.h"
#include "engine/audio/sound_meter.h"
#include "engine/core/parallel.h"

namespace Viewer {

using namespace Engine;

Result<> ShowSounds(std::string_view name, const std::filesystem::path& folder) {
    std::vector<AudioClipRef> sounds = Content::Sounds::All();
    std::erase_if(sounds, [name](const AudioClipRef& clip) {
        return !(std::string(SoundPrefix) + clip->Name()).starts_with(name);
    });
    if (sounds.empty()) {
        return Error{fmt::format("nothing is named \"{}\"", name)};
    }
    // Has the samples made on several threads, before the loop below goes through the clips one by
    // one.
    ParallelFor(static_cast<int>(sounds.size()), [&](int index) { sounds[index]->Samples(); });

    fmt::print("{:36} {}\n", "", SoundFigures::Header());
    for (const AudioClipRef& clip : sounds) {
        const std::vector<Vec2> heard = Centred(*clip);
        fmt::print("{:36} {}\n", clip->Name(), Measure(heard).Row());
        if (!folder.empty()) {
            const std::filesystem::path file = folder / (clip->Name() + ".wav");
            // Names contain slashes, so "gun/carbine/fire" needs the folders gun/carbine first.
            std::filesystem::create_directories(file.parent_path());
            if (const Result<> saved = SaveWav(file, heard); !saved) {
                return saved;
            }
        }
    }
    return {};
}

}  // namespace Viewer
