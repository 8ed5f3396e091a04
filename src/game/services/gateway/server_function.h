#pragma once

#include <string>

#include "engine/core/json.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2 {

/// The answer of a server function. Pass the key of a failure to `DBManager::GetFunctionErrorMessage`, unless the
/// caller handles it: "insufficientBalance", "alreadyInUse".
struct FunctionResult {
    bool success = false;
    std::string key;
};

/// Calls one of `Rules::ServerFunctions`.
Future<FunctionResult> CallFunction(const std::string& name, Json arguments);

}  // namespace Kestrum::Morvask2
