#include "game/base/ui/stray_taps.h"

#include "engine/ui/ui.h"

namespace Kestrum::UI {

namespace {

/// On what it keeps out of reach.
class Pause final : public Component {
public:
    /// Anew, if it is under way.
    void Begin() {
        constexpr double Seconds = 0.5;
        StopRoutines();
        GetEntity().GetOrAdd<Ui::Group>().SetInteractable(false);
        After(Seconds, [this] { GetEntity().GetOrAdd<Ui::Group>().SetInteractable(true); });
    }
};

}  // namespace

void KeepFromStrayTaps(const Ref<Entity>& target) {
    target->GetOrAdd<Pause>().Begin();
}

}  // namespace Kestrum::UI
