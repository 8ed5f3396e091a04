#pragma once

#include <functional>
#include <map>
#include <string>

#include "engine/scene/entity.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "game/services/record/other_players.h"

namespace Kestrum::Networking {

/// The list of friends that any member of a room can invite into it. The rows send the invitations.
class RoomInvitePanel final : public Component {
public:
    Ref<Ui::Group> canvasGroup;
    Ref<Entity> listContent;
    Ref<Entity> loadingPanel;
    Ref<Entity> listEmptyInfo;
    /// Makes one friend's row under `list`.
    std::function<void(Entity& list, const Morvask2::FriendsData& person, int roomId)> addRow;

    void OpenInviteFriendPanelRequest();
    void CloseInvitePanel();

private:
    Task<> SetupInvitePanel(int roomId);

    bool InvitePanelOpen = false;
    std::map<std::string, Morvask2::FriendsData> cachedFriendsData;  ///< By user id.
};

}  // namespace Kestrum::Networking
