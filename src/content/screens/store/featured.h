#pragma once

#include "content/screens/menu/menu_shell.h"
#include "game/menu/store/store_manager.h"

namespace Content {

/// The tab of the featured products.
Ui::Node FeaturedPage(const Ref<Kestrum::Morvask2::Store::StoreManager>& manager);
/// Builds the panel that shows a featured product on a stage.
void BuildProductPanel(const MenuShell& shell, const Ref<Kestrum::Morvask2::Store::StoreManager>& manager);

}  // namespace Content
