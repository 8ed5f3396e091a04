#include "training_ground.h"

#include <fmt/format.h>

#include "engine/physics/collider.h"

namespace Testing {

using namespace Engine;

Vec3 ZoneOf(const Entity& figure, std::string_view zone) {
    for (const Ref<HitZoneCollider>& collider : figure.GetAllInChildren<HitZoneCollider>()) {
        if (collider->GetEntity().Name() == zone) {
            return collider->GetEntity().Position();
        }
    }
    throw std::logic_error(fmt::format("{} has no zone {}", figure.Name(), zone));
}

std::string EitherHands::Picture(std::string_view name) const {
    return fmt::format("soldier/{}_{}", name, GetParam() ? "touch" : "desktop");
}

INSTANTIATE_TEST_SUITE_P(SoldierJourney, EitherHands, testing::Bool(),
                         [](const auto& device) { return device.param ? "Touch" : "KeyboardAndMouse"; });

}  // namespace Testing
