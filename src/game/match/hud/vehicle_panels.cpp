/*
 * Lets a player order one of his vehicles at a spawner and manage the one he has in the match. An
 * interaction with a spawner zone opens the list, a click on an entry sends the order, and a
 * coroutine then watches the match to report whether the vehicle came. The manager panel keeps no
 * vehicle of its own: each action looks it up by owner, since it may have gone since the last
 * click. Both panels rely on `VehicleBehaviour::OwnedBy` to tell whether the player has a vehicle.
 */
#include "game/match/hud/vehicle_panels.h"

#include <algorithm>

#include "engine/core/waits.h"
#include "engine/scene/scene.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "engine/ui/widgets/button.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/base/ui/main_menu_notification.h"
#include "game/base/ui/widgets/selections.h"
#include "game/match/operation/multiplayer_manager.h"
#include "game/match/soldier/interaction/interactive_collider.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/vehicles/vehicle_park.h"
#include "game/services/items/vehicle_classes.h"
#include "game/services/record/user_data.h"
#include "rules/catalogue.h"

namespace Kestrum::Morvask2::UI {
namespace {

using GameCore::Interactive;
using Item::VehicleItem;
using Kestrum::UI::PlayerNotificationConfigs;
using Kestrum::UI::PlayerNotificationType;
using Vehicle::VehicleBehaviour;

// The longest wait for an ordered vehicle before the player is told that it failed.
constexpr double ArrivalSeconds = 5;
constexpr double DoorChangeSeconds = 1.5;

std::string Text(std::string_view key) {
    return LocalizationSystem::GetLocalisedValue(key);
}

Ui::Picture IconOf(const VehicleItem& vehicle) {
    const DynamicIcons& icons = *DynamicIcons::Instance();
    return vehicle.IsHelicopter() ? icons.GetHelicopterIcons(vehicle.id) : icons.GetVehicleIcons(vehicle.id);
}

/// Returns the player's helicopters, or his land vehicles.
const std::vector<Item::VehicleItemVariables>& OwnedFor(bool helicopters) {
    const Item::HaveItemsData& owned = UserData::Instance()->haveItemsData;
    return helicopters ? owned.helicopterItems : owned.vehicleItems;
}

/// "NAME is waiting for you."
std::string Announcement(const VehicleItem& vehicle, std::string_view key) {
    // The colour code opens a tag that the closing one ends, so the tint covers the name and not
    // the rest of the sentence.
    return LocalizationSystem::SentenceAbout(
        PlayerNotificationConfigs::ITEM_COLOR_CODE + Text(vehicle.nameRef) + "</color>", key);
}

}  // namespace

void VehicleSpawnerEntry::SetupEntry(const VehicleItem& vehicle, VehicleSpawnerPanel& panel) {
    vehName->SetText(Text(vehicle.nameRef));
    vehClass->SetText(Item::ClassTextOf(vehicle));
    vehImage->SetPicture(IconOf(vehicle));
    // The handler holds references to the panel and the vehicle's catalogue entry, not copies, so
    // both must outlive the button.
    button->onClick.Add(&panel, [&panel, &vehicle] { panel.SpawnVehicleRequest(vehicle); });
}

// ---- Calling a vehicle

void VehicleSpawnerPanel::OnStart() {
    playerBehaviour->InteractionRequested.Add(this, &VehicleSpawnerPanel::OnInteraction);
    // Death closes the list, so a dead player cannot go on ordering from it.
    playerBehaviour->PlayerDeadEvent.Add(this, &VehicleSpawnerPanel::VehicleSpawnerHide);
}

void VehicleSpawnerPanel::OnInteraction(GameCore::InteractiveCollider& zone, int) {
    if (zone._interactive == Interactive::vehicleSpawner || zone._interactive == Interactive::HelicopterSpawner) {
        VehicleSpawnerShow(zone);
    }
}

void VehicleSpawnerPanel::VehicleSpawnerShow(GameCore::InteractiveCollider& spawner) {
    // The stored collider doubles as the mark that the list is open. A second interaction is
    // ignored, as it would add all the entries again.
    if (currentInterActiveCollider) {
        return;
    }
    currentInterActiveCollider = spawner;
    const bool forHelicopters = spawner._interactive == Interactive::HelicopterSpawner;
    const Item::ItemManagement& catalogue = Item::ItemManagement::Get();
    title->SetText(Text(forHelicopters ? "callHelicopter" : "callVeh"));
    noHelicopterInfo->SetActive(OwnedFor(forHelicopters).empty());
    for (const Item::VehicleItemVariables& owned : OwnedFor(forHelicopters)) {
        // An owned id that the catalogue does not know gets no entry. The empty notice above goes
        // by the owned list alone, so it stays hidden in that case.
        if (const VehicleItem* vehicle =
                Item::FindById(forHelicopters ? catalogue.helicopters : catalogue.landVehicles, owned.id)) {
            Instantiate(vehiclePrefab, {.parent = Content}).Get<VehicleSpawnerEntry>()->SetupEntry(*vehicle, *this);
        }
    }
    canvas->SetActive(true);
}

void VehicleSpawnerPanel::VehicleSpawnerHide() {
    // Does nothing when the list is closed, so death and each way out of an order can call it
    // freely. The entries are destroyed because the next opening builds them anew, perhaps for the
    // other kind of vehicle.
    if (currentInterActiveCollider) {
        currentInterActiveCollider = nullptr;
        canvas->SetActive(false);
        Content->DestroyChildren();
    }
}

void VehicleSpawnerPanel::SpawnVehicleRequest(const VehicleItem& vehicle) {
    const UserData& user = *UserData::Instance();
    const std::vector<Item::VehicleItemVariables>& vehicles = OwnedFor(vehicle.IsHelicopter());
    // The record is searched again at the click, both to confirm that the player owns the vehicle
    // and to get the skin and flag model that he chose for it.
    const auto owned = std::ranges::find(vehicles, vehicle.id, &Item::VehicleItemVariables::id);
    if (!currentInterActiveCollider || owned == vehicles.end()) {
        VehicleSpawnerHide();
        return;
    }
    // A player may have one vehicle in the match at a time, so a second order is refused here and
    // nothing is sent.
    if (VehicleBehaviour::OwnedBy(user.GetUserId())) {
        playerBehaviour->SendPlayerNotification(Text("vehicleRequestErr"), PlayerNotificationType::negative);
        refused.Call();
    } else {
        // The order names the place by its index among its siblings, so the arrangement of the
        // places under their parent is part of the message.
        const Ref<Entity> place = currentInterActiveCollider->vehSpawnManager;
        const auto park = place->Get<GameManagement::VehicleParkManager>();
        // No order is sent while the park is full, because the player is then told so. If a place became free in that
        // moment, the order would still bring him a vehicle.
        if (!park->IsFull()) {
            Networking::MultiplayerManager::SpawnVehicleRequestEvent(vehicle.id, vehicle.type, place->SiblingIndex(),
                                                                     {.owner = user.GetUserId(),
                                                                      .skinId = owned->skin,
                                                                      .flagIndex = user.GetCountryFlag(),
                                                                      .flagModel = owned->flagModel});
        }
        // Stopping the earlier wait leaves one notice for the latest order instead of two. The
        // wait is started for a full park too, because it then ends at once and tells the player
        // so.
        announcing.Stop();
        announcing = Start(AnnounceArrival(park));
    }
    // Comes last because hiding clears the collider from which the place was read.
    VehicleSpawnerHide();
}

/// Waits until the vehicle has come, because the master sends no reply. If the player has ordered two in a row, the
/// first may be the one that comes, so the notice names the vehicle that has arrived.
Task<> VehicleSpawnerPanel::AnnounceArrival(Ref<GameManagement::VehicleParkManager> park) {
    const std::string userId = UserData::Instance()->GetUserId();
    const double giveUp = Time::Now() + ArrivalSeconds;
    // The wait ends at the first of three events: the player has a vehicle, the park is full, or
    // the time is up.
    while (!VehicleBehaviour::OwnedBy(userId) && !park->IsFull() && Time::Now() < giveUp) {
        co_await NextFrame();
    }
    // Arrival is tested before the full park, because the player's own vehicle may have taken the
    // last place. That is a success, although `IsFull` is true.
    if (const Ref<VehicleBehaviour> arrived = VehicleBehaviour::OwnedBy(userId)) {
        const VehicleItem& vehicle = *arrived->vehicleAbilities;
        const char* place = vehicle.IsHelicopter() ? "helicopterSpawnedInfo" : "vehicleSpawnedInfo";
        playerBehaviour->SendPlayerNotification(Announcement(vehicle, place), PlayerNotificationType::info);
    } else {
        playerBehaviour->SendPlayerNotification(Text(park->IsFull() ? "parkFull" : "sww"),
                                                PlayerNotificationType::negative);
    }
}

// ---- Managing the vehicle

Ref<VehicleBehaviour> VehicleManagerPanel::GetCurrentVehicle() const {
    return VehicleBehaviour::OwnedBy(playerBehaviour->userId);
}

void VehicleManagerPanel::Open() {
    // The contents are refreshed before the panel appears, so it does not open with the state of
    // an earlier vehicle.
    ShowStatus();
    vehicleManagementMain->SetActive(true);
}

void VehicleManagerPanel::OnClickVehicleControllerButton() {
    vehicleManagementMain->IsActiveSelf() ? CloseVehicleControllerPanel() : Open();
}

void VehicleManagerPanel::CloseVehicleControllerPanel() {
    vehicleManagementMain->SetActive(false);
}

void VehicleManagerPanel::ShowStatus() {
    const Ref<VehicleBehaviour> vehicle = GetCurrentVehicle();
    // Each refresh also withdraws the question about sending the vehicle back. Whoever wants to
    // show it must do so after this call.
    returnVehPanel->SetActive(false);
    vehManagerNoVehiclePanel->SetActive(!vehicle);
    vehManagerVehiclePanel->SetActive(static_cast<bool>(vehicle));
    if (vehicle) {
        const VehicleItem& item = *vehicle->vehicleAbilities;
        vehManagerVehicleIcon->SetPicture(IconOf(item));
        vehManagerVehicleName->SetText(Text(item.nameRef));
        // The door state is cast to the selection's number here and back again in
        // `OnChangeDoorState`, so the order of the options must match the values of the enum.
        vehManagerDoorSelection->SetCustomValue(static_cast<int>(vehicle->doorState));
    }
}

void VehicleManagerPanel::OnClickReturnVehicleButton() {
    ShowStatus();
    // The refresh has just hidden the question. It appears again only if there is still a vehicle
    // to send back.
    returnVehPanel->SetActive(static_cast<bool>(GetCurrentVehicle()));
}

void VehicleManagerPanel::OnClickReturnVehConfirm() {
    const Ref<VehicleBehaviour> vehicle = GetCurrentVehicle();
    // This closes the question whatever follows, and shows the page without a vehicle if it has
    // gone in the meantime.
    ShowStatus();
    if (!vehicle) {
        return;
    }
    // A vehicle with anyone inside is not sent back. The panel stays open, so the player can try
    // again once it is empty.
    if (vehicle->AnyoneInVehicle()) {
        playerBehaviour->SendPlayerNotification(Text("returnVehErr"), PlayerNotificationType::negative);
        return;
    }
    vehicle->OnReturnVehicleRequest(playerBehaviour->userId);
    CloseVehicleControllerPanel();
    playerBehaviour->SendPlayerNotification(Announcement(*vehicle->vehicleAbilities, "vehicleSendBackInfo"),
                                            PlayerNotificationType::info);
}

void VehicleManagerPanel::OnChangeDoorState(int state) {
    const Ref<VehicleBehaviour> vehicle = GetCurrentVehicle();
    if (!vehicle) {
        // The vehicle went away while the panel was open, so the panel switches to the page
        // without one instead of sending a request.
        ShowStatus();
        return;
    }
    vehManagerDoorSelection->SetProgression(true);
    vehicle->OnChangeDoorSettings(playerBehaviour->userId, static_cast<Vehicle::DoorState>(state));
    // The progress mark is lifted by time alone, 1.5 s after the change, and not by an answer from
    // the vehicle.
    After(DoorChangeSeconds, [this] { vehManagerDoorSelection->SetProgression(false); });
}

}  // namespace Kestrum::Morvask2::UI
