#pragma once

#include <string_view>

#include "engine/core/ref.h"
#include "engine/core/task.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "rules/clan_records.h"

namespace Kestrum::Morvask2::Clan {

/// Tells how long ago that was, after the text of `labelKey` if there is one, and keeps it true for as long as the
/// routine runs.
Task<> ShowAge(Ref<Ui::Text> text, TimeStamp timestamp, std::string_view labelKey = {});

}  // namespace Kestrum::Morvask2::Clan
