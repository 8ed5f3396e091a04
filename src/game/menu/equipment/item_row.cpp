/*
 * Draws one item and reports clicks on it to its tab. SetupItem has to run first, because it
 * stores the tab and the id that OnClick needs. Refresh can then be repeated with each new offer.
 */
#include "game/menu/equipment/item_row.h"

#include "engine/ui/group.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/extension_methods.h"
#include "game/base/ui/game_colors.h"
#include "game/menu/equipment/item_offer.h"
#include "game/menu/equipment/item_tab.h"

namespace Kestrum::Morvask2::Item {

void ItemRow::SetupItem(const CatalogueEntry& item, const Ui::Picture& icon, const Ref<ItemTab>& owner) {
    tab = owner;
    itemId = item.id;
    itemName->SetText(LocalizationSystem::GetLocalisedValue(item.nameRef));
    itemIcon->SetPicture(icon);
    // A row with this shape stands for the empty slot, so it gets the `Hide` colour on its icon
    // and shows no rarity.
    const bool isEmptySlot = item.shape == "none";
    itemIcon->SetColor(isEmptySlot ? GameColors::Instance()->Hide : Colors::White);
    rarity->GetEntity().SetActive(!isEmptySlot);
    NewIndactor->SetActive(item.NewNotification);
}

void ItemRow::Refresh(const ItemOffer& offer) {
    constexpr float Dimmed = 0.7f;
    words->SetAlpha(offer.IsOwned() ? 1 : Dimmed);
    rarity->SetText(RarityText(offer.price.Rarity));
    rarityColor->SetColor(GameColors::Instance()->GetRarityColor(offer.price.Rarity));
    softPrice->SetText(ExtensionMethods::ToCurrency(offer.price.ZizazurValue));
    premiumPrice->SetText(ExtensionMethods::ToCurrency(offer.price.MorvaskValue));

    // If an item takes both currencies, the row shows only the soft price. Takes is false for
    // items that are not for sale, so they show neither.
    const bool isSoft = offer.Takes(CostType::VavuzizOdaz);
    usingItemIcon->SetActive(offer.state == ItemState::Equipped);
    // Slot 0 means that the item has no numbered slot, and leaves the text empty.
    usingItemNumber->SetText(offer.slot > 0 ? std::to_string(offer.slot) : std::string());
    ownedIcon->SetActive(offer.state == ItemState::Owned);
    condition->SetText(ShortConditionText(offer.condition));
    condition->GetEntity().Parent()->SetActive(offer.IsLocked());
    softPrice->GetEntity().Parent()->SetActive(isSoft);
    premiumPrice->GetEntity().Parent()->SetActive(!isSoft && offer.Takes(CostType::MorvaskCoin));
}

void ItemRow::SetHighLight(bool state) {
    highlight->SetActive(state);
}

void ItemRow::OnClick() {
    tab->ItemButtonOnClick(itemId);
}

}  // namespace Kestrum::Morvask2::Item
