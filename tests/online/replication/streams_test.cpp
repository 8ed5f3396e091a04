/*
 * Joins two simulated peers, wolf and hawk, to one room, changes component state on one of them
 * and checks what the other's copy makes of it. State leaves through WriteState on the controlling
 * side and arrives through ReadState on the other, while time moves only when a test calls Step,
 * RunFor, RunUntil or Settle. Tests that need more than the plain soldier extend its template with
 * CreateWith. The last test fills a room of its own with twelve players and measures the bytes
 * that one of them receives.
 */
#include <gmock/gmock.h>

#include "engine/animation/animator.h"
#include "engine/core/log.h"
#include "online/replication/animator_stream.h"
#include "online/replication/test_objects.h"
#include "online/replication/transform_stream.h"

namespace Testing {
namespace {

using namespace Engine;
using namespace Online;
using namespace std::chrono_literals;

/// Writes an int and reads a float.
class Muddled final : public Component, public Streamed {
public:
    void WriteState(StreamWriter& stream) override { stream.Write(1); }
    // The type must stay different from the one written above:
    // AMismatchIsReportedOnceAndSparesTheOtherComponents depends on every read of this component
    // failing to match.
    void ReadState(StreamReader& stream, const MessageInfo&) override { stream.Read(value); }

    float value = 0;
};

/// Streams as much as a running soldier does with its animator and aim, or as a fighting enemy.
class Fighter final : public Component, public Streamed {
public:
    explicit Fighter(bool isSoldier) : isSoldier(isSoldier) {}

    void WriteState(StreamWriter& stream) override {
        if (!isSoldier) {
            // A new random position is drawn for each write, so the state keeps changing and does
            // not come to rest, as an unchanged state would.
            const Vec3 position = Somewhere();
            stream.Write(position, position + Vec3(50, 3, -40), position + Vec3(-6, 0, 7), 62.5f, 3, 1);
            return;
        }
        // The random position is the one value in these three writes that differs from one write
        // to the next, and it is enough to keep the state from resting.
        stream.Write(0, -1, 1, true, true, false, false, -1, Somewhere(), Vec3(0.3f, 0, 0.4f), Euler(0, 70, 0));
        stream.Write(Coarse(0.8f), Coarse(-0.3f), true, false, 2, Coarse(0.6f), 1.0f, 1.0f, 0.0f);
        stream.Write(Vec3(0.2f, 1.6f, 0.1f), Euler(20, 30, 0), Vec3(3, 2, 40), Euler(10, 5, 0));
    }
    void ReadState(StreamReader&, const MessageInfo&) override {}

private:
    static Vec3 Somewhere() { return {Dice().Float(-500, 500), Dice().Float(0, 60), Dice().Float(-500, 500)}; }

    bool isSoldier;
};

std::shared_ptr<const AnimatorGraph> FigureGraph() {
    auto graph = std::make_shared<AnimatorGraph>(*PlacementGraph({{"Idle", {}}}));
    graph->AddParameter("Speed", ParameterKind::Float);
    graph->AddParameter("Reload", ParameterKind::Trigger);
    graph->AddParameter("Weapon", ParameterKind::Int);
    graph->AddParameter("Crouch", ParameterKind::Bool);
    // The copied layer gives the graph an index 1, whose weight AnAnimatorIsMirrored sets.
    graph->layers.push_back(graph->layers.front());
    return graph;
}

class Streams : public testing::Test {
protected:
    /// Creates a soldier from an extended template, and returns the wolf's copy and the hawk's.
    std::pair<Ref<Entity>, Ref<Entity>> CreateWith(const std::function<void(Entity&)>& extend) {
        // Each peer has its own assets, so the extended template has to be added to both, or hawk
        // could not build its copy.
        for (RelayPeer* peer : {&wolf, &hawk}) {
            const Template plain = *peer->app.GetAssets().Find<Template>("Soldier");
            // Captures copies of both the extension and the plain template, because the builder is
            // still called after this loop and its locals are gone.
            const auto build = [=](Entity& root) {
                // The extension runs first, so its components are added ahead of the probe. A
                // Muddled therefore precedes the probe whose state must still get through.
                extend(root);
                plain.build(root);
            };
            peer->app.GetAssets().Add<Template>("Extended", [=] { return Template{"Extended", build}; });
        }
        // Only wolf creates the object. Hawk's copy has to appear within the 0.3 s that follow,
        // since the views found below are dereferenced unchecked.
        const ViewId id = Create(wolf, "Extended");
        world.RunFor(0.3);
        return {wolf.relay.FindView(id)->GetEntity(), hawk.relay.FindView(id)->GetEntity()};
    }

    RelayPeer& FurnishedMember(const std::string& name) {
        // Member initialisers run before a constructor's body, so the hook is set here, ahead of
        // the joining that needs it.
        world.furnish = Furnish;
        return world.Member(name);
    }

    // The world must be declared before the two peers: their initialisers use it, and the
    // references point into it.
    RelayWorld world{Wire::Simulated};
    RelayPeer& wolf = FurnishedMember("wolf");
    RelayPeer& hawk = FurnishedMember("hawk");
};

TEST_F(Streams, RunAtTheirRateFromWhoeverControlsTheView) {
    const ViewId tank = CreateForRoom(wolf, "Tank");
    world.Settle();
    // The turret's view has the number after the hull's. Hawk takes over the turret alone, so the
    // two parts of one tank now stream in opposite directions.
    hawk.relay.FindView(tank + 1)->RequestOwnership();
    world.Settle();
    ProbeOf(hawk, tank + 1).armour = 30;
    ProbeOf(hawk, tank).armourHeard.clear();
    for (const Duration end = world.Clock().Now() + 3s; world.Clock().Now() < end;) {
        // A new value in every step keeps the hull from resting, so the full rate can be counted.
        ++ProbeOf(wolf, tank).armour;
        world.Step();
    }
    // Three seconds at StreamRate, give or take three states for the edges of the window.
    EXPECT_NEAR(ProbeOf(hawk, tank).armourHeard.size(), 3 * StreamRate, 3);
    EXPECT_EQ(ProbeOf(wolf, tank + 1).armour, 30);
    // Whoever controls a view does not hear its own stream.
    EXPECT_THAT(ProbeOf(wolf, tank).armourHeard, testing::IsEmpty());
}

TEST_F(Streams, AStateThatStaysIsRepeatedAndThenRests) {
    const ViewId tank = CreateForRoom(wolf, "Tank");
    world.Settle();
    // Returns only what hawk heard within the given time, since the list is emptied first.
    const auto heardIn = [&](double seconds) {
        ProbeOf(hawk, tank).armourHeard.clear();
        world.RunFor(seconds);
        return ProbeOf(hawk, tank).armourHeard;
    };
    // Lets the repeats that follow creation pass, so that the next window shows the resting rate:
    // five states in 5 s, or one a second.
    heardIn(2);
    EXPECT_THAT(heardIn(5), testing::SizeIs(5));
    ProbeOf(wolf, tank).armour = 80;
    // A change is sent four times and then rests, so that one lost packet does not hide it. The
    // next slow repeat lies outside the 0.6 s.
    EXPECT_THAT(heardIn(0.6), testing::Contains(80).Times(4));

    // The guest takes over the tank with its present state, and streams that at once.
    hawk.relay.FindView(tank)->RequestOwnership();
    world.Settle();
    ProbeOf(wolf, tank).armourHeard.clear();
    world.RunFor(0.6);
    EXPECT_THAT(ProbeOf(wolf, tank).armourHeard, testing::Each(80));
    // Each(80) also holds for an empty list, so this count is what proves that hawk has begun to
    // stream.
    EXPECT_GE(ProbeOf(wolf, tank).armourHeard.size(), 3u);
}

TEST_F(Streams, AComponentRestsWhileAnotherOfItsViewMoves) {
    const auto [original, mirror] = CreateWith([](Entity& root) { root.AddChild("Aim").Add<TransformStream>(); });
    world.RunFor(2);
    mirror->Get<Probe>()->armourHeard.clear();
    for (int frame = 0; frame < 120; ++frame) {
        original->Find("Aim")->SetLocalPosition({0.1f * frame, 0, 0});
        world.Step();
    }
    world.RunFor(0.5);
    // The armour has not changed, so the probe may add only its slow repeats, although the aim on
    // the same object is streamed all the while.
    EXPECT_LE(mirror->Get<Probe>()->armourHeard.size(), 3u);
    EXPECT_NEAR(mirror->Find("Aim")->LocalPosition().x, original->Find("Aim")->LocalPosition().x, 0.002f);
}

TEST_F(Streams, TheNewestWinsWhenPacketsOvertakeEachOther) {
    const ViewId id = Create(wolf, "Soldier");
    world.Settle();
    // A delay that varies by up to 400 ms lets later packets arrive before earlier ones.
    world.network.SetConditions({.delay = 20ms, .jitter = 400ms});
    for (int frame = 0; frame < 600; ++frame) {
        ++ProbeOf(wolf, id).armour;
        world.Step();
    }
    EXPECT_GT(ProbeOf(hawk, id).armourHeard.size(), 20u);
    // The armour only grows, so a sorted list means that no older state was taken after a newer
    // one. An empty list would be sorted too, hence the count above.
    EXPECT_TRUE(std::ranges::is_sorted(ProbeOf(hawk, id).armourHeard));
}

TEST_F(Streams, AMismatchIsReportedOnceAndSparesTheOtherComponents) {
    int warnings = 0;
    // Listens before the objects exist, so a warning given during their creation counts as well.
    const Log::Listener listener([&](Log::Level, std::string_view message) {
        warnings += message.find("Muddled") != std::string_view::npos ? 1 : 0;
    });
    const auto [original, mirror] = CreateWith([](Entity& root) { root.Add<Muddled>(); });
    original->Get<Probe>()->armour = 55;
    world.RunFor(1);
    EXPECT_EQ(mirror->Get<Probe>()->armour, 55);
    EXPECT_EQ(warnings, 1);
}

TEST_F(Streams, AComponentMissingOnOneSideIsSkipped) {
    const auto [original, mirror] = CreateWith([](Entity& root) {
        root.Add<TransformStream>();
        root.AddChild("Gun").Add<TransformStream>();
    });
    // One component is now missing on the sending side and another on the receiving side, and the
    // probe's state must pass both gaps.
    original->Get<TransformStream>()->Remove();
    mirror->Find("Gun")->Destroy();
    original->Get<Probe>()->armour = 55;
    world.RunFor(1);
    EXPECT_EQ(mirror->Get<Probe>()->armour, 55);
}

TEST_F(Streams, ATransformGlidesEvenlyAndJumpsWhenFar) {
    const auto [original, mirror] = CreateWith([](Entity& root) { root.AddChild("Aim").Add<TransformStream>(); });
    Entity& aim = *original->Find("Aim");
    const Entity& mirroredAim = *mirror->Find("Aim");
    constexpr float StepLength = 0.1f;  // m a frame
    for (int frame = 0; frame < 120; ++frame) {
        const float before = mirroredAim.LocalPosition().x;
        aim.SetLocalPose({StepLength * frame, 0, 0}, Euler(0, frame, 0));
        world.Step();
        // The first frames are left out, because the mirror stands still until states arrive and
        // then has to pick up speed.
        if (frame > 30) {
            // Each frame must move the mirror by 0.07 to 0.13 m, so neither a halt nor a leap
            // between two states passes.
            EXPECT_NEAR(mirroredAim.LocalPosition().x - before, StepLength, 0.3f * StepLength);
        }
    }
    world.RunFor(0.8);
    EXPECT_LT(glm::distance(mirroredAim.LocalPosition(), aim.LocalPosition()), 0.002f);
    EXPECT_LT(Angle(mirroredAim.LocalRotation(), aim.LocalRotation()), 0.1f);

    aim.SetLocalPosition({500, 0, 0});
    // The aim had stopped at 11.9 m, so 20 m is first passed after the leap. Being at exactly 500
    // in that same step shows that the mirror did not glide there.
    ASSERT_TRUE(world.RunUntil([&] { return mirroredAim.LocalPosition().x > 20; }));
    EXPECT_EQ(mirroredAim.LocalPosition().x, 500);
}

TEST_F(Streams, AnAnimatorIsMirrored) {
    const auto [original, mirror] = CreateWith([](Entity& root) {
        Entity& figure = root.AddChild("Figure");
        figure.Add<Animator>(FigureGraph());
        figure.Add<AnimatorStream>();
    });
    Animator& animator = *original->GetInChildren<Animator>();
    const Animator& mirrored = *mirror->GetInChildren<Animator>();
    animator.SetFloat("Speed", 0.7f);
    animator.SetInt("Weapon", -1);
    animator.SetBool("Crouch", true);
    animator.SetLayerWeight(1, 0.3f);
    ASSERT_TRUE(world.RunUntil([&] { return mirrored.GetBool("Crouch"); }));
    EXPECT_EQ(mirrored.GetInt("Weapon"), -1);
    // Whole values such as Crouch and Weapon take effect at once, while the speed is still on its
    // way from 0 to 0.7 in the step where they arrive.
    EXPECT_LT(mirrored.GetFloat("Speed"), 0.3f);
    world.RunFor(0.5);
    EXPECT_NEAR(mirrored.GetFloat("Speed"), 0.7f, 0.005f);
    EXPECT_NEAR(mirrored.LayerWeight(1), 0.3f, 0.005f);
}

TEST(StreamSize, TwelveSoldiersAndFortyEnemiesFitAPhonesAllowance) {
    RelayWorld world(Wire::Simulated);
    world.network.SetConditions({.delay = 40ms, .jitter = 20ms});
    for (int index = 0; index < 12; ++index) {
        world.Member("player" + std::to_string(index));
    }
    // Each player has the template of its own objects only, so nothing is built or read on the other side.
    const auto create = [](RelayPeer& peer, bool isSoldier) {
        const std::string path = peer.name + (isSoldier ? "/Soldier" : "/Enemy");
        const auto build = [isSoldier](Entity& root) {
            root.Add<NetworkView>();
            root.Add<Fighter>(isSoldier);
        };
        peer.app.GetAssets().Add<Template>(path, [=] { return Template{path, build}; });
        // A soldier belongs to the peer that creates it, whereas an enemy belongs to the room. All
        // forty enemies are created through the first peer.
        isSoldier ? peer.relay.CreateObject(path, {}, {}) : peer.relay.CreateRoomObject(path, {}, {});
    };
    for (const auto& peer : world.peers) {
        create(*peer, true);
    }
    for (int index = 0; index < 40; ++index) {
        create(*world.peers.front(), false);
    }
    // Joining and creation cost traffic of their own, which must be over before the count starts.
    world.RunFor(2);

    // The last player receives the states of eleven other soldiers and of the forty enemies.
    const RelayClient& guest = world.peers.back()->relay;
    const std::int64_t before = guest.BytesIn();
    world.RunFor(10);
    const std::int64_t bytesPerSecond = (guest.BytesIn() - before) / 10;
    RecordProperty("bytesPerSecond", static_cast<int>(bytesPerSecond));
    // The lower bound catches a room in which the streams have stopped, which would otherwise pass
    // as cheap.
    EXPECT_GT(bytesPerSecond, 10'000);
    EXPECT_LT(bytesPerSecond, 16'000) << "of 18 KB/s, the rest is for remote calls";
}

}  // namespace
}  // namespace Testing
