/*
 * Checks the lookup tables for icons, colours, flags, maps and modes: what they answer to indices
 * out of range, whether their texts exist and whether their icons can be drawn. The fixture adds
 * the tables to a test screen's app first, and the tests then reach them through their shared
 * instances.
 */
#include "content/tables/tables.h"

#include <gtest/gtest.h>

#include "content/pictures/theme.h"
#include "engine/ui/ui.h"
#include "game/base/ui/country_flags.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/base/ui/game_colors.h"
#include "game/services/rooms/maps_and_modes.h"
#include "support/screen/test_screen.h"

namespace Content {
namespace {

using namespace Kestrum;
using namespace Kestrum::Morvask2;

class Tables : public testing::Test {
protected:
    // The screen member is built before this body runs, so its app is there to receive the tables.
    Tables() { AddTables(screen.app); }

    Testing::TestScreen screen;
};

TEST_F(Tables, IndicesFromOtherPlayersCannotLeaveThem) {
    // An index out of range yields an empty picture, black or the "International" entry, so
    // callers can pass on a received number without checking it first.
    EXPECT_FALSE(DynamicIcons::Instance()->GetRankIcon(101));
    EXPECT_FALSE(DynamicIcons::Instance()->GetTaskIcon(3, 0));
    EXPECT_EQ(GameColors::Instance()->GetRarityColor(static_cast<Item::ItemRarity>(7)), Colors::Black);
    EXPECT_EQ(CountryFlags::Instance()->GetFlagToID(-4).Name, "International");
}

TEST_F(Tables, FlagsMapsAndModesHaveTheirTexts) {
    CountryFlags& flags = *CountryFlags::Instance();
    // This is a reference to the table's own records. The call for French below drops its result,
    // yet the same reference then reads French, because the texts are replaced in place. Keep a
    // copy if both languages are needed at once.
    const auto& names = flags.GetFlagLocalised(LocalizationSystem::Language::english);
    EXPECT_EQ(names.at(2).Name, "United Arab Emirates");
    flags.GetFlagLocalised(LocalizationSystem::Language::french);
    EXPECT_EQ(names.at(2).Name, "Émirats arabes unis");

    // The parameter is generic so that one check serves both lists; their records need nothing
    // more than the same three key fields.
    const auto expectTexts = [](const auto& records) {
        for (const auto& record : records) {
            for (const std::string& key : {record.nameRef, record.nameRefUpper, record.infoRef}) {
                EXPECT_TRUE(LocalizationSystem::HasKey(key)) << key;
            }
        }
    };
    expectTexts(GameCore::MapsAndModes::Instance()->Maps);
    expectTexts(GameCore::MapsAndModes::Instance()->Mods);
}

TEST_F(Tables, EveryIconCanBeShown) {
    const DynamicIcons& icons = *DynamicIcons::Instance();
    // Entry 0 of the ranks is left out of the check that each picture is present, so the list must
    // hold at least one entry.
    std::vector<Ui::Picture> all(icons.ranksIcons.begin() + 1, icons.ranksIcons.end());
    for (const auto* table :
         {&icons.weaponIcons, &icons.vehicleIcons, &icons.interactiveIcons, &icons.weatherIcons, &icons.soldierItemType,
          &icons.inboxIcons, &icons.gameTeamIcons, &icons.clanPermissionIcons}) {
        all.insert(all.end(), table->begin(), table->end());
    }
    for (const DynamicIcons::TaskIcon& task : icons.taskIcons) {
        all.push_back(task.normal);
        all.insert(all.end(), task.classIcons.begin(), task.classIcons.end());
    }
    all.push_back(CountryFlags::Instance()->GetFlagIconToID(0));

    screen.Build([&] {
        Entity& sheet = CreateEntity("Icons");
        sheet.Add<Ui::Canvas>();
        sheet.Add<Ui::Image>().SetColor(Theme::Ink);
        Ui::ElementOf(sheet).EditLayout() = {.flow = Ui::Flow::Grid, .gap = 4, .cell = {60, 60}};
        for (const Ui::Picture& picture : all) {
            EXPECT_TRUE(picture);
            Entity& cell = sheet.AddChild("Icon");
            Ui::ElementOf(cell);
            cell.Add<Ui::Image>().SetPicture(picture);
        }
    });
    // The checks above prove that a picture is set, while the screenshot shows whether it looks
    // right.
    screen.Screenshot("tables/icons");
}

}  // namespace
}  // namespace Content
