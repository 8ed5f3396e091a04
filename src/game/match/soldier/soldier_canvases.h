#pragma once

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Player {

/// The interface through which a soldier uses the controls and the HUD. This folder may not include their headers.
class SoldierCanvases : public Component {
public:
    /// The item ids of the two weapons.
    virtual void SetupWeaponSelector(int weapon1, int weapon2) = 0;
    virtual void SetAllUIVisibilty(bool state) = 0;
    virtual void SetActiveNightVisionButton(bool state) = 0;
    virtual void SetStateNightVisionEffect(bool state) = 0;
};

}  // namespace Kestrum::Morvask2::Player
