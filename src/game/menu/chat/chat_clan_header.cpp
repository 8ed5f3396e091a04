/*
 * Fills the header of the clan tab and counts the players in the clan's channel. The header
 * follows the chat's state: when the clan to show changes, it empties its fields and reads the
 * profile in a coroutine, and later profile changes arrive through the clan gateway's signal.
 * shownClanId ties these together, since each result is checked against it. The counter works
 * alone and polls the channel.
 */
#include "game/menu/chat/chat_clan_header.h"

#include <fmt/format.h>

#include "engine/ui/text.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/extension_methods.h"
#include "game/services/character/squad_badge_ui.h"
#include "game/services/chat/main_chat_manager.h"
#include "game/services/gateway/clan_gateway.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/record/user_data.h"
#include "rules/clan_tree.h"

namespace Kestrum::Comms {

using Morvask2::ClanGateway;
using Morvask2::DBManager;
using Morvask2::Clan::Profile;

// ---- The header

void ChatClanHeader::OnCreate() {
    const Ref<MainChatManager> chat = MainChatManager::Instance();
    // Only the header on the chat manager's own entity hooks itself up.
    if (&chat->GetEntity() != &GetEntity()) {
        return;
    }
    chat->stateChanged.Add(this, &ChatClanHeader::CheckClanStateUI);
    DBManager::Instance()->clans->clanDataChanged.Add(this, [this](const std::string& part) {
        const ClanGateway& clans = *DBManager::Instance()->clans;
        if (part == Rules::ClanTree::Profile && clans.CurrentClanID == shownClanId) {
            UpdateClanProfileData(clans.CurrentClanData->PublicClanData.Profile);
        }
    });
}

void ChatClanHeader::CheckClanStateUI() {
    // A channel that is not ready counts as no clan, so the header empties and reads the profile
    // again once the channel is back.
    const std::string clanId = MainChatManager::Instance()->IsReady(ChatSlot::Clan)
                                   ? Morvask2::UserData::Instance()->GetClan()
                                   : std::string();
    if (clanId == shownClanId) {
        return;
    }
    // Must be set before the coroutine starts, which compares its own id with this one.
    shownClanId = clanId;
    squadBadgeUI->ResetData();
    clanNameText->SetText({});
    clanTagText->SetText({});
    if (!clanId.empty()) {
        Start(CheckClanInformation(clanId));
    }
}

// Takes the id by value, because the caller's string is gone by the time the answer arrives.
Task<> ChatClanHeader::CheckClanInformation(std::string clanId) {
    const auto profile = co_await DBManager::Instance()->clans->GetClanProfile(clanId);
    // If the clan changed from A to B during the wait, the answer for A is dropped here.
    if (clanId != shownClanId) {
        co_return;
    }
    if (profile) {
        UpdateClanProfileData(*profile);
    } else {
        shownClanId.clear();  // Makes the next opening of the chat read the clan's profile again.
    }
}

void ChatClanHeader::UpdateClanProfileData(const Profile& profile) {
    squadBadgeUI->SetAll(profile.Details.Icon);
    clanNameText->SetLiteral(profile.Summary.Name);
    clanTagText->SetLiteral(ExtensionMethods::ToTag(profile.Summary.Tag));
}

// ---- The counter

void ChatMemberCounter::OnStart() {
    OnUpdate();
}

void ChatMemberCounter::OnUpdate() {
    const Ref<MainChatManager> chat = MainChatManager::Instance();
    const auto channel = chat ? chat->SessionOf(ChatSlot::Clan) : Ref<Online::Chat::ChannelSession>();
    const int present = channel ? static_cast<int>(std::ssize(channel->Participants())) : 0;
    // Writes the text only on a change. As `shown` starts at -1, a first count of 0 is written
    // too.
    if (present != shown) {
        shown = present;
        count->SetText(titleKey.empty()
                           ? std::to_string(present)
                           : fmt::format("{} ({})", LocalizationSystem::GetLocalisedValue(titleKey), present));
    }
}

}  // namespace Kestrum::Comms
