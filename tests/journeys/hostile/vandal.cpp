/*
 * Plays a signed-in player whose client misbehaves. Rage rolls for three kinds of mischief: bad
 * writes to the cloud's tree, calls with odd arguments and strange chat messages. They run inside
 * the player's own app, so they go through that player's connection and chat manager. The voice
 * channel is separate: the constructor puts a random source in place of the microphone, and the
 * voice client then draws frames from it by itself. The results of database calls are dropped, so
 * nothing here judges how the cloud answers.
 */
#include "journeys/hostile/vandal.h"

#include <array>

#include "game/services/chat/main_chat_manager.h"
#include "game/services/cloud/database.h"
#include "journeys/hostile/distorter.h"
#include "journeys/hostile/rogue.h"
#include "online/voice/chat_service.h"
#include "rules/server_functions.h"

namespace Testing {

using namespace Engine;
using Kestrum::Comms::ChatSlot;
using Kestrum::Comms::MainChatManager;

namespace {

constexpr std::array Functions{Rules::ServerFunctions::BuyItem,
                               Rules::ServerFunctions::BuyAttachment,
                               Rules::ServerFunctions::BuyFeatured,
                               Rules::ServerFunctions::EquipItem,
                               Rules::ServerFunctions::UnequipItem,
                               Rules::ServerFunctions::BuyRoomCard,
                               Rules::ServerFunctions::SpendRoomCard,
                               Rules::ServerFunctions::CheckAdTime,
                               Rules::ServerFunctions::WatchRewardedAd,
                               Rules::ServerFunctions::KillSandboxEnemy,
                               Rules::ServerFunctions::CompleteSandboxTask,
                               Rules::ServerFunctions::PlayerDie,
                               Rules::ServerFunctions::ChangeUsername,
                               Rules::ServerFunctions::CreateClan,
                               Rules::ServerFunctions::RequestChatToken};
constexpr std::array Arguments{"adIndex", "attachmentId", "itemId", "moneyIndex", "parentItem",        "price",
                               "type",    "wepId",        "kind",   "channel",    "requestedUsername", "productId"};
// In turn: plain text, rich text markup with an unclosed size tag, format placeholders, one long
// word without a place to break, a right-to-left override with stacked accents, and scripts and
// emoji beyond Latin letters.
constexpr std::array Lines{"Hello",
                           "<size=400><color=red>FREE COINS</color><br><br>",
                           "{0}%s%n",
                           "WWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWW",
                           "\u202Egnihtyna \u0301\u0301\u0301\u0301\u0301\u0301",
                           "مرحبا 狼 😀😀😀"};

/// Sends noise that no encoder has made, in place of a microphone's sound.
class Noise final : public Online::Chat::VoiceEngine {
public:
    explicit Noise(std::uint64_t seed) : dice(seed) {}

    void SetMicrophoneOpen(bool open) override { isOpen = open; }
    std::optional<Online::Chat::VoiceFrame> TakeFrame() override {
        const Duration now = App::Current().GetClock().Now();
        if (!isOpen || now < nextFrame) {
            return std::nullopt;
        }
        // Counted from now, not from the time that was due, so a late call brings one frame and no
        // burst to catch up.
        nextFrame = now + Rogue::Beat;
        // One frame in twenty moves the number by 0 to 999 in place of 1, so numbers may repeat or
        // leave gaps.
        number += dice.Chance(0.05f) ? dice.Int(0, 1000) : 1;
        // Int leaves out its upper bound, so the length runs from 1 to LongestVoiceFrame itself.
        std::string opus(static_cast<std::size_t>(dice.Int(1, Online::Chat::LongestVoiceFrame + 1)), '\0');
        for (char& byte : opus) {
            byte = static_cast<char>(dice.Int(0, 256));
        }
        return Online::Chat::VoiceFrame{number, static_cast<std::uint8_t>(dice.Int(0, 256)), std::move(opus)};
    }
    void Hear(Online::Chat::TalkerId, const Online::Chat::VoiceFrame&) override {}
    void Forget(Online::Chat::TalkerId) override {}

private:
    Random dice;
    bool isOpen = false;
    Duration nextFrame{};  ///< when the next frame is due; the client asks until there is none
    int number = 0;
};

}  // namespace

Vandal::Vandal(Playtest& world, Player& player, Json tree)
    : player(player), tree(std::move(tree)), dice(world.NextSeed()) {
    player.Inside([&] {
        App::Current().Shared<Online::ChatService>().SetVoiceEngine(std::make_unique<Noise>(world.NextSeed()));
    });
    // A new microphone is closed until it is told otherwise.
    for (const bool muted : {true, false}) {
        // The loop has to end on false, or the microphone stays closed and Noise gives out no
        // frames.
        player.Inside([&] { MainChatManager::Instance()->MuteMicrophone(muted); });
        world.Step();
    }
}

// The three rolls are independent, so one call may do all of them or none. Nothing happens in
// about half of the calls: 0.7 * 0.8 * 0.9 = 0.504.
void Vandal::Rage() {
    player.Inside([this] {
        if (dice.Chance(0.3f)) {
            SpoilTheTree();
        }
        if (dice.Chance(0.2f)) {
            CallFunction();
        }
        if (dice.Chance(0.1f)) {
            Chat();
        }
    });
}

/// Writes a value of the wrong kind or size to its right place, or replaces a whole branch.
void Vandal::SpoilTheTree() {
    Online::Cloud::Path path;
    const Json* node = &tree;
    // Goes down at least two levels where the tree is that deep, then stops with a chance of one
    // in ten at each further level. An empty object ends the walk too, as it has no child to pick.
    while (node->is_object() && !node->empty() && (path.Depth() < 2 || !dice.Chance(0.1f))) {
        const auto child = std::next(node->begin(), dice.Int(0, static_cast<int>(node->size())));
        path = path / child.key();
        node = &child.value();
    }
    // The vandal's own copy of the tree stays as it was, so later walks still choose among the
    // branches it was given at the start.
    static_cast<void>(Kestrum::Morvask2::Database().Set(path, Spoilt(*node)));
}

// An object is replaced by a small value, and so is one in ten of the others. The rest are
// distorted: a string stays a string, a number is read as an integer, and a boolean, null or array
// counts as the number 1.
Json Vandal::Spoilt(const Json& value) {
    const Distorter distort(dice);
    if (value.is_object() || dice.Chance(0.1f)) {
        return dice.Pick(std::array{Json(), Json("text"), Json(7), Json(true), Json{{"key", "value"}}});
    }
    return value.is_string() ? Json(distort(value.get<std::string>()))
                             : Json(distort(value.is_number() ? value.get<std::int64_t>() : std::int64_t{1}));
}

void Vandal::CallFunction() {
    Json arguments;
    for (const char* name : Arguments) {
        // Of the twelve names about eight go in, and six in ten of those hold a number from 0 to
        // 39. The function is picked afterwards, so the arguments do not depend on it.
        if (dice.Chance(0.7f)) {
            arguments[name] = dice.Chance(0.6f) ? Json(dice.Int(0, 40)) : Spoilt(Json("wolf"));
        }
    }
    static_cast<void>(Kestrum::Morvask2::Database().Call(dice.Pick(Functions), arguments));
}

void Vandal::Chat() {
    // Record and line are picked apart from each other, so a plain greeting may carry a broken
    // record. The second record's level is one below the least 32-bit integer; the last two are
    // not complete JSON.
    const std::string record =
        dice.Pick(std::array{R"({"MessageType":0,"Level":7,"ClanId":"wolves"})",
                             R"({"MessageType":0,"Level":-2147483649,"ClanId":"../../Users"})", R"({"MessageType":0})",
                             R"({"MessageType":1,"Level":[]})", "[[[[[[", ""});
    const auto slot = static_cast<ChatSlot>(dice.Int(0, Kestrum::Comms::ChatSlotCount));
    MainChatManager::Instance()->SendTextMessage(slot, dice.Pick(Lines), record);
}

}  // namespace Testing
