/*
 * Checks the base framework through its effects in a running test app. The fixture is the gtest
 * fixture and a TestApp at once, so each test starts with its own `app`, `clock` and `device`, and
 * can use them as members. Nothing happens between the calls of a test until it advances time with
 * Frame, Frames or RunFor, which is why destruction, scene loading and tweens are checked only
 * after such a call. Errors that a test provokes on purpose are announced beforehand by an
 * ExpectedErrors object that lives to the end of the test.
 */
#include <gtest/gtest.h>

#include "game/base/framework/auto_loader.h"
#include "game/base/framework/events.h"
#include "game/base/framework/object_pooling.h"
#include "game/base/framework/singleton.h"
#include "game/base/ui/extension_methods.h"
#include "game/services/rooms/game_values.h"
#include "game/services/settings/network_regions.h"
#include "support/basics/expected_errors.h"
#include "support/basics/test_app.h"

namespace Kestrum {

// Stands in Kestrum itself and not in the unnamed namespace below, since a test compares the
// entity name that carries the namespace and the type name.
struct Quartermaster final : Singleton<Quartermaster> {
    // Instance() must already find this object while it is being created. A service that asks for
    // itself here would otherwise get nothing or a second copy.
    void OnCreate() override { foundItself = Instance().Get() == this; }

    bool foundItself = false;
};

namespace {

class Framework : public testing::Test, public Testing::TestApp {};

// Writes its letter into a string shared with the other hearers, so that the string shows the
// order of the calls. It holds only a reference, so the string has to outlive it.
struct Hearer final : Object {
    Hearer(std::string& heard, char letter) : heard(heard), letter(letter) {}
    void Hear() { heard += letter; }

    std::string& heard;
    char letter;
};

TEST_F(Framework, EventsRunTheNewestFirstAndSkipWhatWasRemovedMeanwhile) {
    std::string heard;
    Hearer first(heard, 'A');
    Hearer second(heard, 'B');
    Hearer third(heard, 'C');
    auto& event = Events::Get().ChangeMoney;
    // Added as A, B, C and called newest first, these give "CBA".
    for (Hearer* hearer : {&first, &second, &third}) {
        event.Add(hearer, &Hearer::Hear);
    }
    event.Call();
    // Being the newest, this handler runs first and removes B before its turn comes in the same
    // call. That call adds "CA", which makes "CBACA".
    event.Add(nullptr, [&] { event.Remove(&second, &Hearer::Hear); });
    event.Call();
    EXPECT_EQ(heard, "CBACA");

    // A duplicate is reported but added all the same. The next call runs the new A, the removing
    // handler, C and the old A, which appends "ACA".
    const Testing::ExpectedErrors duplicate("Event duplicate subscription detected: ChangeMoney");
    event.Add(&first, &Hearer::Hear);
    event.Call();
    EXPECT_EQ(heard, "CBACAACA");
}

TEST_F(Framework, ASingletonOutlastsScenesAndIsNotMadeTwice) {
    // The first request makes the service together with an entity of its own, named after the
    // type.
    const Ref<Quartermaster> service = Quartermaster::Instance();
    EXPECT_TRUE(service->foundItself);
    EXPECT_EQ(service->GetEntity().Name(), "(singleton) Kestrum.Quartermaster");
    app.GetScenes().Add({"MainMenu", [] {}});
    app.GetScenes().Load(0);
    Frames(2);
    EXPECT_TRUE(Morvask2::GameValues::inMainMenu());
    EXPECT_EQ(Quartermaster::Instance().Get(), service.Get());

    // Once the service has been destroyed, Instance() gives an empty reference and makes no second
    // one, so callers have to check for that.
    service->GetEntity().Destroy();
    Frame();
    EXPECT_FALSE(Quartermaster::Instance());
}

// Nothing asks for the instance before the component is placed, so Instance() has to take the
// placed one and not make its own.
TEST_F(Framework, APlacedSingletonIsUsed) {
    const Quartermaster& placed = CreateEntity("Depot").Add<Quartermaster>();
    EXPECT_EQ(Quartermaster::Instance().Get(), &placed);
}

TEST_F(Framework, TweensRestWhileTheAppIsInTheBackground) {
    KestrumFramework::Core::AutoLoader::LoadAutoLoadableObjects();
    // The second call must change nothing: the tween below has to rest and go on just as after one
    // call.
    KestrumFramework::Core::AutoLoader::LoadAutoLoadableObjects();
    float value = 0;
    TweenValue(app, 0.f, 1.f, 1, [&](float now) { value = now; });
    app.SetFocused(false);
    app.SetPaused(true);
    // Two seconds would be ample for a tween of one second, so a value of exactly 0 shows that
    // paused time does not count.
    RunFor(2);
    EXPECT_EQ(value, 0);
    app.SetPaused(false);
    RunFor(2);
    EXPECT_EQ(value, 1);
}

TEST_F(Framework, ARingPoolReusesItsOldestAndReplacesWhatWasDestroyed) {
    app.GetWorld().Build([] {
        CreateEntity("Pools").Add<ObjectPooling>().pooledPrefabs = {{"unset", {}, 2},
                                                                    {"hole", {"Hole", [](Entity&) {}}, 2}};
    });
    const auto take = [](float x) { return ObjectPoolingBase::Instance()->Instantiate("hole", {x, 0, 0}, {}); };
    // The pool of "hole" holds two entities. The third request therefore gets the first one back,
    // moved to x = 3, and the fourth would get the second, which is destroyed by then.
    const Ref<Entity> first = take(1);
    const Ref<Entity> second = take(2);
    EXPECT_TRUE(take(3) == first);
    EXPECT_EQ(first->Position().x, 3);
    second->Destroy();
    const Ref<Entity> replacement = take(4);
    // Lets the destruction run its course, so that a dead entity handed out by mistake would be
    // gone when it is checked.
    Frame();
    EXPECT_TRUE(replacement && replacement->IsActive());

    // An entry without a prefab counts as not registered: asking for it reports an error and
    // returns nothing.
    const Testing::ExpectedErrors unknown("Object unset has not been register for pooling.");
    EXPECT_FALSE(ObjectPoolingBase::Instance()->Instantiate("unset", {}, {}));
}

TEST_F(Framework, TimesAreToldRelativelyAndInLocalTime) {
    constexpr int Hour = 3600;
    // Ages are in seconds and round down: 119 minutes are still an hour, and 480 hours are 20 days
    // and so 2 weeks. A negative age, which is a time in the future, counts as just now.
    const std::pair<int, const char*> ages[] = {
        {-500, "Just now"},        {90, "A minute ago"},        {59 * 60, "59 minutes ago"},
        {119 * 60, "An hour ago"}, {23 * Hour, "23 hours ago"}, {30 * Hour, "Yesterday"},
        {72 * Hour, "3 days ago"}, {200 * Hour, "A week ago"},  {480 * Hour, "2 weeks ago"}};
    const std::int64_t now = clock.UnixMilliseconds();
    for (const auto& [seconds, text] : ages) {
        EXPECT_EQ(ExtensionMethods::ConvertUnixTimeStampToStringDate(now - seconds * 1000LL, now), text);
    }
    // 01:00 less 13 hours is noon of the day before, where the test clock stands, so the offset
    // has to change the date too.
    device.info.utcOffsetMinutes = 13 * 60;
    EXPECT_EQ(ExtensionMethods::ObjectToStringDate(clock.UnixMilliseconds(), "MM/dd/yyyy HH:mm"), "01/02/2026 01:00");
}

// Validate returns the character to insert, or U'\0' to refuse it. A space is refused at the start
// and after another space: at caret 2 the character before is the space at index 1, at caret 3 it
// is 'b'. Other characters pass.
TEST_F(Framework, TheSpaceFilterLooksBeforeTheCaret) {
    EXPECT_EQ(InputDigitValidator::Validate(U"a b", 0, U' '), U'\0');
    EXPECT_EQ(InputDigitValidator::Validate(U"a b", 2, U' '), U'\0');
    EXPECT_EQ(InputDigitValidator::Validate(U"a b", 3, U' '), U' ');
    EXPECT_EQ(InputDigitValidator::Validate(U"a b", 0, U'x'), U'x');
}

TEST_F(Framework, TablesHaveADefaultForKeysOutsideThem) {
    using namespace Morvask2;
    EXPECT_EQ(GameValues::GetDayTime(4), 0);
    EXPECT_EQ(GameValues::GetDayTime(-1), 12);
    EXPECT_EQ(GameValues::GetScopeFieldOfView(static_cast<GameValues::Scope>(6)), 60);
    // The nearest invalid indices: one below the first region and one past the last. Each getter
    // has to fall back to the same region.
    for (const int outside : {-1, NetworkRegions::RegionCount}) {
        NetworkRegions::SetRegion(outside);
        EXPECT_EQ(NetworkRegions::GetRegionToke(), "eu");
        EXPECT_EQ(NetworkRegions::GetRegionString(), "Europe");
        EXPECT_EQ(NetworkRegions::GetFunctionRegion(), "us-central1");
    }
}

}  // namespace
}  // namespace Kestrum
