#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>
#include <tuple>
#include <vector>

#include "engine/audio/audio_clip.h"
#include "engine/core/math.h"
#include "support/playtest/watchers/watcher.h"

namespace Testing {

/// "Heard alike": what makes a sound in the world of one game makes it in the game of whoever stands near, too. It may
/// be another recording, as of a shot from without and from within.
class HeardAlike final : public Watcher {
public:
    using Watcher::Watcher;

    void Look() override;

private:
    struct Heard {
        const void* source = nullptr;
        std::string name;  ///< common to all its recordings
        Engine::Vec3 place{0};
        Engine::Duration from{};
        Engine::Duration until{};
        std::optional<Engine::Duration> loudUntil;  ///< Nothing for a faint one, or one that comes from no place.
        bool isJudged = false;
        std::set<const Player*> distant;  ///< Who was out of earshot at some time while it sounded.
    };
    struct Ears {
        Engine::Duration since{};  ///< How long they have been in this match.
        std::vector<Heard> sounds;
    };

    const std::string& NameOf(const Engine::AudioClipRef& clip);
    void Listen(Player& player, Ears& own);
    void NoteWhoIsDistant(Ears& own, const std::vector<Player*>& members) const;
    void Judge(Player& player, const Ears& own, const Player& other, const Heard& sound);

    std::map<Player*, Ears> ears;
    std::map<Engine::AudioClipRef, std::string> names;
    /// How many of a kind a player has missed in a row that one of the others heard.
    std::map<std::tuple<const Player*, const Player*, std::string>, int> missed;
};

}  // namespace Testing
