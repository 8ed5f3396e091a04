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

/// Whom a vehicle belongs to and how it looks. As creation data: string user id, int skin, int server stamp, int
/// country flag, int flag model.
struct VehicleOrder {
    std::string owner;
    int skinId = 0;
    int spawnTime = 0;
    int flagIndex = 0;
    int flagModel = 0;
};

/// A vehicle, on the root of its tree: a room object that the master creates for a player. Whoever controls its view
/// simulates it and keeps its armour; the others mirror it from its stream. Its remote calls are in `vehicle_calls.h`.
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
    std::string owner;  ///< The user id of the player who called it; empty once it has exploded.
    int spawnTime = -1;
    DoorState doorState = DoorState::Open;
    bool hasOwnersWord = false;  ///< on the doors. Whoever comes later learns their state from the stream.

    bool IsMine() const { return onlineVehicle.pw->IsMine(); }
    int Id() const { return onlineVehicle.pw->Id(); }
    Item::VehicleType Type() const;
    /// The vehicle of that view id, or empty.
    static Ref<VehicleBehaviour> Find(int id);
    /// The one that a player has in the match, or empty.
    static Ref<VehicleBehaviour> OwnedBy(std::string_view userId);
    /// Whether a shot that somebody tells of is his own and from about here. It starts where he saw it start, as a
    /// mirror may be some metres behind.
    bool MayHaveFired(int ownerId, Vec3 start, const Online::MessageInfo& info) const;

    // ---- What happens to every copy
    Signal<> VehicleIsDamaged;  ///< Armour has fallen below the limit.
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
    Signal<> EngineChangeStateEvent;  ///< A helicopter's engine, which runs only when it is told to.

    // ---- Armour
    bool IsDamaged() const { return isDamaged; }
    bool IsExploded() const { return isExploded; }
    /// Whether this copy is only now taking on what it has long been, so that a newcomer neither hears nor feels it.
    bool WasJustFound() const;
    bool EngineIsRunning() const { return engineIsRunning; }
    float CurrentArmor() const { return _currentArmor; }
    float MaxArmor() const;
    float DamageLimit() const;

    /// On the owner's copy only, as are all changes of the armour but the stream's.
    void AddArmor(float amount);
    /// A collision, by its speed in m/s.
    void ImpactVehicle(float speed);
    /// One step in a repair zone, at most twice a second.
    void RepairVehicleRequest();
    /// Refills what a helicopter's crew fires. Others keep what they came with.
    void RequestRefreshAmmo();
    /// On a mirror, what its owner has.
    void UpdateCurrentArmor(float amount);

    int BulletMark() const override;
    Harm TakeBullet(const PlayerBullet& bullet, const Entity& zone) override;
    void TakeEnemyBullet(float damage, const Entity& zone, Entity& enemy) override;
    void WeighBlast(const Blast& blast, const Collider& zone, float& damage) const override;
    void TakeBlast(float damage, const Shooter& shooter) override;

    /// Whether the local driver looks out of his own seat.
    void OnChangeFPSViewState(bool state);
    bool isSeenFromWithin = false;  ///< by the local player, from any seat or through a sight

    // ---- Seats
    /// For a soldier of this client who asks for the driver's seat (0) or for any other (1).
    void VehicleEnterRequest(int seatNo, Player::PlayerBehaviour& player);
    /// Whether its doors are shut to the local player's soldier.
    bool IsBarredTo(const Player::PlayerBehaviour& player) const;
    /// Whether it has been locked for so long that nobody else can be on his way in.
    bool IsLockedTo(const Player::PlayerBehaviour& player) const;
    bool IsSeatFull(int seat) const;
    /// What a body that sits there hangs below; empty for a seat that it does not have.
    Ref<Entity> SeatPoint(int seat) const;
    /// The gun that is served from that seat, or empty.
    Ref<VehicleWeaponBehaviour> WeaponOf(int seat) const;
    /// The next free one, or -1.
    int OtherPassangerSeat(int currentSeat) const;
    /// The same for one who comes from outside, and does not want to drive.
    int FreeSeat() const;
    int OtherStretcher(int currentSeat) const;
    int OtherGunnerSeat(int currentSeat) const;
    bool IsStretcher(int seat) const;
    bool AnyoneInVehicle() const;
    /// Who sits there, or empty.
    Ref<Player::PlayerBehaviour> Occupant(int seat) const;
    static Ref<Player::PlayerBehaviour> OccupantOf(const Entity& seatPoint);
    /// Gives the controls on `view` to whoever asks and sits at them, or has sat there longest. Who has them and sits
    /// there keeps them. While nobody does, the vehicle's player may have them, too.
    void LendControls(Online::NetworkView& view, const Entity& seatPoint, const Online::PlayerRef& requester) const;
    /// Where to stand after leaving a seat: its own exit, or the next that is free, or else on top.
    Pose GetExitPosition(int seat) const;
    /// Whether whoever stands there would drown: on the spot, at the foot of a steep bank, or because others who get
    /// out push him over the edge.
    static bool IsAtDeepWater(Vec3 feet, const Entity* vehicle = nullptr);
    /// At every exit he would drown.
    bool IsSurroundedByDeepWater() const;

    // ---- Its player's orders
    /// On the master: sends it back once it is empty and its player has left the room.
    void CheckOwnerInGame();
    /// Sends it back, unless somebody sits in it.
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
        double until = 0;  ///< game time up to which it is not struck again
    };
    void RunOver(Player::PlayerBehaviour& driver);
    std::vector<Casualty> casualties;

    // Seats
    void VehicleEnterAccept(int seatNo, Player::PlayerBehaviour& player);
    int FirstPassengerSeat(int from, int end, int except) const;
    void UpdateEngine();
    void KeepTimeOfLock();
    void PutOutLatecomer(const Online::MessageInfo& lock);
    void SettleSharedSeat();

    Ref<GameManagement::GameController> gameController;
    float _currentArmor = 0;
    bool isDamaged = false;
    bool isExploded = false;
    bool engineIsRunning = false;
    double openUntil = 0;         ///< game time, and later by the time for which the link was cut since
    double nextTimeToRepair = 0;  ///< game time
    float sharedSeconds = 0;      ///< for which the local player's seat has also been another's, and rather his
};

}  // namespace Kestrum::Morvask2::Vehicle
