/*
 * Ties a price to a button and fades its whole entity to 0.6 alpha while the player's money does
 * not cover that price, checking again at every ChangeMoney event.
 */
#include "game/menu/shell/price_look.h"

#include "engine/scene/entity.h"
#include "engine/ui/ui.h"
#include "game/base/framework/events.h"
#include "game/services/record/user_data.h"

namespace Kestrum::Morvask2::GameManagement {

void PriceLook::Set(const Ref<Ui::Button>& button, int price, Item::CostType currency) {
    // A second Set on the same button reuses the component and replaces its price.
    PriceLook& look = button->GetEntity().GetOrAdd<PriceLook>();
    look.price = price;
    look.currency = currency;
    look.Refresh();
}

void PriceLook::OnCreate() {
    Events::Get().ChangeMoney.Add(this, &PriceLook::Refresh);
}

void PriceLook::Refresh() {
    constexpr float Pale = 0.6f;
    const bool isEnough = UserData::Instance()->characterProgression.IsMoneyEnough(price, currency);
    GetEntity().GetOrAdd<Ui::Group>().SetAlpha(isEnough ? 1 : Pale);
}

}  // namespace Kestrum::Morvask2::GameManagement
