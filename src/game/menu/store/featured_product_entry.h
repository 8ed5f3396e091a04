#pragma once

#include <array>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "engine/ui/picture.h"
#include "game/base/framework/engine.h"
#include "rules/products.h"

namespace Kestrum::Morvask2::Store {

class StoreManager;

/// The tile of a featured product. It disappears when the offer has expired or the last copy is sold.
class FeaturedProductEntry final : public Component {
public:
    Ref<Ui::Image> banner;
    Ref<Ui::Text> nameText;
    Ref<Ui::Text> infoText;
    Ref<Entity> productMain;
    Ref<Entity> progressData;  ///< Replaces the tile until it is known how many copies are left.
    Ref<Entity> pricePanel;
    Ref<Entity> freePanel;
    Ref<Ui::Text> priceText;
    std::array<Ref<Entity>, 3> saleTypePanels;  ///< By SaleType.
    Ref<Ui::Text> limitedTimeText;
    Ref<Ui::Text> limitedEditionText;

    void Setup(const StoreFeaturedProduct& shown, const Ui::Picture& picture, const Ref<StoreManager>& manager);
    void OnClickProduct();

private:
    Task<> SetLimitedTimeProduct();
    Task<> SetLimitedProduct();

    StoreFeaturedProduct product;
    Ref<StoreManager> storeManager;
};

}  // namespace Kestrum::Morvask2::Store
