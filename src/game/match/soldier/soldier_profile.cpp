/*
 * Builds a soldier's profile, either from the local user data or, for a given user id, from the
 * cloud. Both ways pass the equipment through the two Checked overloads, which swap an id that the
 * catalogue lacks, or that belongs in another slot, for a default. Weapons must be checked before
 * their attachments are fetched, because attachments are judged against the list of the weapon
 * finally chosen. An empty cloud read makes the whole profile empty, while a single unreadable
 * number only leads to a fallback.
 */
#include "game/match/soldier/soldier_profile.h"

#include "game/services/cloud/database.h"
#include "game/services/record/user_data.h"
#include "rules/catalogue.h"

namespace Kestrum::Morvask2::Player {

namespace {

using namespace Item;

// Marks a number that could not be read. It lies below the lower bounds that GetPlayerItemData
// applies with std::max.
constexpr int Unreadable = -1;
constexpr const char* Complaint = "Karakter Itemleri Alınırken Hata oluştu";

void CheckGear(int& id, SoldierItemType type, int fallback) {
    const SoldierItem* item = FindById(ItemManagement::Get().soldierItems, id);
    // The type is compared as well, so the id of a vest in the helmet slot is replaced even though
    // the item exists.
    if (!item || item->itemType != type) {
        id = fallback;
    }
}

PlayerAllValue Checked(PlayerAllValue values) {
    CheckGear(values.helmet, SoldierItemType::Helmet, NoHelmet);
    CheckGear(values.vest, SoldierItemType::Vest, NoVest);
    CheckGear(values.bag, SoldierItemType::Backpack, NoBackpack);
    CheckGear(values.extra, SoldierItemType::Extra, NoExtra);
    CheckGear(values.suit, SoldierItemType::Suit, StartingSuit);
    const std::vector<WeaponItem>& weapons = ItemManagement::Get().weaponItems;
    // The primary weapon is settled first because the duplicate test below depends on it. If an
    // unknown primary becomes StartingWeapon and the secondary is StartingWeapon too, the
    // secondary is dropped.
    if (!FindById(weapons, values.primaryWeapon)) {
        values.primaryWeapon = StartingWeapon;
    }
    // A soldier has one model of each weapon, so he can't carry the same one twice.
    if (!FindById(weapons, values.secondaryWeapon) || values.secondaryWeapon == values.primaryWeapon) {
        values.secondaryWeapon = NothingEquipped;
    }
    return values;
}

WeaponItemCache Checked(const WeaponItemCache& stored, int weaponId) {
    const auto fitting = [&](int id, WeaponAttachmentType type, int fallback) {
        // Only this weapon's own attachments are searched, so a scope made for another weapon
        // becomes NoScope. The weapon id serves as an index here and `at` throws outside the list,
        // so callers pass a checked id and handle NothingEquipped themselves.
        const WeaponAttachmentItem* item = FindById(ItemManagement::Get().weaponItems.at(weaponId).attachments, id);
        return item && item->attachmentType == type ? id : fallback;
    };
    return {.skin = fitting(stored.skin, WeaponAttachmentType::Skin, DefaultSkin),
            .scope = fitting(stored.scope, WeaponAttachmentType::Scope, NoScope),
            .grip = fitting(stored.grip, WeaponAttachmentType::Grip, NoGrip),
            .muzzle = fitting(stored.muzzle, WeaponAttachmentType::Muzzle, NoMuzzle)};
}

WeaponItemCache OwnAttachments(int weaponId) {
    const HaveItemsData& owned = UserData::Instance()->haveItemsData;
    const WeaponItemVariables* weapon = FindById(owned.weaponItems, owned.GetWeaponListIndex(weaponId));
    // An empty slot or a weapon without a record gets the default attachments and does not reach
    // Checked.
    if (!weapon || weaponId == NothingEquipped) {
        return {};
    }
    return Checked({weapon->skin, weapon->scope, weapon->grip, weapon->muzzle}, weaponId);
}

/// Returns the number at the path `route`, which begins with `branch`. `snapshot` is what the cloud stores at `branch`.
int StoredId(const Cloud::Snapshot& snapshot, std::string_view branch, std::string_view route) {
    // The extra 1 skips the slash after the branch: with branch "a/b" and route "a/b/c", substr(4)
    // leaves "c". A route equal to its branch would make substr throw.
    return IntOf(snapshot.At(Cloud::Path(route.substr(branch.size() + 1)))).value_or(Unreadable);
}

Task<std::optional<WeaponItemCache>> ReadAttachments(std::string userId, int weaponId) {
    // An empty slot is a success with default attachments. Returning nullopt here would make
    // GetPlayerItemData give up the whole profile.
    if (weaponId == NothingEquipped) {
        co_return WeaponItemCache();
    }
    const std::string route = fmt::format("{}/{}/{}", UserTree::WeaponItems, weaponId, ItemTree::UsingAttachments);
    const std::optional<Cloud::Snapshot> stored = co_await ReadNode(UserPath(userId, Cloud::Path(route)), Complaint);
    if (!stored) {
        co_return std::nullopt;
    }
    const auto id = [&](std::string_view slot) { return StoredId(*stored, ItemTree::UsingAttachments, slot); };
    // The values are matched by position, so they must keep the field order of WeaponItemCache:
    // skin, scope, grip, muzzle.
    co_return Checked({id(ItemTree::Skin), id(ItemTree::Scope), id(ItemTree::Grip), id(ItemTree::Muzzle)}, weaponId);
}

}  // namespace

SoldierProfile OwnProfile() {
    const UserData& user = *UserData::Instance();
    const UsingItemsData& worn = user.usingItemsData;
    const PlayerAllValue values = Checked({.level = user.GetRank(),
                                           .characterFace = user.characterDetails.GetFaceIndex(),
                                           .flag = user.GetCountryFlag(),
                                           .primaryWeapon = worn.primaryWeapon,
                                           .secondaryWeapon = worn.secondaryWeapon,
                                           .mainVehicle = worn.mainVehicle,
                                           .bag = worn.bag,
                                           .helmet = worn.helmet,
                                           .suit = worn.suit,
                                           .vest = worn.vest,
                                           .extra = worn.extra});
    // The attachments are looked up for the checked ids, so a weapon that was put in as a fallback
    // gets its own attachments and not those of the weapon it replaced.
    return {values, OwnAttachments(values.primaryWeapon), OwnAttachments(values.secondaryWeapon), user.GetClan()};
}

// The id is taken by value, so the coroutine holds its own copy while it is suspended between the
// reads.
Task<std::optional<SoldierProfile>> GetPlayerItemData(std::string userId) {
    const auto profile = co_await ReadNode(UserPath(userId, UserTree::PublicProfile), Complaint);
    const auto items = co_await ReadNode(UserPath(userId, UserTree::UsingItems), Complaint);
    if (!profile || !items) {
        co_return std::nullopt;
    }
    const auto number = [&](std::string_view route) {
        return std::max(StoredId(*profile, UserTree::PublicProfile, route), 0);
    };
    const auto id = [&](std::string_view route) { return StoredId(*items, UserTree::UsingItems, route); };
    // Checked passes level, face, flag and vehicle through unchanged, so they get their lower
    // bounds here: an unreadable face of -1 becomes 0, and a vehicle below StartingVehicle becomes
    // StartingVehicle.
    const PlayerAllValue values = Checked({.level = UserData::GetRankOtherUser(number(UserTree::Experience)),
                                           .characterFace = std::max(id(UserTree::Face), 0),
                                           .flag = number(UserTree::CountryFlag),
                                           .primaryWeapon = id(UserTree::Primary),
                                           .secondaryWeapon = id(UserTree::Secondary),
                                           .mainVehicle = std::max(id(UserTree::MainVehicle), StartingVehicle),
                                           .bag = id(UserTree::Bag),
                                           .helmet = id(UserTree::Helmet),
                                           .suit = id(UserTree::Suit),
                                           .vest = id(UserTree::Vest),
                                           .extra = id(UserTree::Extra)});

    // These reads need the checked weapon ids and so can't start together with the two above.
    const auto weapon1 = co_await ReadAttachments(userId, values.primaryWeapon);
    const auto weapon2 = co_await ReadAttachments(userId, values.secondaryWeapon);
    if (!weapon1 || !weapon2) {
        co_return std::nullopt;
    }
    co_return SoldierProfile{values, *weapon1, *weapon2, profile->Child("Clan").Text()};
}

}  // namespace Kestrum::Morvask2::Player
