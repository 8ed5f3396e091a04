#pragma once

#include <string>
#include <vector>

#include "engine/ui/picture.h"
#include "game/base/framework/singleton.h"

namespace Kestrum::Morvask2::GameCore {

/// Bits.
enum class GameModes { None = 0, Sandbox = 1, TDM = 2 };

/// The three texts are localisation keys.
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

/// The maps, by the N of their scene "game_scene_N", and the modes, by `GameValues::GameMode`.
struct MapsAndModes : SingletonConfigAsset<MapsAndModes> {
    std::vector<MapInfoData> Maps;
    std::vector<ModInfoData> Mods;

    /// Test an id from the network with these first.
    bool HasMap(int id) const { return id >= 0 && id < std::ssize(Maps); }
    bool HasMode(int id) const { return id >= 0 && id < std::ssize(Mods); }
    const MapInfoData& GetMapInfoData(int id) const { return Maps.at(id); }
    const ModInfoData& GetModInfoData(int id) const { return Mods.at(id); }
};

}  // namespace Kestrum::Morvask2::GameCore
