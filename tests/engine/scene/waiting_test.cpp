/*
 * Checks how delayed work goes on and ends: routines, repeated calls, signal handlers and tweens
 * stop with the object they belong to, and one routine's fault leaves another running. The tests
 * start work on a worker or on the app, move time on with Frame or RunFor, and then look at what
 * has run or has a result.
 */
#include <gtest/gtest.h>

#include "support/basics/expected_errors.h"
#include "support/basics/test_app.h"

using namespace Engine;

namespace {

class Worker : public Component {
public:
    Task<int> Answer(double seconds) {
        co_await Delay(seconds);
        // Reads a member after the wait, so the routine may not resume once the worker is gone.
        co_return answer;
    }

    int answer = 42;
};

class Waiting : public testing::Test {
protected:
    Testing::TestApp test;
    Worker& worker = CreateEntity("worker").Add<Worker>();
};

TEST_F(Waiting, NothingRunsAfterItsOwnerIsDestroyed) {
    int runs = 0;
    Signal<> signal;
    const auto held = std::make_shared<int>();
    worker.Every(0, 0, [&runs, held] { ++runs; });
    signal.Add(&worker, [&] { ++runs; });
    TweenValue(worker, 0.f, 1.f, 1, [&](float) { ++runs; }).OnComplete([&] { ++runs; });

    worker.GetEntity().Destroy();
    test.Frame();
    // Calls made up to the end of the destroying frame do not count.
    runs = 0;
    signal.Call();
    test.RunFor(2);
    EXPECT_EQ(runs, 0);
    // The repeated callback held the other copy, so a count of 1 shows that it was freed and not
    // just silenced.
    EXPECT_EQ(held.use_count(), 1);
}

TEST_F(Waiting, ARoutineEndsWithTheObjectOfAMethodThatItWaitsIn) {
    // The app owns the routine, so it is the inner wait in the worker's method that ends it.
    const Running<int> asked = test.app.Start([this]() -> Task<int> { co_return co_await worker.Answer(1); });
    worker.GetEntity().DestroyAfter(0.5);
    test.RunFor(2);
    EXPECT_FALSE(asked.IsRunning());
    EXPECT_FALSE(asked.IsReady());
}

TEST_F(Waiting, ResolvingNeverRunsTheWaiter) {
    const Promise<int> promise;
    int heard = 0;
    worker.Start([&]() -> Task<> { heard = co_await promise.GetFuture() + co_await Resolved(1); });
    promise.Resolve(4);
    EXPECT_EQ(heard, 0);
    test.Frames(2);
    EXPECT_EQ(heard, 5);
}

TEST_F(Waiting, WorkThatTimedOutGoesOnButAStoppedRoutineDoesNot) {
    const Running<int> slow = worker.Start(worker.Answer(2));
    const Running<int> stopped = worker.Start(worker.Answer(1));
    const auto limited = worker.Start(WithTimeout(slow, 1));
    // An empty list counts as all true.
    const auto none = worker.Start(AllTrue({}));
    stopped.Stop();

    test.RunFor(2.1);
    EXPECT_EQ(limited.Get(), std::nullopt);
    EXPECT_EQ(slow.Get(), 42);
    EXPECT_TRUE(none.Get());
    EXPECT_FALSE(stopped.IsReady());
}

TEST_F(Waiting, AFaultEndsOnlyItsOwnRoutine) {
    const Testing::ExpectedErrors expected("Worker");
    const Routine faulty = worker.After(0.1, [] { Ref<Entity>()->Destroy(); });
    const Running<int> sound = worker.Start(worker.Answer(0.1));
    test.RunFor(0.2);
    EXPECT_FALSE(faulty.IsRunning());
    EXPECT_TRUE(sound.IsReady());
}

TEST_F(Waiting, RepeatedCallsKeepTheirRhythm) {
    test.frameTime = 0.07;
    int calls = 0;
    worker.Every(1, 0.1, [&] { ++calls; });
    // Calls are due at 1.0, 1.1 and so on to 10.9, which makes 100. Frames of 0.07 do not fit that
    // beat; counting anew from the frame of each call would stretch the steps to 0.14 and lose
    // calls.
    test.RunFor(10.95);
    EXPECT_EQ(calls, 100);
}

TEST_F(Waiting, ASequenceStartsEachStepWhereTheLastEnded) {
    test.frameTime = 0.1;
    Entity& box = worker.GetEntity();
    bool done = false;
    TweenSequence(
        box, {TweenLocalPosition(box, {1, 0, 0}, 1), TweenInterval(box, 0.5f), TweenLocalPosition(box, {1, 2, 0}, 1)})
        .OnComplete([&] { done = true; });

    test.RunFor(2);
    // After 1 s of moving and 0.5 s of waiting, the last move is half done at 2 s. It rises from
    // where the first ended, not from where the box stood when the sequence was made.
    EXPECT_LT(glm::distance(box.Position(), Vec3(1, 1, 0)), 1e-4f);
    Shared<Tweens>().PauseAll();
    test.RunFor(2);
    EXPECT_FALSE(done);

    KillTweens(box, Ending::Complete);
    EXPECT_TRUE(done);
    EXPECT_EQ(box.Position(), Vec3(1, 2, 0));
}

TEST_F(Waiting, AShakeEndsWhereItsEntityWasLastTurned) {
    Entity& camera = worker.GetEntity();
    TweenShakeRotation(camera, 2, 5);
    test.RunFor(0.1);
    EXPECT_NEAR(Angle(camera.LocalRotation(), Quat()), 5, 0.5f);
    // Turning the entity during the shake sets the rotation to which it returns.
    camera.SetLocalEulerAngles({0, 90, 0});
    test.RunFor(2);
    EXPECT_LT(Angle(camera.LocalRotation(), Euler(0, 90, 0)), 0.01f);
}

TEST_F(Waiting, AFaultIsLoggedAlsoAfterARoutineHasStoppedItself) {
    const Testing::ExpectedErrors expected("empty reference");
    worker.After(0.1, [this] {
        worker.StopRoutines();
        Ref<Entity>()->Destroy();
    });
    test.RunFor(0.2);
}

TEST_F(Waiting, AConditionThatStopsItsRoutineDoesNotResumeIt) {
    worker.Start([this]() -> Task<> {
        co_await Until([this] {
            // The condition is met, but its routine is stopped by then, so the code after the wait
            // must not run.
            worker.StopRoutines();
            return true;
        });
        ADD_FAILURE() << "resumed";
    });
    test.Frame();
}

TEST_F(Waiting, NoMethodIsEnteredOrReturnedToOnceItsObjectIsGone) {
    struct Errand : Object {
        Task<> Run(std::function<Task<>()> step, int& finished) {
            co_await step();
            ++finished;
        }
    };
    int finished = 0;
    auto errand = std::make_unique<Errand>();
    const auto dismiss = [&]() -> Task<> {
        co_await NextFrame();
        errand.reset();
    };
    const Routine interrupted = test.app.Start(errand->Run(dismiss, finished));
    // Made while the errand lives but started after it is gone, so its body may not be entered;
    // the one above is already inside and may not be returned to.
    Task<> putOff = errand->Run([]() -> Task<> { co_return; }, finished);
    test.Frame();
    const Routine late = test.app.Start(std::move(putOff));

    EXPECT_EQ(finished, 0);
    EXPECT_FALSE(interrupted.IsRunning() || late.IsRunning());
}

}  // namespace
