#pragma once

#include <string>

#include "engine/core/json.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2 {

/// The answer of a server function. A failure's key goes to `DBManager::GetFunctionErrorMessage`, unless it is one that
/// the caller knows: "insufficientBalance", "alreadyInUse".
struct FunctionResult {
    bool success = false;
    std::string key;
};

/// Calls one of `Rules::ServerFunctions`.
Future<FunctionResult> CallFunction(const std::string& name, Json arguments);

}  // namespace Kestrum::Morvask2
