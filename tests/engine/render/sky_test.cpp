/*
 * Checks the sky's clock, the events it raises and the light it yields. The clock tests set or
 * advance the time and read the hour back. The model tests call the lighting function directly for
 * hours around the day, and the last test looks at a rendered cube.
 */
#include "engine/render/sky.h"

#include "stage.h"

namespace Testing {
namespace {

using namespace Engine;

class SkyTest : public Stage {
protected:
    Sky& sky = CreateEntity("Sky").Add<Sky>(7.25f);
};

TEST_F(SkyTest, TheClockRunsAtTheDaysLengthOnlyWhileItProgresses) {
    world.RunFor(1);
    EXPECT_EQ(sky.Hour(), 7.25f);
    sky.dayLengthInMinutes = 20;
    sky.progresses = true;
    // A day of 20 minutes runs 72 times as fast as real time, so 25 seconds make half an hour.
    world.RunFor(25);
    EXPECT_NEAR(sky.Hour(), 7.75f, 0.001f);

    const std::int64_t day = sky.Ticks() / Sky::TicksPerDay;
    sky.SetHour(19);
    // These are 43,200 seconds of the clock, or 12 hours: 19 + 12 passes midnight and gives 7 on
    // the next day.
    sky.AddSeconds(10 * 60 * 72);
    EXPECT_EQ(sky.Hour(), 7);
    EXPECT_EQ(sky.Ticks() / Sky::TicksPerDay, day + 1);
}

TEST_F(SkyTest, EventsFollowAnyMoveAcrossABoundaryAndSeeTheNewTime) {
    std::vector<float> minutes;
    std::vector<float> hours;
    sky.minuteChanged.Add(nullptr, [&] { minutes.push_back(sky.Hour()); });
    sky.hourChanged.Add(nullptr, [&] { hours.push_back(sky.Hour()); });
    // From 7:15:00 this stays within the minute, so no event follows. Later jumps raise an event
    // once, however many boundaries they cross, and backwards too.
    sky.AddSeconds(30);
    sky.SetHour(7.5f);
    sky.SetHour(12);
    sky.SetTicks(sky.Ticks() - Sky::TicksPerHour / 2);
    EXPECT_EQ(minutes, (std::vector<float>{7.5f, 12, 11.5f}));
    EXPECT_EQ(hours, (std::vector<float>{12, 11.5f}));
}

TEST_F(SkyTest, WildTimesFromAPeerStillGiveAnHourOfTheDay) {
    for (const std::int64_t ticks : {INT64_MIN, std::int64_t{-1}, Sky::TicksPerDay - 1, INT64_MAX}) {
        for (const double seconds : {0.0, 1e300, -1e300, std::nan("")}) {
            sky.SetTicks(ticks);
            sky.AddSeconds(seconds);
            EXPECT_TRUE(sky.Hour() >= 0 && sky.Hour() < 24) << ticks << " + " << seconds;
        }
    }
}

TEST(SkyModel, LightNeverJumpsAroundTheClock) {
    constexpr int Steps = 24 * 60;
    // The remainder makes the last step compare 23:59 with midnight.
    const auto at = [](int step) { return SkyLightingAt(static_cast<float>(step % Steps) / 60, {}, {}); };
    for (int step = 0; step < Steps; ++step) {
        const Lighting now = at(step);
        const Lighting next = at(step + 1);
        // Scaling the direction by the brightness lets the light change direction while it is dim.
        EXPECT_LT(glm::distance(now.toLight * now.lightColor.r, next.toLight * next.lightColor.r), 0.08f) << step;
        EXPECT_LT(glm::distance(now.fogColor, next.fogColor), 0.03f) << step;
        EXPECT_LT(std::abs(now.bounce - next.bounce), 0.02f) << step;
        EXPECT_GT(now.toLight.y, 0) << step;
    }
}

TEST(SkyModel, DuskFallsEvenlyIntoTheMoonlitNight) {
    constexpr Clouds Closed{.coverage = 0.9f, .attenuation = 0.6f, .brightness = 0.9f};
    for (const Clouds& clouds : {Clouds{}, Closed}) {
        const auto levelGround = [&](float hour) {
            const Lighting lighting = SkyLightingAt(hour, clouds, {});
            // The height of the light's direction is its share on level ground.
            return Luminance(lighting.ambientAbove + lighting.lightColor * lighting.toLight.y);
        };
        const float moonlit = levelGround(21.5f);
        for (float hour = 0; hour < 24; hour += 0.125f) {
            EXPECT_GT(levelGround(hour), 0.85f * moonlit) << hour;
        }
    }
}

TEST_F(SkyTest, ItsLightAndFogCanBeSwitchedOff) {
    sky.SetHour(12);
    sky.fogDensity = 0.2f;
    AddCube({}, Material("Clay").SetColor(MaterialProperty::BaseColor, {0.6f, 0.1f, 0.1f}).Share());
    Entity& light = sky.GetEntity().AddChild("Light");
    Draw();
    // The clay has little blue, so this much must come from the fog.
    EXPECT_GT(At({}).b, 0.6f);
    sky.fog = false;
    Draw();
    const Color sunlit = At({});
    EXPECT_LT(sunlit.b, 0.3f);
    light.SetActive(false);
    Draw();
    EXPECT_LT(At({}).r, sunlit.r - 0.1f);
}

}  // namespace
}  // namespace Testing
