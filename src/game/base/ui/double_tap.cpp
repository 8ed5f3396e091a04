#include "game/base/ui/double_tap.h"

#include "engine/ui/ui.h"

namespace Kestrum::UI {

namespace {

constexpr double DoubleTapSeconds = 0.5;

/// On what it keeps out of reach.
class Pause final : public Component {
public:
    /// Anew, if it is under way.
    void Begin() {
        StopRoutines();
        GetEntity().GetOrAdd<Ui::Group>().SetInteractable(false);
        After(DoubleTapSeconds, [this] { GetEntity().GetOrAdd<Ui::Group>().SetInteractable(true); });
    }
};

}  // namespace

void KeepFromDoubleTap(const Ref<Entity>& target) {
    target->GetOrAdd<Pause>().Begin();
}

}  // namespace Kestrum::UI
