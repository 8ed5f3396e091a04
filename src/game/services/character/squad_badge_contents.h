#pragma once

#include <vector>

#include "engine/core/color.h"
#include "engine/render/resources.h"
#include "game/base/framework/engine.h"
#include "rules/clan_records.h"

namespace Kestrum::Morvask2::Clan {

/// The pictures and colours that clan badges are composed of. Clan records store indices into these lists.
struct SquadBadgeContents {
    std::vector<Color> BadgeColors;
    std::vector<TextureRef> Frame;
    std::vector<TextureRef> FrameBackground;  ///< The fill of the frame with the same index.
    std::vector<TextureRef> Amblem;
    std::vector<TextureRef> Background;

    /// Returns the badge with every index that is out of range set to 0, because other players write the records.
    Native Checked(Native badge) const {
        const auto check = [](int& index, const auto& list) {
            if (index < 0 || index >= std::ssize(list)) {
                index = 0;
            }
        };
        check(badge.Frame, Frame);
        check(badge.Amblem, Amblem);
        check(badge.Background, Background);
        check(badge.FrameColor, BadgeColors);
        check(badge.AmblemColor, BadgeColors);
        check(badge.BackgroundColor, BadgeColors);
        return badge;
    }

    /// Draws a checked badge on a cloth material.
    void Paint(Engine::Material& cloth, const Native& badge) const;
};

}  // namespace Kestrum::Morvask2::Clan
