/*
 * Writes a sender's level and clan as a small JSON object, and reads one back. A bad type or level
 * rejects the whole message data, while an unusable clan id only leaves the clan empty.
 */
#include "game/services/chat/message_user_data.h"

#include <algorithm>
#include <cstdint>

#include <fmt/format.h>
#include <nlohmann/json.hpp>

#include "engine/core/json.h"
#include "online/cloud/path.h"
#include "rules/ranks.h"

namespace Kestrum::Comms {
namespace {

using Engine::Json;

/// The only message type that is ever sent.
constexpr int PlayersMessage = 0;

}  // namespace

std::string MessageUserData::ToJson() const {
    // Doubled braces print as single ones, and dump() adds the quotes and escapes.
    return fmt::format(R"({{"MessageType":{},"Level":{},"ClanId":{}}})", PlayersMessage, Level,
                       ClanId.empty() ? "null" : Json(ClanId).dump());
}

std::optional<MessageUserData> MessageUserData::Read(std::string_view json) {
    const Engine::Result<Json> record = Engine::ParseJson(json);
    if (!record || !record->is_object()) {
        return std::nullopt;
    }
    // A missing key yields null, which the type checks below reject.
    const Json type = record->value("MessageType", Json());
    const Json level = record->value("Level", Json());
    const Json clan = record->value("ClanId", Json());
    if (!type.is_number_integer() || type != PlayersMessage || !level.is_number_integer()) {
        return std::nullopt;
    }
    // Clamped in 64 bits before narrowing, so 5000000000 becomes MaxRank instead of wrapping.
    MessageUserData data{.Level = static_cast<int>(std::clamp<std::int64_t>(level, 1, Morvask2::Rank::MaxRank))};
    if (clan.is_string() && Online::Cloud::IsValidKey(clan.get_ref<const std::string&>())) {
        data.ClanId = clan;
    }
    return data;
}

}  // namespace Kestrum::Comms
