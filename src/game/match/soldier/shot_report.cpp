/*
 * Tells whether a point is near the local soldier, and plays shots with a varied pitch and
 * recording. A ShotReport remembers its last frame and take, so weapons that shared one would
 * silence each other.
 */
#include "game/match/soldier/shot_report.h"

#include "engine/scene/scene.h"
#include "game/match/soldier/game_controller.h"
#include "game/match/soldier/player_behaviour.h"

namespace Kestrum::Morvask2 {
namespace {

constexpr float PitchSpread = 0.04f;

}  // namespace

bool IsNearLocalSoldier(Vec3 point, float distance) {
    const Ref<GameManagement::GameController> game = GameManagement::GameController::Instance();
    const Ref<Player::PlayerBehaviour> soldier = game ? game->LocalPlayerBehaviour() : nullptr;
    return soldier && glm::distance(soldier->playerObject->Position(), point) < distance;
}

Ref<AudioSource> ShotReport::Play(Vec3 position, AudioSettings sound) {
    // An empty `lastSoundFrame` equals no frame number, so the first shot is heard.
    if (std::exchange(lastSoundFrame, Time::Frame()) == Time::Frame()) {
        return {};
    }
    sound.pitch += Dice().Float(-PitchSpread, PitchSpread);
    if (sound.clip && !sound.clip->otherTakes.empty()) {
        const std::vector<AudioClipRef>& others = sound.clip->otherTakes;
        const int count = static_cast<int>(others.size()) + 1;
        // Take 0 is the clip itself. With two other takes the order is 1, 2, 0, and the modulo
        // also keeps the index in range when the next clip has fewer takes.
        lastTake = (lastTake + 1) % count;
        sound.clip = lastTake == 0 ? sound.clip : AudioClipRef(others[static_cast<std::size_t>(lastTake - 1)]);
    }
    return PlayOneShotAt(position, sound);
}

}  // namespace Kestrum::Morvask2
