// Calls of the server's functions, and the messages for their error keys.

#include "engine/core/text.h"
#include "game/base/localization/localization_system.h"
#include "game/services/gateway/db_manager_internal.h"
#include "rules/catalogue.h"

namespace Kestrum::Morvask2 {
namespace {

using GameValues::EquippableItems;
using GameValues::GlobalItemType;
using Item::CostType;

constexpr std::pair<std::string_view, std::string_view> MessageKeys[] = {
    {"invalidUsername", "usernameInfo"}, {"securityFail", "reviewInfo"}, {"InsufficientScore", "insufficientScore"},
    {"internet", "internetFaildInfo"},   {"timeLimit", "adTimeLimit"},   {"notAvailable", "notAvailable"},
    {"noHaveItem", "noHaveItem"},
};

Json Purchase(GlobalItemType kind, int itemId, CostType costType) {
    return {{"itemId", itemId}, {"costType", costType}, {"itemType", kind}};
}

Json Purchase(GlobalItemType kind, int itemId, int attachmentId, CostType costType) {
    Json arguments = Purchase(kind, itemId, costType);
    arguments["attachmentId"] = attachmentId;
    return arguments;
}

Json Equipping(EquippableItems slot, int itemId) {
    return {{"itemId", itemId}, {"itemType", slot}};
}

Json Equipping(EquippableItems slot, int attachmentId, int parentItem) {
    Json arguments = Equipping(slot, attachmentId);
    arguments["parentItem"] = parentItem;
    return arguments;
}

Task<FunctionResult> Interpret(std::string name, Cloud::Answer<Cloud::Snapshot> call) {
    const Result<Cloud::Snapshot> returned = co_await call;
    if (!returned) {
        const Error& failure = returned.Failure();
        Log::Warning("{} - {}", failure.code, failure.message);
        co_return FunctionResult{.key = Cloud::CodeOf(failure) == Cloud::ErrorCode::Function ? failure.message : ""};
    }
    if (returned->Text() != "200") {
        co_return FunctionResult{.key = name == "buyAttachment" ? "sww_990" : "sww_99"};
    }
    co_return FunctionResult{.success = true};
}

}  // namespace

Future<FunctionResult> DBManager::CallFunction(const std::string& name, Json arguments) {
    return Start(Interpret(name, Database().Call(name, std::move(arguments))));
}

Future<FunctionResult> DBManager::CallBuyItem(const Item::SoldierItem& item, CostType costType) {
    return CallFunction("BuyItem", Purchase(GlobalItemType::SoldierEquipment, item.id, costType));
}

Future<FunctionResult> DBManager::CallBuyItem(const Item::WeaponItem& item, CostType costType) {
    return CallFunction("BuyItem", Purchase(GlobalItemType::Weapon, item.id, costType));
}

Future<FunctionResult> DBManager::CallBuyItem(const Item::VehicleItem& item, CostType costType) {
    const GlobalItemType kind = item.IsHelicopter() ? GlobalItemType::Helicopter : GlobalItemType::Landvehicle;
    return CallFunction("BuyItem", Purchase(kind, item.id, costType));
}

Future<FunctionResult> DBManager::CallBuyAttachmentItem(const Item::WeaponItem& item,
                                                        const Item::WeaponAttachmentItem& attachment,
                                                        CostType costType) {
    return CallFunction("buyAttachment", Purchase(GlobalItemType::WeaponAttachment, item.id, attachment.id, costType));
}

Future<FunctionResult> DBManager::CallBuyAttachmentItem(const Item::VehicleItem& item,
                                                        const Item::VehicleAttachmentItem& attachment,
                                                        CostType costType) {
    const GlobalItemType kind =
        item.IsHelicopter() ? GlobalItemType::HelicopterAttachment : GlobalItemType::LandvehicleAttachment;
    return CallFunction("buyAttachment", Purchase(kind, item.id, attachment.id, costType));
}

Future<FunctionResult> DBManager::CallEquipItem(const Item::SoldierItem& item) {
    return CallFunction("equipItem", Equipping(Item::SlotOf(item.itemType), item.id));
}

Future<FunctionResult> DBManager::CallEquipItem(const Item::WeaponItem& item, int weaponIndex) {
    const EquippableItems slot = weaponIndex == 0 ? EquippableItems::Primary : EquippableItems::Secondary;
    return CallFunction("equipItem", Equipping(slot, item.id));
}

Future<FunctionResult> DBManager::CallEquipItem(const Item::VehicleItem& item) {
    const EquippableItems slot = item.IsHelicopter() ? EquippableItems::Helicopter : EquippableItems::MainVehicle;
    return CallFunction("equipItem", Equipping(slot, item.id));
}

Future<FunctionResult> DBManager::CallEquipItem(const Item::WeaponAttachmentItem& item, int parentItem) {
    return CallFunction("equipItem", Equipping(Item::SlotOf(item.attachmentType), item.id, parentItem));
}

Future<FunctionResult> DBManager::CallEquipItem(const Item::VehicleAttachmentItem& item, int parentItem,
                                                Item::VehicleType vehType) {
    return CallFunction("equipItem", Equipping(Item::SlotOf(item.attachmentType, vehType), item.id, parentItem));
}

Future<FunctionResult> DBManager::CallUnequipItem(EquippableItems item, int parentItem, int weaponIndex,
                                                  int defaultVal) {
    Json arguments = {{"itemType", item}};
    if (item == EquippableItems::Secondary) {
        arguments["weaponIndex"] = weaponIndex;
    }
    if (item >= EquippableItems::Scope) {
        arguments["parentItem"] = parentItem;
    }
    if (item >= EquippableItems::VehicleFlag) {
        arguments["defaultFlagId"] = defaultVal;
    }
    return CallFunction("unequipItem", std::move(arguments));
}

Future<FunctionResult> DBManager::CallBuyRoomCard(int itemId) {
    return CallFunction("buyRoomCard", {{"itemId", itemId}});
}

Future<FunctionResult> DBManager::CallSpendRoomCard() {
    return CallFunction("spendRoomCard", nullptr);
}

Future<FunctionResult> DBManager::CallCheckRewardedAd(int adIndex) {
    return CallFunction("checkAdTime", {{"adIndex", adIndex}});
}

Future<FunctionResult> DBManager::CallWatchedRewardedAd(int adIndex) {
    return CallFunction("watchRewardedAd", {{"adIndex", adIndex}});
}

Future<FunctionResult> DBManager::CallKillSandboxEnemy(GameValues::SandboxEnemyDamageReason reason, int wepId,
                                                       bool isHeadshot) {
    return CallFunction("killSandboxEnemy",
                        {{"reason", reason}, {"wepId", static_cast<std::uint8_t>(wepId)}, {"isHeadshot", isHeadshot}});
}

Future<FunctionResult> DBManager::CallPlayerSandboxDeath() {
    return CallFunction("playerDie", nullptr);
}

Future<FunctionResult> DBManager::CallCompleteSandboxTask(TaskType type, TaskClass taskClass) {
    return CallFunction("completeSandboxTask", {{"taskType", type}, {"taskClass", taskClass}});
}

Future<FunctionResult> DBManager::CallChangeUsername(const std::string& requestedUsername) {
    return CallFunction("changeUsername", {{"requestedUsername", requestedUsername}});
}

std::string DBManager::GetFunctionErrorMessage(std::string_view returnKey) {
    for (const auto& [errorKey, messageKey] : MessageKeys) {
        if (returnKey == errorKey) {
            return LocalizationSystem::GetLocalisedValue(messageKey);
        }
    }
    const std::vector<std::string_view> pieces = Split(returnKey, '_');
    const std::string_view code = returnKey.starts_with("sww") && pieces.size() > 1 ? pieces[1] : "404";
    return fmt::format("{} (x{})", LocalizationSystem::GetLocalisedValue("sww"), code);
}

}  // namespace Kestrum::Morvask2
