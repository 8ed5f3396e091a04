/*
 * Moves the price table between JSON and typed lists, and looks items up in it. WriteRecords and
 * ReadRecord are templates that add fields according to the record's type; they must agree on the
 * keys, or a value that was written is not read back. Lookups find a pointer into a list and hand
 * it to OrFallback, which copies the record or makes a substitute, so the getters need no null
 * check.
 */
#include "rules/prices.h"

#include <nlohmann/json.hpp>

#include "rules/catalogue.h"
#include "rules/json_reader.h"

namespace Kestrum::Morvask2::Item {
namespace {

using Engine::Json;
using Rules::JsonReader;

// True for weapons and vehicles. Their attachments have no such list, which ends the recursion in
// WriteRecords and ReadRecord.
template <class Record>
concept HasAttachments = requires(Record record) { record.Attachments; };

template <class Answer, class Record>
Answer OrFallback(const Record* record) {
    Answer fallback;
    // A new record would be NotSold, so the cost type is set; the other defaults, such as a price
    // of 0, stand.
    fallback.CostType = CostType::VavuzizOdaz;
    // The conversion keeps only the fields of `Answer`: a weapon's record is copied without its
    // attachments.
    return record ? Answer(*record) : fallback;
}

template <class Parent>
const auto* FindAttachment(const std::vector<Parent>& parents, int parentId, int id) {
    const Parent* parent = FindById(parents, parentId);
    return parent ? FindById(parent->Attachments, id) : nullptr;
}

template <class Record>
Json WriteRecords(const std::vector<Record>& records) {
    Json list = Json::array();
    for (const Record& record : records) {
        Json stored = {{"CostType", record.CostType},
                       {"MorvaskValue", record.MorvaskValue},
                       {"ZizazurValue", record.ZizazurValue},
                       {"HideInEquipment", record.HideInEquipment},
                       {"Rarity", record.Rarity}};
        if constexpr (HasAttachments<Record>) {
            stored["Attachments"] = WriteRecords(record.Attachments);
        }
        if constexpr (requires { record.AttachmentType; }) {
            stored["AttachmentType"] = record.AttachmentType;
        }
        if constexpr (std::is_same_v<Record, WeaponAttachmentData>) {
            stored["UnlockCriteria"] = record.UnlockCriteria;
            stored["RequireKill"] = record.RequireKill;
            stored["RequireLevel"] = record.RequireLevel;
        }
        list.push_back(std::move(stored));
    }
    return list;
}

template <class Record>
void ReadRecords(const JsonReader& from, std::vector<Record>& records);

template <class Record>
Record ReadRecord(const JsonReader& from) {
    // Starts from the defaults, which absent keys leave alone. An empty record is therefore
    // NotSold, unlike an item that the table lacks, which gets OrFallback's cost type.
    Record record;
    from["CostType"].ReadNumber(record.CostType);
    from["MorvaskValue"].Read(record.MorvaskValue);
    from["ZizazurValue"].Read(record.ZizazurValue);
    from["HideInEquipment"].Read(record.HideInEquipment);
    from["Rarity"].ReadNumber(record.Rarity);
    if constexpr (HasAttachments<Record>) {
        ReadRecords(from["Attachments"], record.Attachments);
    }
    if constexpr (requires { record.AttachmentType; }) {
        from["AttachmentType"].ReadNumber(record.AttachmentType);
    }
    if constexpr (std::is_same_v<Record, WeaponAttachmentData>) {
        from["UnlockCriteria"].ReadNumber(record.UnlockCriteria);
        from["RequireKill"].Read(record.RequireKill);
        from["RequireLevel"].Read(record.RequireLevel);
    }
    return record;
}

template <class Record>
void ReadRecords(const JsonReader& from, std::vector<Record>& records) {
    // Collects apart from `records`, so an element that throws leaves the old list whole. On
    // success the new list replaces the old one and is not appended to it.
    std::vector<Record> read;
    for (const JsonReader& element : from.Elements()) {
        read.push_back(ReadRecord<Record>(element));
    }
    records = std::move(read);
}

}  // namespace

SoldierItemData EquipmentStoreData::RecordOf(const SoldierItem& item) const {
    return OrFallback<SoldierItemData>(FindById(Soldier, item.id));
}

SoldierItemData EquipmentStoreData::RecordOf(const WeaponItem& item) const {
    return OrFallback<SoldierItemData>(FindById(Weapons, item.id));
}

SoldierItemData EquipmentStoreData::RecordOf(const VehicleItem& item) const {
    // Each of the two lists has its own ids, so the id alone does not tell which vehicle is meant.
    return OrFallback<SoldierItemData>(FindById(item.IsHelicopter() ? Helicopters : LandVehicles, item.id));
}

WeaponAttachmentData EquipmentStoreData::RecordOf(const WeaponAttachmentItem& item, const WeaponItem& parent) const {
    return RecordOf(item, parent.id);
}

WeaponAttachmentData EquipmentStoreData::RecordOf(const WeaponAttachmentItem& item, int parentItemId) const {
    return OrFallback<WeaponAttachmentData>(FindAttachment(Weapons, parentItemId, item.id));
}

SoldierItemData EquipmentStoreData::RecordOf(const VehicleAttachmentItem& item, const VehicleItem& parent) const {
    return RecordOf(item, parent.id, parent.type);
}

SoldierItemData EquipmentStoreData::RecordOf(const VehicleAttachmentItem& item, int parentItemId,
                                             VehicleType type) const {
    const std::vector<VehicleItemData>& parents = type == VehicleType::Helicopter ? Helicopters : LandVehicles;
    // Without a vehicle type no list is searched, although `parents` then refers to the land
    // vehicles, and the fallback is returned.
    return OrFallback<SoldierItemData>(
        type == VehicleType::noneSelected ? nullptr : FindAttachment(parents, parentItemId, item.id));
}

UnlockCriteria EquipmentStoreData::GetUnlockCriteria(const WeaponAttachmentItem& item, int parentItemId) const {
    return RecordOf(item, parentItemId).UnlockCriteria;
}

int EquipmentStoreData::GetRequireKill(const WeaponAttachmentItem& item, int parentItemId) const {
    return RecordOf(item, parentItemId).RequireKill;
}

int EquipmentStoreData::GetUnlockLevel(const WeaponAttachmentItem& item, int parentItemId) const {
    return RecordOf(item, parentItemId).RequireLevel;
}

Json EquipmentStoreData::ToJson() const {
    return {{"Soldier", WriteRecords(Soldier)},
            {"Weapons", WriteRecords(Weapons)},
            {"LandVehicles", WriteRecords(LandVehicles)},
            {"Helicopters", WriteRecords(Helicopters)}};
}

Engine::Result<> EquipmentStoreData::Read(const Json& stored) {
    const Engine::Result<bool> read = Rules::ReadJson([&] {
        const JsonReader from(stored, "PublicData");
        // Each list is replaced as soon as it is read. If LandVehicles is bad, Soldier and Weapons
        // are already new while both vehicle lists are still the old ones.
        ReadRecords(from["Soldier"].Required(), Soldier);
        ReadRecords(from["Weapons"].Required(), Weapons);
        ReadRecords(from["LandVehicles"].Required(), LandVehicles);
        ReadRecords(from["Helicopters"].Required(), Helicopters);
        return true;
    });
    if (!read) {
        return read.Failure();
    }
    // Reached only when the four lists were read. A later failure does not clear it.
    DataDownloaded = true;
    return {};
}

Engine::Result<WeaponAttachmentData> ReadPriceRecord(const Json& stored) {
    // This type has the fields of an attachment as well as the common ones, so it can hold a
    // record of another kind too. A weapon's own list of attachments is passed over.
    return Rules::ReadJson([&] { return ReadRecord<WeaponAttachmentData>(JsonReader(stored, "price").Required()); });
}

Engine::Result<std::vector<CardData>> ReadCardData(const Json& stored) {
    return Rules::ReadJson([&] {
        std::vector<CardData> packs;
        for (const JsonReader& pack : JsonReader(stored, "Cards").Required().Elements()) {
            // A pack without a price or a value gets 0 there and does not fail.
            packs.push_back({.Price = pack["Price"].Or(0), .Value = pack["Value"].Or(0)});
        }
        return packs;
    });
}

}  // namespace Kestrum::Morvask2::Item
