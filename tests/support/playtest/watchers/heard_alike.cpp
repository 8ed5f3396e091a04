#include "support/playtest/watchers/heard_alike.h"

#include <algorithm>
#include <array>
#include <span>

#include <fmt/format.h>

#include "engine/audio/audio_mixer.h"
#include "game/match/soldier/player_behaviour.h"
#include "support/playtest/match_room.h"
#include "support/playtest/playtest.h"
#include "support/playtest/watchers/settled_room.h"

namespace Testing {

using namespace Engine;

namespace {

constexpr float Earshot = 25;    ///< m, within which no sound is left out for its distance
constexpr float SamePlace = 30;  ///< m, because mirrors trail behind
constexpr float Loud = 0.3f;     ///< of the full volume
constexpr float Faint = 0.02f;
constexpr Duration LongestDelay = 2s;  ///< beyond the link's delay, for example during a fade of the screen
constexpr Duration SettlingTime = 5s;  ///< after a player comes, or comes back from a cut
constexpr Duration LongestMemory = 20s;

constexpr int SoundsThatMayBeLost = 1;  ///< in a row, on a poor link
constexpr int StepsThatMayBeLost = 5;
constexpr const char* Step = "step";

/// Sounds that count wherever another player hears them. A shell that grazes a wall in one game may miss it in another,
/// and fly on. Word of a wound may come late, when the soldier has already been taken elsewhere.
constexpr std::array SoundsWithoutPlace{"explosion", "body/pain"};

/// Each game chooses these by the ground under its own copy of the wheels. After a crash a mirror that misses the news
/// rolls on for half a second, perhaps onto other ground, and is then drawn back.
constexpr std::array SoundsOfGround{"vehicle/offroad", "vehicle/water"};
constexpr Duration LongestStray = 1s;

/// A vehicle that slips or scrapes for a single frame may be silent again before the others learn of it.
constexpr std::array SoundsOfContact{"vehicle/skid", "vehicle/offroad_skid", "vehicle/hard_drag", "vehicle/soft_drag"};

/// Sounds that only the player hears who makes them, and impacts, whose places each game works out for itself.
constexpr std::array OwnSounds{"/equip", "/aim", "/stop_aiming", "/empty", "body/tired", "turret/zoom", "impact/"};

std::string FamilyOf(const AudioClip& clip) {
    std::string name(clip.Name());
    if (name.starts_with("step/")) {
        return Step;  // A mirror may still walk on the previous ground.
    }
    if (name.find("launch") != std::string::npos) {
        return "launch";
    }
    std::erase_if(name, [](char letter) { return letter >= '0' && letter <= '9'; });
    for (const std::string_view recording : {"distant", "near", "silenced", "fire", "outside"}) {
        name.resize(std::min(name.find(recording), name.size()));
    }
    name.resize(name.find_last_not_of("/_") + 1);
    return name;
}

bool IsOwn(std::string_view name) {
    return std::ranges::any_of(OwnSounds,
                               [&](std::string_view own) { return name.find(own) != std::string_view::npos; });
}

bool IsAnyOf(std::span<const char* const> sounds, std::string_view name) {
    return std::ranges::find(sounds, name) != sounds.end();
}

bool IsDistant(Player& player, Vec3 place) {
    const auto soldier = SoldierOf(player);
    return !soldier || glm::distance(soldier->playerObject->Position(), place) > Earshot;
}

}  // namespace

void HeardAlike::Look() {
    const Duration now = world.clock.Now();
    const Duration patience = LongestDelay + world.network.LongestWay();
    std::map<Player*, Ears> present;
    for (const SettledRoom& room : SettledRooms(world)) {
        for (Player* member : room.members) {
            Ears& own = present[member] = std::move(ears.try_emplace(member, Ears{.since = now}).first->second);
            Listen(*member, own);
        }
        for (Player* member : room.members) {
            NoteWhoIsDistant(present[member], room.members);
            // A newcomer's game makes some noise while it sets up the match.
            const Duration settled = present[member].since + SettlingTime;
            for (Heard& sound : present[member].sounds) {
                if (sound.isJudged || !sound.loudUntil || now - sound.from < 2 * patience) {
                    continue;
                }
                sound.isJudged = true;
                const bool isStray =
                    IsAnyOf(SoundsOfGround, sound.name) && *sound.loudUntil - sound.from < LongestStray;
                const bool isMomentary = IsAnyOf(SoundsOfContact, sound.name) && sound.until == sound.from;
                if (sound.from < settled || IsOwn(sound.name) || isStray || isMomentary) {
                    continue;
                }
                for (Player* neighbour : room.members) {
                    if (neighbour != member) {
                        Judge(*neighbour, present[neighbour], *member, sound);
                    }
                }
            }
        }
    }
    ears = std::move(present);
}

const std::string& HeardAlike::NameOf(const AudioClipRef& clip) {
    const auto [known, isNew] = names.try_emplace(clip);
    if (isNew) {
        known->second = FamilyOf(*clip);
    }
    return known->second;
}

void HeardAlike::Listen(Player& player, Ears& own) {
    const Duration now = world.clock.Now();
    for (const AudioMixer::PlayingSound& sound : player.GetApp().Shared<AudioMixer>().PlayingSounds()) {
        const AudioSource& source = *sound.source;
        if (sound.volume < Faint) {
            continue;
        }
        const std::string& name = NameOf(sound.clip);
        auto heard = std::ranges::find_if(own.sounds, [&](const Heard& before) {
            return before.source == &source && before.name == name && now - before.until < 300ms;
        });
        if (heard == own.sounds.end()) {
            heard = own.sounds.insert(own.sounds.end(), {.source = &source, .name = name, .from = now});
        }
        heard->until = now;
        heard->place = source.GetEntity().Position();
        if (source.spatialBlend == 1 && sound.volume >= Loud) {
            heard->loudUntil = now;
        }
    }
    std::erase_if(own.sounds, [&](const Heard& heard) { return now - heard.until > LongestMemory; });
}

/// Notes who is out of earshot now. The dead wait far away, but may be back beside the place when the sound is judged.
void HeardAlike::NoteWhoIsDistant(Ears& own, const std::vector<Player*>& members) const {
    for (Heard& sound : own.sounds) {
        for (Player* member : members) {
            if (sound.until == world.clock.Now() && IsDistant(*member, sound.place)) {
                sound.distant.insert(member);
            }
        }
    }
}

void HeardAlike::Judge(Player& player, const Ears& own, const Player& other, const Heard& sound) {
    if (sound.from < own.since + SettlingTime || IsDistant(player, sound.place) || sound.distant.contains(&player)) {
        return;
    }
    const Duration patience = LongestDelay + world.network.LongestWay();
    const float samePlace = IsAnyOf(SoundsWithoutPlace, sound.name) ? Infinity : SamePlace;
    const bool hears = std::ranges::any_of(own.sounds, [&](const Heard& heard) {
        return heard.name == sound.name && heard.from - patience <= sound.until &&
               sound.from <= heard.until + patience && glm::distance(heard.place, sound.place) < samePlace;
    });
    int& misses = missed[{&player, &other, sound.name}];
    misses = hears ? 0 : misses + 1;
    if (misses == (sound.name == Step ? StepsThatMayBeLost : SoundsThatMayBeLost) + 1) {
        Report("Heard alike", player,
               fmt::format("does not hear \"{}\", {:.1f} s ago and {:.0f} m away, as {} does", sound.name,
                           ToSeconds(world.clock.Now() - sound.from),
                           glm::distance(SoldierOf(player)->playerObject->Position(), sound.place), other.Name()));
    }
}

}  // namespace Testing
