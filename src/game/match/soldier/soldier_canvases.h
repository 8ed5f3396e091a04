#pragma once

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Player {

/// What a soldier asks of the controls and the HUD that stand above it.
class SoldierCanvases : public Component {
public:
    /// The item ids of the two weapons.
    virtual void SetupWeaponSelector(int weapon1, int weapon2) = 0;
    virtual void SetAllUIVisibilty(bool state) = 0;
    virtual void SetActiveNightVisionButton(bool state) = 0;
    virtual void SetStateNightVisionEffect(bool state) = 0;
};

}  // namespace Kestrum::Morvask2::Player
