#include "game/menu/chat/chat_messages.h"

#include <fmt/format.h>

#include "engine/core/text.h"
#include "engine/scene/world.h"
#include "engine/ui/ui.h"
#include "game/base/framework/events.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/extension_methods.h"
#include "game/menu/chat/chat_scrolling_text.h"
#include "game/menu/chat/message_object.h"
#include "game/services/chat/message_user_data.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/record/user_data.h"
#include "game/services/settings/network_regions.h"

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
    const std::string end = endDate == Rules::Permanent
                                ? Localised("neverOpen")
                                : ExtensionMethods::ObjectToStringDate(endDate, Localised("dateTimePattern"));
    return fmt::format("{}<br>{}: <b>{}</b>", Localised("muteInfo"), Localised("unlocksOn"), end);
}

}  // namespace

void ChatMessages::OnCreate() {
    const Ref<MainChatManager> chat = MainChatManager::Instance();
    if (&chat->GetEntity() == &GetEntity()) {
        chat->messageReceived.Add(this, &ChatMessages::OnTextMessageReceived);
        Events::Get().MainMenuOpened.Add(this, &ChatMessages::FindChatScrolling);
        Events::Get().MainMenuClosed.Add(this, &ChatMessages::ClearGlobalChat);
    }
}

void ChatMessages::FindChatScrolling() {
    globalsScrollingBar = FindComponents<ChatScrollingText>(Inactive::Include);
}

void ChatMessages::ClearGlobalChat() {
    globalsScrollingBar.clear();
    for (const Lines& list : lists) {
        list.content->DestroyChildren();
        list.empty->SetActive(true);
    }
}

bool ChatMessages::Send(Slot slot, const std::string& text) {
    const UserData& user = *UserData::Instance();
    const std::int64_t now = DBManager::GetCurrentTimeStamp();
    if (Trim(text).empty()) {
        return false;
    }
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
    lastSentMessageTime = now;
    return true;
}

void ChatMessages::OnTextMessageReceived(Slot slot, const Online::Chat::ChannelMessage& message) {
    if (const auto sender = MessageUserData::Read(message.applicationNamespace)) {
        AddLine(slot, messagePrefab).Get<MessageObject>()->SetupMessage(message, *sender);
        UpdateScrollingBar(slot, message.sender->displayName, message.text);
    }
}

void ChatMessages::UpdateScrollingBar(Slot slot, const std::string& sender, const std::string& text) {
    const std::string channel =
        slot == MainChatManager::World
            ? Localised("worldChatShort")
            : fmt::format("{} ({})", Localised("generalChat"), Morvask2::NetworkRegions::GetRegionString());
    for (const Ref<ChatScrollingText>& ticker : globalsScrollingBar) {
        ticker->SetText(fmt::format("[{}] {}: {}", channel, sender, text));
    }
}

void ChatMessages::AddNotice(Slot slot, const std::string& markup) {
    AddLine(slot, noticePrefab).GetInChildren<Ui::Text>()->SetText(markup);
}

Entity& ChatMessages::AddLine(Slot slot, const Template& line) {
    const Lines& list = lists[slot];
    list.empty->SetActive(false);
    if (list.content->ChildCount() >= LongestList) {
        (*list.content->Children().begin()).Destroy();
    }
    return Instantiate(line, {.parent = list.content});
}

}  // namespace Kestrum::Comms
