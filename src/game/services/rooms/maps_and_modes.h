#pragma once

#include <string>
#include <vector>

#include "engine/ui/picture.h"
#include "game/base/framework/singleton.h"

namespace Kestrum::Morvask2::GameCore {

/// Bits.
enum class GameModes { None = 0, Sandbox = 1, TDM = 2 };

/// A map. Its three texts are localisation keys.
struct MapInfoData {
    std::string nameRef;
    std::string nameRefUpper;
    std::string infoRef;
    Ui::Picture loadingScreenImage;
    Ui::Picture image;
    GameModes avaibleModes = GameModes::None;

    bool Offers(GameModes mode) const { return (static_cast<int>(avaibleModes) & static_cast<int>(mode)) != 0; }
};

struct ModInfoData {
    GameModes mode = GameModes::None;
    std::string nameRef;
    std::string nameRefUpper;
    std::string infoRef;
};

/// The maps and modes. A map's index is the N of its scene "game_scene_N", and a mode's index is its
/// `GameValues::GameMode`.
struct MapsAndModes : SingletonConfigAsset<MapsAndModes> {
    std::vector<MapInfoData> Maps;
    std::vector<ModInfoData> Mods;

    /// Check ids from the network with these two before using them.
    bool HasMap(int id) const { return id >= 0 && id < std::ssize(Maps); }
    bool HasMode(int id) const { return id >= 0 && id < std::ssize(Mods); }
    const MapInfoData& GetMapInfoData(int id) const { return Maps.at(id); }
    const ModInfoData& GetModInfoData(int id) const { return Mods.at(id); }
};

}  // namespace Kestrum::Morvask2::GameCore
