// The files are described in docs/records.md.

#include <algorithm>
#include <map>

#include <nlohmann/json.hpp>

#include "engine/core/cache.h"
#include "rules/catalogue.h"
#include "rules/json_reader.h"

namespace Kestrum::Morvask2::Item {
namespace {

using Engine::Json;
using Rules::JsonReader;

/// Attachments are described once, and each weapon or vehicle lists the names of those that fit it.
class AttachmentLibrary {
public:
    explicit AttachmentLibrary(const JsonReader& file) {
        for (const JsonReader& entry : file.Elements()) {
            // emplace leaves an entry that is already there untouched and gives false, so the
            // second use of a name is reported instead of replacing the first.
            const bool isNew = byName.emplace(entry["name"].Required().Or<std::string>(""), entry).second;
            entry.Expect(isNew, "repeats a name");
        }
    }

    // Expect has to end the read when the name is unknown, because found is then the end iterator
    // and has no entry to return. The reference points into the map and lives as long as the
    // library.
    const JsonReader& Find(const JsonReader& name) const {
        const auto found = byName.find(name.Or<std::string>(""));
        name.Expect(found != byName.end(), "names no attachment");
        return found->second;
    }

private:
    // Holds readers, not finished items: an attachment is read again for each weapon or vehicle
    // that lists it, with an id that depends on its place in that list.
    std::map<std::string, JsonReader> byName;
};

// The id is the position in the list, counted from 0, so the third entry has id 2. Inserting or
// removing an entry shifts the ids of those after it.
void ReadEntry(const JsonReader& from, std::size_t position, CatalogueEntry& entry) {
    entry.id = static_cast<int>(position);
    entry.order = from["order"].Or(entry.id);
    // An entry without an id is compared with itself and passes. An attachment that states one
    // must stand at that position wherever it is listed.
    from["id"].Expect(from["id"].Or(entry.id) == entry.id, "must equal the position in the list");
    from["nameRef"].Required().Read(entry.nameRef);
    from["shape"].Read(entry.shape);
    from["camouflage"].Read(entry.camouflage);
    from["NewNotification"].Read(entry.NewNotification);
    from["requireLevel"].Read(entry.requireLevel);
    // The presence of the key decides, whatever number it holds.
    entry.achievementItem = from["achievementID"].Exists();
    from["achievementID"].Read(entry.achievementID);
}

template <class Record>
Record ReadPrice(const JsonReader& entry) {
    const JsonReader from = entry["price"].Required();
    Record price;
    from["soft"].Read(price.ZizazurValue);
    from["premium"].Read(price.MorvaskValue);
    from.Expect(price.ZizazurValue >= 0 && price.MorvaskValue >= 0, "must not be negative");
    // Negative values are already refused, so what is not above 0 is 0. A price of 500 soft and 0
    // premium gives VavuzizOdaz, 0 and 20 gives MorvaskCoin, 500 and 20 gives Both, and 0 and 0
    // keeps the record's default.
    if (price.ZizazurValue > 0) {
        price.CostType = price.MorvaskValue > 0 ? CostType::Both : CostType::VavuzizOdaz;
    } else if (price.MorvaskValue > 0) {
        price.CostType = CostType::MorvaskCoin;
    }
    from["hidden"].Read(price.HideInEquipment);
    // ReadName gets just the names, not the enumerators, so the list has to follow the order of
    // the enum.
    from["rarity"].ReadName(price.Rarity, {"Common", "Rare", "Epic", "Legendary"});
    return price;
}

// The type starts as NoneSelected, so a missing value and an empty name end in the same refusal.
SoldierItemType ReadSoldierItemType(const JsonReader& from) {
    auto type = SoldierItemType::NoneSelected;
    from.ReadName(type, {"", "Helmet", "Vest", "Backpack", "Extra", "Suit"});
    from.Expect(type != SoldierItemType::NoneSelected, "is missing");
    return type;
}

// Item and price are appended together, so soldierItems and listPrices.Soldier share their
// indices, and the index is also the item's id.
void AddSoldierItem(const JsonReader& from, ItemManagement& catalogue) {
    SoldierItem item;
    ReadEntry(from, catalogue.soldierItems.size(), item);
    item.itemType = ReadSoldierItemType(from["itemType"]);
    // The ids up to StartingSuit are fixed, and each must hold the kind that NoneIdOf ties to it.
    // An item of another kind put in front of them would fail here.
    if (item.id <= StartingSuit) {
        from.Expect(NoneIdOf(item.itemType) == item.id, "is not of the kind that its fixed id stands for");
    }
    from["ballisticProtection"].Read(item.ballisticProtection);
    from.Expect(item.ballisticProtection >= 0.1f && item.ballisticProtection <= 1, "needs a protection of 0.1 to 1");
    from["ammoLoad"].Read(item.ammoLoad);
    from["weight"].Read(item.weight);
    from["nightVision"].Read(item.nightVision);
    for (const JsonReader& hidden : from["hides"].Elements()) {
        const SoldierItemType type = ReadSoldierItemType(hidden);
        // The flags add up over the loop: with Helmet and then Vest, the second pass sets vest,
        // and its false for helmet does not clear what the first pass set.
        item.hideOptions.helmet |= type == SoldierItemType::Helmet;
        item.hideOptions.vest |= type == SoldierItemType::Vest;
        item.hideOptions.backpack |= type == SoldierItemType::Backpack;
        item.hideOptions.extra |= type == SoldierItemType::Extra;
    }
    catalogue.soldierItems.push_back(item);
    catalogue.listPrices.Soldier.push_back(ReadPrice<SoldierItemData>(from));
}

WeaponAttachmentItem ReadWeaponAttachment(const JsonReader& from, std::size_t position) {
    WeaponAttachmentItem item;
    ReadEntry(from, position, item);
    from["attachmentType"].Required().ReadName(item.attachmentType, {"", "Skin", "Scope", "Grip", "Muzzle"});
    from["isSlincer"].Read(item.isSlincer);
    from["damage"].Read(item.damage);
    from["accuracy"].Read(item.accuracy);
    from["range"].Read(item.range);
    from["rateOfFire"].Read(item.rateOfFire);
    from["magazineCapaticy"].Read(item.magazineCapaticy);
    return item;
}

WeaponAttachmentData ReadWeaponAttachmentPrice(const JsonReader& from, const WeaponAttachmentItem& item) {
    auto price = ReadPrice<WeaponAttachmentData>(from);
    price.AttachmentType = item.attachmentType;
    from["price"]["requireKill"].Read(price.RequireKill);
    from["price"]["requireLevel"].Read(price.RequireLevel);
    from.Expect(price.RequireKill == 0 || price.RequireLevel == 0, "can have only one lock");
    // An achievement comes before the other locks: with an achievementID and a requireKill of 100
    // the criterion is Achievement, though RequireKill stays 100. Without a lock the criterion
    // keeps its default.
    if (item.achievementItem) {
        price.UnlockCriteria = UnlockCriteria::Achievement;
    } else if (price.RequireKill > 0) {
        price.UnlockCriteria = UnlockCriteria::kill;
    } else if (price.RequireLevel > 0) {
        price.UnlockCriteria = UnlockCriteria::Level;
    }
    return price;
}

// The type comes from the shared attachment entry, while the camera position comes from the
// weapon's fitting and can differ between weapons.
WeaponScopeSettings ReadScopeSettings(int id, const JsonReader& attachment, const JsonReader& fitting) {
    WeaponScopeSettings scope{.id = id};
    attachment["scopeType"].Required().ReadName(scope.scopeType, {"ironsight", "holographic", "2x", "4x", "6x", "8x"});
    attachment["fullscreenScopeID"].Read(scope.fullscreenScopeID);
    fitting["cameraPosition"].Read(scope.cameraPosition);
    return scope;
}

WeaponGripSettings ReadGripSettings(int id, const JsonReader& fitting) {
    WeaponGripSettings grip{.id = id};
    fitting["position"].Read(grip.position);
    fitting["rotation"].Read(grip.rotation);
    fitting["handValue"].Read(grip.handValue);
    // These three must follow the reads above, because a missing menu value takes the one just
    // read. Placed earlier, they would fall back to the struct's defaults.
    grip.Menu_position_Left = fitting["Menu_position_Left"].Or(grip.position);
    grip.Menu_rotation_Left = fitting["Menu_rotation_Left"].Or(grip.rotation);
    grip.Menu_handValue = fitting["Menu_handValue"].Or(grip.handValue);
    return grip;
}

// Nothing here is required: values that the file leaves out keep the weapon's defaults.
void ReadHandling(const JsonReader& from, WeaponItem& weapon) {
    const JsonReader body = from["TpsRecoilSettings"];
    body["recoilMagnitude"].Read(weapon.TpsRecoilSettings.recoilMagnitude);
    body["recoilMinY"].Read(weapon.TpsRecoilSettings.recoilMinY);
    body["recoilMaxY"].Read(weapon.TpsRecoilSettings.recoilMaxY);
    body["recoilAxisX"].Read(weapon.TpsRecoilSettings.recoilAxisX);

    const JsonReader aimed = from["FpsRecoilSettings"];
    WeaponFPSRecoilSettings& kick = weapon.FpsRecoilSettings;
    aimed["PozisyonGeriDonusZamani"].Read(kick.PozisyonGeriDonusZamani);
    aimed["RotasyonGeriDonusZamani"].Read(kick.RotasyonGeriDonusZamani);
    aimed["Geritepme1"].Read(kick.Geritepme1);
    aimed["Geritepme2"].Read(kick.Geritepme2);
    aimed["Geritepme3"].Read(kick.Geritepme3);
    aimed["Geritepme4"].Read(kick.Geritepme4);
    aimed["GeriTepmeRotasyonu"].Read(kick.GeriTepmeRotasyonu);
    aimed["GeriTepmeVurus"].Read(kick.GeriTepmeVurus);

    from["RightHandTargetPos"].Read(weapon.RightHandTargetPos);
    from["RightHandTargetPos_Crouch"].Read(weapon.RightHandTargetPos_Crouch);
    from["Menu_RightHandPosition"].Read(weapon.Menu_RightHandPosition);
    from["Menu_RightHandRotation"].Read(weapon.Menu_RightHandRotation);
}

// Builds the weapon and its price side by side and appends both at the end, so that the two lists,
// and the attachments within them, correspond by index.
void AddWeapon(const JsonReader& from, const AttachmentLibrary& library, ItemManagement& catalogue) {
    WeaponItem weapon;
    ReadEntry(from, catalogue.weaponItems.size(), weapon);
    from["weaponType"].Required().ReadName(weapon.weaponType,
                                           {"", "AssaultRifle", "SMG", "LMG", "SniperRifle", "RocketLauncher"});
    from["bullet"].Required().ReadName(
        weapon.bullet, {"9x19", "5.7x28", "5.56x45", "7.62x39", "7.62x51", "12.7x99", "25x137", "70mmRocket"});
    from["range"].Read(weapon.range);
    from["rateOfFire"].Read(weapon.rateOfFire);
    from["magazineCapaticy"].Read(weapon.magazineCapaticy);
    from["weight"].Read(weapon.weight);
    from.Expect(weapon.range > 0 && weapon.rateOfFire > 0 && weapon.magazineCapaticy > 0,
                "needs a range, a rate of fire and a magazine");
    ReadHandling(from, weapon);

    auto price = ReadPrice<WeaponItemData>(from);
    for (const JsonReader& name : from["attachments"].Elements()) {
        const JsonReader& entry = library.Find(name);
        const WeaponAttachmentItem item = ReadWeaponAttachment(entry, weapon.attachments.size());
        // The ids up to NoMuzzle belong to the default attachments, so the weapon's list must
        // begin with these, in the order that NoneIdOf gives.
        if (item.id <= NoMuzzle) {
            name.Expect(NoneIdOf(item.attachmentType) == item.id, "is not of the kind that its fixed id stands for");
        }
        const JsonReader fitting = from["fittings"][name.Or<std::string>("")];
        // The settings lists do not run parallel to the attachments; the id links them. Scopes at
        // positions 1 and 6 land at 0 and 1 of scopeSettings, with ids 1 and 6.
        if (item.attachmentType == WeaponAttachmentType::Scope) {
            weapon.scopeSettings.push_back(ReadScopeSettings(item.id, entry, fitting));
        } else if (item.attachmentType == WeaponAttachmentType::Grip) {
            weapon.gripSettings.push_back(ReadGripSettings(item.id, fitting));
        }
        weapon.attachments.push_back(item);
        price.Attachments.push_back(ReadWeaponAttachmentPrice(entry, item));
    }
    // The check in the loop sees just the names that are listed. This one catches a list that ends
    // before id NoMuzzle.
    from.Expect(weapon.attachments.size() > NoMuzzle, "needs the four default attachments");
    catalogue.weaponItems.push_back(weapon);
    catalogue.listPrices.Weapons.push_back(price);
}

void ReadVehicleStats(const JsonReader& from, VehicleItem& vehicle) {
    from["type"].Required().ReadName(vehicle.type, {"", "Wheeled", "Tracked", "Helicopter"});
    from["vehicleClass"].ReadName(vehicle.vehicleClass,
                                  {"", "Unarmored", "MRAP", "APC", "Medic", "Trucks", "UTV", "IFV", "MBT", "SPH"});
    from["helicopterClass"].ReadName(vehicle.helicopterClass, {"", "Utilities", "Attack"});
    from["size"].ReadName(vehicle.size, {"Small", "Mid", "Large", "ExtraSmall"});
    from["passanger"].Read(vehicle.passanger);
    from["stretcher"].Read(vehicle.stretcher);
    from["maxSpeed"].Read(vehicle.maxSpeed);
    from["weight"].Read(vehicle.weight);
    from["armor"].Read(vehicle.armor);
    from["armorMultiplier"].Read(vehicle.armorMultiplier);
    from["armored"].Read(vehicle.armored);
    from["weapon"].Read(vehicle.weapon);
    from["ambulance"].Read(vehicle.ambulance);
    from["twoArmed"].Read(vehicle.twoArmed);
    from["noneFlagId"].Read(vehicle.noneFlagId);
}

// A null from FindById counts as false, so a missing attachment and one of another kind give the
// same answer.
bool HasAttachmentOfKind(const VehicleItem& vehicle, int id, VehicleAttachmentType type) {
    const VehicleAttachmentItem* attachment = FindById(vehicle.attachments, id);
    return attachment && attachment->attachmentType == type;
}

// The flag picks the vehicle list here and the price list at the end. Both choices must agree, or
// the lists would lose their shared indices.
void AddVehicle(const JsonReader& from, const AttachmentLibrary& library, bool flies, ItemManagement& catalogue) {
    std::vector<VehicleItem>& vehicles = flies ? catalogue.helicopters : catalogue.landVehicles;
    VehicleItem vehicle;
    ReadEntry(from, vehicles.size(), vehicle);
    // Replaces the order that ReadEntry derived from the id, and must come after it because
    // requireLevel is read there.
    vehicle.order = from["order"].Or(vehicle.requireLevel);  // by default, sorted by the rank that unlocks it
    ReadVehicleStats(from, vehicle);
    from.Expect(vehicle.IsHelicopter() == flies, "is in the wrong list for its type");

    auto price = ReadPrice<VehicleItemData>(from);
    for (const JsonReader& name : from["attachments"].Elements()) {
        const JsonReader& entry = library.Find(name);
        VehicleAttachmentItem item;
        ReadEntry(entry, vehicle.attachments.size(), item);
        entry["attachmentType"].Required().ReadName(item.attachmentType, {"", "Skin", "Flag"});
        vehicle.attachments.push_back(item);
        price.Attachments.push_back(ReadPrice<VehicleAttachmentData>(entry));
        price.Attachments.back().AttachmentType = item.attachmentType;
    }
    from.Expect(HasAttachmentOfKind(vehicle, DefaultSkin, VehicleAttachmentType::Skin), "needs a skin first");
    // A flag may stand anywhere in the list, so this waits until the loop is done. A noneFlagId of
    // 3 passes if the fourth attachment is a Flag and fails if it is a Skin.
    from["noneFlagId"].Expect(vehicle.noneFlagId == NoFlagShown || vehicle.noneFlagId == NoFlagModels ||
                                  HasAttachmentOfKind(vehicle, vehicle.noneFlagId, VehicleAttachmentType::Flag),
                              "must be a flag, -1 or -2");
    vehicles.push_back(vehicle);
    (flies ? catalogue.listPrices.Helicopters : catalogue.listPrices.LandVehicles).push_back(price);
}

ItemManagement ReadCatalogue(const std::map<std::string, Json>& files) {
    // The map's at throws for an absent name, so the names used below must be among those that
    // Load opens.
    const auto file = [&](const std::string& name) { return JsonReader(files.at(name), name); };
    ItemManagement catalogue;
    for (const JsonReader& entry : file("gear.json").Elements()) {
        AddSoldierItem(entry, catalogue);
    }
    const AttachmentLibrary weaponAttachments(file("weapon_attachments.json"));
    for (const JsonReader& entry : file("weapons.json").Elements()) {
        AddWeapon(entry, weaponAttachments, catalogue);
    }
    const AttachmentLibrary vehicleAttachments(file("vehicle_attachments.json"));
    for (const JsonReader& entry : file("land_vehicles.json").Elements()) {
        AddVehicle(entry, vehicleAttachments, false, catalogue);
    }
    for (const JsonReader& entry : file("helicopters.json").Elements()) {
        AddVehicle(entry, vehicleAttachments, true, catalogue);
    }
    // AddSoldierItem has checked the fixed ids that are present; this makes sure that none is
    // missing. The helicopters have no such check, so their list may be empty.
    file("gear.json").Expect(catalogue.soldierItems.size() > StartingSuit, "needs the five starting items");
    file("weapons.json").Expect(catalogue.weaponItems.size() >= 2, "needs at least two weapons");
    file("land_vehicles.json").Expect(!catalogue.landVehicles.empty(), "needs the starting vehicle");
    return catalogue;
}

}  // namespace

// Opens the six files before reading a record from them. The first that cannot be opened ends the
// loading, and its failure is returned.
Engine::Result<ItemManagement> ItemManagement::Load(const std::function<Engine::Result<Json>(std::string)>& open) {
    std::map<std::string, Json> files;
    for (const char* name : {"gear.json", "weapons.json", "weapon_attachments.json", "land_vehicles.json",
                             "helicopters.json", "vehicle_attachments.json"}) {
        Engine::Result<Json> file = open(name);
        if (!file) {
            return file.Failure();
        }
        files[name] = std::move(*file);
    }
    return Rules::ReadJson([&] { return ReadCatalogue(files); });
}

// Gives the other Load its source: gear.json is read as catalogue/gear.json.
Engine::Result<ItemManagement> ItemManagement::Load() {
    return Load([](const std::string& name) { return Engine::ReadDataJson("catalogue/" + name); });
}

// A reference cannot carry a failure, so one from Load is thrown here by ValueOrThrow.
const ItemManagement& ItemManagement::Get() {
    return *Engine::Cached<ItemManagement>("catalogue", [] { return Rules::ValueOrThrow(Load()); });
}

}  // namespace Kestrum::Morvask2::Item
