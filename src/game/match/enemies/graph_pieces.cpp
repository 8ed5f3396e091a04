/*
 * Looks up actions and decisions by name and creates each on first request, through the kinds
 * registered in the constructor.
 */
#include "game/match/enemies/graph_pieces.h"

namespace Kestrum::Morvask2::EnemyAI {

using Rules::JsonReader;

DecisionRef Settings::DecisionAt(std::string_view key) const {
    // This runs inside a piece's constructor, so it re-enters Named while the outer piece's slot
    // is still null.
    return pieces.DecisionNamed(entry[key]);
}

GraphPieces::GraphPieces(JsonReader table) : table(std::move(table)) {
    AddPerceptionKinds(*this);
    AddCoverKinds(*this);
    AddCombatKinds(*this);
    AddMovementKinds(*this);
}

template <class Base>
std::shared_ptr<const Base> GraphPieces::Named(Family<Base>& family, std::string_view section, const JsonReader& name) {
    const std::string key = name.Required().Or<std::string>("");
    // The null slot is inserted before the piece is made. Creation may insert further pieces, but
    // a `std::map` keeps `slot` valid.
    const auto [slot, isNew] = family.made.try_emplace(key);
    if (isNew) {
        const JsonReader entry = table[section][key];
        // Without a "kind", the key itself serves as the kind, as with "Reload".
        const auto kind = family.kinds.find(entry["kind"].Or(key));
        name.Expect(kind != family.kinds.end(), "names something of no known kind");
        slot->second = kind->second(Settings(entry, *this));
    }
    name.Expect(slot->second != nullptr, "names a decision that depends on itself");
    return slot->second;
}

ActionRef GraphPieces::ActionNamed(const JsonReader& name) {
    return Named(actions, "actions", name);
}

DecisionRef GraphPieces::DecisionNamed(const JsonReader& name) {
    return Named(decisions, "decisions", name);
}

}  // namespace Kestrum::Morvask2::EnemyAI
