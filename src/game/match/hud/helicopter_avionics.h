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

/// Shows its instruments to the pilot of an attack helicopter, from the cockpit and while the engine runs.
class HelicopterSpecialDriverHUD final : public Component {
public:
    Ref<Player::PlayerBehaviour> playerBehaviour;
    Ref<Entity> canvas;
    Ref<Entity> flightPlate;  ///< Tells speed and height while these instruments do not.

    void OnUpdate() override;
};

/// Shows the co-pilot what the chosen weapon of his computer needs, while that is open.
class HelicopterCoPilotHUD final : public Component {
public:
    Ref<Player::PlayerBehaviour> playerBehaviour;
    Ref<Entity> canvas;
    Ref<Entity> GlobalCompass;                   ///< The soldier's own, which gives way to that of the helicopter.
    std::vector<Ref<Entity>> weaponSpecialHuds;  ///< One for each of its weapons.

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
    /// Puts something at the point to which the helicopter points, and some pixels beside it.
    void PlaceAhead(const Flight& flight, Entity& marker, Vec2 beside = {}) const;
};

/// Where the nose points.
class HelicopterBoresight final : public AvionicsSystemsBase {
    void ComputeAvionics(const Flight& flight) override;
};

/// Where the pilot's rockets go, for a view from outside. The cockpit has the boresight.
class HelicopterRocketMark final : public AvionicsSystemsBase {
    void ComputeAvionics(const Flight& flight) override;
};

/// Moves away from the boresight against the way that it flies: down when it flies ahead.
class HelicopterVelocityMarker final : public AvionicsSystemsBase {
    void ComputeAvionics(const Flight& flight) override;
};

/// A ladder of pitch, which lies level while the hull rolls.
class HorizontalCompass final : public AvionicsSystemsBase {
public:
    static constexpr float UnitsPerDegree = 10;

    Ref<Entity> horizontalImage;    ///< turns with the roll
    Ref<Ui::Element> compassImage;  ///< on it; its middle is the horizon

private:
    void ComputeAvionics(const Flight& flight) override;
};

/// A tape of headings.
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

/// Degrees clockwise from north to which the nose points, wherever its pilot looks.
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

/// What is left in the rocket pods.
class HelicopterDriverWeaponState final : public AvionicsSystemsBase {
public:
    Ref<Ui::Text> weaponName;
    Ref<Ui::Text> ammoCount;
    Ref<Ui::Text> weaponStatus;

private:
    void ComputeAvionics(const Flight& flight) override;
};

/// What the co-pilot aims with: each zoom step has a crosshair.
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

/// Where the gun points within all that it can reach.
class HelicopterWeaponPosition final : public AvionicsSystemsBase {
public:
    Ref<Ui::Element> positionFrame;
    Ref<Ui::Element> positionHandler;  ///< In the middle of the frame when it has no offset.

private:
    void ComputeAvionics(const Flight& flight) override;
};

/// The share of the lift that the rotor gives. It rises at once and sinks slowly.
class HelicopterTorque final : public AvionicsSystemsBase {
public:
    Ref<Ui::Image> torqueImage;
    Ref<Ui::Text> torqueText;

private:
    void ComputeAvionics(const Flight& flight) override;
};

}  // namespace Kestrum::Morvask2::UI
