/// The panels with which a player calls and manages a vehicle.
#pragma once

#include "engine/core/signal.h"
#include "engine/scene/component.h"
#include "engine/scene/template.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::UI {
class TripleSelectionUI;
}

namespace Kestrum::Morvask2 {
namespace GameCore {
class InteractiveCollider;
}
namespace GameManagement {
class VehicleParkManager;
}
namespace Item {
struct VehicleItem;
}
namespace Player {
class PlayerBehaviour;
}
namespace Vehicle {
class VehicleBehaviour;
}
}  // namespace Kestrum::Morvask2

namespace Kestrum::Morvask2::UI {

class VehicleSpawnerPanel;

/// One of the player's vehicles in the list.
class VehicleSpawnerEntry final : public Component {
public:
    Ref<Ui::Text> vehName;
    Ref<Ui::Text> vehClass;
    Ref<Ui::Image> vehImage;
    Ref<Ui::Button> button;

    void SetupEntry(const Item::VehicleItem& vehicle, VehicleSpawnerPanel& panel);
};

/// The list of the player's vehicles at a place where they can be called.
class VehicleSpawnerPanel final : public Component {
public:
    Ref<Player::PlayerBehaviour> playerBehaviour;
    Ref<Entity> canvas;  ///< Starts hidden.
    Ref<Ui::Text> title;
    Ref<Entity> Content;
    Ref<Entity> noHelicopterInfo;  ///< Shown if he owns no helicopter. Everybody has a land vehicle.
    Template vehiclePrefab;
    /// The player has called a second vehicle, and must first send back the one that he has.
    Signal<> refused;

    void VehicleSpawnerShow(GameCore::InteractiveCollider& spawner);
    void VehicleSpawnerHide();
    void SpawnVehicleRequest(const Item::VehicleItem& vehicle);

    void OnStart() override;

private:
    void OnInteraction(GameCore::InteractiveCollider& zone, int option);
    Task<> AnnounceArrival(Ref<GameManagement::VehicleParkManager> park);

    Ref<GameCore::InteractiveCollider> currentInterActiveCollider;
    Routine announcing;
};

/// What the player can do with the vehicle that he has in the match: lock it, or send it back.
class VehicleManagerPanel final : public Component {
public:
    Ref<Player::PlayerBehaviour> playerBehaviour;
    Ref<Entity> vehicleManagementMain;  ///< Starts hidden.
    Ref<Entity> vehManagerNoVehiclePanel;
    Ref<Entity> vehManagerVehiclePanel;
    Ref<Entity> returnVehPanel;
    Ref<Ui::Image> vehManagerVehicleIcon;
    Ref<Ui::Text> vehManagerVehicleName;
    Ref<Kestrum::UI::TripleSelectionUI> vehManagerDoorSelection;

    void Open();
    void OnClickVehicleControllerButton();
    void CloseVehicleControllerPanel();
    void OnClickReturnVehicleButton();
    void OnClickReturnVehConfirm();
    void OnChangeDoorState(int state);

private:
    Ref<Vehicle::VehicleBehaviour> GetCurrentVehicle() const;
    void ShowStatus();
};

}  // namespace Kestrum::Morvask2::UI
