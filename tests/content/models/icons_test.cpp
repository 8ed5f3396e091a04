/*
 * Lays icons of items and vehicles out in grids of the interface, takes a screenshot and reads its
 * pixels back. One test wants something visible in each weapon's cell, the other wants any two
 * vehicle outlines to differ clearly. Where a cell lies is worked out from the columns, the cell
 * size and a gap of 8 pixels, so the grids and the sums that read them must be changed together.
 */
#include <gtest/gtest.h>

#include "content/photographs/item_icons.h"
#include "content/pictures/flags.h"
#include "content/screens/kit/basics.h"
#include "engine/mesh/image.h"
#include "engine/ui/picture.h"
#include "rules/catalogue.h"
#include "support/screen/test_screen.h"

namespace Content {
namespace {

using namespace Kestrum::Morvask2;

TEST(ItemIcons, ExistForRealItemsOnlyAndDrawInTheInterface) {
    const int weaponCount = static_cast<int>(Item::ItemManagement::Get().weaponItems.size());
    // Ids below zero, past the end or without a picture must give an empty icon, and not fail or
    // return a neighbour's.
    EXPECT_FALSE(WeaponIcon(-1) || WeaponIcon(weaponCount) || AttachmentIcon(0, 2) || GearIcon(0) || GearIcon(999) ||
                 FaceIcon(5));

    Testing::TestScreen screen;
    screen.Build([weaponCount] {
        const auto cell = [](const TextureRef& icon) {
            EXPECT_TRUE(icon);
            return PictureBox(Ui::Picture::Of(icon));
        };
        std::vector<Ui::Node> weapons;
        std::vector<Ui::Node> squares;
        for (int id = 0; id < weaponCount; ++id) {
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
    // The last pixel, in the lower right corner, stands for the background, so the grids must
    // leave it free.
    const Color32 ground = picture.pixels.back();
    for (int id = 0; id < weaponCount; ++id) {
        int covered = 0;
        for (int y = 0; y < 114; ++y) {
            // Reads one upright line, 120 pixels into the cell. Steps are cell plus gap, 304 + 8
            // and 114 + 8: weapon 5 is in column 1 of row 1, so x = 432 and y starts at 122.
            covered += picture.At(id % 4 * 312 + 120, id / 4 * 122 + y) != ground;
        }
        EXPECT_GT(covered, 8) << "weapon " << id;
    }
}

TEST(ItemIcons, TellEveryVehicleApart) {
    const Item::ItemManagement& catalogue = Item::ItemManagement::Get();
    const int vehicles = static_cast<int>(catalogue.landVehicles.size());
    const int helicopters = static_cast<int>(catalogue.helicopters.size());
    EXPECT_FALSE(VehicleIcon(vehicles) || VehicleSilhouette(-1) || HelicopterIcon(helicopters));

    Testing::TestScreen screen;
    const auto photograph = [&](const Cells& cells, const std::vector<TextureRef>& icons, const std::string& name) {
        Entity* sheet = nullptr;
        screen.Build([&] {
            std::vector<Ui::Node> pictures;
            for (const TextureRef& icon : icons) {
                pictures.push_back(PictureBox(Ui::Picture::Of(icon)));
            }
            // Kept outside the lambda so that the screen can be removed after its picture;
            // otherwise the second sheet would be built over the first.
            sheet = &Screen("Icons").Children(Column(Grid(cells, pictures))).GetEntity();
        });
        Engine::Image picture = screen.Screenshot("models/" + name);
        sheet->Destroy();
        return picture;
    };

    std::vector<TextureRef> icons;
    std::vector<TextureRef> outlines;
    for (int id = 0; id < vehicles; ++id) {
        icons.push_back(VehicleIcon(id));
        outlines.push_back(VehicleSilhouette(id));
    }
    for (int id = 0; id < helicopters; ++id) {
        icons.push_back(HelicopterIcon(id));
    }
    photograph({9, 132, 82}, icons, "vehicle_icons");

    constexpr glm::ivec2 Size{128, 48};
    constexpr int Columns = 9;
    constexpr int Gap = 8;
    const Engine::Image sheet = photograph({Columns, Size.x, Size.y}, outlines, "vehicle_outlines");
    const auto isCovered = [&](int id, int x, int y) {
        // Outline 10 is in column 1 of row 1, so its corner is at (136, 56).
        const glm::ivec2 corner = glm::ivec2(id % Columns, id / Columns) * (Size + Gap);
        return sheet.At(corner.x + x, corner.y + y).g > 128;
    };
    for (int one = 0; one < vehicles; ++one) {
        // Stops short of `one`, so that each pair is compared once and no vehicle with itself.
        for (int other = 0; other < one; ++other) {
            int covered = 0;
            int different = 0;
            for (int pixel = 0; pixel < Size.x * Size.y; ++pixel) {
                const bool first = isCovered(one, pixel % Size.x, pixel / Size.x);
                const bool second = isCovered(other, pixel % Size.x, pixel / Size.x);
                // Counts pixels that either outline covers, so empty space around small vehicles
                // does not make them look alike.
                covered += first || second;
                different += first != second;
            }
            // More than a twentieth must differ: of 1,000 covered pixels, at least 51. Two empty
            // outlines fail as well, since 0 is not greater than 0.
            EXPECT_GT(different, covered / 20)
                << catalogue.landVehicles[one].nameRef << " looks like " << catalogue.landVehicles[other].nameRef;
        }
    }
}

}  // namespace
}  // namespace Content
