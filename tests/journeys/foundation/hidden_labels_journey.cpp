// The other journeys check only the labels that they show (see Proofreader). These check the rest of each scene: every
// closed window, every state of a list, and the rows that are scrolled out of sight.

#include <gtest/gtest.h>

#include "engine/scene/world.h"
#include "engine/ui/ui.h"
#include "support/playtest/match_room.h"
#include "support/playtest/menu_steps.h"

namespace Testing {
namespace {

using namespace Engine;

class HiddenLabelsJourney : public testing::Test {
protected:
    void ProveScene(Player& player) {
        const App::Scope scope(player.GetApp());
        for (const Ref<Ui::Canvas>& canvas : player.FindAll<Ui::Canvas>(Inactive::Include)) {
            Prove(player, canvas->GetEntity());
        }
    }

    Playtest world;

private:
    /// Activates a part of the scene while it is read, and then each hidden part within it.
    void Prove(Player& player, Entity& piece) {
        const bool wasActive = piece.IsActiveSelf();
        piece.SetActive(true);
        std::vector<Ui::Text*> labels;
        for (const Ref<Ui::Text>& label : piece.GetAllInChildren<Ui::Text>()) {
            labels.push_back(label.Get());
        }
        world.proofreader.Read(player.GetApp(), labels);
        ProveHiddenWithin(player, piece);
        piece.SetActive(wasActive);
    }

    void ProveHiddenWithin(Player& player, Entity& piece) {
        for (Entity& child : piece.Children()) {
            if (child.IsActiveSelf()) {
                ProveHiddenWithin(player, child);
            } else if (child.GetInChildren<Ui::Text>(Inactive::Include)) {
                Prove(player, child);
            }
        }
    }
};

TEST_F(HiddenLabelsJourney, SignIn) {
    Player& wolf = world.AddPlayer("wolf");
    wolf.WaitToTap("Language and region");
    ProveScene(wolf);
}

TEST_F(HiddenLabelsJourney, MainMenu) {
    ProveScene(world.PlayerInMenu("wolf"));
}

/// The lists of this scene are filled when it opens, and those of attachments when a weapon is customised.
TEST_F(HiddenLabelsJourney, Equipment) {
    Player& wolf = world.PlayerInMenu("wolf");
    wolf.Tap("Equipment");
    wolf.WaitToTap("Weapon");
    wolf.Tap("Weapon");
    wolf.Tap("Customise");
    ProveScene(wolf);
}

TEST_F(HiddenLabelsJourney, Operation) {
    MatchRoom room(world, {});
    ProveScene(room.Enter("wolf", {.touchControls = false}));
}

TEST_F(HiddenLabelsJourney, Deathmatch) {
    MatchRoom room(world, {.map = DeathmatchMap});
    ProveScene(room.Enter("wolf"));
}

}  // namespace
}  // namespace Testing
