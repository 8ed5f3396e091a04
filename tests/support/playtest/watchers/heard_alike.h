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

/// "Heard alike": a sound in one player's game is also heard in the games of those who stand near. It may be another
/// recording, because a shot sounds different from outside and from inside.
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
        std::optional<Engine::Duration> loudUntil;  ///< Empty for a faint sound, and for one that comes from no place.
        bool isJudged = false;
        std::set<const Player*> distant;  ///< Players who were out of earshot at some time while it sounded.
    };
    struct Ears {
        Engine::Duration since{};  ///< when the player's match became a SettledRoom
        std::vector<Heard> sounds;
    };

    const std::string& NameOf(const Engine::AudioClipRef& clip);
    void Listen(Player& player, Ears& own);
    void NoteWhoIsDistant(Ears& own, const std::vector<Player*>& members) const;
    void Judge(Player& player, const Ears& own, const Player& other, const Heard& sound);

    std::map<Player*, Ears> ears;
    std::map<Engine::AudioClipRef, std::string> names;
    /// How many sounds of one kind a player has missed in a row, although another one heard them.
    std::map<std::tuple<const Player*, const Player*, std::string>, int> missed;
};

}  // namespace Testing
