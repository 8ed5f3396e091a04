/// The names that float over the other players' soldiers.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/core/color.h"
#include "engine/scene/template.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
}

namespace Kestrum::Morvask2::UI {

/// Shows while its soldier's head is on the screen, but not over the sight of a drawn weapon, unless he is a friend in
/// a deathmatch; in an operation only from nearby. In a crowd the nearest keep their names.
class PlayerNameTag final : public Component {
public:
    Ref<Ui::Group> canvasGruop;
    Ref<Ui::Text> nameText;
    Ref<Ui::Text> rankText;
    Ref<Ui::Image> rankImage;
    Ref<Ui::Image> plate;
    Engine::Color dark;  ///< Behind a friend's name, and of an opponent's.

    void SetupNameTag(Player::PlayerBehaviour& viewer, Player::PlayerBehaviour& tagged);
    Ref<Player::PlayerBehaviour> Tagged() const { return myPlayerBehaviour; }

    /// m from the viewer's eye; less for one that shows already, or two who walk abreast would take turns.
    float Remoteness() const;
    /// Follows its soldier, above any prompts that it would cover. It gives way to what is taken, or else joins it.
    void Follow(const std::vector<Rect>& prompts, std::vector<Rect>& taken);

private:
    Task<> ShowClanTag(std::string username);
    bool nameTagIsVisible() const;
    bool TDM_NameTagIsVisible() const;
    /// `clearance` is in shares of the screen's height.
    bool CoversSight(float clearance) const;
    void TagPosition(const std::vector<Rect>& prompts);
    float Distance() const;
    bool IsAviableDistance() const;
    void ShowSide() const;

    Ref<Player::PlayerBehaviour> playerBehaviour;    ///< The viewer.
    Ref<Player::PlayerBehaviour> myPlayerBehaviour;  ///< The tagged one.
    bool inUiArea = false;
};

/// The layer of the local soldier's HUD that holds one tag for each other player.
class PlayersNameTags final : public Component {
public:
    Template playerNameTagPrefab;
    Ref<Player::PlayerBehaviour> myPlayerBehaviour;
    std::vector<Ref<Entity>> plates;  ///< Of the HUD at its left side, under which a name would be half hidden.

    /// Does nothing for the local soldier, or one that has a tag.
    void AddNametag(Player::PlayerBehaviour& otherPlayer);
    void RemoveNametag(const Player::PlayerBehaviour& otherPlayer);

    void OnEnable() override;
    void OnStart() override;
    void OnDisable() override;

private:
    void Update();
    /// The local soldier's on the screen, with the room above it: a comrade's name there would read as his own.
    std::optional<Rect> OwnHead() const;
    /// By soldier and not by user: a player who comes straight back has two soldiers for a moment.
    Ref<PlayerNameTag> TagOf(const Player::PlayerBehaviour& soldier) const;
};

}  // namespace Kestrum::Morvask2::UI
