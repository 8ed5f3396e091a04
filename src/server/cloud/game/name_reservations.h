#pragma once

#include "server/cloud/definition.h"

namespace Server::Cloud {

/// A name is reserved before the account is finished. One that is not finished a day later loses it, or whoever starts
/// accounts and leaves them could hold any number of names.
void AddNameReservations(Definition& definition);

}  // namespace Server::Cloud
