#pragma once

#include "game/services/cloud/cloud_services.h"

namespace Kestrum::Morvask2 {

class UserData;

/// Copies a player's whole tree into the record. False when a value that every finished account has is missing or
/// malformed; what was copied before it stays.
bool ReadUserRecord(const Cloud::Snapshot& tree, UserData& user);

/// Copies what the player owns and wears from the tree's branch of items. A malformed one changes nothing.
void ReadItems(const Cloud::Snapshot& items, UserData& user);

/// Gives the record what a new account has, without its name, face and flag.
void FillDefaultRecord(UserData& user);

}  // namespace Kestrum::Morvask2
