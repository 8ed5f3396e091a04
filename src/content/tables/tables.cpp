/*
 * Builds the game's tables of colours, country flags, maps and modes in code and registers them,
 * with the icons and agreements built elsewhere, as named assets. AddTables is the way in: it
 * hands Assets a builder function for each table. Texts are given as reference keys and pictures
 * as handles, so these tables hold no wording for maps or modes.
 */
#include "content/tables/tables.h"

#include "content/maps/map_pictures.h"
#include "content/pictures/flags.h"
#include "content/pictures/theme.h"
#include "content/tables/agreements.h"
#include "content/tables/icon_table.h"
#include "game/base/ui/country_flags.h"
#include "game/base/ui/game_colors.h"
#include "game/services/rooms/maps_and_modes.h"
#include "rules/clan_limits.h"
#include "rules/flags.h"

namespace Content {
namespace {

using namespace Kestrum::Morvask2;
using GameCore::GameModes;
using Maps::MapId;

GameColors BuildGameColors() {
    using namespace Theme;
    constexpr Color Violet = Color::Hex(0xB47CFF);
    constexpr Color Yellow = Color::Hex(0xF2D54B);
    constexpr Color Teal = Color::Hex(0x3FC9BA);
    constexpr Color Pink = Color::Hex(0xF27BB0);
    // The size is fixed by the clan rules. With a larger count the extra roles would get default
    // colours, and with a smaller one this would not compile.
    constexpr Color RoleColors[Clan::RoleColorCount] = {Text,   Accent, Negative, Positive, Friend,
                                                        Violet, Yellow, Teal,     Pink,     Muted};

    GameColors colors{.Hide = Muted.WithAlpha(0.35f)};
    // Palettes are named but the colours in them are not, so order carries the meaning.
    // Comparison, for example, lists the negative colour before the positive one.
    colors.colorPaletts = {
        {"Surfaces", {Ink, Panel, Raised, Line}},
        {"Texts", {Text, Muted, Accent}},
        {"Swatches",
         {Color::Hex(0xB98868), Color::Hex(0x9F7152), Color::Hex(0x684733), Color::Hex(0xBA8F6A),
          Color::Hex(0xBC8B72)}},
        {"Presence", {Muted, Positive, Accent}},
        {"Rarity", {Muted, Friend, Violet, Accent}},
        {"Comparison", {Negative, Positive}},
        {"Weapon slots", {Text.WithAlpha(0.7f), Accent, Negative}},
        {"Stamina", {Friend, Negative}},
        {"Map markers", {Accent, Friend}},
        {"Task notice", {Accent, Positive}},
        {"Inbox", {Muted, Text}},
        {"Toasts", {Friend, Negative, Positive}},
        {"Teams", {Text, Friend, Foe}},
        {"Clan roles", {std::begin(RoleColors), std::end(RoleColors)}},
        {"Health", {Accent, Negative}},
    };
    return colors;
}

CountryFlags BuildCountryFlags() {
    CountryFlags table;
    // Flags are added in order of id, so a flag's index in the table equals its id.
    for (int id = 0; id < Rules::FlagCount; ++id) {
        // The default flag stands for no single country, so it gets a fixed name in place of a
        // code.
        const std::string name = id == Rules::DefaultFlag ? "flagInternational" : Rules::FlagCode(id);
        table.Flags.push_back({.Name = name, .icon = Ui::Picture::Of(FlagPicture(id))});
    }
    // Comes after the loop so that the list is complete when the index is set.
    table.SetAutoFlagIndex();
    return table;
}

// One key yields three text references: "depot" gives "depot", "depotUpper" and "depotInfo", and
// each needs an entry in the texts. The loading screen and the map's image share one picture.
GameCore::MapInfoData Map(MapId id, const std::string& key, GameModes modes) {
    return {.nameRef = key,
            .nameRefUpper = key + "Upper",
            .infoRef = key + "Info",
            .loadingScreenImage = Ui::Picture::Of(Maps::LoadingPicture(id)),
            .image = Ui::Picture::Of(Maps::LoadingPicture(id)),
            .avaibleModes = modes};
}

// Follows the same naming of text references as Map, but without pictures.
GameCore::ModInfoData Mode(const std::string& key, GameModes mode) {
    return {.mode = mode, .nameRef = key, .nameRefUpper = key + "Upper", .infoRef = key + "Info"};
}

GameCore::MapsAndModes BuildMapsAndModes() {
    // The modes given to the maps, Sandbox and TDM, each have an entry in Mods that describes
    // them. A map with a new mode needs one there too.
    return {
        .Maps = {Map(MapId::Marusha, "marusha", GameModes::Sandbox), Map(MapId::Orlava, "orlava", GameModes::Sandbox),
                 Map(MapId::PortSelmin, "selmin", GameModes::Sandbox), Map(MapId::KarstDepot, "depot", GameModes::TDM)},
        .Mods = {Mode("sandbox", GameModes::Sandbox), Mode("tdm", GameModes::TDM)}};
}

}  // namespace

void AddTables(App& app) {
    Assets& assets = app.GetAssets();
    // The builders are passed without being called, so Assets decides when each table is made.
    assets.Add<GameColors>("GameColors", BuildGameColors);
    assets.Add<DynamicIcons>("DynamicIcons", BuildDynamicIcons);
    assets.Add<CountryFlags>("CountryFlags", BuildCountryFlags);
    assets.Add<TermsContent>("TermsContent", BuildTermsContent);
    assets.Add<GameCore::MapsAndModes>("MapsAndModes", BuildMapsAndModes);
}

}  // namespace Content
