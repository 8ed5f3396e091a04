#pragma once

#include <array>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Engine {
class Sky;
}

namespace Kestrum::Morvask2::Vehicle {
class SoldierSeat;
}

namespace Kestrum::Morvask2::UI {

/// Shows a driver which lamps are on, and reminds him of the head lamps while he sits in the dark without them.
class LampMarks final : public Component {
public:
    Ref<Vehicle::SoldierSeat> seat;
    Ref<Ui::Group> lightsCall;  ///< The reminder. It swells and fades.
    // With touch controls only:
    Ref<Entity> lightsOnMark;
    std::array<Ref<Entity>, 3> signalMarks;  ///< Left, right and both; the one that is on blinks.

    void OnStart() override;
    void OnUpdate() override;

private:
    Ref<Sky> sky;
};

}  // namespace Kestrum::Morvask2::UI
