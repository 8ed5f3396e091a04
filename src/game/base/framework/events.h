/// The event bus, on which parts of the game meet that must not know each other:
///
///     Events::Get().ChangeMoney.Add(this, &Wallet::Refresh);      Events::Get().ChangeMoney.Call();
#pragma once

#include <string>
#include <type_traits>

#include "engine/core/signal.h"
#include "game/base/framework/engine.h"
#include "rules/game_values.h"

namespace KestrumFramework {

class IEvent {
public:
    explicit IEvent(const char* name) : name(name) {}

    const char* const name;

protected:
    /// Logs an error; the handler is added all the same.
    void ThrowSubscribeException() const;
};

/// A named Signal that runs the handler subscribed last first. A subscription ends with its owner.
template <class... Arguments>
class Event final : public IEvent, private Signal<Arguments...> {
public:
    using IEvent::IEvent;

    template <class Owner, class Handler>
    void Add(Owner owner, Handler handler) {
        if constexpr (std::is_member_function_pointer_v<Handler>) {
            if (this->Contains(&*owner, handler)) {
                ThrowSubscribeException();
            }
        }
        Signal<Arguments...>::Add(owner, std::move(handler));
    }
    using Signal<Arguments...>::Remove;
    using Signal<Arguments...>::RemoveAll;
    using Signal<Arguments...>::Size;

    void Call(Arguments... arguments) const { this->CallNewestFirst(arguments...); }
};

enum class OptionsRequestFrom { Menu, Match, GuestNotice };
enum class ChatRequestFrom { Lobby, Room, Clan };

struct Events {
    enum class ManuelLogType { info, warn, error, success };

    /// The current App's bus.
    static Events& Get();

    Event<> ApplicationPaused{"ApplicationPaused"};  ///< May be raised twice in a row.
    Event<> ApplicationResumed{"ApplicationResumed"};
    Event<> SceneLoaded{"SceneLoaded"};
    Event<OptionsRequestFrom> OptionsRequest{"OptionsRequest"};
    Event<> SignedIn{"SignedIn"};  ///< An automatic sign-in begins.
    Event<> SignOut{"SignOut"};
    Event<int> LoginError{"LoginError"};  ///< An error code of the cloud, or 999 for a time-out.
    Event<> ResetMailSentSucces{"ResetMailSentSucces"};
    Event<int> ResetMailSentError{"ResetMailSentError"};
    Event<> AccountProcessCompleted{"AccountProcessCompleted"};  ///< A new account is finished.
    Event<> AccountProcessSetup2{"AccountProcessSetup2"};        ///< The default record is stored.
    Event<int> SignupError{"SignupError"};
    Event<int> UsernameError{"UsernameError"};         ///< 1 taken, 0 any other failure.
    Event<> UserDataDownloaded{"UserDataDownloaded"};  ///< Every sign-in check has passed.
    Event<> UserDidntComplateAccount{"UserDidntComplateAccount"};
    Event<int> ThirdPartyAuthError{"ThirdPartyAuthError"};  ///< Of a guest sign-in.
    Event<> AuthRemoveListener{"AuthRemoveListener"};
    Event<> MainMenuOpened{"MainMenuOpened"};
    Event<> MainMenuClosed{"MainMenuClosed"};
    Event<> AuthSceneRequest{"AuthSceneRequest"};  ///< From the menu, back to the sign-in scene.
    Event<> AuthSceneOpened{"AuthSceneOpened"};
    Event<> AuthSceneClosed{"AuthSceneClosed"};
    Event<> GameSceneOpened{"GameSceneOpened"};
    Event<> GameSceneClosed{"GameSceneClosed"};
    Event<> OtherSoldierReady{"OtherSoldierReady"};  ///< The record of another player in the match has come.
    Event<> ChangeMoney{"ChangeMoney"};
    Event<> ChangeRoomCard{"ChangeRoomCard"};
    Event<> ChangeLanguageEvent{"ChangeLanguageEvent"};
    Event<> ChangeLocalClanData{"ChangeLocalClanData"};
    Event<const std::string&, ManuelLogType> SystemLoggerMessage{"SystemLoggerMessage"};
    Event<> OnLevelChanged{"OnLevelChanged"};  ///< A loading screen opens.
    Event<> PanelChanged{"PanelChanged"};
    Event<const std::string&> PanelReady{"PanelReady"};            ///< The panel's name.
    Event<const std::string&> NewFriendInvite{"NewFriendInvite"};  ///< The inviter's name.
    Event<> OperationInvitesChanged{"OperationInvitesChanged"};
    Event<> ProgressPanelError{"ProgressPanelError"};
    Event<> ChangeFriendCount{"ChangeFriendCount"};
    Event<ChatRequestFrom> ChatPanelRequest{"ChatPanelRequest"};
    Event<> ChangeMainQuaility{"ChangeMainQuaility"};
    Event<const std::string&> ChangeOptions{"ChangeOptions"};  ///< "Sensivity" or "Controller".
    Event<Kestrum::Morvask2::GameValues::SensivitysType> ChangeSensivityType{"ChangeSensivityType"};
    Event<> ChangeSensivity{"ChangeSensivity"};
    Event<> OnUsernameChange{"OnUsernameChange"};

    // Reserved: nothing raises these.
    Event<> AccountCreated{"AccountCreated"};
    Event<> DataDownloaded{"DataDownloaded"};
    Event<> DataReceived{"DataReceived"};
    Event<> ConnectionStatusChanged{"ConnectionStatusChanged"};
    Event<> CreateAccountWithFacebook{"CreateAccountWithFacebook"};
    Event<> ChangeScene{"ChangeScene"};
    Event<> MainMenuLoadable{"MainMenuLoadable"};
    Event<> MainMenuLoaded{"MainMenuLoaded"};
    Event<> ChangeRegionEvent{"ChangeRegionEvent"};
    Event<> CoopLobbyGirisIstegi{"CoopLobbyGirisIstegi"};
    Event<> LobbyeGirebilir{"LobbyeGirebilir"};
    Event<> OnExperienceChanged{"OnExperienceChanged"};
    Event<> LevelDataIsReady{"LevelDataIsReady"};
    Event<> ChangedMoney{"ChangedMoney"};
    Event<> LBIsEmpty{"LBIsEmpty"};
    Event<> LBDataDownloaded{"LBDataDownloaded"};
    Event<> LBReady{"LBReady"};
    Event<> LBUsersDataIsReady{"LBUsersDataIsReady"};
    Event<> LBRemoveListener{"LBRemoveListener"};
    Event<> FriendsAllDataDownloaded{"FriendsAllDataDownloaded"};
};

}  // namespace KestrumFramework

namespace Kestrum {
using KestrumFramework::ChatRequestFrom;
using KestrumFramework::Events;
using KestrumFramework::OptionsRequestFrom;
}  // namespace Kestrum
