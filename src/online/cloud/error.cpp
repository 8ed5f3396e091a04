/*
 * Packs an `ErrorCode` into the engine's plain integer error and back; a number without an
 * enumerator passes through `CodeOf` unchanged.
 */
#include "online/cloud/error.h"

namespace Online::Cloud {

Engine::Error MakeError(ErrorCode code, std::string message) {
    return {.message = std::move(message), .code = static_cast<int>(code)};
}

Engine::Error BadPathError() {
    return MakeError(ErrorCode::BadRequest, "The path has a bad key");
}

ErrorCode CodeOf(const Engine::Error& error) {
    return static_cast<ErrorCode>(error.code);
}

}  // namespace Online::Cloud
