/*
 * Turns a vehicle's type and id into the path of its object template. The type picks one of two
 * name lists, the id is the position in that list, and the folder is put in front. Ids are
 * therefore only unique within a list: 0 is "Defender" on land and "Huey" in the air.
 */
#pragma once

#include <array>
#include <string>
#include <string_view>

#include "rules/item_kinds.h"

/// The object templates of the catalogue's vehicles, by id. Players never see these names.
namespace Rules::VehicleTemplates {

// Wheeled and tracked vehicles share this numbering. Append new names at the end and raise the
// size with them, because inserting one would shift the ids of all that follow.
inline constexpr std::array<std::string_view, 44> Land{
    "Defender",    "Unimog",      "Tulga",         "Kobra1",     "Kirpi1",      "Yoruk",  "Kobra2",    "Akrep2",
    "Kirpi2",      "Ejder",       "DefenderMedic", "EjderMedic", "Kirpi2Medic", "Humvee", "HumveeV2",  "Tiger",
    "MATV",        "Jakal2",      "Kamaz",         "Stryker",    "Btr80",       "Tayfun", "Silverado", "QuadBike",
    "WRZR",        "DefenceWMIK", "Bradley",       "LMV",        "Pars",        "M113",   "Shortland", "Hemtt",
    "Bmp2",        "M1Abrams",    "Leopard2",      "M60T",       "Altay",       "T84",    "Leclerc",   "T155F",
    "HumveeMedic", "Sandcat",     "Vuran",         "MaxxPro"};

inline constexpr std::array<std::string_view, 9> Helicopters{"Huey", "UH60", "Littlebird", "Venom", "Chinook",
                                                             "Mi17", "T129", "AH-1W",      "KA-52"};

inline constexpr std::string_view Folder = "Relay/Vehicle/";

/// Empty when there is no such vehicle.
inline std::string PathOf(Kestrum::Morvask2::Item::VehicleType type, int id) {
    using Kestrum::Morvask2::Item::VehicleType;
    // An id outside the list gives an empty string instead of a read past the end. For example,
    // helicopter 8 gives "Relay/Vehicle/KA-52" and helicopter 9 gives nothing.
    const auto pick = [id](const auto& names) {
        return id >= 0 && id < std::ssize(names) ? std::string(Folder) + std::string(names[id]) : std::string();
    };
    switch (type) {
        case VehicleType::Wheeled:
        case VehicleType::Tracked: return pick(Land);
        case VehicleType::Helicopter: return pick(Helicopters);
        default: return {};
    }
}

}  // namespace Rules::VehicleTemplates
