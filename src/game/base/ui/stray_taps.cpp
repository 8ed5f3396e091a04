#include "game/base/ui/stray_taps.h"

#include "engine/scene/scene.h"
#include "engine/ui/ui.h"
#include "online/transport/rate_limit.h"

namespace Kestrum::UI {

namespace {

/// On what it keeps out of reach.
class Pause final : public Component {
public:
    /// Anew, if it is under way.
    void Begin() {
        constexpr double Seconds = 0.5;
        if (!allowance.Spend(1, FromSeconds(Time::Now()))) {
            return;
        }
        StopRoutines();
        GetEntity().GetOrAdd<Ui::Group>().SetInteractable(false);
        After(Seconds, [this] { GetEntity().GetOrAdd<Ui::Group>().SetInteractable(true); });
    }

private:
    /// A few at once, and then one in four seconds: others bring them about, and must not keep the player out for good.
    Online::RateLimit allowance{0.25, 4, FromSeconds(Time::Now()), 0};
};

}  // namespace

void KeepFromStrayTaps(const Ref<Entity>& target) {
    target->GetOrAdd<Pause>().Begin();
}

}  // namespace Kestrum::UI
