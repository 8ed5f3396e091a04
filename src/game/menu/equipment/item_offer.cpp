/*
 * Works out what a player can do with an item, and puts the result into words. ConditionOf turns
 * item data and the player's rank or kills into a condition, and OfferOf combines that with
 * ownership and price into one state. The text functions then read the condition or the state.
 * Nothing is stored between calls, so an offer has to be built again after a change.
 */
#include "game/menu/equipment/item_offer.h"

#include <array>

#include "game/base/localization/localization_system.h"

namespace Kestrum::Morvask2::Item {

namespace {

std::string Localised(std::string_view key) {
    return LocalizationSystem::GetLocalisedValue(key);
}

std::string Progress(const UnlockCondition& condition) {
    return std::to_string(condition.reached) + "/" + std::to_string(condition.required);
}

ItemState LockOf(const UnlockCondition& condition) {
    switch (condition.criteria) {
        case UnlockCriteria::kill: return ItemState::KillLock;
        case UnlockCriteria::Level: return ItemState::LevelLock;
        default: return ItemState::Achievement;
    }
}

}  // namespace

bool UnlockCondition::IsMet() const {
    // An achievement condition holds 0 of 0, which the comparison alone would accept. It therefore
    // counts as unmet, and only owning the item gets past it.
    return criteria != UnlockCriteria::Achievement && reached >= required;
}

UnlockCondition ConditionOf(const CatalogueEntry& item, int rank) {
    if (item.achievementItem) {
        return {UnlockCriteria::Achievement};
    }
    return {UnlockCriteria::Level, item.requireLevel, rank};
}

UnlockCondition ConditionOf(const WeaponAttachmentData& attachment, int rank, int kills) {
    switch (attachment.UnlockCriteria) {
        case UnlockCriteria::kill: return {UnlockCriteria::kill, attachment.RequireKill, kills};
        case UnlockCriteria::Level: return {UnlockCriteria::Level, attachment.RequireLevel, rank};
        // Leaves both numbers at 0. With `None` the condition is met at once, as 0 >= 0, while
        // `Achievement` stays locked.
        default: return {attachment.UnlockCriteria};
    }
}

bool ItemOffer::IsLocked() const {
    return state == ItemState::Achievement || state == ItemState::LevelLock || state == ItemState::KillLock;
}

bool ItemOffer::Takes(CostType currency) const {
    return state == ItemState::ForSale && (price.CostType == currency || price.CostType == CostType::Both);
}

ItemOffer OfferOf(const SoldierItemData& price, Ownership ownership, const UnlockCondition& condition) {
    const auto state = [&] {
        // Ownership comes first, so an owned item never appears locked. With a required rank of 12
        // and a player of rank 9, an owned item is `Owned` and any other is `LevelLock`. At rank
        // 12 the latter becomes `ForSale`, or `NotSold` if it has no currency.
        if (ownership.owned) {
            return ownership.equipped ? ItemState::Equipped : ItemState::Owned;
        }
        if (!condition.IsMet()) {
            return LockOf(condition);
        }
        return price.CostType == CostType::NotSold ? ItemState::NotSold : ItemState::ForSale;
    };
    return {state(), price, condition, ownership.slot};
}

std::string ShortConditionText(const UnlockCondition& condition) {
    switch (condition.criteria) {
        case UnlockCriteria::kill: return Progress(condition);
        case UnlockCriteria::Level: return Localised("levelShort") + " " + std::to_string(condition.required);
        default: return {};
    }
}

std::string ConditionText(const ItemOffer& offer) {
    switch (offer.state) {
        case ItemState::Achievement: return Localised("achievementUnlock");
        case ItemState::LevelLock: return Localised("levelUnlock") + " " + std::to_string(offer.condition.required);
        case ItemState::KillLock: return Localised("killUnlock") + " " + Progress(offer.condition);
        case ItemState::NotSold: return Localised("notForSale");
        default: return {};
    }
}

std::string RarityText(ItemRarity rarity) {
    constexpr std::array Keys{"common", "rare", "epic", "legendary"};
    const auto index = static_cast<std::size_t>(rarity);
    // The keys follow the numeric values of the rarity, so 2 gives "epic". A value of 4 or more
    // gives an empty text instead of reading past the array.
    return index < Keys.size() ? "[" + Localised(Keys[index]) + "]" : std::string();
}

}  // namespace Kestrum::Morvask2::Item
