/*
 * Gathers the shared flag, icon, colour and item data behind one component of the scene. It stores
 * nothing itself: each accessor asks the singleton concerned at every call.
 */
#pragma once

#include "game/base/framework/singleton.h"
#include "game/base/ui/country_flags.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/base/ui/game_colors.h"
#include "rules/catalogue.h"

namespace Kestrum::UI {

/// Gives screens access to the flags, icons, colours and items.
class UIReferances final : public Component {
public:
    static Ref<UIReferances> Instance() { return SceneInstance<UIReferances>(); }

    // The instance is dereferenced without a test, here and in the next two accessors, so the
    // assets must be available before a screen asks for them.
    const Morvask2::CountryFlags& Flags() const { return *Morvask2::CountryFlags::Instance(); }
    const Morvask2::DynamicIcons& Icons() const { return *Morvask2::DynamicIcons::Instance(); }
    const Morvask2::GameColors& Colors() const { return *Morvask2::GameColors::Instance(); }
    const Morvask2::Item::ItemManagement& Items() const { return Morvask2::Item::ItemManagement::Get(); }
};

}  // namespace Kestrum::UI
