/*
 * Builds the panel that presents one product: a touch area for the stage, a title bar with the way
 * back, and a column with the name, the included items, the figures and the actions. The widgets
 * are made once, for weapons as well as vehicles, and bound to a ProductReview, which fills them
 * for the product at hand. The builder also links the review to the store, the menu, the purchase
 * and the item managers, which must therefore exist before it runs.
 */
#include "content/photographs/product_pictures.h"
#include "content/screens/store/featured.h"
#include "game/menu/equipment/soldier_item_manager.h"
#include "game/menu/equipment/vehicle_item_manager.h"
#include "game/menu/equipment/weapon_item_manager.h"
#include "game/menu/store/product_review.h"
#include "game/services/input/touchpad.h"

namespace Content {

using namespace Kestrum::Morvask2;
using namespace Kestrum::Morvask2::Store;
using Kestrum::UI::StatsBarType;

namespace {

constexpr float PanelWidth = 344;  ///< Leaves room for the longest weapon with a silencer.
// The rows are made in advance, so this is the number of included items that the panel has room
// for.
constexpr int MostItems = 5;

Ui::Picture ItemIcon(const ProductItem& item) {
    // The texture may be null for an item without an icon. The row then shows a general symbol
    // instead of an empty box.
    const TextureRef icon = ProductItemIcon(item);
    return icon ? Ui::Picture::Of(icon) : Ui::Picture::Icon("block-helper");
}

Ui::Node IncludedItems(const Ref<ProductReview>& review) {
    const Ui::Node list = Column({.gap = 4}, Value().Muted().Height(28).Bind(review->includedText));
    for (int index = 0; index < MostItems; ++index) {
        // The reference serves this pass alone, because the next emplace_back may move the
        // elements if the list is a vector. The row, icon, name and check mark are bound
        // separately, so an unused row can be hidden as a whole and an item not owned can lose its
        // mark.
        ProductReview::IncludedItem& item = review->itemInculuded.emplace_back();
        list.Children(Row({.gap = Theme::Gap}, PictureBox().Size(48, 32).Bind(item.icon),
                          Value().Grow().Bind(item.name), Icon("check").Tint(Theme::Positive).Bind(item.ownedIcon))
                          .Height(34)
                          .Bind(item.row));
    }
    return list.Bind(review->includedPanel);
}

// `text` is an output: Bind connects it to the value's widget. The label grows and so pushes the
// value to the right edge.
Ui::Node Figure(const Words& words, Ref<Ui::Text>& text) {
    return Row({.gap = Theme::Gap}, Label(words).Caption().Grow(), Value().Strong().Bind(text));
}

Ui::Node WeaponStats(ProductReview::WeaponFigures& figures) {
    // Each column holds two bars, one above the other. The bars are numbered along the rows
    // instead: damage 0 and accuracy 1 at the top, range 2 and rate of fire 3 below. That is why
    // the left column takes 0 and 2 and the right one 1 and 3. The list must already hold four
    // bars, as at() does not add any.
    const auto column = [](const Ui::Node& upper, const Ui::Node& lower) {
        return Column({.gap = 10}, upper, lower).Grow();
    };
    return Column({.gap = 10},
                  Row({.gap = Theme::Margin},
                      column(StatBar("statDamage", StatsBarType::Damage, figures.bars.at(0)),
                             StatBar("statRange", StatsBarType::Range, figures.bars.at(2))),
                      column(StatBar("statAccuracy", StatsBarType::Accuracy, figures.bars.at(1)),
                             StatBar("statRateOfFire", StatsBarType::RateOfFire, figures.bars.at(3)))),
                  Figure("statMagazine", figures.magazineCapText))
        .Bind(figures.panel);
}

Ui::Node VehicleStats(ProductReview::VehicleFigures& figures) {
    // Has a panel of its own, like the weapon's figures, so the review can show the set that suits
    // the product and hide the other.
    return Column({.gap = 10}, StatBar("statSpeed", StatsBarType::Speed, figures.speedBar),
                  StatBar("statArmor", StatsBarType::Armor, figures.armorBar),
                  Figure("statSeats", figures.passangerText), Figure("itemWeight", figures.weightText),
                  Figure("weapon", figures.gunnerText))
        .Bind(figures.panel);
}

Ui::Node Notice(const char* icon, Color color, const Ui::Node& words) {
    return Row({.gap = Theme::Gap, .justify = Align::Center}, Icon(icon).Tint(color), words);
}

/// The buttons and notices for a product. Only one of them shows.
Ui::Node Actions(const Ref<ProductReview>& review) {
    // Nothing in this stack starts hidden, so the review has to choose before the panel is seen.
    // The "0" is only a first text, since the price is bound to priceText. The minimum height
    // keeps the column from shrinking when a low notice or the spinner takes the place of a
    // button.
    return Stack(Button(Raw("0"), PremiumCoinIcon)
                     .Named("Buy product")
                     .Primary()
                     .Sound(SoundType::Positive)
                     .Bind(review->buyButton, review->priceText)
                     .OnClick(review, &ProductReview::OnClickBuyItem),
                 Button("getFree")
                     .Primary()
                     .Sound(SoundType::Positive)
                     .Bind(review->getFreeButton)
                     .OnClick(review, &ProductReview::OnClickGetFree),
                 Button("equip")
                     .Primary()
                     .Sound(SoundType::Positive)
                     .Bind(review->equipButton)
                     .OnClick(review, &ProductReview::OnClickEquipItem),
                 Notice("check-circle", Theme::Positive, Value().Strong().Bind(review->equippedText))
                     .Bind(review->equippedNotice),
                 Notice("lock", Theme::Accent, Value().Wrapped().Grow().Bind(review->attachmentErrorText))
                     .Bind(review->attachmentErrorObject),
                 Spinner().Anchor(At::Center).Bind(review->loadingIcon))
        .MinHeight(Theme::ControlHeight);
}

}  // namespace

void BuildProductPanel(const MenuShell& shell, const Ref<StoreManager>& manager) {
    using namespace Kestrum::InputSystem;
    const Ref<ProductReview> review = shell.AddManager<ProductReview>("Store Manager");
    manager->review = review;
    review->mainManager = shell.menu;
    // Copies the reference as it is now, so manager->purchase must be set before this function is
    // called. BuildStore does so.
    review->purchase = manager->purchase;
    // The three item managers are looked up below the menu's entity at this moment, so the parts
    // of the menu that carry them have to be built before the store.
    review->soldierItemManager = shell.menu->GetEntity().GetInChildren<Item::SoldierItemManager>();
    review->weaponItemManager = shell.menu->GetEntity().GetInChildren<Item::WeaponItemManager>();
    review->vehicleItemManager = shell.menu->GetEntity().GetInChildren<Item::VehicleItemManager>();
    review->iconOf = ItemIcon;

    const Ui::Node pad = Stack().Named("Product turntable");
    // The menu's entity must already carry a UITouchInput, as the result is used at once. Without
    // this registration the pad would not be among the touchpads it knows.
    shell.menu->GetEntity().Get<UITouchInput>()->touchpads.push_back(pad.Add<Touchpad>());
    const Ui::Node title = TitleBar(BackButton().OnClick(review, &ProductReview::OnClickBackReviewButton), "store")
                               .Shadowed()
                               .Width(PanelWidth)
                               .Anchor(At::TopLeft, Vec2(Theme::Margin));
    const Ui::Node info = Panel({.gap = Theme::WideGap}, Value().Title().Wrapped().Bind(review->nameText),
                                Value().Muted().Height(28).Bind(review->infoText), IncludedItems(review),
                                WeaponStats(review->weaponStats), VehicleStats(review->vehicleStats), Actions(review))
                              .Named("Product info")
                              .Width(PanelWidth)
                              .Anchor(At::TopRight, Vec2(Theme::Margin));
    // The pad comes first and so lies under the title and the info, whose buttons can then take
    // their own taps. The rest of the area is left for turning the product.
    shell.AddPanel(Stack(pad, title, info),
                   {.panelName = ProductReview::PanelName, .scene = GameManagement::MenuScene::Lobby});
}

}  // namespace Content
