/*
 * Shows the chat's messages and notices in one list per channel, and checks the player's own
 * messages before they go out. Received messages and notices both pass through AddLine, which
 * hides the placeholder and limits the list's length. Send adds no line for the text itself; that
 * appears when the chat manager reports it as received.
 */
#include "game/menu/chat/chat_messages.h"

#include <fmt/format.h>

#include "engine/core/text.h"
#include "engine/ui/ui.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/extension_methods.h"
#include "game/menu/chat/message_object.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/record/user_data.h"

namespace Kestrum::Comms {
namespace {

using Morvask2::DBManager;
using Morvask2::UserData;

/// Between two messages.
constexpr int PauseSeconds = 1;

std::string Localised(std::string_view key) {
    return LocalizationSystem::GetLocalisedValue(key);
}

std::string MuteNotice(std::int64_t endDate) {
    // The permanent end is a marker and not a date, so it gets a text of its own.
    const std::string end = endDate == Rules::Permanent
                                ? Localised("neverOpen")
                                : ExtensionMethods::ObjectToStringDate(endDate, Localised("dateTimePattern"));
    return fmt::format("{}<br>{}: <b>{}</b>", Localised("muteInfo"), Localised("unlocksOn"), end);
}

}  // namespace

void ChatMessages::OnCreate() {
    const Ref<MainChatManager> chat = MainChatManager::Instance();
    if (&chat->GetEntity() == &GetEntity()) {
        chat->messageReceived.Add(this, &ChatMessages::AddMessage);
        chat->channelLeft.Add(this, &ChatMessages::Clear);
        chat->messageTooSoon.Add(this, [this](ChatSlot slot) { AddNotice(slot, Localised("spamInfo")); });
    }
}

void ChatMessages::Clear(ChatSlot slot) {
    const Lines& list = lists[static_cast<int>(slot)];
    list.content->DestroyChildren();
    list.empty->SetActive(true);
}

bool ChatMessages::Send(ChatSlot slot, const std::string& text) {
    const UserData& user = *UserData::Instance();
    const std::int64_t now = DBManager::GetCurrentTimeStamp();
    // Trimming serves only this test: a blank text is refused without a notice, and any other is
    // sent with its spaces.
    if (Trim(text).empty()) {
        return false;
    }
    // Comes before the pause check, so a muted player learns of the mute and not of writing too
    // fast.
    if (Rules::IsInForce(user.other.muteValue, now)) {
        AddNotice(slot, MuteNotice(user.other.muteValue));
        return false;
    }
    if (!DBManager::TimeIsExpired(lastSentMessageTime, PauseSeconds)) {
        AddNotice(slot, Localised("spamInfo"));
        return false;
    }
    const MessageUserData sender{.Level = user.GetRank(), .ClanId = user.GetClan()};
    MainChatManager::Instance()->SendTextMessage(slot, text, sender.ToJson());
    // Set only after sending, so refused attempts do not prolong the pause.
    lastSentMessageTime = now;
    return true;
}

void ChatMessages::AddMessage(ChatSlot slot, const ChatLine& line) {
    AddLine(slot, messagePrefab).Get<MessageObject>()->SetupMessage(line);
}

void ChatMessages::AddNotice(ChatSlot slot, const std::string& markup) {
    // The text may sit in a child of the notice, while a message needs its MessageObject on the
    // root.
    AddLine(slot, noticePrefab).GetInChildren<Ui::Text>()->SetText(markup);
}

Entity& ChatMessages::AddLine(ChatSlot slot, const Template& line) {
    const Lines& list = lists[static_cast<int>(slot)];
    list.empty->SetActive(false);
    // Makes room before adding. With a limit of 3 and the lines A, B and C, a new D removes A.
    // Notices count too.
    if (list.content->ChildCount() >= ChatLog::LongestList) {
        (*list.content->Children().begin()).Destroy();
    }
    return Instantiate(line, {.parent = list.content});
}

}  // namespace Kestrum::Comms
