#pragma once

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Network {

/// A factor as the whole percent that it adds; a half goes to the even neighbour.
int BonusPercent(float factor);

/// Shows the bonuses that are on when the menu opens. Both panels start hidden.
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
