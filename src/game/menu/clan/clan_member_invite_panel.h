#pragma once

#include <array>
#include <string>
#include <string_view>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "game/services/record/other_players.h"

namespace Kestrum::Morvask2::Clan {

/// The window in which a member finds a player by name, and then invites him or answers his request.
class ClanMemberInvitePanel final : public Component {
public:
    /// The player who was found, with buttons for inviting and answering him.
    struct ClanMemberInviteSearchUI {
        Ref<Entity> resultPanel;
        Ref<Ui::Text> username;
        Ref<Ui::Text> levelText;
        Ref<Ui::Image> levelImage;
        Ref<Entity> sent;    ///< The button that invites.
        Ref<Entity> accept;  ///< Accepts a request to join; `decline` refuses it.
        Ref<Entity> decline;
        Ref<Entity> withdraw;  ///< Takes an invitation back.
        Ref<Entity> loading;
    };

    Ref<Ui::Popup> window;
    Ref<Ui::TextInput> searchInputfield;
    std::array<Ref<Entity>, 2> searchButtons;  ///< The buttons that start and end a search.
    Ref<Entity> generalLoading;
    Ref<Entity> infoPanel;
    Ref<Ui::Text> infoText;
    ClanMemberInviteSearchUI memberPanel;

    void RequestInviteMemberPanel();
    void OnClickBackButton();

    void OnClickSearchButton();
    void OnChangeSearchInputField();
    void OnClickCancelSearchButton();

    Task<> OnClickSentButton();
    Task<> OnClickReplyInvite(bool response);
    Task<> OnClickWithdrawButton();

private:
    Task<> SearchUserData(std::string username);
    void UserFound(const OtherPlayer& player);
    void ShowInfo(std::string_view key);
    void ShowAnswering();
    void ShowOutcome(const std::string& refusal);

    OtherPlayer CurrentPlayer;
    Routine searching;
};

}  // namespace Kestrum::Morvask2::Clan
