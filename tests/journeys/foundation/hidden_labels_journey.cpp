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
    void CheckScene(Player& player) {
        const App::Scope scope(player.GetApp());
        for (const Ref<Ui::Canvas>& canvas : player.FindAll<Ui::Canvas>(Inactive::Include)) {
            CheckLabels(player, canvas->GetEntity());
        }
    }

    Playtest world;

private:
    /// Activates a part of the scene while it is read, and then each hidden part within it.
    void CheckLabels(Player& player, Entity& piece) {
        const bool wasActive = piece.IsActiveSelf();
        piece.SetActive(true);
        std::vector<Ui::Text*> labels;
        for (const Ref<Ui::Text>& label : piece.GetAllInChildren<Ui::Text>()) {
            labels.push_back(label.Get());
        }
        world.proofreader.Read(player.GetApp(), labels);
        CheckHiddenWithin(player, piece);
        piece.SetActive(wasActive);
    }

    void CheckHiddenWithin(Player& player, Entity& piece) {
        for (Entity& child : piece.Children()) {
            if (child.IsActiveSelf()) {
                CheckHiddenWithin(player, child);
            } else if (child.GetInChildren<Ui::Text>(Inactive::Include)) {
                CheckLabels(player, child);
            }
        }
    }
};

TEST_F(HiddenLabelsJourney, SignIn) {
    Player& wolf = world.AddPlayer("wolf");
    wolf.WaitToTap("Language and region");
    CheckScene(wolf);
}

TEST_F(HiddenLabelsJourney, MainMenu) {
    CheckScene(world.PlayerInMenu("wolf"));
}

/// The lists of this scene are filled when it opens, and those of attachments when a weapon is customised.
TEST_F(HiddenLabelsJourney, Equipment) {
    Player& wolf = world.PlayerInMenu("wolf");
    wolf.Tap("Equipment");
    wolf.WaitToTap("Weapon");
    wolf.Tap("Weapon");
    wolf.Tap("Customise");
    CheckScene(wolf);
}

TEST_F(HiddenLabelsJourney, Operation) {
    MatchRoom room(world, {});
    CheckScene(room.Enter("wolf", {.touchControls = false}));
}

TEST_F(HiddenLabelsJourney, Deathmatch) {
    MatchRoom room(world, {.map = DeathmatchMap});
    CheckScene(room.Enter("wolf"));
}

}  // namespace
}  // namespace Testing
