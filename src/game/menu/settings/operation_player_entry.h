#pragma once

#include <string>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Options {

/// One player's row in the operation tab.
class OperationPlayerEntry final : public Component {
public:
    static constexpr int UnknownRank = -1;

    Ref<Ui::Text> usernameText;
    Ref<Entity> commanderMark;
    Ref<Entity> rankArea;
    Ref<Entity> rankLoadingArea;  ///< Shown until the rank is known.
    Ref<Ui::Text> levelText;
    Ref<Ui::Image> rankIcon;
    Ref<Entity> addFriendButton;
    Ref<Entity> reportButton;
    Ref<Entity> friendProgress;

    /// `opCom` is true for the room's master. The local player's row always shows his own rank.
    void Setup(std::string username, std::string userId, bool opCom, bool isMine, int rank);

    Task<> OnClickAddFriendButton();
    void OnClickReportButton();

private:
    void SetRankInfo(int rank);
    Task<> ShowClanTag();

    std::string Username;
    std::string UserId;
};

}  // namespace Kestrum::Morvask2::Options
