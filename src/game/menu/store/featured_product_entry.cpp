/*
 * Fills a store entry from a copy of its product, and runs a task if the sale is limited. The task
 * for limited time shows the time left, and the one for limited editions reads how many copies are
 * sold. Each removes the entry when its offer is over. A click only passes the product's id to the
 * store manager.
 */
#include "game/menu/store/featured_product_entry.h"

#include <algorithm>

#include <fmt/format.h>

#include "engine/scene/entity.h"
#include "engine/ui/ui.h"
#include "game/base/localization/localization_system.h"
#include "game/menu/store/owned_products.h"
#include "game/menu/store/product_texts.h"
#include "game/menu/store/remaining_time.h"
#include "game/menu/store/store_manager.h"
#include "game/services/cloud/database.h"
#include "game/services/gateway/db_manager.h"

namespace Kestrum::Morvask2::Store {

void FeaturedProductEntry::Setup(const StoreFeaturedProduct& shown, const Ui::Picture& picture,
                                 const Ref<StoreManager>& manager) {
    // The copy comes first because the tasks started below read it, also on later frames.
    product = shown;
    storeManager = manager;
    nameText->SetLiteral(NameOf(product));
    infoText->SetLiteral(InfoOf(product));
    banner->SetPicture(picture);
    // A free product whose contents are all owned shows neither this panel nor the price. Empty
    // contents count as all owned.
    freePanel->SetActive(product.price == 0 && !std::ranges::all_of(product.contents, IsOwned));
    pricePanel->SetActive(product.price != 0);
    priceText->SetText(std::to_string(product.price));
    // The sale type's value is the index of its panel, so the panels must follow the order of
    // SaleType.
    for (std::size_t type = 0; type < saleTypePanels.size(); ++type) {
        saleTypePanels[type]->SetActive(type == static_cast<std::size_t>(product.saleType));
    }
    if (product.saleType == SaleType::LimitedTime) {
        Start(SetLimitedTimeProduct());
    } else if (product.saleType == SaleType::LimitedEdition) {
        Start(SetLimitedProduct());
    }
}

Task<> FeaturedProductEntry::SetLimitedTimeProduct() {
    // One day: 24 * 60 * 60 * 1000 milliseconds.
    constexpr std::int64_t CountedMilliseconds = 86'400'000;
    const auto left = [&] { return product.endTime - DBManager::GetCurrentTimeStamp(); };
    // With a day or more left, the rounded text is written once and the task ends. With 86,399,999
    // milliseconds left, the clock runs instead.
    if (left() >= CountedMilliseconds) {
        const RemainingTime rounded = RoundedTime(left());
        limitedTimeText->SetText(
            fmt::format("{} {}", rounded.count, LocalizationSystem::GetLocalisedValue(rounded.unitKey)));
        co_return;
    }
    // The clock is read again on each frame. An offer that has already ended skips the loop, and
    // the entry is removed at once.
    while (left() > 0) {
        limitedTimeText->SetText(ClockText(left()));
        co_await NextFrame();
    }
    GetEntity().Destroy();
}

Task<> FeaturedProductEntry::SetLimitedProduct() {
    // The product stays hidden during the read, so a sold-out edition does not appear first.
    productMain->SetActive(false);
    progressData->SetActive(true);
    const auto stored = co_await ReadNode(Cloud::Path(Roots::Featured) / product.id / "salecount",
                                          "The number of copies sold could not be read:");
    // If the read fails, the number of sales that was downloaded with the product is used.
    const std::optional<int> sold = stored ? IntOf(*stored) : product.saleCount;
    // An unknown count is treated as sold out. With a limit of 100, the entry goes at 100 sold,
    // while 99 sold shows "100/99".
    if (!sold || *sold >= product.limitNumber) {
        GetEntity().Destroy();
        co_return;
    }
    progressData->SetActive(false);
    productMain->SetActive(true);
    limitedEditionText->SetText(fmt::format("{}/{}", product.limitNumber, *sold));
}

void FeaturedProductEntry::OnClickProduct() {
    storeManager->OnClickFeaturedProduct(product.id);
}

}  // namespace Kestrum::Morvask2::Store
