#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>

#include "game/match/enemies/state.h"
#include "rules/json_reader.h"

/// Makes actions and decisions from their entries in data/enemies/graphs.json, which docs/enemies.md describes. Their
/// classes are private to the four source files of `pieces`.
namespace Kestrum::Morvask2::EnemyAI {

class GraphPieces;

/// The entry of one action or decision: its "kind" and its settings.
class Settings {
public:
    Settings(Rules::JsonReader entry, GraphPieces& pieces) : entry(std::move(entry)), pieces(pieces) {}

    template <class T>
    T Or(std::string_view key, T fallback) const {
        return entry[key].Or(fallback);
    }
    /// The decision that a setting names.
    DecisionRef DecisionAt(std::string_view key) const;

    const Rules::JsonReader entry;

private:
    GraphPieces& pieces;
};

/// Creates the actions and decisions that a table names, each of them once.
class GraphPieces {
public:
    /// The document that `table` reads must outlive the GraphPieces.
    explicit GraphPieces(Rules::JsonReader table);

    /// `name` holds the key of an entry under "actions" or "decisions", or a kind that needs no settings.
    ActionRef ActionNamed(const Rules::JsonReader& name);
    DecisionRef DecisionNamed(const Rules::JsonReader& name);

    /// Registers a class of actions or decisions under the `kind` that entries name. Its constructor may take Settings.
    template <class Piece>
    void AddKind(std::string kind) {
        if constexpr (std::is_base_of_v<Action, Piece>) {
            actions.kinds[std::move(kind)] = &Make<Action, Piece>;
        } else {
            decisions.kinds[std::move(kind)] = &Make<Decision, Piece>;
        }
    }

private:
    template <class Base>
    struct Family {
        std::map<std::string, std::shared_ptr<const Base> (*)(const Settings&)> kinds;
        /// An entry is null while its piece is being created. This reveals a piece that depends on itself.
        std::map<std::string, std::shared_ptr<const Base>> made;
    };

    template <class Base, class Piece>
    static std::shared_ptr<const Base> Make(const Settings& settings) {
        if constexpr (std::is_constructible_v<Piece, const Settings&>) {
            return std::shared_ptr<const Base>(new Piece(settings));
        } else {
            return std::shared_ptr<const Base>(new Piece());
        }
    }

    template <class Base>
    std::shared_ptr<const Base> Named(Family<Base>& family, std::string_view section, const Rules::JsonReader& name);

    Rules::JsonReader table;
    Family<Action> actions;
    Family<Decision> decisions;
};

void AddPerceptionKinds(GraphPieces& pieces);
void AddCoverKinds(GraphPieces& pieces);
void AddCombatKinds(GraphPieces& pieces);
void AddMovementKinds(GraphPieces& pieces);

}  // namespace Kestrum::Morvask2::EnemyAI
