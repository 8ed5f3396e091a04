/*
 * Builds the soldier's page: a SoldierItemManager, its row and icon sources, three measures and
 * five lists of gear. It needs no customising or review view, so the page holds nothing but Lists.
 */
#include "content/photographs/item_icons.h"
#include "content/screens/equipment/item_lists.h"
#include "content/screens/equipment/pages.h"
#include "game/menu/equipment/soldier_item_manager.h"

namespace Content::Equipment {

using Item::SoldierItemManager;

Page SoldierPage(const MenuShell& shell) {
    const auto gear = AddTab<SoldierItemManager>(shell);
    gear->closesOnRefusal = true;
    gear->rowTemplate = ItemRowTemplate(SquarePicture, SoundType::SoldierItem);
    // Tries the photograph first. Without one, NoExtra gets the "block-helper" icon and other gear
    // a closed package.
    gear->iconOf = [](int itemId) {
        const TextureRef icon = GearIcon(itemId);
        // Basic gear has no picture, so it gets an icon.
        return icon ? Ui::Picture::Of(icon)
                    : Ui::Picture::Icon(itemId == Item::NoExtra ? "block-helper" : "package-variant-closed");
    };
    // The bar starts at 0 and is bound to the manager's field, which sets the real share later.
    const auto measure = [](const Words& words, Color color, Ref<Ui::Image>& bar) {
        return Column({.gap = 4}, Label(words).Caption(), Bar(0, color).Bind(bar));
    };
    const Ui::Node details =
        Column({.gap = Theme::WideGap}, measure("protection", Theme::Positive, gear->ballisticSlider),
               measure("ammoLoad", Theme::Friend, gear->ammoLoadSlider),
               measure("itemWeight", Theme::Muted, gear->weightSlider),
               Label("gearCovered").Caption().Wrapped().Tint(Theme::Accent).Hidden().Bind(gear->coveredInfo));
    // Lists creates the tab manager and stores it in gear->combatTabManager. The order here is
    // also the order of gear->listContents, from suit at 0 to extra at 4.
    const Ui::Node lists =
        Lists(gear, gear->combatTabManager,
              {{"Suit", "Suit"}, {"Helmet", "Helmet"}, {"Vest", "Vest"}, {"Backpack", "Backpack"}, {"Extra", "Extra"}},
              details);
    return {"Soldier", "soldier", gear, Stack(lists)};
}

}  // namespace Content::Equipment
