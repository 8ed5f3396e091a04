#pragma once

#include "server/host/operator_commands.h"

namespace Server {

/// Without arguments, lists the store's products. Otherwise checks and stores one, or with "off" retires it.
Engine::Result<std::string> Feature(Cloud::CloudServer& cloud, OperatorCommand::Arguments arguments);
/// Checks and stores a news item, or with "off" removes it.
Engine::Result<std::string> PublishNews(Cloud::CloudServer& cloud, OperatorCommand::Arguments arguments);

}  // namespace Server
