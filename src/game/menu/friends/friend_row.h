/// Shared parts of the rows and views that show other players.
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

/// The texts for a player's name, rank and clan.
struct PlayerPlate {
    Ref<Ui::Text> usernameTxt;
    Ref<Ui::Text> clanTxt;  ///< May be absent. Hidden for a player without a clan.
    Ref<Ui::Text> levelTxt;
    Ref<Ui::Image> rankImage;

    /// Shows the name and the rank at once, and the clan as soon as it has been read.
    Task<> Show(FriendsData person) const;

private:
    Task<> GetClanInformation(FriendsData person) const;
};

/// A row for one player. It can follow his presence until the row is destroyed or the menu closes.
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
    /// Keeps `person.isOnline` up to date, and calls OnPresence for the current value and after each change.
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
