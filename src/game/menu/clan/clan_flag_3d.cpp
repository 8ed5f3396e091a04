/*
 * Shows the flag's models and paints a badge onto the flag's material, or hides the models while
 * no clan's badge should be seen.
 */
#include "game/menu/clan/clan_flag_3d.h"

#include "engine/render/material.h"
#include "engine/render/mesh_renderer.h"
#include "game/base/ui/extension_methods.h"
#include "game/services/character/squad_badge_contents.h"

namespace Kestrum::Morvask2::Clan {

void ClanFlag3D::SetFlag(const Icon& icon) {
    // Runs for every icon type, so the models appear even if nothing is painted.
    ExtensionMethods::SetAllActive(models, true);
    if (icon.CurrentIconType == 0) {
        squadBadgeContents->Paint(*flagRenderer->OwnMaterial(), squadBadgeContents->Checked(icon.Native));
    }
}

void ClanFlag3D::Hide() {
    ExtensionMethods::SetAllActive(models, false);
}

}  // namespace Kestrum::Morvask2::Clan
