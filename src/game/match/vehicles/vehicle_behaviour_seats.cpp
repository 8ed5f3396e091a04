// Who may get in, where they sit, and where they get out.

#include "engine/physics/physics.h"
#include "engine/physics/room_to_stand.h"
#include "engine/scene/scene.h"
#include "game/match/combat/shot_layers.h"
#include "game/match/soldier/behaviour_helper.h"
#include "game/match/soldier/game_controller.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/vehicles/seat_periods.h"
#include "game/match/vehicles/soldier_seat.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/vehicles/vehicle_drive.h"
#include "game/match/vehicles/vehicle_weapon_behaviour.h"
#include "game/match/world/water_surface.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/gateway/friends_gateway.h"
#include "online/replication/relay_service.h"
#include "rules/catalogue.h"

namespace Kestrum::Morvask2::Vehicle {

using Player::PlayerBehaviour;

namespace {

constexpr int FirstPassenger = 2;
constexpr int NoSeat = -1;

/// The room that a standing soldier takes up at an exit.
constexpr float BodyRadius = 0.35f;  // m
constexpr float BodyHeight = 1.8f;

/// Whether no thin wall stands between the hull and an exit.
bool IsOpenWay(const Entity& vehicle, Vec3 feet) {
    constexpr float ChestHeight = 1.2f;  // m
    const Vec3 side = vehicle.InverseTransformPoint(feet);
    const Vec3 inside = vehicle.TransformPoint({0, side.y, side.z});
    const Ray way{inside + Axis::Up * ChestHeight, feet - inside};
    return !Physics::Raycast(way, glm::distance(feet, inside), {.layers = SceneryLayers, .ignore = &vehicle});
}

bool HasRoomToStand(Vec3 feet) {
    constexpr float Clearance = 0.1f;  // m above the ground
    return !Physics::IsOccupied(RoomToStand(feet, BodyRadius, BodyHeight, Clearance), {.layers = SceneryLayers});
}

std::vector<Ref<SoldierSeat>> OccupantsOf(const Entity& seatPoint) {
    std::vector<Ref<SoldierSeat>> occupants;
    for (const Entity& body : seatPoint.Children()) {
        if (const auto helper = body.Get<Player::BehaviourHelper>()) {
            occupants.push_back(SoldierSeat::Of(*helper->playerBehaviour));
        }
    }
    return occupants;
}

}  // namespace

void VehicleBehaviour::VehicleEnterRequest(int seatNo, PlayerBehaviour& player) {
    if (isExploded) {
        return;
    }
    const SoldierSeat& seat = SoldierSeat::Of(player);
    if (IsBarredTo(player)) {
        seat.Refuse("lockVehInfo");
        // The vehicle's owner may have accepted this player as a friend since. Nobody tells the player, so the list is
        // renewed for his next try.
        Start(DBManager::Instance()->friends->RenewFriendIds());
    } else if (seatNo == SoldierSeat::Driver && IsSeatFull(SoldierSeat::Driver)) {
        seat.Refuse("driverSeatFull");
    } else if (seatNo == SoldierSeat::Driver) {
        VehicleEnterAccept(seatNo, player);
    } else if (const int free = FreeSeat(); free != NoSeat) {
        VehicleEnterAccept(free, player);
    } else {
        // Nobody can get in at a gun, but the commander can change to it.
        seat.Refuse(OtherGunnerSeat(NoSeat) != NoSeat ? "gunSeatFree" : "noFreeSeat");
    }
}

void VehicleBehaviour::VehicleEnterAccept(int seatNo, PlayerBehaviour& player) {
    SoldierSeat::Of(player).AcceptVehicleEnter(seatNo, *this);
}

bool VehicleBehaviour::IsBarredTo(const PlayerBehaviour& player) const {
    const bool isBarred = doorState == DoorState::Locked ||
                          (doorState == DoorState::FriendsOnly && !DBManager::Instance()->friends->IsFriend(owner));
    return player.userId != owner && isBarred;
}

bool VehicleBehaviour::IsLockedTo(const PlayerBehaviour& player) const {
    return doorState == DoorState::Locked && player.userId != owner && Time::Now() - openUntil > SeatPeriods::Answer;
}

bool VehicleBehaviour::IsSeatFull(int seat) const {
    return SeatPoint(seat)->ChildCount() > 0;
}

Ref<Entity> VehicleBehaviour::SeatPoint(int seat) const {
    if (const Ref<VehicleWeaponBehaviour> weapon = WeaponOf(seat)) {
        return weapon->seatTransform;
    }
    return seat >= 0 && seat < std::ssize(seats.seat) ? seats.seat[seat] : nullptr;
}

Ref<VehicleWeaponBehaviour> VehicleBehaviour::WeaponOf(int seat) const {
    if (seat < VehicleSeats::FirstGunner) {  // Checked before subtracting, because a peer may stream the lowest int.
        return nullptr;
    }
    const int index = seat - VehicleSeats::FirstGunner;
    return index < std::ssize(seats.weaponBehaviours) ? seats.weaponBehaviours[index] : nullptr;
}

int VehicleBehaviour::FirstPassengerSeat(int from, int end, int except) const {
    for (int seat = from; seat < end; ++seat) {
        if (seat != except && !IsSeatFull(seat)) {
            return seat;
        }
    }
    return NoSeat;
}

int VehicleBehaviour::FreeSeat() const {
    return FirstPassengerSeat(SoldierSeat::Commander, std::ssize(seats.seat), NoSeat);
}

int VehicleBehaviour::OtherPassangerSeat(int currentSeat) const {
    return FirstPassengerSeat(FirstPassenger, static_cast<int>(seats.seat.size()) - vehicleAbilities->stretcher,
                              currentSeat);
}

int VehicleBehaviour::OtherStretcher(int currentSeat) const {
    const int count = static_cast<int>(seats.seat.size());
    return FirstPassengerSeat(count - vehicleAbilities->stretcher, count, currentSeat);
}

int VehicleBehaviour::OtherGunnerSeat(int currentSeat) const {
    return FirstPassengerSeat(VehicleSeats::FirstGunner,
                              VehicleSeats::FirstGunner + static_cast<int>(seats.weaponBehaviours.size()), currentSeat);
}

bool VehicleBehaviour::IsStretcher(int seat) const {
    const int count = static_cast<int>(seats.seat.size());
    return seat >= count - vehicleAbilities->stretcher && seat < count;
}

bool VehicleBehaviour::AnyoneInVehicle() const {
    return std::ranges::any_of(seats.seat, [](const Ref<Entity>& seat) { return seat->ChildCount() > 0; }) ||
           std::ranges::any_of(seats.weaponBehaviours,
                               [](const auto& weapon) { return weapon->seatTransform->ChildCount() > 0; });
}

Ref<PlayerBehaviour> VehicleBehaviour::Occupant(int seat) const {
    return OccupantOf(*SeatPoint(seat));
}

Ref<PlayerBehaviour> VehicleBehaviour::OccupantOf(const Entity& seatPoint) {
    const Ref<Entity> body = seatPoint.Child(0);
    const auto helper = body ? body->Get<Player::BehaviourHelper>() : nullptr;
    return helper ? helper->playerBehaviour : nullptr;
}

void VehicleBehaviour::LendControls(Online::NetworkView& view, const Entity& seatPoint,
                                    const Online::PlayerRef& requester) const {
    const std::vector<Ref<SoldierSeat>> occupants = OccupantsOf(seatPoint);
    const auto isServing = [&](const Ref<SoldierSeat>& seat) { return seat->Player() == view.Controller(); };
    if (isExploded || !requester || std::ranges::any_of(occupants, isServing)) {
        return;
    }
    const auto first = std::ranges::min_element(occupants, {}, &SoldierSeat::SeatedSince);
    const bool isFirst = first != occupants.end() && (*first)->Player() == requester;
    // The master decides in place of a controller that should have answered by now.
    const bool mayDecide =
        view.IsMine() || (isFirst && Time::Now() - (*first)->SeatedSince() > SeatPeriods::Propagation);
    if (mayDecide && (isFirst || (occupants.empty() && requester->userId == owner))) {
        view.TransferOwnership(requester);
    }
}

Pose VehicleBehaviour::GetExitPosition(int seat) const {
    constexpr float Aside = 0.05f;  // m
    const int count = static_cast<int>(seats.exitPosition.size());
    const int beside = seat >= VehicleSeats::FirstGunner ? SoldierSeat::Driver : seat;
    // A peer may stream a seat that does not exist.
    const int own = beside >= 0 && beside < count ? beside : Dice().Int(0, count - 1);
    // If two soldiers get out at the same place, physics pushes them apart. With this shift it pushes them along the
    // hull, and not against it.
    const Vec3 aside = GetEntity().Forward() * Dice().Float(-Aside, Aside);
    for (int tried = 0; tried < count; ++tried) {
        const Entity& exit = *seats.exitPosition[(own + tried) % count];
        const Vec3 feet = exit.Position() + aside;
        if (HasRoomToStand(feet) && IsOpenWay(GetEntity(), feet) && !IsAtDeepWater(feet, &GetEntity())) {
            return {feet, LookRotation(Flat(exit.Forward()))};
        }
    }
    const Vec3 above = GetEntity().Position() + Axis::Up * hull.max.y;
    return {above + aside, LookRotation(Flat(GetEntity().Forward()))};
}

bool VehicleBehaviour::IsAtDeepWater(Vec3 feet, const Entity* vehicle) {
    constexpr float Depth = 30;  // m
    constexpr float Push = 2 * BodyRadius;
    constexpr float LeastFoothold = 0.64f;  // the normal's y of the steepest bank on which he does not slide down
    constexpr float Step = 0.5f;            // m
    constexpr int MostSteps = 10;
    const Ref<World::WaterSurface> water = FindComponent<World::WaterSurface>();
    const auto groundBelow = [&](Vec3 place) {
        const Ray down{place + Axis::Up * BodyHeight, -Axis::Up};
        return Physics::Raycast(down, Depth, {.layers = SceneryLayers, .ignore = vehicle});
    };
    const auto isDeep = [&](Vec3 beside) {
        auto ground = groundBelow(feet + beside);
        for (int step = 0; step < MostSteps && ground && ground->normal.y < LeastFoothold; ++step) {
            ground = groundBelow(ground->point + Normalized(Flat(ground->normal)) * Step);
        }
        return ground && water->IsTooDeep(ground->point);
    };
    const Vec3 sides[] = {{}, Axis::Right, -Axis::Right, Axis::Forward, -Axis::Forward};
    return water && std::ranges::any_of(sides, [&](Vec3 side) { return isDeep(side * Push); });
}

bool VehicleBehaviour::IsSurroundedByDeepWater() const {
    return std::ranges::all_of(
        seats.exitPosition, [this](const Ref<Entity>& exit) { return IsAtDeepWater(exit->Position(), &GetEntity()); });
}

/// A tank's engine runs for any of its crew.
void VehicleBehaviour::UpdateEngine() {
    const bool needsAnyone = vehicleAbilities->vehicleClass == Item::VehicleClass::MBT ||
                             vehicleAbilities->vehicleClass == Item::VehicleClass::SPH;
    const bool runs = needsAnyone ? AnyoneInVehicle() : IsSeatFull(SoldierSeat::Driver);
    if (std::exchange(engineIsRunning, runs) == runs) {
        return;
    }
    if (!runs) {
        EngineStopEvent.Call();
    } else if (std::ranges::any_of(SoldierSeat::AllIn(*this), &SoldierSeat::WasSeenGettingIn)) {
        EngineStartEvent.Call();  // If nobody was seen getting in, the engine ran before this player joined.
    }
}

/// Puts out the local soldier if he got in without knowing that the vehicle was locked, because his connection was
/// down. He sits there on this client only, since the others no longer let him in.
void VehicleBehaviour::EjectLatecomer(const Online::MessageInfo& lock) {
    const Ref<PlayerBehaviour> soldier = gameController ? gameController->LocalPlayerBehaviour() : nullptr;
    const bool isLate = Online::Relay().ServerSeconds() - lock.sendTime > SeatPeriods::Propagation;
    if (!soldier || !isLate || doorState != DoorState::Locked || soldier->userId == owner) {
        return;
    }
    SoldierSeat& seat = SoldierSeat::Of(*soldier);
    if (seat.CurrentVehicleBehaviour().Get() == this &&
        Time::Now() - seat.SeatedSince() < SeatPeriods::LongestInterruption) {
        seat.LeaveAtOnce();
        seat.Refuse("lockVehInfo");
    }
}

/// Settles who keeps a seat that two players have taken at the same moment, or while one of them had no connection. At
/// a wheel or a gun it is the player who has the controls, elsewhere the one who joined the room first. The other gives
/// way.
void VehicleBehaviour::SettleSharedSeat() {
    const Ref<PlayerBehaviour> soldier = gameController ? gameController->LocalPlayerBehaviour() : nullptr;
    if (!soldier || SoldierSeat::Of(*soldier).CurrentVehicleBehaviour().Get() != this) {
        return;
    }
    SoldierSeat& own = SoldierSeat::Of(*soldier);
    const Ref<VehicleWeaponBehaviour> weapon = own.CurrentVehicleWeapon();
    const Ref<Online::NetworkView> controls = weapon ? weapon->pw : own.IsDriver() ? onlineVehicle.pw : nullptr;
    std::vector<Ref<SoldierSeat>> rivals = OccupantsOf(*SeatPoint(own.CurrentSeatNumber()));
    std::erase_if(rivals, [&](const Ref<SoldierSeat>& other) {
        const Online::PlayerRef player = other->Player();
        const bool isHis = controls ? player == controls->Controller() : player && player->actor < own.Player()->actor;
        return other.Get() == &own || !isHis;
    });
    if (FreeSeat() == NoSeat && compoments.drive->ExitRefusal()) {
        rivals.clear();  // Nobody gives way in the air without another free seat.
    }
    sharedSeconds = rivals.empty() ? 0 : sharedSeconds + Time::Delta();
    if (controls ? sharedSeconds > SeatPeriods::Sharing : !rivals.empty() && own.MakesRoom()) {
        sharedSeconds = 0;
        own.GiveUpSeat();
    } else if (controls && !controls->IsMine()) {
        controls->RequestOwnership();
    }
}

}  // namespace Kestrum::Morvask2::Vehicle
