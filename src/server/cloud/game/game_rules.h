#pragma once

#include "server/cloud/database/access_rules.h"

namespace Server::Cloud {

/// What a signed-in player may read and write. Whatever is earned or paid for changes only through functions.
AccessRules GameRules();

}  // namespace Server::Cloud
