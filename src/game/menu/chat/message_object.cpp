#include "game/menu/chat/message_object.h"

#include "engine/ui/ui.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/base/ui/extension_methods.h"
#include "game/services/chat/message_user_data.h"
#include "game/services/gateway/clan_gateway.h"
#include "game/services/gateway/db_manager.h"
#include "online/chat/channel_session.h"

namespace Kestrum::Comms {

void MessageObject::SetupMessage(const Online::Chat::ChannelMessage& message, const MessageUserData& sender) {
    Text->SetLiteral(message.text);
    Username->SetLiteral(message.sender->displayName);
    LevelText->SetText(std::to_string(sender.Level));
    RankImage->SetPicture(Morvask2::DynamicIcons::Instance()->GetRankIcon(sender.Level));
    if (!sender.ClanId.empty()) {
        Start(GetClanTAG(sender.ClanId, message.sender->displayName));
    }
}

Task<> MessageObject::GetClanTAG(std::string clanId, std::string username) {
    if (const auto clan = co_await Morvask2::DBManager::Instance()->clans->GetClanSummary(std::move(clanId))) {
        Username->SetLiteral(ExtensionMethods::ToTaggedName(clan->Tag, username));
    }
}

}  // namespace Kestrum::Comms
