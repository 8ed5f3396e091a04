#pragma once

#include "server/cloud/definition.h"

namespace Server::Cloud {

/// Frees the name of an account that is still unfinished a day after the name was chosen. Otherwise a stranger could
/// hold any number of names with accounts that he never finishes.
void AddNameReservations(Definition& definition);

}  // namespace Server::Cloud
