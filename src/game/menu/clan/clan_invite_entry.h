#pragma once

#include <string>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "rules/clan_records.h"

namespace Kestrum::Morvask2::Clan {

class ClanRequests;

enum class InviteEntryType {
    incoming,  ///< A player who asks to join.
    outgoing   ///< A player whom the clan has invited.
};

/// The row of a player who has asked to join the clan, or whom the clan has invited.
class ClanInviteEntry final : public Component {
public:
    Ref<Ui::Text> usernameText;
    Ref<Ui::Text> levelText;
    Ref<Ui::Image> levelImage;
    Ref<Ui::Text> infoText;  ///< How long ago the request or invitation was sent.
    Ref<Entity> content;
    Ref<Entity> loading;
    Ref<Entity> acceptButton;
    Ref<Entity> declineButton;
    Ref<Entity> withdrawButton;
    Ref<Entity> optionsLoading;

    const std::string& UserId() const { return userId; }
    /// Whether the player's answer is on its way to the server.
    bool IsAnswered() const;
    void Setup(const std::string& player, TimeStamp timestamp, InviteEntryType entryType, ClanRequests& requests);
    /// Shows the answer buttons again after a failed attempt.
    void ResetLoadingUI();

    void OnClickAcceptButton();
    void OnClickDeclineButton();

private:
    Task<> ShowPlayer();
    void ShowAnswering();

    std::string userId;
    InviteEntryType type = InviteEntryType::incoming;
    Ref<ClanRequests> clanManager;
};

}  // namespace Kestrum::Morvask2::Clan
