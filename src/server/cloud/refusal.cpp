/*
 * Builds refusals from an error code and a text, including the standard denial.
 */
#include "server/cloud/refusal.h"

namespace Server::Cloud {

Refusal::Refusal(ErrorCode code, std::string message) : error(Online::Cloud::MakeError(code, std::move(message))) {}

Refusal Denied() {
    return {ErrorCode::Denied, "Permission denied"};
}

}  // namespace Server::Cloud
