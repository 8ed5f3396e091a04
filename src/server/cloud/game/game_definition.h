#pragma once

#include "server/cloud/definition.h"

namespace Server::Cloud {

/// This game's access rules, functions and first data. Fails when a table of data/ is unusable.
Result<Definition> GameDefinition();

}  // namespace Server::Cloud
