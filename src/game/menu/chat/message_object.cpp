/*
 * Fills one chat row from a stored ChatLine, then puts the clan's tag to the writer's name once
 * the clan summary has arrived; a click passes the stored line on to the panel.
 */
#include "game/menu/chat/message_object.h"

#include "engine/ui/ui.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/base/ui/extension_methods.h"
#include "game/menu/chat/player_info_panel.h"
#include "game/services/gateway/clan_gateway.h"
#include "game/services/gateway/db_manager.h"

namespace Kestrum::Comms {

void MessageObject::SetupMessage(const ChatLine& message) {
    line = message;
    Text->SetLiteral(line.text);
    Username->SetLiteral(line.username);
    LevelText->SetText(std::to_string(line.sender.Level));
    RankImage->SetPicture(Morvask2::DynamicIcons::Instance()->GetRankIcon(line.sender.Level));
    // Without a clan there is nothing to look up, so no request is started.
    if (!line.sender.ClanId.empty()) {
        Start(GetClanTAG());
    }
}

Task<> MessageObject::GetClanTAG() {
    if (const auto clan = co_await Morvask2::DBManager::Instance()->clans->GetClanSummary(line.sender.ClanId)) {
        // If no summary comes, the plain name from SetupMessage stays.
        Username->SetLiteral(ExtensionMethods::ToTaggedName(clan->Tag, line.username));
    }
}

void MessageObject::ButtonOnClick() {
    GetEntity().GetInParents<PlayerInfoPanel>()->OnPlayerInfoRequest(line);
}

}  // namespace Kestrum::Comms
