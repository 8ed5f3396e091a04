#include "game/base/ui/stray_taps.h"

#include "engine/core/rate_limit.h"
#include "engine/scene/scene.h"
#include "engine/ui/ui.h"

namespace Kestrum::UI {

namespace {

/// On what it keeps out of reach.
class Pause final : public Component {
public:
    /// Anew, if it is under way.
    void Begin(MovedBy by) {
        constexpr double Seconds = 0.5;
        const double now = Time::Now();
        // What moves in one frame moves once: after a cut link the news of many changes come together.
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
    /// For what others bring about: a few at once, and then one in four seconds.
    RateLimit allowance{0.25, 4, FromSeconds(Time::Now())};
};

}  // namespace

void KeepFromStrayTaps(const Ref<Entity>& target, MovedBy by) {
    target->GetOrAdd<Pause>().Begin(by);
}

}  // namespace Kestrum::UI
