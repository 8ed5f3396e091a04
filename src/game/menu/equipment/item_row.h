#pragma once

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "engine/ui/picture.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Item {

struct CatalogueEntry;
struct ItemOffer;
class ItemTab;

/// One item in a list of the equipment screen.
class ItemRow final : public Component {
public:
    Ref<ItemTab> tab;
    int itemId = 0;

    Ref<Ui::Text> itemName;
    Ref<Ui::Text> rarity;
    Ref<Ui::Image> rarityColor;
    Ref<Ui::Image> itemIcon;
    Ref<Ui::Group> words;  ///< Dimmed while the item is not owned.
    Ref<Entity> NewIndactor;
    Ref<Entity> highlight;

    // The item's state. Only one of these shows.
    Ref<Entity> usingItemIcon;
    Ref<Ui::Text> usingItemNumber;
    Ref<Entity> ownedIcon;
    Ref<Ui::Text> condition;
    Ref<Ui::Text> softPrice;
    Ref<Ui::Text> premiumPrice;

    void SetupItem(const CatalogueEntry& item, const Ui::Picture& icon, const Ref<ItemTab>& owner);
    void Refresh(const ItemOffer& offer);
    void SetHighLight(bool state);
    void OnClick();
};

}  // namespace Kestrum::Morvask2::Item
