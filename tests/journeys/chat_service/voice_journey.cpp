/*
 * Sends generated speech from one player's microphone through the voice channel to another's ear,
 * and compares what comes out with what was said. Recognise yields a likeness and a delay, and the
 * tests set limits for both under poor links, mutes, volumes, stalls and many talkers. Speech and
 * hearing must start together for the delay to mean anything, so old sound is taken away with
 * TakeHeard before Say. VoiceRoom steps the world for most tests; the last one plays and listens
 * by hand in real time.
 */
#include <gmock/gmock.h>

#include "support/voice/voice_room.h"

namespace Testing {
namespace {

using namespace std::chrono_literals;
using testing::Contains;
using testing::ElementsAre;

constexpr int Rate = Engine::Microphone::SampleRate;
// Likeness above Understood counts as clear speech, below Unheard as none. The gap between them
// keeps a half-heard voice from passing as either.
constexpr float Understood = 0.85f;
constexpr float Unheard = 0.3f;

class VoiceJourney : public testing::Test {
protected:
    VoiceRoom room;
};

TEST_F(VoiceJourney, OneSpeaksAndTheOthersHear) {
    Speaker& wolf = room.Add("wolf");
    Speaker& hawk = room.Add("hawk");
    Speaker& deaf = room.Add("lynx", false);
    // The second link loses one packet in forty and varies in delay, so a lower likeness is enough
    // there.
    for (const auto& [conditions, likeness] : {std::pair{Online::LinkConditions{.delay = 40ms}, Understood},
                                               {{.delay = 40ms, .jitter = 20ms, .loss = 0.025}, 0.7f}}) {
        room.world.network.SetConditions(conditions);
        room.RunFor(1s);
        for (Speaker& speaker : room.speakers) {
            // Cleared once the room has settled, because the check below allows exactly two
            // entries.
            speaker.player.diary.clear();
        }
        const Recognition found = room.Hears(hawk, wolf);
        EXPECT_GT(found.likeness, likeness);
        EXPECT_LT(found.delay, 0.3);
        EXPECT_EQ(Loudness(wolf.TakeHeard()), 0) << "nobody hears himself";
        EXPECT_GT(Loudness(deaf.TakeHeard()), 0.01f) << "one without a microphone can listen";
        for (const Speaker& speaker : room.speakers) {
            EXPECT_THAT(speaker.player.diary, ElementsAre("wolf speaks", "wolf pauses"));
        }
    }
}

TEST_F(VoiceJourney, EachMuteAndEachVolumeDoesItsWork) {
    Speaker& wolf = room.Add("wolf");
    Speaker& hawk = room.Add("hawk");
    // Both limits are inclusive, and the reason is printed with the likeness, since many steps
    // share this check.
    const auto expect = [&](float least, float most, const char* when) {
        const float likeness = room.Hears(hawk, wolf).likeness;
        EXPECT_TRUE(likeness >= least && likeness <= most) << when << ": " << likeness;
    };
    expect(Understood, 1, "at first");
    wolf.player.chat->MuteMicrophone(true);
    expect(0, Unheard, "with the microphone muted");
    EXPECT_FALSE(wolf.microphone.IsOpen());
    wolf.player.chat->MuteMicrophone(false);
    expect(Understood, 1, "with the microphone back");

    for (const auto& participant : hawk.room->Participants()) {
        // Mutes everybody but hawk himself; the second loop lifts it for all.
        hawk.room->SetLocalMute(participant, !participant->isSelf);
    }
    expect(0, Unheard, "with the speaker muted by the listener");
    for (const auto& participant : hawk.room->Participants()) {
        hawk.room->SetLocalMute(participant, false);
    }
    // The microphone's volume is turned down at the speaker, the other two at the listener. On the
    // mixer's scale 0 is full and -80 silent, and each is restored before the next, so one at a
    // time is at work.
    for (const auto& [player, volume] :
         {std::pair{&wolf, "MicrophoneVolume"}, {&hawk, "VoiceVolume"}, {&hawk, "MasterVolume"}}) {
        player->Mixer().SetFloat(volume, -80);
        expect(0, Unheard, volume);
        player->Mixer().SetFloat(volume, 0);
        expect(Understood, 1, "at full volume again");
    }
    wolf.room->Disconnect();
    room.RunFor(500ms);
    EXPECT_FALSE(wolf.microphone.IsOpen()) << "outside the channel";
}

TEST_F(VoiceJourney, AStallLeavesNoLastingDelay) {
    Speaker& wolf = room.Add("wolf");
    Speaker& hawk = room.Add("hawk");
    const double before = room.Hears(hawk, wolf).delay;
    // Stalls the sending side first, then the receiving one.
    for (Speaker* stalled : {&wolf, &hawk}) {
        const std::vector<float> words = Speech(6, 77);
        hawk.TakeHeard();
        wolf.Say(words);
        room.RunFor(1s);
        stalled->isStalled = true;
        room.RunFor(500ms);
        stalled->isStalled = false;
        room.RunFor(4500ms);
        const std::vector<float> heard = hawk.TakeHeard();
        // Compares from 3.5 seconds on, two seconds after the stall has ended at 1.5. A
        // half-second sample is sought within one second of sound, which leaves room for a delay
        // of up to half a second.
        const Recognition found =
            Recognise(std::span(heard).subspan(7 * Rate / 2, Rate), std::span(words).subspan(7 * Rate / 2, Rate / 2));
        EXPECT_GT(found.likeness, Understood);
        EXPECT_NEAR(found.delay, before, 0.05);
    }
}

TEST_F(VoiceJourney, OfSixTalkersFourAreHeard) {
    Speaker& listener = room.Add("owl");
    std::vector<std::vector<float>> words;
    for (const char* name : {"wolf", "hawk", "lynx", "bear", "stag", "boar"}) {
        // The seeds run from 1 to 6, so each talker says something different and can be told apart
        // in the mix.
        words.push_back(Speech(2, words.size() + 1));
        room.Add(name);
    }
    listener.TakeHeard();
    for (std::size_t index = 0; index < words.size(); ++index) {
        // The listener was added first and holds place 0, so the talkers begin at 1.
        room.speakers[index + 1].Say(words[index]);
    }
    room.RunFor(2s);
    // The listener hears a mix of four voices, so each one resembles it only by half.
    const std::vector<float> heard = listener.TakeHeard();
    const auto isHeard = [&](const std::vector<float>& said) {
        // Looks at the second second only, when the choice of voices has had time to settle. It
        // needs the full two seconds of sound that were just run.
        return Recognise(std::span(heard).subspan(Rate, Rate), std::span(said).subspan(Rate, Rate / 2)).likeness >
               Unheard;
    };
    EXPECT_EQ(std::ranges::count_if(words, isHeard), 4);
}

TEST(VoiceOnRealSockets, SpeechArrives) {
    ChatWorld world(Wire::Real);
    Speaker wolf(world, "wolf", true);
    Speaker hawk(world, "hawk", true);
    wolf.Say(Speech(5, 1));
    float loudest = 0;
    Engine::Duration listened = world.Clock().Now();
    EXPECT_TRUE(world.RunUntil([&] {
        std::this_thread::sleep_for(10ms);
        wolf.PlayFrame();
        hawk.PlayFrame();
        const Engine::Duration now = world.Clock().Now();
        // Passes the time since the previous round: with rounds 12 ms apart, exchange returns the
        // old time, stores the new one, and Listen gets 12 ms.
        hawk.Listen(now - std::exchange(listened, now));
        // The peak is kept, because the sound and the "wolf speaks" entry may come in different
        // rounds.
        loudest = std::max(loudest, Loudness(hawk.TakeHeard()));
        return loudest > 0.05f && hawk.player.HasNoted("wolf speaks");
    }));
}

}  // namespace
}  // namespace Testing
