#pragma once

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Vehicle {
class SoldierSeat;
}

namespace Kestrum::Morvask2::UI {

/// The readings of a helicopter, and a diagram whose parts turn red as they are lost. It is active only while the local
/// soldier sits in a helicopter.
class HelicopterHudCanvas final : public Component {
public:
    Ref<Vehicle::SoldierSeat> seat;
    Ref<Ui::Text> speed;
    Ref<Ui::Text> armor;
    Ref<Ui::Text> altitude;
    Ref<Ui::Image> mainHealth;
    Ref<Ui::Image> mainRotor;
    Ref<Ui::Image> tailRotor;
    Ref<Ui::Image> tail;

    void OnEnable() override;
    void OnUpdate() override;

private:
    float m_armor = 0;
};

/// Shows how far a helicopter's engine is on its way to full power. It is active only for the pilot.
class EngineButton final : public Component {
public:
    Ref<Vehicle::SoldierSeat> seat;
    Ref<Ui::Image> powerFill;
    Ref<Entity> startHint;  ///< Visible while the engine is off.

    void OnUpdate() override;
};

}  // namespace Kestrum::Morvask2::UI
