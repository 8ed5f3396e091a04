/*
 * Keeps the number of the chosen region in shared state and derives its token, display name and
 * cloud function region from one table. The getters read that number and go through RowOf, which
 * also has an answer for numbers outside the table. SetRegion stores whatever it is given, so the
 * range is checked on reading.
 */
#include "game/networking/network_regions.h"

#include <array>

#include "engine/scene/app.h"
#include "game/localization/localization_system.h"

namespace Kestrum::Morvask2 {
namespace {

constexpr const char* UsaCloudFunction = "us-central1";
constexpr const char* AsiaCloudFunction = "asia-southeast2";
constexpr const char* EuropeCloudFunction = "europe-west1";

struct RegionRow {
    const char* token;
    const char* nameKey;
    const char* functionRegion;
};

// Reads as Europe but uses the functions in us-central1, unlike row 3 of the table, which uses
// europe-west1.
constexpr RegionRow Unchosen{"eu", "europe", UsaCloudFunction};
// A row's position is its region number, so 0 is asia and 13 is usa_west; moving a row changes
// what a stored number means.
constexpr std::array<RegionRow, NetworkRegions::RegionCount> Regions{{
    {"asia", "asia", AsiaCloudFunction},
    {"au", "australia", AsiaCloudFunction},
    {"cae", "canada_east", UsaCloudFunction},
    {"eu", "europe", EuropeCloudFunction},
    {"in", "india", AsiaCloudFunction},
    {"jp", "japan", AsiaCloudFunction},
    {"ru", "russia", EuropeCloudFunction},
    {"rue", "russia_east", EuropeCloudFunction},
    {"za", "south_africa", EuropeCloudFunction},
    {"sa", "south_america", UsaCloudFunction},
    {"kr", "south_korea", AsiaCloudFunction},
    {"tr", "turkey", EuropeCloudFunction},
    {"us", "usa_east", UsaCloudFunction},
    {"usw", "usa_west", UsaCloudFunction},
}};

struct ChosenRegion {
    int index = static_cast<int>(NetworkRegions::Region::none);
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

std::string NetworkRegions::GetRegionToke() {
    return RowOf(GetRegion()).token;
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
