#include <gtest/gtest.h>

#include "content/photographs/item_icons.h"
#include "content/pictures/flags.h"
#include "content/screens/kit/basics.h"
#include "engine/mesh/image.h"
#include "engine/ui/picture.h"
#include "support/screen/test_screen.h"

namespace Content {
namespace {

TEST(ItemIcons, ExistForRealItemsOnlyAndDrawInTheInterface) {
    EXPECT_FALSE(WeaponIcon(-1) || WeaponIcon(8) || AttachmentIcon(0, 2) || GearIcon(0) || GearIcon(999) ||
                 FaceIcon(5));

    Testing::TestScreen screen;
    screen.Build([] {
        const auto cell = [](const TextureRef& icon) {
            EXPECT_TRUE(icon);
            return PictureBox(Ui::Picture::Of(icon));
        };
        std::vector<Ui::Node> weapons;
        std::vector<Ui::Node> squares;
        for (int id = 0; id < 8; ++id) {
            weapons.push_back(cell(WeaponIcon(id)));
        }
        for (const int id : {4, 8, 11, 13, 20, 22, 26, 31, 33, 35, 38, 5}) {
            squares.push_back(cell(GearIcon(id)));
        }
        for (int id = 8; id <= 14; ++id) {
            squares.push_back(cell(AttachmentIcon(0, id)));
        }
        for (int id = 0; id < 4; ++id) {
            squares.push_back(cell(FaceIcon(id)));
            squares.push_back(cell(FlagPicture(id * 40)));
        }
        Screen("Icons").Children(Column(Grid({4, 304, 114}, weapons), Grid({9, 130, 130}, squares)));
    });

    const Engine::Image picture = screen.Screenshot("models/icons");
    const Color32 ground = picture.pixels.back();
    for (int id = 0; id < 8; ++id) {
        int covered = 0;
        for (int y = 0; y < 114; ++y) {
            covered += picture.At(id % 4 * 312 + 120, id / 4 * 122 + y) != ground;
        }
        EXPECT_GT(covered, 8) << "weapon " << id;
    }
}

}  // namespace
}  // namespace Content
