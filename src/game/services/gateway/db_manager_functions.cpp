// Calls of the server's functions, and the messages for their error keys.

#include "engine/core/text.h"
#include "game/base/localization/localization_system.h"
#include "game/services/gateway/db_manager_internal.h"
#include "rules/server_functions.h"

namespace Kestrum::Morvask2 {
namespace {

// Sends requests to the server's functions and turns each answer into a success flag or an error
// key. The `Call...` methods only pack their arguments, `CallFunction` starts the request, and
// `Interpret` waits for its end and judges it. The key of a failed result can then go to
// `GetFunctionErrorMessage`, which looks it up in this table of error keys and localisation keys
// and otherwise builds a general message with a code.
constexpr std::pair<std::string_view, std::string_view> MessageKeys[] = {
    {"invalidUsername", "usernameInfo"}, {"securityFail", "reviewInfo"},   {"InsufficientScore", "insufficientScore"},
    {"internet", "internetFaildInfo"},   {"timeLimit", "adTimeLimit"},     {"notAvailable", "notAvailable"},
    {"noHaveItem", "noHaveItem"},        {"priceChanged", "priceChanged"},
};

Task<FunctionResult> Interpret(std::string name, Cloud::Answer<Cloud::Snapshot> call) {
    const Result<Cloud::Snapshot> returned = co_await call;
    if (!returned) {
        const Error& failure = returned.Failure();
        Log::Warning("{} - {}", failure.code, failure.message);
        // Only an error of the kind `Function` carries a key in its message. Other failures are
        // logged, and their text doesn't reach the result.
        co_return FunctionResult{.key = Cloud::CodeOf(failure) == Cloud::ErrorCode::Function ? failure.message : ""};
    }
    // A call that went through still counts as failed unless the function returned exactly this
    // text.
    if (returned->Text() != "200") {
        co_return FunctionResult{.key = name == Rules::ServerFunctions::BuyAttachment ? "sww_990" : "sww_99"};
    }
    co_return FunctionResult{.success = true};
}

}  // namespace

Future<FunctionResult> CallFunction(const std::string& name, Json arguments) {
    return DBManager::Instance()->Start(Interpret(name, Database().Call(name, std::move(arguments))));
}

Future<FunctionResult> DBManager::CallKillSandboxEnemy(GameValues::SandboxEnemyDamageReason reason, int wepId,
                                                       bool isHeadshot) {
    // The weapon id is narrowed to one byte, so it must lie between 0 and 255: 256 would be sent
    // as 0.
    return CallFunction(Rules::ServerFunctions::KillSandboxEnemy,
                        {{"reason", reason}, {"wepId", static_cast<std::uint8_t>(wepId)}, {"isHeadshot", isHeadshot}});
}

Future<FunctionResult> DBManager::CallPlayerSandboxDeath() {
    return CallFunction(Rules::ServerFunctions::PlayerDie, nullptr);
}

Future<FunctionResult> DBManager::CallCompleteSandboxTask(int startTime, TaskType type, TaskClass taskClass) {
    return CallFunction(Rules::ServerFunctions::CompleteSandboxTask,
                        {{"taskType", type}, {"taskClass", taskClass}, {"startTime", startTime}});
}

Future<FunctionResult> DBManager::CallChangeUsername(const std::string& requestedUsername) {
    return CallFunction(Rules::ServerFunctions::ChangeUsername, {{"requestedUsername", requestedUsername}});
}

std::string DBManager::GetFunctionErrorMessage(std::string_view returnKey) {
    for (const auto& [errorKey, messageKey] : MessageKeys) {
        if (returnKey == errorKey) {
            return LocalizationSystem::GetLocalisedValue(messageKey);
        }
    }
    // The code is the piece after the first underscore: "sww_990" gives "(x990)" after the general
    // text. A key without the "sww" prefix or without an underscore gives "(x404)".
    const std::vector<std::string_view> pieces = Split(returnKey, '_');
    const std::string_view code = returnKey.starts_with("sww") && pieces.size() > 1 ? pieces[1] : "404";
    return fmt::format("{} (x{})", LocalizationSystem::GetLocalisedValue("sww"), code);
}

}  // namespace Kestrum::Morvask2
