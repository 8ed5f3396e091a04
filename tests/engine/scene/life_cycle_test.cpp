/*
 * Checks the order in which entities, components, scenes, signals and assets come to life and end.
 * A Recorder writes its hooks into a shared string, and Taken hands that over and empties it, so a
 * comparison covers what happened since the one before. Scripted runs a test's own code inside a
 * hook, which lets a test change the tree in the middle of a frame. Starts, updates and final
 * destruction wait for Frame.
 */
#include <gtest/gtest.h>

#include "support/basics/expected_errors.h"
#include "support/basics/test_app.h"

using namespace Engine;

namespace {

/// Writes "<hook>:<entity name> " for each of its hooks.
class Recorder : public Component {
public:
    explicit Recorder(std::string& log) : log(log) {}

    void OnCreate() override { Note("create"); }
    void OnEnable() override { Note("enable"); }
    void OnStart() override { Note("start"); }
    void OnUpdate() override { Note("update"); }
    void OnDisable() override { Note("disable"); }
    void OnDestroy() override { Note("destroy"); }

private:
    void Note(std::string_view hook) { log += fmt::format("{}:{} ", hook, GetEntity().Name()); }

    std::string& log;
};

class Scripted : public Component {
public:
    void OnCreate() override { Receive("Hit", &Scripted::Hit); }
    void OnUpdate() override { update(); }
    void OnDestroy() override { destroy(); }
    void Hit(float amount) { damage += amount; }

    // Starts as a function that does nothing, because calling an empty std::function throws.
    std::function<void()> update = [] {};
    std::function<void()> destroy = [] {};
    float damage = 0;
};

class LifeCycle : public testing::Test {
protected:
    std::string Taken() { return std::exchange(log, {}); }

    // Declared before the app so that it outlives it: a Recorder still alive at quit writes here
    // from its last hooks.
    std::string log;
    Testing::TestApp test;
};

TEST_F(LifeCycle, ASceneWakesTogetherInTreeOrderAndKeptEntitiesSurviveIt) {
    Scenes& scenes = test.app.GetScenes();
    scenes.Add({"first", [&] {
                    // Here b gets its Recorder first, yet a is woken first, as the order is that
                    // of the tree.
                    Entity& kept = CreateEntity("a");
                    CreateEntity("b").Add<Recorder>(log);
                    kept.Add<Recorder>(log).GetEntity().KeepAcrossScenes();
                }});
    scenes.Add({"second", [] {}, [](const auto& report) { report(0.5f); }});
    scenes.loaded.Add(nullptr, [&] { log += "loaded "; });

    scenes.Load(0);
    test.Frame();
    EXPECT_EQ(Taken(), "create:a create:b enable:a enable:b loaded start:a start:b ");

    const SceneLoad load = scenes.Load("second");
    // The load stands at 0.9 until the next frame changes the scene; in that frame the old scene
    // is updated once more before it goes.
    EXPECT_FLOAT_EQ(load.Progress(), 0.9f);
    test.Frame();
    EXPECT_EQ(Taken(), "update:a update:b disable:b destroy:b loaded ");
    EXPECT_TRUE(load.IsDone());
    EXPECT_EQ(scenes.ActiveName(), "second");
}

TEST_F(LifeCycle, HooksWaitForTheFirstActivationAndFollowTheParent) {
    Entity& parent = CreateEntity("parent").SetActive(false);
    parent.AddChild("a").Add<Recorder>(log);
    parent.AddChild("never").SetActive(false).Add<Recorder>(log);
    test.Frame();
    EXPECT_EQ(Taken(), "");

    parent.SetActive(true);
    EXPECT_EQ(Taken(), "create:a enable:a ");
    test.Frame();
    parent.SetActive(false).SetActive(true);
    test.Frame();
    parent.Destroy();
    test.Frame();
    // The second activation brings no second start, and a parent marked for destruction still lets
    // its child update in that frame. The child that was itself switched off never wakes, so it
    // has no hooks at the end either.
    EXPECT_EQ(Taken(), "start:a update:a disable:a enable:a update:a update:a disable:a destroy:a ");
}

TEST_F(LifeCycle, ADoomedEntityLeavesSearchesAtOnceAndReferencesAtTheEndOfTheFrame) {
    Entity& parent = CreateEntity("parent");
    const Ref<Entity> first = parent.AddChild("first");
    const Ref<Entity> second = parent.AddChild("second");
    const Ref<Scripted> script = first->AddChild("inner").Add<Scripted>();
    script->update = [&] {
        first->Destroy();
        // Inside the update the tree has already let go of the first child, while references hold
        // until the frame ends.
        EXPECT_EQ(parent.Child(0), second);
        EXPECT_EQ(parent.ChildCount(), 1);
        EXPECT_TRUE(script);
    };
    script->destroy = [&] {
        EXPECT_FALSE(FindComponent<Scripted>());
        // A child added during destruction goes from create to destroy in the same frame, and the
        // second child, doomed here, is gone by then too.
        first->AddChild("late").Add<Recorder>(log);
        second->Destroy();
    };
    test.Frame();
    EXPECT_FALSE(first || second || script);
    EXPECT_EQ(Taken(), "create:late enable:late disable:late destroy:late ");
    EXPECT_EQ(CurrentWorld().EntityCount(), 1);
}

TEST_F(LifeCycle, UsingAnEmptyReferenceIsLoggedAndTheFrameGoesOn) {
    const Testing::ExpectedErrors expected("empty reference");
    CreateEntity("faulty").Add<Scripted>().update = [] { Ref<Entity>()->Destroy(); };
    CreateEntity("a").Add<Recorder>(log);
    test.Frame();
    EXPECT_EQ(Taken(), "create:a enable:a start:a update:a ");
}

TEST_F(LifeCycle, MessagesReachAncestors) {
    Entity& body = CreateEntity("body");
    Scripted& health = body.Add<Scripted>();
    Entity& head = body.AddChild("neck").AddChild("head");
    head.SendMessage("Hit", 1.f);
    head.SendMessageUpwards("Hit", 20.f);
    // SendMessage asks the head alone, which has no receiver; the message sent upwards passes the
    // neck and reaches the body. The different amounts tell the two apart: 20, not 21.
    EXPECT_EQ(health.damage, 20);
    EXPECT_EQ(FindEntity("body/neck/head"), &head);
}

TEST_F(LifeCycle, ReparentingKeepsTheWorldOrTheLocalPose) {
    Entity& turned = CreateEntity("turned").SetPose({1, 0, 0}, Euler(0, 90, 0)).SetLocalScale(Vec3(2));
    Entity& item = CreateEntity("item").SetPosition({3, 0, 0});
    item.SetParent(turned);
    // The item is 2 m east of its new parent. The parent's forward axis points east after the turn
    // by 90 degrees, and its scale of 2 halves the distance, which gives (0, 0, 1).
    EXPECT_LT(glm::distance(item.LocalPosition(), Vec3(0, 0, 1)), 1e-5f);
    EXPECT_EQ(item.WorldScale(), Vec3(1));

    turned.SetPosition({1, 5, 0});
    EXPECT_FLOAT_EQ(item.Position().y, 5);
    item.SetParent({}, Keep::LocalPose);
    EXPECT_LT(glm::distance(item.Position(), Vec3(0, 0, 1)), 1e-5f);
    EXPECT_EQ(&item.Root(), &item);
}

TEST(Apps, ShareNothingAndRunTheirHooksAtQuit) {
    struct Score {
        int points = 0;
    };
    std::string log;
    Testing::TestApp first(1);
    Shared<Score>().points = 5;
    CreateEntity("only in the first");
    const std::uint64_t roll = Dice().Bits();
    {
        Testing::TestApp second(2);
        EXPECT_EQ(Shared<Score>().points, 0);
        EXPECT_FALSE(FindEntity("only in the first"));
        EXPECT_NE(Dice().Bits(), roll);
        CreateEntity("a").Add<Recorder>(log);
        first.Frames(3);
        EXPECT_EQ(Time::Frame(), 0u);
    }
    // The second app never ran a frame, so there is no start, but its end runs the closing hooks.
    // The first app is current again from here.
    EXPECT_EQ(log, "create:a enable:a disable:a destroy:a ");
    EXPECT_EQ(Shared<Score>().points, 5);
}

TEST_F(LifeCycle, WhatALateArrivalLeavesUnderADoomedEntityIsDestroyedInGoodOrderToo) {
    Entity& doomed = CreateEntity("doomed");
    doomed.Add<Scripted>().destroy = [&] {
        // Two rounds of late arrivals: destruction has to go on until nothing new is left under
        // the entity.
        doomed.AddChild("late").Add<Scripted>().destroy = [&] { doomed.AddChild("later").Add<Recorder>(log); };
    };
    doomed.Destroy();
    test.Frame();
    EXPECT_EQ(Taken(), "create:later enable:later disable:later destroy:later ");
}

TEST_F(LifeCycle, SubscriptionsAreCountedUntilTheHandlerItsOwnerOrItsSignalGoes) {
    struct Service : Object {};
    const int before = test.app.TotalSubscriptions();
    const auto added = [&] { return test.app.TotalSubscriptions() - before; };
    Signal<> lasting;
    auto passing = std::make_unique<Signal<>>();
    Entity& hidden = CreateEntity("parent").AddChild("hidden").SetActive(false);
    lasting.Add(&test.app, [] {});
    lasting.Add(&hidden, [] {});
    // The entity is inactive, so no hook of this component has run, yet its subscription has to
    // end with it.
    lasting.Add(&hidden.Add<Scripted>(), [] {});
    passing->Add(&Shared<Service>(), [] {});
    EXPECT_EQ(added(), 4);

    passing.reset();
    EXPECT_EQ(added(), 3);
    lasting.RemoveAll(&test.app);
    EXPECT_EQ(added(), 2);
    hidden.Destroy();
    test.Frame();
    EXPECT_EQ(added(), 0);
}

TEST_F(LifeCycle, AnAssetMayAddOthersAsItIsMadeAndOutlastsItsReplacement) {
    Assets& assets = test.app.GetAssets();
    assets.Add<std::string>("index", [&] {
        for (int page = 0; page < 100; ++page) {
            // Adds a hundred entries while the index is being made, so its own entry must survive
            // the store growing around it.
            assets.Add<int>(std::to_string(page), [page] { return page; });
        }
        return std::string(40, 'a');
    });
    const std::string* first = assets.Find<std::string>("index");
    assets.Add<std::string>("index", [] { return "b"; });

    // The old pointer stays valid after its asset is replaced.
    EXPECT_EQ(*first, std::string(40, 'a'));
    EXPECT_EQ(*assets.Find<std::string>("index"), "b");
    EXPECT_EQ(*assets.Find<int>("57"), 57);
}

}  // namespace
