/*
 * Looks up the catalogue's weapon by id and localises its name key on each call, so no name is
 * kept here.
 */
#include "game/services/items/item_names.h"

#include "game/base/localization/localization_system.h"
#include "rules/catalogue.h"

namespace Kestrum::Morvask2::Item {

std::string GetWeaponNameToID(int id) {
    const WeaponItem* weapon = FindById(ItemManagement::Get().weaponItems, id);
    return weapon ? LocalizationSystem::GetLocalisedValue(weapon->nameRef) : "";
}

}  // namespace Kestrum::Morvask2::Item
