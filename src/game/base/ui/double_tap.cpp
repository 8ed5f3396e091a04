#include "game/base/ui/double_tap.h"

#include "engine/ui/ui.h"

namespace Kestrum::UI {

namespace {

constexpr double DoubleTapSeconds = 0.5;

/// On the button. Each call begins it anew.
class Pause final : public Component {
public:
    Routine routine;
};

}  // namespace

void KeepFromDoubleTap(Component& holder, const Ref<Entity>& button) {
    const Ref<Ui::Group> group = &button->GetOrAdd<Ui::Group>();
    group->SetInteractable(false);
    Pause& pause = button->GetOrAdd<Pause>();
    pause.routine.Stop();
    pause.routine = holder.After(DoubleTapSeconds, [group] {
        if (group) {
            group->SetInteractable(true);
        }
    });
}

}  // namespace Kestrum::UI
