/*
 * Opens and closes popups through an Animator or, without one, a Group. IsOpen changes at once,
 * not when the animation ends, and closing leaves the entity active.
 */
#include "engine/ui/widgets/modal_window.h"

#include "engine/ui/animator.h"
#include "engine/ui/group.h"

namespace Engine::Ui {

void Popup::Open() {
    GetEntity().SetActive(true);
    Show(true);
}

void Popup::Close() {
    Show(false);
}

void Popup::Show(bool shown) {
    open = shown;
    if (const Ref<Animator> animator = GetEntity().Get<Animator>()) {
        animator->Play(shown ? "In" : "Out");
    } else {
        GetEntity().GetOrAdd<Group>().SetVisible(shown);
    }
}

void Notification::Open() {
    Popup::Open();
    // Without this, the timer of an earlier opening would close the message too soon.
    hiding.Stop();
    hiding = After(seconds, [this] { Close(); });
}

}  // namespace Engine::Ui
