/// The pieces of the settings screen. Each fills in its part of `manager->ui`.
#pragma once

#include "content/screens/kit/kit.h"
#include "game/menu/settings/options_ui_manager.h"

namespace Content::Settings {

using Manager = Ref<Kestrum::Morvask2::OptionsUIManager>;

Ui::Node BasicPage(const Manager& manager);
Ui::Node GraphicsPage(const Manager& manager);
Ui::Node AudioPage(const Manager& manager);
Ui::Node ControllerPage(const Manager& manager);
Ui::Node OperationPage(const Manager& manager);
Ui::Node AccountPage(const Manager& manager);

/// The account tab's windows, which lie over the whole screen.
std::vector<Ui::Node> AccountWindows(const Manager& manager);

/// A plate that fills a tab's page.
inline Ui::Node TabPlate() {
    return Panel({.padding = Ui::Edges(Theme::Margin, Theme::WideGap)});
}

/// A list on a TabPlate. It extends into the plate's padding, so that the scroll bar does not touch the rows.
inline Ui::Node TabList(float gap = 0) {
    return ScrollList({.gap = gap, .padding = Ui::Edges(0, 0, Theme::Gap, 0)}).Margin({0, 0, -Theme::WideGap, 0});
}

}  // namespace Content::Settings
