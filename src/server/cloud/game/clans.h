/// The server's half of clans. Who may change what is in rules/clan_rules.h.
#pragma once

#include "server/cloud/definition.h"

namespace Server::Cloud {

void AllowClans(AccessRules& rules);
/// Adds the indexes of clans, and what the server itself changes along with a player's update.
void AddClans(Definition& definition);

/// Whether the changed node belongs to a clan that breaks the game's rules, so that its members can only leave it.
bool IsLocked(const Tree& tree, const Path& changed);
/// The clan with that tag, or an absent node.
Snapshot FindClan(const Tree& tree, const std::string& tag);
/// Removes the clan, and what the records of players say of it.
void DisbandClan(Transaction& tree, const std::string& clanId);
/// Takes an account that is being deleted out of its clan, which gets another leader if need be and ends when nobody is
/// left.
void RemoveFromClans(Transaction& tree, const std::string& userId);

}  // namespace Server::Cloud
