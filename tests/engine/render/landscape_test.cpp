/*
 * Renders a complete landscape at chosen hours, weathers and camera poses, and judges the pictures
 * by their colours. The first test compares mean ground colours between shots; the second compares
 * two renderings of the same view pixel by pixel. The sky, camera and display keep their settings
 * from one shot to the next, so the order of the steps matters. Each Draw replaces the picture
 * that the tests read.
 */
#include "support/screen/landscape.h"

#include "engine/render/sky.h"
#include "stage.h"

namespace Testing {
namespace {

using namespace Engine;

class LandscapeTest : public Stage {
protected:
    /// Saves the picture, and returns the mean colour of its lower half: the ground.
    Color Shoot(const std::string& name, float hour) {
        landscape.sky.SetHour(hour);
        const FrameStatistics frame = Draw();
        EXPECT_LT(frame.triangles, 120'000) << name;
        EXPECT_LT(frame.drawCalls, 250) << name;
        EXPECT_TRUE(picture.SavePng(ScreenshotPath("render/" + name)));
        Vec4 sum(0);
        const std::span ground = std::span(picture.pixels).last(picture.pixels.size() / 2);
        for (const Color32 pixel : ground) {
            // Dividing before adding keeps the running sum within a channel's range, and it ends
            // as the mean.
            sum += Channels(pixel.ToColor()) / static_cast<float>(ground.size());
        }
        return {sum.r, sum.g, sum.b};
    }

    Landscape landscape = BuildLandscape();
};

TEST_F(LandscapeTest, FollowsTheHourTheWeatherAndTheVisionMode) {
    display.Resize({1280, 720});
    camera.GetEntity().SetPose({-1, 1.9f, -3}, Euler(-3, 12, 0));
    world.RunFor(5);
    const Color dawn = Shoot("dawn", 5.2f);
    const Color noon = Shoot("noon", 12);
    const Color dusk = Shoot("dusk", 19);
    const Color night = Shoot("night", 0);
    EXPECT_LT(Brightness(dawn), Brightness(noon));
    // The ratio of red to green measures how warm the light is, however dark the picture.
    EXPECT_GT(dusk.r / dusk.g, noon.r / noon.g);
    EXPECT_LT(Brightness(night), Brightness(dusk));
    EXPECT_GT(Brightness(night), 0.1f) << "night must stay playable";

    PostEffect& vision = CreateEntity("Vision").Add<PostEffect>("Vision", Gradings::NightVision);
    EXPECT_GT(Shoot("night_vision", 0).g, 1.5f * night.g);
    vision.grading = Gradings::Thermal;
    const Color thermal = Shoot("thermal", 0);
    EXPECT_NEAR(thermal.r, thermal.g, 0.01f);
    // The effect stays in the scene, so its weight drops to zero before the next shot is compared
    // with the ungraded noon.
    vision.weight = 0;

    landscape.sky.clouds = {.coverage = 0.95f, .attenuation = 0.7f, .brightness = 0.8f};
    landscape.sky.fogDensity = 0.007f;
    EXPECT_LT(Brightness(Shoot("overcast", 12)), Brightness(noon));

    landscape.sky.clouds = {};
    landscape.sky.fogDensity = 0.002f;
    camera.GetEntity().SetPose({-30, 45, -70}, Euler(12, 50, 0));
    Shoot("morning_from_above", 7);
    camera.GetEntity().SetPose({26, 4, -2}, Euler(-5, -62, 0));
    Shoot("sunset", 18.6f);
}

TEST_F(LandscapeTest, LooksTheSameWithTheShadersOfAGpu) {
    constexpr float MostDifference = 0.005f;  // of a channel's range: a GPU computes colours in half precision
    display.Resize({640, 360});
    camera.GetEntity().SetPose({-1, 1.9f, -3}, Euler(-3, 12, 0));
    for (const float hour : {12.0f, 0.0f}) {  // the lamps burn by night
        landscape.sky.SetHour(hour);
        display.TreatAsSoftware(true);
        Draw();
        // This must be a copy, because the next Draw overwrites the picture.
        const Image bySoftware = picture;
        display.TreatAsSoftware(false);
        Draw();
        EXPECT_TRUE(picture.SavePng(ScreenshotPath(fmt::format("render/gpu_at_{}", hour))));
        // Stops the test on a mismatch, since the loop below uses one index for both images.
        ASSERT_EQ(picture.pixels.size(), bySoftware.pixels.size());
        float sum = 0;
        for (std::size_t index = 0; index < picture.pixels.size(); ++index) {
            sum +=
                glm::distance(Channels(picture.pixels[index].ToColor()), Channels(bySoftware.pixels[index].ToColor()));
        }
        // The limit holds for the mean over all 230,400 pixels, so a few of them may differ by
        // more.
        EXPECT_LT(sum / static_cast<float>(picture.pixels.size()), MostDifference) << "at " << hour;
    }
}

}  // namespace
}  // namespace Testing
