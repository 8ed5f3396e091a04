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

/// The name over a soldier. It shows while his head is on the screen, in an operation only from nearby. Where names
/// would overlap, only the nearest soldiers keep theirs. A name never covers the sight of a drawn weapon, except a
/// friend's in a deathmatch.
class PlayerNameTag final : public Component {
public:
    Ref<Ui::Group> canvasGruop;
    Ref<Ui::Text> nameText;
    Ref<Ui::Text> rankText;
    Ref<Ui::Image> rankImage;
    Ref<Ui::Image> plate;
    Engine::Color dark;  ///< The plate of a friend's name, and the text of an opponent's.

    void SetupNameTag(Player::PlayerBehaviour& viewer, Player::PlayerBehaviour& tagged);
    Ref<Player::PlayerBehaviour> Tagged() const { return myPlayerBehaviour; }

    /// Returns the distance from the viewer's eye, in m. A visible tag gets a smaller value. Otherwise, the tags of two
    /// soldiers who walk side by side would hide each other in turn.
    float Remoteness() const;
    /// Moves the tag with its soldier, above any prompts that it would cover. Hides it if it overlaps one of the
    /// `taken` rectangles, and otherwise adds its own to the list.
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
    std::vector<Ref<Entity>> plates;  ///< Panels at the left side of the HUD, under which a name would be half hidden.

    /// Does nothing for the local soldier, or one that has a tag.
    void AddNametag(Player::PlayerBehaviour& otherPlayer);
    void RemoveNametag(const Player::PlayerBehaviour& otherPlayer);

    void OnEnable() override;
    void OnStart() override;
    void OnDisable() override;

private:
    void Update();
    /// The local soldier's head on the screen, with the room above it. A comrade's name there would read as his own.
    std::optional<Rect> OwnHead() const;
    /// Finds a tag by soldier and not by user, because a player who leaves and comes straight back has two soldiers for
    /// a moment.
    Ref<PlayerNameTag> TagOf(const Player::PlayerBehaviour& soldier) const;
};

}  // namespace Kestrum::Morvask2::UI
