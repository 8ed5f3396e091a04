/*
 * Translates the index of the player's chosen region into the relay token, the localisation key
 * and the location of the server functions. SetRegion stores the index in one shared ChosenRegion,
 * and the getters read it back through RowOf, so a change shows in the next call. The index is
 * stored unchecked, since RowOf replaces one outside the table with the row Unchosen.
 */
#include "game/services/settings/network_regions.h"

#include <algorithm>
#include <array>

#include "engine/scene/app.h"
#include "game/base/localization/localization_system.h"

namespace Kestrum::Morvask2 {
namespace {

constexpr const char* usaCloudFunction = "us-central1";
constexpr const char* asiaCloudFunction = "asia-southeast2";
constexpr const char* europeCloudFunction = "europe-west1";

struct RegionRow {
    const char* token;
    const char* nameKey;
    const char* functionRegion;
};

// Used for -1 and other indices outside the table. It shares token and name with the row "eu" but
// not the function location: -1 gives us-central1, while index 3 gives europe-west1.
constexpr RegionRow Unchosen{"eu", "europe", usaCloudFunction};
// The rows must keep the order of the enum Region, because its values index this table and IndexOf
// returns a row's position. For example, "jp" is found at position 5, which is Region::japan.
constexpr std::array<RegionRow, NetworkRegions::RegionCount> Regions{{
    {"asia", "asia", asiaCloudFunction},
    {"au", "australia", asiaCloudFunction},
    {"cae", "canada_east", usaCloudFunction},
    {"eu", "europe", europeCloudFunction},
    {"in", "india", asiaCloudFunction},
    {"jp", "japan", asiaCloudFunction},
    {"ru", "russia", europeCloudFunction},
    {"rue", "russia_east", europeCloudFunction},
    {"za", "south_africa", europeCloudFunction},
    {"sa", "south_america", usaCloudFunction},
    {"kr", "south_korea", asiaCloudFunction},
    {"tr", "turkey", europeCloudFunction},
    {"us", "usa_east", usaCloudFunction},
    {"usw", "usa_west", usaCloudFunction},
}};

struct ChosenRegion {
    int index = static_cast<int>(NetworkRegions::Region::none);
    NetworkRegions::Problems problems;
};

const RegionRow& RowOf(int index) {
    return index >= 0 && index < NetworkRegions::RegionCount ? Regions[index] : Unchosen;
}

}  // namespace

int NetworkRegions::GetRegion() {
    return Shared<ChosenRegion>().index;
}

void NetworkRegions::SetRegion(int index) {
    Shared<ChosenRegion>().index = index;
}

NetworkRegions::Problems& NetworkRegions::GetProblems() {
    return Shared<ChosenRegion>().problems;
}

std::string NetworkRegions::GetRegionToke() {
    return RowOf(GetRegion()).token;
}

int NetworkRegions::IndexOf(std::string_view token) {
    const auto row = std::ranges::find(Regions, token, &RegionRow::token);
    return row != Regions.end() ? static_cast<int>(row - Regions.begin()) : static_cast<int>(Region::none);
}

std::string NetworkRegions::GetRegionString() {
    return LocalizationSystem::GetLocalisedValue(NameKey(GetRegion()));
}

std::string NetworkRegions::GetFunctionRegion() {
    return RowOf(GetRegion()).functionRegion;
}

std::string_view NetworkRegions::NameKey(int index) {
    return RowOf(index).nameKey;
}

}  // namespace Kestrum::Morvask2
