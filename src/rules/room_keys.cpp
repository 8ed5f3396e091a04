/*
 * Answers who may change a room property, what type a room or player property holds, and whether
 * an event code, room id or title is acceptable. Room rules come from one table that is searched
 * by key, while the other checks compare directly. No function keeps state, so they can be called
 * in any order.
 */
#include "rules/room_keys.h"

#include <algorithm>
#include <array>

#include "engine/core/text.h"

namespace Rules::RoomKeys {

namespace {

constexpr std::size_t RoomNameLength = 6;

struct NamedRule {
    std::string_view key;
    KeyRule rule;
};

// A key without a row here, such as GAME_STATE, gets the answer for unknown keys from RoomKeyRule,
// so a new property needs a row as well as a constant.
constexpr std::array RoomRules = std::to_array<NamedRule>({
    {CREATOR, {Writer::Nobody, ValueType::String}},
    {CREATOR_USERID, {Writer::Nobody, ValueType::String}},
    {GAME_MODE, {Writer::Nobody, ValueType::Byte}},
    {VOICE_SUPPORT, {Writer::Nobody, ValueType::Byte}},
    {ROOM_DESCRIPTION, {Writer::Nobody, ValueType::String}},
    {GAME_MAP, {Writer::MasterBeforeMatch, ValueType::Byte}},
    {ROOM_STATUS, {Writer::Master, ValueType::Byte}},
    {ROOM_VISIBILTY, {Writer::Master, ValueType::Byte}},
    {GAME_SETUP, {Writer::Master, ValueType::Byte}},
    {ROOM_CREATE_TIME, {Writer::Master, ValueType::Double}},
    {DAY_LENGTH, {Writer::MasterBeforeMatch, ValueType::Byte}},
    {GAME_START_TIME, {Writer::MasterBeforeMatch, ValueType::Byte}},
    {TIME_PROGRESS, {Writer::MasterBeforeMatch, ValueType::Byte}},
    {FRIENDLY_FIRE, {Writer::MasterBeforeMatch, ValueType::Byte}},
    {WEATHER, {Writer::MasterBeforeMatch, ValueType::Byte}},
    {GAME_START_WEATHER, {Writer::Master, ValueType::Byte}},
    {SANDBOX_TASKS, {Writer::MasterBeforeMatch, ValueType::String}},
    {NEXT_TASK_COUNTER, {Writer::Master, ValueType::Int}},
    {SCENE, {Writer::Master, ValueType::String}},
    {TEAM1_SCORE, {Writer::AnyMember, ValueType::Int}},
    {TEAM2_SCORE, {Writer::AnyMember, ValueType::Int}},
});

}  // namespace

KeyRule RoomKeyRule(std::string_view key) {
    const auto named = std::ranges::find(RoomRules, key, &NamedRule::key);
    // No row has the type None, so the type tells an unknown key from a fixed one, whose writer is
    // Nobody too.
    return named != RoomRules.end() ? named->rule : KeyRule{Writer::Nobody, ValueType::None};
}

ValueType PlayerKeyType(std::string_view key) {
    if (key == PLAYER_FLAG || key == PLAYER_LEVEL || key == PLAYER_TEAM) {
        return ValueType::Byte;
    }
    if (key == PLAYER_KILL_COUNT || key == PLAYER_DEATH_COUNT) {
        return ValueType::Int;
    }
    // An unknown player key is not refused as an unknown room key is: it may hold any type.
    return ValueType::Any;
}

bool IsMasterEvent(std::uint8_t code) {
    return code == START_OP_EVENT_CODE || code == TIME_SYNC_EVENT_CODE;
}

bool IsRoomName(std::string_view name) {
    // Leading zeros count, so "000123" is a name but "123" is not.
    return name.size() == RoomNameLength &&
           std::ranges::all_of(name, [](char digit) { return digit >= '0' && digit <= '9'; });
}

bool IsRoomTitle(std::string_view text) {
    // Unicode does not class these two as control characters, yet they break a line, so they are
    // tested by value.
    constexpr char32_t LineSeparator = U'\u2028';
    constexpr char32_t ParagraphSeparator = U'\u2029';
    const auto breaksTheLine = [](char32_t character) {
        return Engine::IsControl(character) || character == LineSeparator || character == ParagraphSeparator;
    };
    // The text is decoded only after it has proved to be valid UTF-8. A character above U+FFFF
    // takes two UTF-16 units, so 14 of them fill the 28. An empty text passes.
    return Engine::IsValidUtf8(text) && Engine::Utf16Length(text) <= LongestRoomTitle &&
           std::ranges::none_of(Engine::DecodeUtf8(text), breaksTheLine);
}

}  // namespace Rules::RoomKeys
