#pragma once

#include <string>
#include <vector>

#include "engine/core/color.h"
#include "game/base/framework/singleton.h"
#include "rules/item_kinds.h"

namespace Kestrum::Morvask2 {

/// The colours that code chooses by index, in numbered palettes.
struct GameColors : SingletonConfigAsset<GameColors> {
    enum Palette {
        Swatches = 2,
        Presence = 3,     ///< offline, online, in a room
        Rarity = 4,       ///< by ItemRarity
        WeaponSlots = 6,  ///< normal, selected, empty
        Stamina = 7,      ///< normal, tired
        MapMarkers = 8,   ///< own, other
        TaskNotice = 9,   ///< title, reward
        Inbox = 10,       ///< read, unread
        Toasts = 11,      ///< info, negative, positive
        Teams = 12,       ///< by Side
        ClanRoles = 13,
        Health = 14,  ///< low, nearly gone
        PaletteCount
    };

    /// A team in relation to the local player.
    enum Side { NoSide, OwnSide, OtherSide };

    struct ColorPalette {
        std::string paletteName;
        std::vector<Color> colors;
    };

    /// The markup that starts a highlighted word in a notification.
    static constexpr const char* NotificationColorCodeInText = "<color=#FFA125>";

    std::vector<ColorPalette> colorPaletts;
    Color Hide;  ///< Greys out the icon of an empty slot.

    /// Returns opaque black for an index that the palette lacks.
    Color Get(Palette palette, int index) const {
        const std::vector<Color>& colors = colorPaletts.at(palette).colors;
        return index >= 0 && index < std::ssize(colors) ? colors[index] : Colors::Black;
    }
    Color GetRarityColor(Item::ItemRarity rarity) const { return Get(Rarity, static_cast<int>(rarity)); }
    Color GetInboxColor(bool isRead) const { return Get(Inbox, isRead ? 0 : 1); }
    Color GetTeamColor(Side teamCode) const { return Get(Teams, teamCode); }
};

}  // namespace Kestrum::Morvask2
