/// The server's half of clans. Who may change what is in rules/clan_rules.h.
#pragma once

#include "server/cloud/definition.h"

namespace Server::Cloud {

void AllowClans(AccessRules& rules);
/// The indexes, and what the server tidies up by itself.
void AddClans(Definition& definition);

/// Whether the changed node belongs to a clan that breaks the game's rules, so that its members can only leave it.
bool IsLocked(const Tree& tree, const Path& changed);
/// The clan with that tag, or an absent node.
Snapshot FindClan(const Tree& tree, const std::string& tag);
/// Removes the clan for everyone who is in it or waits at its door.
void DisbandClan(Transaction& tree, const std::string& clanId);
/// For an account that goes: its clan gets another leader if it needs one, and ends when nobody is left.
void RemoveFromClans(Transaction& tree, const std::string& userId);

}  // namespace Server::Cloud
