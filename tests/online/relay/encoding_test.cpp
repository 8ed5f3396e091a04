/*
 * Checks that what is encoded for the relay comes back as it was, or within a stated tolerance,
 * and that damaged input is refused. The first tests cover typed values and whole messages. Those
 * for the stream write values into sections and read them back in the same order and with the same
 * types; with a StreamMemory on both sides, a section can leave out what has not changed. The last
 * one packs the states of many views into batches of limited size.
 */
#include <gtest/gtest.h>

#include "engine/core/random.h"
#include "online/relay/plausible.h"
#include "online/relay/protocol.h"
#include "online/relay/state_batch.h"
#include "online/relay/state_stream.h"

namespace Online {
namespace {

using Engine::Quat;
using Engine::Vec2;
using Engine::Vec3;
using namespace RelayProtocol;

enum class Stance { Standing, Crouching };

// Sends the value through a complete message, as values travel inside one. Gives nothing if the
// bytes are refused.
std::optional<RelayValue> AfterTheWire(const RelayValue& value) {
    const std::string bytes = Encode(ClientMessage(RoomMessage(RaiseEvent{.value = value})));
    // The view does not own its text, so bytes has to stay alive while the packet is read.
    std::string_view packet = bytes;
    const std::optional<ClientMessage> message = TakeClientMessage(packet);
    return message ? std::optional(std::get<RaiseEvent>(std::get<RoomMessage>(*message)).value) : std::nullopt;
}

TEST(RelayValues, TypedReadsReportAMismatchAndChangeNothing) {
    const RelayArray data{"wolf", 3, Stance::Crouching};
    std::string owner;
    int skin = 0;
    std::uint8_t notAnInt = 0;
    Stance stance = Stance::Standing;
    // The name would fit, but 3 is an int and does not go into a std::uint8_t. Nothing is written
    // unless all targets match, so owner stays empty.
    EXPECT_FALSE(Unpack(data, owner, notAnInt, stance));
    // Here the types fit but the count does not: three values for two targets.
    EXPECT_FALSE(Unpack(data, owner, skin));
    EXPECT_EQ(owner, "");
    ASSERT_TRUE(Unpack(data, owner, skin, stance));
    EXPECT_EQ(std::tuple(owner, skin, stance), std::tuple("wolf", 3, Stance::Crouching));
    // The stored int is not converted to the type asked for, so the fallback 9 is returned.
    EXPECT_EQ((RelayTable{{"GM", 1}}.GetOr<std::uint8_t>("GM", 9)), 9);
}

TEST(RelayEncoding, TheLayoutIsAsDrawn) {
    const ClientMessage call = RoomMessage(RemoteCall{100'001, HashCallName("a"), Receivers::Master, {-1, 1.0f}});
    // Fixed bytes catch a change made to encoder and decoder alike, which a round trip would miss.
    // The length is passed because the text contains zero bytes.
    EXPECT_EQ(Encode(call),
              std::string("\x08\x08\xc2\x9a\x0c\x2c\x29\x0c\xe4\x02\x04\x03\x01\x05\x00\x00\x80\x3f", 18));
}

TEST(RelayEncoding, CutOrOverdeepMessagesAreMalformed) {
    const std::string whole = Encode(ClientMessage(
        CreateRoom{{.name = "123456", .properties = {{"D", RelayArray{1.5, "x"}}}, .listedKeys = {"D"}}}));
    // Each proper prefix must fail, from the empty one to the one that lacks a single byte.
    for (std::size_t length = 0; length < whole.size(); ++length) {
        std::string_view cut(whole.data(), length);
        EXPECT_FALSE(TakeClientMessage(cut)) << length;
    }
    RelayValue nested = 1;
    for (int depth = 1; depth <= DeepestValue + 1; ++depth) {
        // Parentheses make an array of one element that holds the previous value, so each round
        // adds one level. DeepestValue levels pass, and one more is refused.
        nested = RelayArray(1, nested);
        EXPECT_EQ(AfterTheWire(nested).has_value(), depth <= DeepestValue);
    }
    // NaN arrives as 0.
    EXPECT_EQ(AfterTheWire(std::nanf("")), RelayValue(0.0f));
}

TEST(StateStream, NumbersArriveExactly) {
    const float floats[] = {0, 1, -0.25f, 100, 0.1f, 511.99609375f, 512, -1e6f, 1e-30f};
    const int ints[] = {0, -1, 3, 4, -257, 300'001, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()};
    StreamWriter writer;
    for (const float number : floats) {
        writer.Write(number, Vec2(number, 0.3f));
    }
    for (const int number : ints) {
        // The cast keeps the low eight bits: -257 becomes 255 and 300,001 becomes 225.
        writer.Write(number, number > 0, static_cast<std::uint8_t>(number));
    }
    writer.EndSection();

    StreamReader reader(writer.Bytes());
    for (const float number : floats) {
        float single = 0;
        Vec2 pair;
        ASSERT_TRUE(reader.Read(single, pair));
        EXPECT_EQ(single, number);
        EXPECT_EQ(pair, Vec2(number, 0.3f));
    }
    for (const int number : ints) {
        int whole = 0;
        bool positive = false;
        std::uint8_t low = 0;
        ASSERT_TRUE(reader.Read(whole, positive, low));
        EXPECT_EQ(std::tuple(whole, positive, low), std::tuple(number, number > 0, static_cast<std::uint8_t>(number)));
    }
    EXPECT_TRUE(reader.EndSection());
}

// Sends a single value through a stream of its own, and reads it as the type that was written.
template <class Value>
Value AfterTheStream(const Value& value) {
    StreamWriter writer;
    writer.Write(value);
    Value arrived{};
    EXPECT_TRUE(StreamReader(writer.Bytes()).Read(arrived));
    return arrived;
}

TEST(StateStream, PosesArriveWithinTheirTolerance) {
    Engine::Random random(5);
    for (int trial = 0; trial < 2000; ++trial) {
        // Drawn on a logarithmic scale from 0.01 to Reach, so that small positions are tested as
        // much as large ones.
        const float reach = std::pow(10.0f, random.Float(-2, std::log10(Reach)));
        const Vec3 position = reach * Vec3(random.Float(-1, 1), random.Float(-1, 1), random.Float(-1, 1));
        EXPECT_TRUE(glm::all(glm::lessThan(glm::abs(AfterTheStream(position) - position), Vec3(0.001f))));

        // Even trials leave the third angle at 0, so rotations with and without it are both
        // covered.
        const Quat rotation =
            Engine::Euler(random.Float(0, 360), random.Float(0, 360), trial % 2 * random.Float(0, 360));
        // This is the turn left over between the two rotations. The length of its vector part is
        // the sine of half the angle, which for small angles is the half angle itself, hence the
        // factor 2. The sign of the quaternion plays no part.
        const Quat error = glm::conjugate(rotation) * AfterTheStream(rotation);
        EXPECT_LT(Engine::Degrees(2 * glm::length(Vec3(error.x, error.y, error.z))), 0.02f);
    }
    for (const Vec3& exact : {Vec3(0), Vec3(0, -20, 0), Vec3(Reach, -Reach, 1)}) {
        EXPECT_EQ(AfterTheStream(exact), exact);
    }
    EXPECT_EQ(AfterTheStream(std::optional(Vec3(7))), Vec3(7));
    EXPECT_EQ(AfterTheStream(std::optional<Vec3>()), std::nullopt);
}

TEST(StateStream, PointsNearTheFirstAreShorterAndNoLessExact) {
    const Vec3 points[] = {{400, 20, -300}, {401.5f, 20, -299}, {400, 20, -300}, {0.5f, 0, 0}, {-400, 0, 9}};
    StreamWriter together;
    std::size_t bytesApart = 0;
    for (const Vec3& point : points) {
        together.Write(point);
        // A fresh writer makes each point a first one, which gives the size without any help from
        // its neighbours.
        StreamWriter alone;
        alone.Write(point);
        bytesApart += alone.Bytes().size();
    }
    // Sharing a stream must save more than 10 bytes over the five points, although two of them lie
    // far from the first.
    EXPECT_LT(together.Bytes().size() + 10, bytesApart);

    StreamReader reader(together.Bytes());
    for (const Vec3& point : points) {
        Vec3 arrived;
        ASSERT_TRUE(reader.Read(arrived));
        EXPECT_EQ(arrived, point);
    }
}

TEST(StateStream, CoarsePointsAreShorterAndArriveAsRounded) {
    const Vec3 first(-400.31f, 20.07f, 300.9f);
    const Vec3 target(-371.13f, 21.4f, 280.58f);
    StreamWriter fine;
    fine.Write(first, target);
    StreamWriter coarse;
    // Coarse rounds to eighths: 21.4 * 8 = 171.2, which becomes 171 / 8 = 21.375. An infinite
    // point arrives as no point at all.
    coarse.Write(first, Coarse(target), Coarse(Vec3(Engine::Infinity)));
    EXPECT_LT(coarse.Bytes().size(), fine.Bytes().size());

    std::array<std::optional<Vec3>, 3> arrived;
    ASSERT_TRUE(StreamReader(coarse.Bytes()).Read(arrived[0], arrived[1], arrived[2]));
    EXPECT_EQ(arrived[1], Vec3(-371.125f, 21.375f, 280.625f));
    EXPECT_EQ(arrived[2], std::nullopt);
}

TEST(StateStream, AMismatchSpoilsOnlyItsSection) {
    StreamWriter writer;
    for (int section = 0; section < 3; ++section) {
        writer.Write(section, Vec3(1, 2, 3), Stance::Crouching);
        writer.EndSection();
    }
    StreamReader reader(writer.Bytes());
    int number = -1;
    float notAPosition = 0;
    // The int fits but the position is no float, so the read fails as a whole and number keeps its
    // -1.
    EXPECT_FALSE(reader.Read(number, notAPosition));
    // After a mismatch the rest of the section cannot be read, not even with the right type.
    EXPECT_FALSE(reader.Read(number));
    EXPECT_EQ(number, -1);
    // Even when it reports a failure, EndSection moves on to the next section, which is why the
    // reads below succeed.
    EXPECT_FALSE(reader.EndSection());

    EXPECT_TRUE(reader.Read(number));
    EXPECT_FALSE(reader.EndSection()) << "values were left over";

    Vec3 position;
    Stance stance{};
    EXPECT_TRUE(reader.Read(number, position, stance));
    EXPECT_EQ(number, 2);
    EXPECT_TRUE(reader.EndSection());
    EXPECT_FALSE(reader.Read(number));
}

TEST(StateStream, WhatStaysIsLeftOutAndFilledInDespiteLosses) {
    Engine::Random random(3);
    StreamMemory sent;
    StreamMemory received;
    Vec3 position(400.3f, 20, -300);
    float hitPoints = 62.3f;
    const Quat rotation = Engine::Euler(0, 30, 0);
    int silentRounds = 0;
    for (int round = 0; round < 1000; ++round) {
        // The position rests for 50 rounds and then moves for 50, in turn, so there are rounds
        // with nothing to tell.
        position += round / 50 % 2 == 0 ? Vec3(0) : Vec3(0.3f, 0, 0.1f);
        hitPoints -= random.Chance(0.02f) ? 1.7f : 0;
        StreamWriter writer;
        writer.BeginSection(sent);
        writer.Write(position, Coarse(position + Vec3(5)), std::optional<Vec3>(), rotation, 300'001, hitPoints, true);
        // False means that nothing needs to be sent. The round is then skipped and the reader
        // hears nothing of it.
        if (!writer.EndSection()) {
            EXPECT_EQ(writer.Bytes().size(), 1u);
            ++silentRounds;
            continue;
        }
        // One round in ten is lost, but never the first: a reader with an empty memory could not
        // fill in what later rounds leave out.
        if (round > 0 && random.Chance(0.1f)) {
            continue;
        }
        StreamReader reader(writer.Bytes());
        ASSERT_TRUE(reader.BeginSection(received));
        Vec3 place;
        Vec3 target;
        std::optional<Vec3> nowhere;
        Quat turn;
        int view = 0;
        float points = 0;
        bool alive = false;
        ASSERT_TRUE(reader.Read(place, target, nowhere, turn, view, points, alive));
        EXPECT_TRUE(reader.EndSection());
        EXPECT_LT(glm::distance(place, position), 0.002f);
        // Rounding to eighths moves an axis by at most 1/16, which makes about 0.11 over three
        // axes.
        EXPECT_LT(glm::distance(target, position + Vec3(5)), 0.2f);
        EXPECT_EQ(std::tuple(nowhere, view, points, alive),
                  std::tuple(std::optional<Vec3>(), 300'001, hitPoints, true));
    }
    EXPECT_GT(silentRounds, 200);
}

TEST(StateStream, ALatecomerReadsNothingBeforeARoundThatSaysItAll) {
    StreamMemory sent;
    StreamMemory received;
    std::vector<bool> isRead;
    for (int round = 0; round < 40; ++round) {
        StreamWriter writer;
        writer.BeginSection(sent);
        // The first number stays the same and may be left out; the second changes in each round,
        // so there is always something to send.
        writer.Write(300'001, round);
        EXPECT_TRUE(writer.EndSection());
        // The reader joins at round 15 with an empty memory, so it lacks what was told before.
        if (round >= 15) {
            int view = 0;
            int number = 0;
            StreamReader reader(writer.Bytes());
            isRead.push_back(reader.BeginSection(received) && reader.Read(view, number));
            // A failed read must leave both targets at 0.
            EXPECT_EQ(std::pair(view, number), isRead.back() ? std::pair(300'001, round) : std::pair(0, 0));
        }
    }
    EXPECT_FALSE(isRead.front());
    // false sorts before true, so once a round has been read no later one may fail.
    EXPECT_TRUE(std::ranges::is_sorted(isRead));
    // Of the 25 rounds from 15 to 39, at most ten may pass before the reader has caught up.
    EXPECT_GE(std::ranges::count(isRead, true), 15);
}

TEST(StateStream, ASectionWithWhatCannotBeIsNotRead) {
    const auto isRead = [](const auto& value) {
        StreamMemory received;
        StreamWriter writer;
        writer.Write(value, 1);
        writer.EndSection();
        // BeginSection itself refuses the section, before a value has been handed out.
        return StreamReader(writer.Bytes()).BeginSection(received);
    };
    EXPECT_TRUE(isRead(-1e6f));
    for (const float number : {Engine::Infinity, -2e6f, 3e38f}) {
        EXPECT_FALSE(isRead(number)) << number;
        // A bad number has to be found in the second component as well.
        EXPECT_FALSE(isRead(Vec2(0, number))) << number;
    }
}

TEST(StateBatches, ManyViewsAreSplitAcrossDatagrams) {
    std::vector<ViewState> states;
    for (int index = 0; index < 100; ++index) {
        // Sizes vary from 30 to 36 bytes, and the content differs from view to view, so that
        // swapped or shifted states show up.
        states.push_back({100'001 + 3 * index, std::string(30 + index % 7, static_cast<char>(index))});
    }
    std::size_t next = 0;
    for (const std::string& batch : PackStates(77, states)) {
        EXPECT_LE(batch.size(), LargestStateBatch);
        // A batch that lacks its last byte must be refused as a whole.
        EXPECT_FALSE(UnpackStates(batch.substr(0, batch.size() - 1)));
        const StateRound round = UnpackStates(batch).value();
        EXPECT_EQ(round.number, 77);
        for (const ViewState& state : round.states) {
            // next runs on across the batches, so the states must come out in the order in which
            // they went in.
            EXPECT_EQ(state.view, states.at(next).view);
            EXPECT_EQ(state.bytes, states.at(next++).bytes);
        }
    }
    // Shows that no state was lost at the end.
    EXPECT_EQ(next, states.size());
}

}  // namespace
}  // namespace Online
