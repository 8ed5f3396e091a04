/// What the rows and views of other players share.
#pragma once

#include <memory>

#include "engine/scene/entity.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "game/services/record/other_players.h"

namespace Online::Cloud {
class Listener;
}

namespace Kestrum::Morvask2::Social {

/// Who a player is: name, rank and clan.
struct PlayerPlate {
    Ref<Ui::Text> usernameTxt;
    Ref<Ui::Text> clanTxt;  ///< May be absent. Hidden for a player without a clan.
    Ref<Ui::Text> levelTxt;
    Ref<Ui::Image> rankImage;

    /// The plain name and the rank at once, and the clan once that has been looked up.
    Task<> Show(FriendsData person) const;

private:
    Task<> GetClanInformation(FriendsData person) const;
};

/// A row that shows one player, and can follow their presence until it goes or the menu closes.
class FriendRow : public Component {
public:
    PlayerPlate plate;
    Ref<Ui::Image> onlineStatusImage;
    Ref<Ui::Text> onlineStatusTxt;

    FriendRow();
    ~FriendRow() override;

    void OnDestroy() override;

protected:
    void SetPerson(const FriendsData& data);
    /// `person.isOnline` then stays up to date, and each value, the present one first, leads to OnPresence.
    void AddListenerOnlineState();
    void RemoveListenerOnlineState();
    virtual void OnPresence() {}
    void ShowPresence();

    FriendsData person;

private:
    void SetIsOnlineValue(int value);

    std::unique_ptr<Online::Cloud::Listener> isOnlineQuery;
};

}  // namespace Kestrum::Morvask2::Social
