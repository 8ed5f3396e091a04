/// The names that float over the other players' soldiers.
#pragma once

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

/// Shows while its soldier's head is on the screen; in an operation only from nearby, and in a deathmatch not over
/// the sight.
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

    /// Follows its soldier, above whatever it would cover or be covered by. Seen, it joins `taken`.
    void Follow(std::vector<Rect>& taken);

private:
    Task<> ShowClanTag(std::string username);
    bool nameTagIsVisible() const;
    bool TDM_NameTagIsVisible() const;
    bool CoversSight() const;
    void TagPosition(const std::vector<Rect>& taken);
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
    Ref<Entity> chatKey;  ///< None in a deathmatch.

    /// Does nothing for the local soldier, or one that has a tag.
    void AddNametag(Player::PlayerBehaviour& otherPlayer);
    void RemoveNametag(const Player::PlayerBehaviour& otherPlayer);

    void OnStart() override;
    void OnLateUpdate() override;

private:
    /// By soldier and not by user: a player who comes straight back has two soldiers for a moment.
    Ref<PlayerNameTag> TagOf(const Player::PlayerBehaviour& soldier) const;
};

}  // namespace Kestrum::Morvask2::UI
