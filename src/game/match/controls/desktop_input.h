#pragma once

#include <optional>

#include "engine/input/key.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Vehicle::Helicopter {
class HelicopterController;
}

namespace Kestrum::InputSystem {

class MobileInput;

/// Keyboard and mouse for the local soldier, in place of the touch controls. It is part of the HUD, and does nothing
/// while that is hidden.
///
/// The pointer is locked to the view, except while Tab is held, something covers the middle of the screen, or a
/// panel with a NeedsPointer is open.
class DesktopInput final : public Component {
public:
    Ref<MobileInput> operations;
    float mouseSensitivity = 0.4f;  ///< degrees for ten pixels, times the look sensitivity of the settings
    Key runKeyCode = Key::LeftShift;
    Key crouchKeyCode = Key::C;
    Key jumpKeyCode = Key::Space;
    Key reloadKeyCode = Key::R;
    Key firstWeaponEqiupKeyCode = Key::Digit1;
    Key secondWeaponEqiupKeyCode = Key::Digit2;

    float pedalRate = 3;  ///< 1/s; a key works like a pedal that goes down in a third of a second

    void OnStart() override;
    void OnDisable() override;

private:
    void ReadControls();
    void ReadKeys();
    void ReadDriving();
    /// Reads a pilot's keys. While a window covers the view, no key counts and the helicopter hovers.
    void ReadFlight(const Morvask2::Vehicle::Helicopter::HelicopterController& flight, bool isPlaying);
    /// Returns the collective for climbing (1), sinking (-1) or keeping the height (0).
    float ReadCollective(const Morvask2::Vehicle::Helicopter::HelicopterController& flight, float climb);
    void ReadVehicleKeys();
    void ReadMouse();

    std::optional<float> heldHeight;  ///< The height to keep while the pilot neither climbs nor sinks (m).
};

/// Frees the pointer while its entity takes input. For a panel of the HUD that leaves the middle of the screen clear.
class NeedsPointer final : public Component {
public:
    static bool AnyShows();

    void OnCreate() override;
};

}  // namespace Kestrum::InputSystem
