#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/math.h"
#include "engine/core/signal.h"
#include "engine/physics/contacts.h"
#include "game/match/combat/vulnerable.h"
#include "game/match/vehicles/vehicle_records.h"
#include "online/replication/network_view.h"
#include "rules/item_kinds.h"

namespace Kestrum::Morvask2 {
namespace GameManagement {
class GameController;
}
namespace Item {
struct VehicleItem;
}
namespace Player {
class PlayerBehaviour;
}
}  // namespace Kestrum::Morvask2

namespace Kestrum::Morvask2::Vehicle {

inline constexpr const char* VehicleTag = "Vehicle";

enum class DoorState { Open, FriendsOnly, Locked };

/// Whom a vehicle belongs to and how it looks. As creation data: string user id, int skin, int server time in ms, int
/// country flag, int flag model.
struct VehicleOrder {
    std::string owner;
    int skinId = 0;
    int spawnTime = 0;
    int flagIndex = 0;
    int flagModel = 0;
};

/// A vehicle, on the root of its tree. It is an object of the room, which the master creates for a player, its `owner`.
/// The client that controls its network view simulates it and keeps its armour; the others mirror it from its stream.
/// Its remote calls are in `vehicle_calls.h`.
///
/// "The owner's copy" is always the one on the controlling client, even if the vehicle belongs to another player.
///
/// Each aspect has a source file of its own, vehicle_behaviour_<aspect>.cpp.
class VehicleBehaviour final : public Vulnerable, public Online::CreationListener, public ContactListener {
public:
    // ---- Set by content
    const Item::VehicleItem* vehicleAbilities = nullptr;  ///< Its entry in the catalogue.
    Bounds hull;                                          ///< in its own space
    float repairTime = 10;                                ///< s for a whole repair
    VehicleCompoments compoments;
    VehicleParts parts;
    VehicleSeats seats;
    VehicleIK vehicleIk;
    VehicleRenderer vehicleRenderer;
    VehicleMultiplayerParameters onlineVehicle;

    // ---- Who it is
    std::string owner;  ///< The user id of the player who ordered the vehicle; empty once it has exploded.
    int spawnTime = -1;
    DoorState doorState = DoorState::Open;
    bool hasDoorOrder = false;  ///< The owner's order for the doors has arrived, and the stream no longer counts.

    bool IsMine() const { return onlineVehicle.pw->IsMine(); }
    int Id() const { return onlineVehicle.pw->Id(); }
    Item::VehicleType Type() const;
    /// The vehicle of that view id, or empty.
    static Ref<VehicleBehaviour> Find(int id);
    /// The vehicle that a player has in the match, or empty.
    static Ref<VehicleBehaviour> OwnedBy(std::string_view userId);
    /// Whether a reported shot is the sender's own and starts near this copy of the vehicle. The shot starts at the
    /// sender's copy, which may be some way ahead of this one.
    bool MayHaveFired(int ownerId, Vec3 start, const Online::MessageInfo& info) const;

    // ---- What happens to every copy
    Signal<> VehicleIsDamaged;  ///< The armour has fallen below `DamageLimit()`, or has risen above it again.
    Signal<> VehicleIsExpoleded;
    Signal<> EngineStartEvent;
    Signal<> EngineStopEvent;
    Signal<> MainLightButtonEvent;
    Signal<> ArmourRose;
    Signal<> DoorEvent;  ///< Somebody gets in or out.

    // ---- Requests, which the driver's controls raise
    Signal<> VehicleLightRequest;
    Signal<int> VehicleSignalEvent;  ///< 1 left, 2 right, 3 both
    Signal<> HandbreakeEvent;
    Signal<> HornEvent;
    Signal<> EngineChangeStateEvent;  ///< Switches a helicopter's engine. Other engines start by themselves.

    // ---- Armour
    bool IsDamaged() const { return isDamaged; }
    bool IsExploded() const { return isExploded; }
    /// Whether this copy has just received its first state. Then a new player must neither hear nor feel what happened
    /// before.
    bool IsInitialSync() const;
    bool EngineIsRunning() const { return engineIsRunning; }
    float CurrentArmor() const { return _currentArmor; }
    float MaxArmor() const;
    float DamageLimit() const;

    /// Changes the armour, on the controlling client only. Mirrors take it from the stream.
    void AddArmor(float amount);
    /// Damages the vehicle as a collision does. `speed` is in m/s.
    void ImpactVehicle(float speed);
    /// Does one step of a repair, at most twice a second, as long as a repair zone calls this.
    void RepairVehicleRequest();
    /// Refills the weapons of a helicopter. Other vehicles get no new ammunition.
    void RequestRefreshAmmo();
    /// Gives a mirror the armour that came with the stream.
    void UpdateCurrentArmor(float amount);

    int BulletMark() const override;
    Harm TakeBullet(const PlayerBullet& bullet, const Entity& zone) override;
    void TakeEnemyBullet(float damage, const Entity& zone, Entity& enemy) override;
    void UpdateBlastDamage(const Blast& blast, const Collider& zone, float& damage) const override;
    void TakeBlast(float damage, const Shooter& shooter) override;

    /// `state` tells whether the local driver looks out of his own seat.
    void OnChangeFPSViewState(bool state);
    bool isSeenFromWithin = false;  ///< The local player looks out of a seat or through a sight.

    // ---- Seats
    /// Handles the local soldier's request for the driver's seat (0) or for any other (1).
    void VehicleEnterRequest(int seatNo, Player::PlayerBehaviour& player);
    /// Whether the doors are shut to the local player's soldier.
    bool IsBarredTo(const Player::PlayerBehaviour& player) const;
    /// Whether the doors have been locked to that soldier for so long that he can't still be on his way in.
    bool IsLockedTo(const Player::PlayerBehaviour& player) const;
    bool IsSeatFull(int seat) const;
    /// The parent of a body that sits there; empty if the vehicle has no such seat.
    Ref<Entity> SeatPoint(int seat) const;
    /// The gun that is operated from that seat, or empty.
    Ref<VehicleWeaponBehaviour> WeaponOf(int seat) const;
    /// The next free passenger seat, or -1.
    int OtherPassangerSeat(int currentSeat) const;
    /// The next free seat for a soldier who gets in and does not want to drive, or -1.
    int FreeSeat() const;
    int OtherStretcher(int currentSeat) const;
    int OtherGunnerSeat(int currentSeat) const;
    bool IsStretcher(int seat) const;
    bool AnyoneInVehicle() const;
    /// Who sits there, or empty.
    Ref<Player::PlayerBehaviour> Occupant(int seat) const;
    static Ref<Player::PlayerBehaviour> OccupantOf(const Entity& seatPoint);
    /// Gives control of `view` to a player who asks for it and sits at the controls. Of several, the one who has sat
    /// there longest gets it. A player who has control and sits there keeps it. While nobody sits there, the vehicle's
    /// owner may have it, too.
    void LendControls(Online::NetworkView& view, const Entity& seatPoint, const Online::PlayerRef& requester) const;
    /// Where to stand after leaving a seat: its own exit, or the next that is free, or else on top.
    Pose GetExitPosition(int seat) const;
    /// Whether a soldier who stands there would drown: on the spot, at the foot of a steep bank, or because others who
    /// get out push him over the edge.
    static bool IsAtDeepWater(Vec3 feet, const Entity* vehicle = nullptr);
    /// Whether a soldier would drown at every exit.
    bool IsSurroundedByDeepWater() const;

    // ---- The owner's orders
    /// On the master: removes the vehicle once it is empty and its owner has left the room.
    void CheckOwnerInGame();
    /// Removes the vehicle, unless somebody sits in it.
    void OnReturnVehicleRequest(const std::string& requestOwner);
    void OnChangeDoorSettings(const std::string& reqOwner, DoorState state);

    void OnCreate() override;
    void OnNetworkCreate(const Online::RelayArray& data, const Online::MessageInfo& info) override;
    void OnStart() override;
    void OnUpdate() override;
    void OnFixedUpdate() override;
    void OnCollisionStart(const Collision& collision) override;
    void OnTriggerEnter(Collider& other) override;
    void OnDestroy() override;

private:
    // Identity
    void SetClanIconData();
    void ReturnVehicle(const std::string& reqOwner, Online::MessageInfo info);
    void ChangeDoorState(const std::string& reqOwner, int doorIndex, Online::MessageInfo info);

    // Armour
    void SetCurrentArmor(float amount);
    void CheckArmorStatus();
    void HitBulletVehicle(float hitDamage, Online::MessageInfo info);
    void HitRawDamage(float damage);
    void VehicleExploded();
    void HurtLocalSoldier();
    void SetVehicleExpolisionTexture();
    void DestroyVehicle();

    // Running over
    struct Casualty {
        Ref<Vulnerable> figure;
        double until = 0;  ///< game time until which the vehicle does not strike the figure again
    };
    void RunOver(Player::PlayerBehaviour& driver);
    std::vector<Casualty> casualties;

    // Seats
    void VehicleEnterAccept(int seatNo, Player::PlayerBehaviour& player);
    int FirstPassengerSeat(int from, int end, int except) const;
    void UpdateEngine();
    void KeepTimeOfLock();
    void EjectLatecomer(const Online::MessageInfo& lock);
    void SettleSharedSeat();

    Ref<GameManagement::GameController> gameController;
    float _currentArmor = 0;
    bool isDamaged = false;
    bool isExploded = false;
    bool engineIsRunning = false;
    double openUntil = 0;         ///< game time when the doors were last open, plus time without a connection since
    double nextTimeToRepair = 0;  ///< game time
    float sharedSeconds = 0;      ///< how long somebody with more right to the local player's seat has shared it
};

}  // namespace Kestrum::Morvask2::Vehicle
