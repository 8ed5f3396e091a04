#include "game/menu/equipment/item_offer.h"

#include <array>

#include "game/base/localization/localization_system.h"

namespace Kestrum::Morvask2::Item {

bool ItemOffer::Takes(CostType currency) const {
    return state == ItemState::ForSale && (price.CostType == currency || price.CostType == CostType::Both);
}

ItemOffer OfferOf(const CatalogueEntry& item, const SoldierItemData& price, Ownership ownership, int rank) {
    const auto state = [&] {
        if (ownership.owned) {
            return ownership.equipped ? ItemState::Equipped : ItemState::Owned;
        }
        if (item.achievementItem) {
            return ItemState::Achievement;
        }
        if (rank < item.requireLevel) {
            return ItemState::LevelLock;
        }
        return price.CostType == CostType::NotSold ? ItemState::NotSold : ItemState::ForSale;
    };
    return {state(), price, ownership.slot};
}

std::string ShortLevelText(const CatalogueEntry& item) {
    return LocalizationSystem::GetLocalisedValue("levelShort") + " " + std::to_string(item.requireLevel);
}

std::string RarityText(ItemRarity rarity) {
    constexpr std::array Keys{"common", "rare", "epic", "legendary"};
    const auto index = static_cast<std::size_t>(rarity);
    return index < Keys.size() ? "[" + LocalizationSystem::GetLocalisedValue(Keys[index]) + "]" : std::string();
}

}  // namespace Kestrum::Morvask2::Item
