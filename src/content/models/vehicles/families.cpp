#include "content/models/vehicles/families.h"

#include "rules/catalogue.h"

namespace Content::Vehicles {

using namespace Kestrum::Morvask2::Item;

namespace {

using Family = Blueprint (*)(const VehicleItem&);

/// By id.
constexpr std::array<Family, 44> LandVehicles{
    FieldCar,     //  0 Drover
    Truck,        //  1 Packhorse
    ArmouredCar,  //  2 Warden
    WedgeHull,    //  3 Adder
    TallHull,     //  4 Burr
    ArmouredCar,  //  5 Nomad
    WedgeHull,    //  6 Adder II
    WedgeHull,    //  7 Sting Scout
    TallHull,     //  8 Burr II
    TallHull,     //  9 Wyvern
    FieldCar,     // 10 Drover Medic
    TallHull,     // 11 Wyvern Medic
    TallHull,     // 12 Burr II Medic
    WideUtility,  // 13 Pony
    WideUtility,  // 14 Pony Gun Truck
    ArmouredCar,  // 15 Sabrecat
    ArmouredCar,  // 16 Cragback
    OpenFrame,    // 17 Fennec Raider
    Truck,        // 18 Steppe Hauler
    Carrier,      // 19 Pikeman 8
    Carrier,      // 20 Volk 8
    Truck,        // 21 Squall
    WideUtility,  // 22 Rancher
    OpenFrame,    // 23 Hare
    OpenFrame,    // 24 Dune Runner
    FieldCar,     // 25 Drover Patrol
    Carrier,      // 26 Halberd
    ArmouredCar,  // 27 Marten
    Carrier,      // 28 Ounce 6
    Carrier,      // 29 Redoubt
    FieldCar,     // 30 Sentry Car
    Truck,        // 31 Ox 8
    Carrier,      // 32 Rysk
    Tank,         // 33 Colossus
    Tank,         // 34 Eisvald
    Tank,         // 35 Veteran 60
    Tank,         // 36 Karadag
    Tank,         // 37 Kistan 84
    Tank,         // 38 Marechal
    Tank,         // 39 Tempest 155
    WideUtility,  // 40 Pony Medic
    ArmouredCar,  // 41 Dunecat
    TallHull,     // 42 Maul 4
    TallHull,     // 43 Bulwark
};

}  // namespace

Blueprint Draw(const VehicleItem& vehicle) {
    if (vehicle.IsHelicopter()) {
        return vehicle.helicopterClass == HelicopterClass::Attack ? Gunship(vehicle) : Helicopter(vehicle);
    }
    return LandVehicles.at(vehicle.id)(vehicle);
}

}  // namespace Content::Vehicles
