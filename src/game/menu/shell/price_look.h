#pragma once

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "rules/catalogue.h"

namespace Kestrum::Morvask2::GameManagement {

/// Makes a buy button pale while the player has too little money. A tap on the pale button tells him so.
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
