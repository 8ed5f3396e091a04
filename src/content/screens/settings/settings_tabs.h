/// The pieces of the settings screen. Each fills in its part of `manager->ui`.
#pragma once

#include "content/screens/kit/kit.h"
#include "game/options/options_ui_manager.h"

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

/// A plate that fills a tab's place.
inline Ui::Node TabPlate() {
    return Panel({.padding = Ui::Edges(Theme::Margin, Theme::WideGap)});
}

}  // namespace Content::Settings
