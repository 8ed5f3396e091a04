#include "server/cloud/game/game_definition.h"

#include "rules/catalogue.h"
#include "rules/server_functions.h"
#include "rules/versions.h"
#include "server/cloud/game/account_deletion.h"
#include "server/cloud/game/clans.h"
#include "server/cloud/game/functions.h"
#include "server/cloud/game/game_rules.h"
#include "server/cloud/game/moderation.h"
#include "server/cloud/game/name_reservations.h"
#include "server/cloud/game/reward_pace.h"

namespace Server::Cloud {
namespace {

using Kestrum::Morvask2::Item::ItemManagement;

// A site has up to forty enemies, and from one site's end to the next one's start it takes 37 seconds. A player who had
// lost the connection reports all at once what he did meanwhile.
constexpr RewardPace KillPace{.perMinute = 180, .burst = 400};
constexpr RewardPace TaskPace{.perMinute = 3, .burst = 10};

constexpr std::pair<const char*, void (*)(Caller&)> FunctionsByName[] = {
    {Rules::ServerFunctions::BuyItem, Functions::BuyItem},
    {Rules::ServerFunctions::BuyAttachment, Functions::BuyAttachment},
    {Rules::ServerFunctions::BuyFeatured, Functions::BuyFeatured},
    {Rules::ServerFunctions::EquipItem, Functions::EquipItem},
    {Rules::ServerFunctions::UnequipItem, Functions::UnequipItem},
    {Rules::ServerFunctions::BuyRoomCard, Functions::BuyRoomCard},
    {Rules::ServerFunctions::SpendRoomCard, Functions::SpendRoomCard},
    {Rules::ServerFunctions::CheckAdTime, Functions::CheckAdTime},
    {Rules::ServerFunctions::WatchRewardedAd, Functions::WatchRewardedAd},
    {Rules::ServerFunctions::KillSandboxEnemy, Functions::KillSandboxEnemy},
    {Rules::ServerFunctions::CompleteSandboxTask, Functions::CompleteSandboxTask},
    {Rules::ServerFunctions::PlayerDie, Functions::PlayerDie},
    {Rules::ServerFunctions::ChangeUsername, Functions::ChangeUsername},
    {Rules::ServerFunctions::CreateClan, Functions::CreateClan},
    {Rules::ServerFunctions::RequestChatToken, Functions::RequestChatToken},
};

/// Refuses players whose account is not finished. Until then they may write the default record again, and so get back
/// the coins that a function has spent.
Function ForFinishedAccounts(void (*body)(Caller&)) {
    return [body](FunctionCall& call) -> Result<Json> {
        Require(IsRegistered(call.tree, call.userId), Refused::UnfinishedAccount);
        Caller caller(call);
        body(caller);
        return std::move(caller.answer);
    };
}

/// Refuses a "GameVersion" that games cannot read, as it would lock every player out.
Result<> CheckConfig(const std::string& key, const Json& value) {
    if (key == "GameVersion" && value.is_string() && value != Rules::AnyVersion &&
        !Rules::ParseVersion(value.get<std::string>())) {
        return Engine::Error{"GameVersion takes three numbers, as in 1.2.0, or -1 to let every version play"};
    }
    return {};
}

}  // namespace

Result<Definition> GameDefinition() {
    Result<Json> remoteConfig = Engine::ReadDataJson("server/remote_config.json");
    if (!remoteConfig) {
        return remoteConfig.Failure();
    }
    Result<Json> seed = Engine::ReadDataJson("server/seed.json");
    if (!seed) {
        return seed.Failure();
    }
    const Result<ItemManagement> catalogue = ItemManagement::Load();
    if (!catalogue) {
        return catalogue.Failure();
    }

    Definition definition{.rules = GameRules(),
                          .seed = std::move(*seed),
                          .remoteConfig = std::move(*remoteConfig),
                          .checkConfig = CheckConfig,
                          .isBanned = IsBanned,
                          .nameOf = FinishedName};
    definition.seed[Json::json_pointer(std::string("/") + Roots::Prices)] = catalogue->listPrices.ToJson();
    for (const auto& [name, body] : FunctionsByName) {
        definition.functions[name] = ForFinishedAccounts(body);
    }
    for (const auto& [name, pace] : {std::pair(Rules::ServerFunctions::KillSandboxEnemy, KillPace),
                                     std::pair(Rules::ServerFunctions::CompleteSandboxTask, TaskPace)}) {
        definition.functions[name] = Paced(definition.functions[name], pace);
    }
    AddAccountDeletion(definition);
    AddNameReservations(definition);
    AddClans(definition);
    return definition;
}

}  // namespace Server::Cloud
