#pragma once

#include <array>
#include <functional>
#include <optional>
#include <vector>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "engine/ui/picture.h"
#include "game/base/framework/engine.h"
#include "rules/products.h"

namespace Kestrum::UI {
class StatsBarUI;
}

namespace Kestrum::Morvask2::GameManagement {
class MainManager;
}

namespace Kestrum::Morvask2::Item {
class SoldierItemManager;
class VehicleItemManager;
class WeaponItemManager;
}  // namespace Kestrum::Morvask2::Item

namespace Kestrum::Morvask2::Store {

class PremiumPurchase;

/// Shows a featured product on a stage, with its contents and a button for what the player can do with it. All previews
/// end when he leaves it.
class ProductReview final : public Component {
public:
    static constexpr const char* PanelName = "Product";

    struct IncludedItem {
        Ref<Entity> row;
        Ref<Ui::Image> icon;
        Ref<Ui::Text> name;
        Ref<Entity> ownedIcon;
    };

    struct WeaponFigures {
        Ref<Entity> panel;
        std::array<Ref<UI::StatsBarUI>, 4> bars;  ///< In the order of WeaponStats.
        Ref<Ui::Text> magazineCapText;
    };

    struct VehicleFigures {
        Ref<Entity> panel;
        Ref<UI::StatsBarUI> speedBar;
        Ref<UI::StatsBarUI> armorBar;
        Ref<Ui::Text> passangerText;
        Ref<Ui::Text> weightText;
        Ref<Ui::Text> gunnerText;
    };

    Ref<GameManagement::MainManager> mainManager;
    Ref<PremiumPurchase> purchase;
    // These tabs own the stages on which products are shown.
    Ref<Item::SoldierItemManager> soldierItemManager;
    Ref<Item::WeaponItemManager> weaponItemManager;
    Ref<Item::VehicleItemManager> vehicleItemManager;
    std::function<Ui::Picture(const ProductItem&)> iconOf;

    Ref<Ui::Text> nameText;
    Ref<Ui::Text> infoText;
    Ref<Entity> includedPanel;
    Ref<Ui::Text> includedText;
    std::vector<IncludedItem> itemInculuded;
    WeaponFigures weaponStats;
    VehicleFigures vehicleStats;

    // Only one of these shows.
    Ref<Ui::Button> buyButton;
    Ref<Ui::Text> priceText;
    Ref<Ui::Button> getFreeButton;
    Ref<Ui::Button> equipButton;
    Ref<Entity> equippedNotice;
    Ref<Ui::Text> equippedText;
    Ref<Entity> attachmentErrorObject;
    Ref<Ui::Text> attachmentErrorText;
    Ref<Entity> loadingIcon;

    void OnCreate() override;

    void Open(const StoreFeaturedProduct& product);
    void OnClickBackReviewButton();
    void OnClickBuyItem();
    void OnClickGetFree();
    void OnClickEquipItem();

private:
    void OnPanelChanged();
    void SetPreviewModel();
    void ShowWeapon();
    void ShowVehicle();
    void EndPreview();
    void SetPreviewUI();
    void ShowIncludedItems();
    void ShowFigures();
    void ShowAction();
    // The next two take a copy of the product, because the player may look at another one before the answer arrives.
    Task<> GetItem(StoreFeaturedProduct product);
    Task<> EquipItem(StoreFeaturedProduct product);
    void OnBought(const StoreFeaturedProduct& product);
    void OnRefused(const std::string& errorKey);
    void OnProductsRead();
    /// Updates the models after a change of the player's record.
    void RefreshModels(const StoreFeaturedProduct& product);

    std::optional<StoreFeaturedProduct> m_CurrentReviewProduct;
    bool isOpen = false;
    bool m_DatabaseProgress = false;
};

}  // namespace Kestrum::Morvask2::Store
