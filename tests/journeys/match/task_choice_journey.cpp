/*
 * Lets one player choose and finish task after task, and collects the names on the cards to see
 * that the offers vary.
 */
#include <set>

#include "engine/ui/text.h"
#include "game/match/operation/task_panels.h"
#include "journeys/match/match_journey.h"

namespace Testing {
namespace {

using Kestrum::Morvask2::TaskSelectionPanelUI;

class TaskChoiceJourney : public MatchJourney {};

TEST_P(TaskChoiceJourney, TenChoicesInARowOfferAtLeastFourDifferentTasks) {
    constexpr int Choices = 10;
    constexpr int MostChoices = 30;  // The dice leave one room in a hundred without a fourth task among ten choices.
    constexpr std::size_t FewestTasks = 4;
    constexpr const char* OnlyAreas = "100";  // as quick play has it
    MatchRoom room(world, {.tasks = OnlyAreas});
    Player& wolf = room.Enter("wolf");
    std::set<std::string> offered;
    // Ten choices are made in any case. Further ones follow only while fewer than four tasks have
    // been seen, and 30 is the limit.
    for (int choice = 0; choice < Choices || (offered.size() < FewestTasks && choice < MostChoices); ++choice) {
        wolf.WaitToSee("Choose the next task", 40s);
        world.RunFor(1100ms);
        for (const auto& card : wolf.Find<TaskSelectionPanelUI>()->cards) {
            offered.insert(card.name->GetText());
        }
        wolf.Tap("First task");
        // The enemies must have appeared, or there would be nobody to kill and the task would not
        // end.
        world.RunUntil([&] { return EnemyCount(wolf) > 0; });
        world.RunFor(1s);
        KillEnemies(wolf, EnemyCount(wolf));
    }
    EXPECT_GE(offered.size(), FewestTasks);
}

INSTANTIATE_TEST_SUITE_P(On, TaskChoiceJourney, testing::Values(Link::Clean), LinkName);

}  // namespace
}  // namespace Testing
