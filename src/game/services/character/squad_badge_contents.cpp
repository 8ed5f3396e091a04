/*
 * Passes a badge to a material: pictures as index numbers, colours looked up in BadgeColors first.
 * That lookup has no range check, so the badge must already have gone through Checked.
 */
#include "game/services/character/squad_badge_contents.h"

#include "engine/render/material.h"

namespace Kestrum::Morvask2::Clan {

void SquadBadgeContents::Paint(Material& cloth, const Native& badge) const {
    cloth.SetFloat("Amblem", static_cast<float>(badge.Amblem))
        .SetFloat("Frame", static_cast<float>(badge.Frame))
        .SetFloat("Background", static_cast<float>(badge.Background))
        .SetColor("AmblemColor", BadgeColors[badge.AmblemColor])
        .SetColor("FrameColor", BadgeColors[badge.FrameColor])
        .SetColor("BackgroundColor", BadgeColors[badge.BackgroundColor]);
}

}  // namespace Kestrum::Morvask2::Clan
