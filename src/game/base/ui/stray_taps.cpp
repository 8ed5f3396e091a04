#include "game/base/ui/stray_taps.h"

#include "engine/core/rate_limit.h"
#include "engine/scene/scene.h"
#include "engine/ui/ui.h"

namespace Kestrum::UI {

namespace {

/// Makes its entity ignore taps for a moment.
class Pause final : public Component {
public:
    /// Starts the pause, or starts it again if it is running.
    void Begin(MovedBy by) {
        constexpr double Seconds = 0.5;
        const double now = Time::Now();
        // Several calls in one frame count as one, because after a lost connection the changes by other players all
        // arrive together.
        if (by == MovedBy::Others && now != begun && !allowance.TrySpend(1, FromSeconds(now))) {
            return;
        }
        begun = now;
        StopRoutines();
        GetEntity().GetOrAdd<Ui::Group>().SetInteractable(false);
        After(Seconds, [this] { GetEntity().GetOrAdd<Ui::Group>().SetInteractable(true); });
    }

private:
    double begun = -1;
    /// Limits the pauses that other players cause: up to four at once, and then one in four seconds.
    RateLimit allowance{0.25, 4, FromSeconds(Time::Now())};
};

}  // namespace

void KeepFromStrayTaps(const Ref<Entity>& target, MovedBy by) {
    target->GetOrAdd<Pause>().Begin(by);
}

}  // namespace Kestrum::UI
