/*
 * Turns a door leaf between two local rotations, with its collider off from the start of each
 * swing until the door is shut.
 */
#include "game/match/soldier/interaction/interactive_door.h"

#include "engine/audio/audio_source.h"
#include "engine/physics/collider.h"
#include "engine/scene/entity.h"

namespace Kestrum::Morvask2::GameCore {

void InteractiveDoor::SetOpen(bool value) {
    if (std::exchange(open, value) == value) {
        return;
    }
    // If a closing swing ran on, its completion would make the leaf solid while the door opens.
    swing.Kill();
    swing = TweenLocalRotation(*_doorModel, Euler(open ? openVector : closedVector), speed).SetEase(Ease::OutQuad);
    if (const Ref<Collider> leaf = _doorModel->Get<Collider>()) {
        leaf->SetEnabled(false);
        if (!open) {
            swing.OnComplete([leaf] { leaf->SetEnabled(true); });
        }
    }
    if (const Ref<AudioSource> hinge = GetEntity().Get<AudioSource>()) {
        hinge->Play();
    }
}

}  // namespace Kestrum::Morvask2::GameCore
