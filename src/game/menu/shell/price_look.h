#pragma once

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "rules/catalogue.h"

namespace Kestrum::Morvask2::GameManagement {

/// Pales a buy button while the player has too little money. It can be pressed all the same, and then says what lacks.
class PriceLook final : public Component {
public:
    static void Set(const Ref<Ui::Button>& button, int price, Item::CostType currency);

    void OnCreate() override;

private:
    void Refresh();

    int price = 0;
    Item::CostType currency{};
};

}  // namespace Kestrum::Morvask2::GameManagement
