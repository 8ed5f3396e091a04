#pragma once

#include "server/cloud/definition.h"

namespace Server::Cloud {

/// Has the server remove an account thirty days after its owner asked: the sign-in, the tree, the name, the reports,
/// and its entries in the trees of friends and of its clan.
void AddAccountDeletion(Definition& definition);

}  // namespace Server::Cloud
