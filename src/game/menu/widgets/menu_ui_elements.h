/// The widgets of the main menu that its screens share.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/scene/template.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

/// The names of the panels that other screens can open.
namespace Kestrum::Morvask2::Panels {

inline constexpr const char* Lobby = "Lobby";
inline constexpr const char* Profile = "Profile";
inline constexpr const char* Friends = "Friends";
inline constexpr const char* Operation = "Operation";
inline constexpr const char* Store = "Store";
inline constexpr const char* Clan = "Clan";
inline constexpr const char* Leaderboard = "Leaderboard";

}  // namespace Kestrum::Morvask2::Panels

namespace Kestrum::Morvask2::GameManagement {

class QuestionWindow;

/// The 3D scenes behind the panels.
enum class MenuScene { Lobby, Background, Clan, Leaderboard };

struct MainPanelItem {
    std::string panelName;
    Ref<Ui::Group> canvasGroup;
    MenuScene scene = MenuScene::Background;
    /// Loads the data of a panel before it is shown. The menu stays covered until the event `PanelReady` with the
    /// panel's name, or the event `ProgressPanelError`.
    std::function<void()> prepare;
};

/// Texts that follow the player's record. Any screen may add its own.
struct UiTexts {
    std::vector<Ref<Ui::Text>> usernameTexts;
    std::vector<Ref<Ui::Text>> vavuzizOdazTexts;
    std::vector<Ref<Ui::Text>> morvaskCoinTexts;
    std::vector<Ref<Ui::Text>> levelTexts;
    std::vector<Ref<Ui::Text>> roomCardTexts;
};

struct BuyItemPanel {
    Ref<QuestionWindow> panel;
    Ref<Ui::Text> morvaskCoinText;
    Ref<Ui::Text> vavuzizOdazText;
    Ref<Entity> morvaskCoinObject;
    Ref<Entity> vavuzizOdazObject;
    Ref<Entity> faildNotification;
};

struct CreateRoomPanel {
    Ref<QuestionWindow> panel;
    Ref<Ui::Text> roomCardText;
    Ref<Entity> roomCardObject;
    Ref<Entity> faildNotification;  ///< Says that the player has no room card.
    Ref<Ui::Button> storeButton;    ///< Opens the store's tab with room cards.
};

struct UIElements {
    std::vector<MainPanelItem> panels;  ///< The first is "Lobby".
    Ref<Entity> loadingPanel;           ///< Covers the menu while a panel prepares.
    UiTexts allTexts;
    std::vector<Ref<Ui::Image>> levelImages;
    std::vector<Ref<Ui::Image>> experienceBars;
    Ref<Ui::Image> SoldierSceneFlag;
    Ref<Entity> flagSelector;  ///< With a CountryFlagSelector.
    // Shown to guests, in the lobby and in the store.
    Ref<Entity> QuestNotification;
    Ref<Entity> QuestStoreNotification;

    Ref<QuestionWindow> roomMainPanel;
    Ref<QuestionWindow> guestSignOutPanel;
    Ref<Ui::ModalWindow> networkNotification;
    Ref<Ui::Notification> friendNotification;
    BuyItemPanel buyItemPanel;
    CreateRoomPanel createRoomPanel;

    Ref<Entity> inboxContent;  ///< The parent of the invitations into rooms.
    Ref<Entity> inboxEmpty;
    Template inboxOperationRoster;
    Ref<Entity> inboxNotificationIcon;
};

}  // namespace Kestrum::Morvask2::GameManagement
