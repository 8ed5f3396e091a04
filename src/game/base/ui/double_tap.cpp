#include "game/base/ui/double_tap.h"

#include "engine/ui/ui.h"

namespace Kestrum::UI {

constexpr double DoubleTapSeconds = 0.5;

void KeepFromDoubleTap(Component& holder, const Ref<Entity>& button) {
    const Ref<Ui::Group> group = &button->GetOrAdd<Ui::Group>();
    group->SetInteractable(false);
    holder.After(DoubleTapSeconds, [group] {
        if (group) {
            group->SetInteractable(true);
        }
    });
}

}  // namespace Kestrum::UI
