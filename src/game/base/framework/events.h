/// The event bus, through which parts of the game communicate without knowing each other:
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
    /// Logs that a handler is subscribed a second time. From now on the handler runs twice for each event.
    void ThrowSubscribeException() const;
};

/// A named Signal that calls its newest handler first. Handlers are removed when their `owner` is destroyed.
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
    Event<> SignedIn{"SignedIn"};  ///< An automatic sign-in has started.
    Event<> SignOut{"SignOut"};
    Event<int> LoginError{"LoginError"};  ///< An error code of the cloud, or 999 for a time-out.
    Event<> ResetMailSentSucces{"ResetMailSentSucces"};
    Event<int> ResetMailSentError{"ResetMailSentError"};
    Event<> AccountProcessCompleted{"AccountProcessCompleted"};  ///< A new account is finished.
    Event<> AccountProcessSetup2{"AccountProcessSetup2"};        ///< The data of a new account have been stored.
    Event<int> SignupError{"SignupError"};
    Event<int> UsernameError{"UsernameError"};         ///< 1 if the name is taken, 0 for any other failure.
    Event<> UserDataDownloaded{"UserDataDownloaded"};  ///< Every sign-in check has passed.
    Event<> UserDidntComplateAccount{"UserDidntComplateAccount"};
    Event<int> ThirdPartyAuthError{"ThirdPartyAuthError"};  ///< A guest or automatic sign-in has failed.
    Event<> AuthRemoveListener{"AuthRemoveListener"};
    Event<> MainMenuOpened{"MainMenuOpened"};
    Event<> MainMenuClosed{"MainMenuClosed"};
    Event<> AuthSceneRequest{"AuthSceneRequest"};  ///< The menu asks for the sign-in scene.
    Event<> AuthSceneOpened{"AuthSceneOpened"};
    Event<> AuthSceneClosed{"AuthSceneClosed"};
    Event<> GameSceneOpened{"GameSceneOpened"};
    Event<> GameSceneClosed{"GameSceneClosed"};
    Event<> OtherSoldierReady{"OtherSoldierReady"};  ///< Another player's profile has been loaded.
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
