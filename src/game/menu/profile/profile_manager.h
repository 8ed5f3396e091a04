#pragma once

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2 {

struct PlayerProfileData;

/// How many items of a catalogue the player owns.
struct CollectionUI {
    Ref<Ui::Text> value;
    Ref<Ui::Image> bar;
};

/// The weapon or vehicle with the most kills.
struct FavouriteUI {
    Ref<Ui::Image> icon;
    Ref<Ui::Text> name;
    Ref<Ui::Text> value;
};

struct ProfileOverviewUI {
    Ref<Ui::Text> Username;
    Ref<Ui::Text> ClanName;
    Ref<Ui::Image> CountryFlag;
    Ref<Ui::Image> LevelRadialBar;
    Ref<Ui::Image> LevelImage;
    Ref<Ui::Text> LevelValue;
    CollectionUI LandVehicle;
    CollectionUI Helicopter;
    CollectionUI Weapon;
    CollectionUI Equipment;
    FavouriteUI TopVehicle;
    FavouriteUI TopWeapon;
    Ref<Ui::Text> TotalSandboxTaskCount;
    Ref<Ui::Text> TotalKill;
    Ref<Ui::Text> KillDeathRatio;
    Ref<Ui::Text> TotalDeath;
};

struct ChangeUsernameUI {
    Ref<Ui::Popup> window;
    // The window's three states.
    Ref<Entity> LoadingPanel;
    Ref<Entity> MainPanel;
    Ref<Entity> SuccessfulyPanel;
    Ref<Ui::TextInput> newUsernameInputfield;
    Ref<Ui::Text> priceText;
    Ref<Ui::Text> successfulyInfoText;
    Ref<Ui::Text> infoText;
};

/// The main menu's profile panel, with the window in which a new name is bought.
class ProfileManager final : public Component {
public:
    ProfileOverviewUI Overview;
    ChangeUsernameUI UsernameWindow;

    /// Fills the panel and raises `PanelReady`, or `ProgressPanelError` after a failure.
    Task<> RequestProfile();
    void OnClickBackButton();

    Task<> OpenChangeUsernameWindow();
    void OnClickCloseButton();
    Task<> OnClickConfirmUsernameButton();

private:
    void OnOpenProfile(const PlayerProfileData& data);
    void ShowIdentity();
    void ResetUI();
    void ShowWindowState(const Ref<Entity>& state);

    bool isBuyingName = false;  ///< A purchase is waiting for the server's answer.
};

}  // namespace Kestrum::Morvask2
