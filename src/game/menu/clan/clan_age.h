#pragma once

#include <string_view>

#include "engine/core/ref.h"
#include "engine/core/task.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "rules/clan_records.h"

namespace Kestrum::Morvask2::Clan {

/// Shows how long ago `timestamp` was, and keeps the text up to date while the routine runs. The optional text of
/// `labelKey` stands before it.
Task<> ShowAge(Ref<Ui::Text> text, TimeStamp timestamp, std::string_view labelKey = {});

}  // namespace Kestrum::Morvask2::Clan
