/*
 * Checks that images survive encoding as PNG, that bad data yields no image, and how the painter
 * maps and clips its cells.
 */
#include <gtest/gtest.h>

#include "engine/core/files.h"
#include "engine/mesh/painter.h"
#include "support/basics/folders.h"

namespace Engine {
namespace {

constexpr Color32 Red{255, 0, 0, 255};

TEST(Image, SurvivesAPngFileAndRefusesADamagedOne) {
    Image image(3, 2, {1, 2, 3, 4});
    image.At(2, 1) = Red;
    const Testing::TemporaryFolder folder;
    const auto path = folder.Path() / "new" / "image.png";
    ASSERT_TRUE(image.SavePng(path));
    const std::string bytes = *ReadFile(path);
    // Decoding below works from the bytes in memory, and the final load must find no file.
    std::filesystem::remove(path);

    EXPECT_EQ(Image::Decode(bytes)->pixels, image.pixels);
    EXPECT_FALSE(Image::Decode(bytes.substr(0, bytes.size() / 2)));
    EXPECT_FALSE(Image::Decode("no picture"));
    EXPECT_FALSE(Image::Load(path));
}

TEST(Painter, StaysInItsCellSmoothsEdgesAndErases) {
    Image image(64, 32);
    Painter cell = Painter(image).Cell(1, 2, 1);
    // The cell covers columns 32 to 63, and its coordinates run from 0 to 1. The polygon starts at
    // -1, outside the cell, and ends at 16.5 pixels, so row 16 is half covered.
    cell.Use(Red.ToColor()).Polygon({{-1, 0}, {1, 0}, {1, 16.5f / 32}, {-1, 16.5f / 32}});
    cell.Erase().Disc({0.75f, 0.25f}, 0.1f);

    EXPECT_EQ(image.At(31, 4).a, 0);
    EXPECT_EQ(image.At(32, 4), Red);
    EXPECT_NEAR(image.At(40, 16).a, 128, 2);
    // A soft edge lowers the alpha alone; the colour is not darkened.
    EXPECT_EQ(image.At(40, 16).r, 255);
    EXPECT_EQ(image.At(56, 8).a, 0);
}

}  // namespace
}  // namespace Engine
