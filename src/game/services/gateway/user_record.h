#pragma once

#include "game/services/cloud/cloud_services.h"

namespace Kestrum::Morvask2 {

class UserData;

/// Copies a player's whole tree into the record. Returns false if a value that every finished account has is missing or
/// malformed. The values copied before that stay.
bool ReadUserRecord(const Cloud::Snapshot& tree, UserData& user);

/// Copies what the player owns and wears. A malformed tree changes nothing.
void ReadItems(const Cloud::Snapshot& items, UserData& user);

/// Fills the record with the values of a new account, except for the name, face and flag.
void FillDefaultRecord(UserData& user);

}  // namespace Kestrum::Morvask2
