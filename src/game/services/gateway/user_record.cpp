/*
 * Builds a player's record from his stored tree. Small readers turn one node into a number, a time
 * or an id and throw Damaged if that fails; the larger ones combine them into progress, equipment,
 * belongings and dates. The three entry points share these readers but differ in what they touch
 * and when: ReadUserRecord fills the record step by step, ReadItems assigns only after everything
 * is read, and FillDefaultRecord first turns the default values into such a tree.
 */
#include "game/services/gateway/user_record.h"

#include "engine/core/log.h"
#include "engine/core/text.h"
#include "game/services/cloud/database.h"
#include "game/services/record/user_data.h"

namespace Kestrum::Morvask2 {
namespace {

using Cloud::Snapshot;

/// Thrown to stop reading a damaged record, and caught in this file.
struct Damaged {};

// Throwing here ends the whole read from any depth, so the readers can nest calls in initializers
// without checks of their own.
template <class T>
T Required(std::optional<T> value) {
    if (!value) {
        throw Damaged();
    }
    return *value;
}

int Number(const Snapshot& node) {
    return Required(IntOf(node));
}

// Only a missing node gets the fallback. One that exists but cannot be parsed still throws: no
// country flag reads as 0, a malformed one damages the record.
int NumberOr(const Snapshot& node, int absent) {
    return node.Exists() ? Number(node) : absent;
}

std::int64_t TimeOrNever(const Snapshot& node) {
    return node.Exists() ? Required(Int64Of(node)) : Rules::Never;
}

// Owned items and attachments are stored under their ids, so the id is the node's key and not a
// value inside it.
int IdOf(const Snapshot& node) {
    return Required(ParseInt(node.Key()));
}

void ReadProgress(const Snapshot& tree, UserData& user) {
    // All four numbers are read before the first setter runs, so a malformed one leaves the
    // progress untouched.
    const int experience = Number(tree.At(UserTree::Experience));
    const int premium = Number(tree.At(UserTree::PremiumCoins));
    const int soft = Number(tree.At(UserTree::SoftCoins));
    const int cards = Number(tree.At(UserTree::RoomCards));
    user.characterProgression.SetZizazurCValue(soft);
    user.characterProgression.SetMorvaskCValue(premium);
    user.characterProgression.SetRoomCardValue(cards);
    user.SetupRankData(experience);
}

// The helicopter is the only slot that may be missing, and then counts as NothingEquipped. Any
// other missing slot damages the record.
Item::UsingItemsData ReadEquipped(const Snapshot& tree) {
    return {.primaryWeapon = Number(tree.At(UserTree::Primary)),
            .secondaryWeapon = Number(tree.At(UserTree::Secondary)),
            .mainVehicle = Number(tree.At(UserTree::MainVehicle)),
            .helicopter = NumberOr(tree.At(UserTree::Helicopter), Item::NothingEquipped),
            .bag = Number(tree.At(UserTree::Bag)),
            .helmet = Number(tree.At(UserTree::Helmet)),
            .suit = Number(tree.At(UserTree::Suit)),
            .vest = Number(tree.At(UserTree::Vest)),
            .extra = Number(tree.At(UserTree::Extra))};
}

Item::OwnedItem ReadOwnedItem(const Snapshot& node) {
    Item::OwnedItem item{.id = IdOf(node), .skin = Number(node.At(ItemTree::Skin))};
    for (const Snapshot& attachment : node.At(ItemTree::HaveAttachments).Children()) {
        item.AddHaveAttachments(IdOf(attachment));
    }
    return item;
}

Item::VehicleItemVariables ReadVehicle(const Snapshot& node) {
    return {ReadOwnedItem(node), NumberOr(node.At(ItemTree::FlagModel), Item::UseNoneFlag)};
}

Item::HaveItemsData ReadOwned(const Snapshot& tree) {
    Item::HaveItemsData owned;
    for (const Snapshot& node : tree.At(UserTree::SoldierItems).Children()) {
        owned.AddSoldierItem(IdOf(node));
    }
    for (const Snapshot& node : tree.At(UserTree::WeaponItems).Children()) {
        owned.AddWeaponItem({ReadOwnedItem(node), Number(node.At(ItemTree::Scope)), Number(node.At(ItemTree::Grip)),
                             Number(node.At(ItemTree::Muzzle)), Number(node.At(ItemTree::WeaponTotalKill))});
    }
    for (const Snapshot& node : tree.At(UserTree::VehicleItems).Children()) {
        owned.AddVehicleItem(ReadVehicle(node));
    }
    for (const Snapshot& node : tree.At(UserTree::HelicopterItems).Children()) {
        owned.AddHelicopter(ReadVehicle(node));
    }
    return owned;
}

OtherData ReadOthers(const Snapshot& tree) {
    return {.banValue = TimeOrNever(tree.At(UserTree::Ban)),
            .muteValue = TimeOrNever(tree.At(UserTree::Mute)),
            .registerDateValue = Required(Int64Of(tree.At(UserTree::RegisterIsComplete))),
            .roomCardTimeValue = TimeOrNever(tree.At(UserTree::AdInfo).Child(0)),
            .tcTimeValue = TimeOrNever(tree.At(UserTree::AdInfo).Child(1))};
}

}  // namespace

bool ReadUserRecord(const Snapshot& tree, UserData& user) {
    if (!tree.At(UserTree::Username).Exists()) {
        return false;
    }
    try {
        user.SetUsername(tree.At(UserTree::Username).Text());
        user.SetCountryFlag(NumberOr(tree.At(UserTree::CountryFlag), 0));
        ReadProgress(tree, user);
        user.characterDetails.SetCharacterDetails(Number(tree.At(UserTree::Face)));
        user.characterStats = {.Deaths = Number(tree.At(UserTree::Deaths)),
                               .Headshots = Number(tree.At(UserTree::Headshots)),
                               .Kills = Number(tree.At(UserTree::Kills))};
        user.usingItemsData = ReadEquipped(tree);
        user.haveItemsData = ReadOwned(tree);
        user.other = ReadOthers(tree);
    } catch (const Damaged&) {
        return false;
    }
    if (const Snapshot clan = tree.At(UserTree::Clan); clan.Exists()) {
        user.SetClan(clan.Text());
    }
    return true;
}

void ReadItems(const Snapshot& items, UserData& user) {
    Json tree;
    // The readers look up paths from the root of the player's tree, so the bare items branch is
    // first put back under its own path.
    Cloud::Assign(tree, Cloud::Path(UserTree::Items), items.Value());
    const Snapshot branch("", std::move(tree));
    try {
        // Both reads finish before the record is touched. If ReadOwned throws, `worn` is dropped
        // too, so equipped and owned items change together or not at all.
        const Item::UsingItemsData worn = ReadEquipped(branch);
        user.haveItemsData = ReadOwned(branch);
        user.usingItemsData = worn;
    } catch (const Damaged&) {
        Log::Warning("The player's items are malformed");
    }
}

// The default record has to contain every value that the readers require, since Damaged is not
// caught here.
void FillDefaultRecord(UserData& user) {
    Json stored;
    for (const Cloud::Write& write : WritesOf({}, Rules::DefaultUserRecord(user.GetCountryFlag()))) {
        Cloud::Assign(stored, write.path, write.value);
    }
    const Snapshot tree("", std::move(stored));
    ReadProgress(tree, user);
    user.characterStats = {};
    user.usingItemsData = ReadEquipped(tree);
    user.haveItemsData = ReadOwned(tree);
    user.other = ReadOthers(tree);
}

}  // namespace Kestrum::Morvask2
