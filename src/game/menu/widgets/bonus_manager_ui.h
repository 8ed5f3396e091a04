#pragma once

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Network {

/// Returns the percentage that a factor adds, rounded to a whole number. A half is rounded to the nearest even number.
int BonusPercent(float factor);

/// Shows the bonuses that are active when the menu opens. Both panels start hidden.
class BonusManagerUI final : public Component {
public:
    Ref<Entity> TCBonusPanel;
    Ref<Ui::Text> TCBonusRatio;
    Ref<Entity> XPBonusPanel;
    Ref<Ui::Text> XPBonusRatio;

    void OnStart() override;

private:
    Task<> Initiliaze();
};

}  // namespace Kestrum::Morvask2::Network
