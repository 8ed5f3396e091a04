#include "game/match/vehicles/vehicle_behaviour.h"

#include "engine/scene/scene.h"
#include "game/match/mode/match_controller.h"
#include "game/match/soldier/game_controller.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/vehicles/soldier_seat.h"
#include "game/match/vehicles/vehicle_calls.h"
#include "game/match/vehicles/vehicle_drive.h"
#include "game/match/vehicles/vehicle_variable_view.h"
#include "game/services/character/vehicle_visual_manager.h"
#include "online/replication/relay_service.h"
#include "rules/catalogue.h"

namespace Kestrum::Morvask2::Vehicle {

using GameManagement::GameController;
using Online::Relay;
using Player::PlayerBehaviour;

namespace {

constexpr double FirstOwnerCheck = 1;  ///< s after its start
constexpr double OwnerCheckInterval = 10;

bool UserInGame(std::string_view userId) {
    const auto room = Relay().CurrentRoom();
    return room && room->FindUser(userId);
}

/// Whether an order comes from the player whom it names.
bool IsFrom(const Online::PlayerRef& sender, std::string_view userId) {
    return sender && sender->userId == userId;
}

}  // namespace

void VehicleBehaviour::OnCreate() {
    gameController = GameController::Instance();
    _currentArmor = MaxArmor();

    Online::NetworkView& view = *onlineVehicle.pw;
    view.Register(VehicleCalls::HitBulletVehicle, this, &VehicleBehaviour::HitBulletVehicle);
    view.Register(VehicleCalls::HitRawDamage, this, &VehicleBehaviour::HitRawDamage);
    view.Register(VehicleCalls::ReturnVehicle, this, &VehicleBehaviour::ReturnVehicle);
    view.Register(VehicleCalls::ChangeDoorState, this, &VehicleBehaviour::ChangeDoorState);
    view.ownershipRequested.Add(this, [this, &view](const Online::PlayerRef& requester) {
        LendControls(view, *SeatPoint(SoldierSeat::Driver), requester);
    });
}

void VehicleBehaviour::OnNetworkCreate(const Online::RelayArray& data, const Online::MessageInfo&) {
    VehicleOrder order;
    if (!Online::Unpack(data, order.owner, order.skinId, order.spawnTime, order.flagIndex, order.flagModel)) {
        Log::Warning("A vehicle was created with faulty data and belongs to nobody.");
        return;
    }
    owner = order.owner;
    spawnTime = order.spawnTime;
    VehicleVisualManager& looks = *vehicleRenderer.vehicleVisualManager;
    looks.SetSkin(order.skinId);
    looks.SetFlag(order.flagIndex);
    looks.SetFlagModel(order.flagModel);
}

void VehicleBehaviour::OnStart() {
    HandbreakeEvent.Add(this, [this] { compoments.drive->ToggleHandbrake(); });
    SetClanIconData();
    Every(FirstOwnerCheck, OwnerCheckInterval, [this] { CheckOwnerInGame(); });
}

void VehicleBehaviour::OnUpdate() {
    UpdateEngine();
    SettleSharedSeat();
    KeepTimeOfLock();
    if (!IsSeatFull(SoldierSeat::Driver)) {
        compoments.drive->ReleaseControls();
    }
}

/// Remembers when the doors were last open. While the connection is down, this time moves on, because this client may
/// hear late of soldiers who got in just before the doors were locked.
void VehicleBehaviour::KeepTimeOfLock() {
    if (doorState != DoorState::Locked) {
        openUntil = Time::Now();
    } else if (Relay().HasStaleStates()) {
        openUntil += Time::Delta();
    }
}

/// Lets everybody get out, or they would be destroyed with the vehicle.
void VehicleBehaviour::OnDestroy() {
    for (const Ref<SoldierSeat>& passenger : SoldierSeat::AllIn(*this)) {
        passenger->LeaveAtOnce();
    }
}

Item::VehicleType VehicleBehaviour::Type() const {
    return vehicleAbilities->type;
}

Ref<VehicleBehaviour> VehicleBehaviour::Find(int id) {
    const Ref<Online::NetworkView> view = Relay().FindView(id);
    return view ? view->GetEntity().Get<VehicleBehaviour>() : nullptr;
}

Ref<VehicleBehaviour> VehicleBehaviour::OwnedBy(std::string_view userId) {
    const auto all = FindComponents<VehicleBehaviour>();
    const auto found =
        std::ranges::find(all, userId, [](const auto& vehicle) { return std::string_view(vehicle->owner); });
    return found == all.end() ? nullptr : *found;
}

bool VehicleBehaviour::MayHaveFired(int ownerId, Vec3 start, const Online::MessageInfo& info) const {
    constexpr float FarthestStart = 150;  // m; after a network pause, a fast helicopter's mirror may be this far off
    return info.sender && GameController::Instance()->GetViewIdWithActorNumber(info.sender->actor) == ownerId &&
           glm::distance(start, GetEntity().Position()) < FarthestStart;
}

// ---- Identity

/// Shows the clan badge of the vehicle's owner, as soon as his soldier has it.
void VehicleBehaviour::SetClanIconData() {
    VehicleVisualManager& looks = *vehicleRenderer.vehicleVisualManager;
    const Ref<PlayerBehaviour> soldier = gameController ? gameController->GetPlayerBehaviourWithUserID(owner) : nullptr;
    const bool hasBadge = soldier && soldier->ClanIconData;
    looks.SetActiveClanbadge(hasBadge);
    if (hasBadge) {
        looks.SetClanBadge(*soldier->ClanIconData);
    }
}

/// Hides parts of the hull from its driver. They are bones of its mesh, so they shrink to a point.
void VehicleBehaviour::OnChangeFPSViewState(bool state) {
    for (const Ref<Entity>& part : vehicleRenderer.HidePartsInFPS) {
        part->SetLocalScale(Vec3(state ? 0.0f : 1.0f));
    }
}

/// On the master: removes an empty vehicle whose owner has left the room. Every client also renews the clan badge,
/// because the owner's badge may arrive after the vehicle.
void VehicleBehaviour::CheckOwnerInGame() {
    SetClanIconData();
    if (Relay().IsMaster() && !isExploded && !AnyoneInVehicle() && !UserInGame(owner)) {
        OnReturnVehicleRequest(owner);
    }
}

void VehicleBehaviour::OnReturnVehicleRequest(const std::string& requestOwner) {
    onlineVehicle.pw->Call(VehicleCalls::ReturnVehicle, Online::Target::All, requestOwner);
}

/// If the client that controls the vehicle does not remove it, the master does so after a while.
void VehicleBehaviour::ReturnVehicle(const std::string& reqOwner, Online::MessageInfo info) {
    constexpr double ControllersTime = 2;  // s
    const bool isAllowed = IsFrom(info.sender, reqOwner) || (info.sender && info.sender->isMaster);
    const auto sendBack = [this, reqOwner] {
        if (reqOwner == owner && !AnyoneInVehicle()) {
            onlineVehicle.pw->DestroyObject();
        }
    };
    if (isAllowed && IsMine()) {
        sendBack();
    } else if (isAllowed && Relay().IsMaster()) {
        After(ControllersTime, sendBack);
    }
}

/// Every copy, the owner's too, obeys the order when the relay delivers it. While the owner has no connection, a friend
/// may still get in.
void VehicleBehaviour::OnChangeDoorSettings(const std::string& reqOwner, DoorState state) {
    onlineVehicle.pw->Call(VehicleCalls::ChangeDoorState, Online::Target::AllViaServer, reqOwner,
                           static_cast<int>(state));
}

/// Sets the doors on every copy. From then on, the copies ignore the doors' state in the stream. Otherwise, while
/// another client takes control of the vehicle, a late message of the previous one could undo the order.
void VehicleBehaviour::ChangeDoorState(const std::string& reqOwner, int doorIndex, Online::MessageInfo info) {
    const bool isState = doorIndex >= 0 && doorIndex <= static_cast<int>(DoorState::Locked);
    if (isState && reqOwner == owner && IsFrom(info.sender, reqOwner)) {
        doorState = static_cast<DoorState>(doorIndex);
        hasDoorOrder = true;
        EjectLatecomer(info);
    }
}

}  // namespace Kestrum::Morvask2::Vehicle
