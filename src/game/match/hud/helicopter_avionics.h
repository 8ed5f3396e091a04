/// The instruments that a helicopter's pilot looks through. Each draws one reading in every frame.
#pragma once

#include <vector>

#include "engine/core/math.h"
#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
}

namespace Kestrum::Morvask2::Vehicle::Helicopter {
class HelicopterController;
}

namespace Kestrum::Morvask2::UI {

/// Shows the instruments to the pilot of an attack helicopter, in the cockpit view and while the engine runs.
class HelicopterSpecialDriverHUD final : public Component {
public:
    Ref<Player::PlayerBehaviour> playerBehaviour;
    Ref<Entity> canvas;
    Ref<Entity> flightPlate;  ///< Shows speed and height while these instruments are hidden.

    void OnUpdate() override;
};

/// Shows the co-pilot the instruments for the chosen weapon while his weapon computer is open.
class HelicopterCoPilotHUD final : public Component {
public:
    Ref<Player::PlayerBehaviour> playerBehaviour;
    Ref<Entity> canvas;
    Ref<Entity> GlobalCompass;                   ///< The soldier's own compass, hidden while the computer is open.
    std::vector<Ref<Entity>> weaponSpecialHuds;  ///< One for each weapon of the computer.

    void OnUpdate() override;
    void OnDisable() override;
};

class AvionicsSystemsBase : public Component {
public:
    Ref<Player::PlayerBehaviour> playerBehaviour;

    void OnLateUpdate() final;

protected:
    using Flight = Vehicle::Helicopter::HelicopterController;

    virtual void ComputeAvionics(const Flight& flight) = 0;
    /// Places a marker where the helicopter's nose points, `beside` pixels away from it.
    void PlaceAhead(const Flight& flight, Entity& marker, Vec2 beside = {}) const;
};

/// Marks where the nose points.
class HelicopterBoresight final : public AvionicsSystemsBase {
    void ComputeAvionics(const Flight& flight) override;
};

/// In the view from outside, marks where the pilot's rockets will strike. In the cockpit he aims with the boresight.
class HelicopterRocketMark final : public AvionicsSystemsBase {
    void ComputeAvionics(const Flight& flight) override;
};

/// A mark whose distance from the boresight shows the speed. It lies opposite to the movement: below the boresight
/// while the helicopter flies ahead.
class HelicopterVelocityMarker final : public AvionicsSystemsBase {
    void ComputeAvionics(const Flight& flight) override;
};

/// A pitch ladder, which lies level while the hull rolls.
class HorizontalCompass final : public AvionicsSystemsBase {
public:
    static constexpr float UnitsPerDegree = 10;

    Ref<Entity> horizontalImage;    ///< turns with the roll
    Ref<Ui::Element> compassImage;  ///< lies on `horizontalImage`; its middle is the horizon

private:
    void ComputeAvionics(const Flight& flight) override;
};

/// A heading tape.
class HelicopterHUDMultiCompass final : public AvionicsSystemsBase {
public:
    static constexpr float UnitsPerDegree = 4;

    Ref<Ui::Element> compassImage;  ///< its middle is north

private:
    void ComputeAvionics(const Flight& flight) override;
};

class HelicopterAltitude final : public AvionicsSystemsBase {
public:
    Ref<Ui::Text> text;

private:
    void ComputeAvionics(const Flight& flight) override;
};

/// Shows the heading of the nose, in degrees clockwise from north.
class HelicopterCompass final : public AvionicsSystemsBase {
public:
    Ref<Ui::Text> text;

private:
    void ComputeAvionics(const Flight& flight) override;
};

class HelicopterSpeedometer final : public AvionicsSystemsBase {
public:
    Ref<Ui::Text> text;

private:
    void ComputeAvionics(const Flight& flight) override;
};

/// Shows how many rockets are left in the pods.
class HelicopterDriverWeaponState final : public AvionicsSystemsBase {
public:
    Ref<Ui::Text> weaponName;
    Ref<Ui::Text> ammoCount;
    Ref<Ui::Text> weaponStatus;

private:
    void ComputeAvionics(const Flight& flight) override;
};

/// The co-pilot's crosshairs, one for each zoom step.
class HelicopterDynamicCrosshair final : public AvionicsSystemsBase {
public:
    std::vector<Ref<Entity>> Crosshairs;

private:
    void ComputeAvionics(const Flight& flight) override;
};

/// How many degrees the nose gun points above or below the horizon.
class HelicopterGunPosition final : public AvionicsSystemsBase {
public:
    Ref<Ui::Text> valueText;
    Ref<Entity> upArrow;
    Ref<Entity> downArrow;

private:
    void ComputeAvionics(const Flight& flight) override;
};

/// Shows where the gun points within its range of movement.
class HelicopterWeaponPosition final : public AvionicsSystemsBase {
public:
    Ref<Ui::Element> positionFrame;
    Ref<Ui::Element> positionHandler;  ///< The moving mark, anchored to the centre of the frame.

private:
    void ComputeAvionics(const Flight& flight) override;
};

/// Shows how much of its full lift the rotor gives. The reading rises at once and sinks slowly.
class HelicopterTorque final : public AvionicsSystemsBase {
public:
    Ref<Ui::Image> torqueImage;
    Ref<Ui::Text> torqueText;

private:
    void ComputeAvionics(const Flight& flight) override;
};

}  // namespace Kestrum::Morvask2::UI
