#pragma once

#include <functional>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "engine/core/rate_limit.h"
#include "engine/core/signal.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"
#include "online/relay/room.h"

namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
}

namespace Kestrum::Morvask2::GameCore {
class InteractiveCollider;
}

namespace Kestrum::Morvask2::Vehicle {

class AttackWeaponBehaviour;
class VehicleBehaviour;
class VehicleWeaponBehaviour;
struct SpecialWeaponSet;
struct VehicleIK;

/// A soldier's place in a vehicle. It is on the entity of his `PlayerBehaviour`. The owner's copy gets in and out, and
/// changes seats and views; a mirror takes the seat that the soldier's stream names.
///
/// Every change is made behind a black screen. While one is under way, all other requests are ignored.
class SoldierSeat final : public Component {
public:
    enum : int { Driver = 0, Commander = 1 };
    /// The seat buttons.
    enum class SeatButton { Driver, Commander, Passenger, Gunner, Stretcher };

    Ref<Player::PlayerBehaviour> soldier;

    static SoldierSeat& Of(const Player::PlayerBehaviour& soldier);
    static std::vector<Ref<SoldierSeat>> AllIn(const VehicleBehaviour& vehicle);

    /// The player whose soldier this is.
    Online::PlayerRef Player() const;
    /// Empty on foot.
    Ref<VehicleBehaviour> CurrentVehicleBehaviour() const { return currentVehicle; }
    int CurrentSeatNumber() const;
    /// The game time at which the soldier took his seat. On a mirror, the time that the message took to the relay is
    /// added.
    double SeatedSince() const { return seatedSince; }
    /// False if the soldier already sat there when this client joined.
    bool WasSeenGettingIn() const { return wasSeenElsewhere; }
    bool IsDriver() const { return currentVehicle && CurrentSeatNumber() == Driver; }
    /// Returns the button of the soldier's own seat.
    SeatButton OwnButton() const;
    /// The gun that the soldier operates, or empty.
    Ref<VehicleWeaponBehaviour> CurrentVehicleWeapon() const;
    /// The gun through whose sight the soldier may look as the commander, or empty.
    Ref<VehicleWeaponBehaviour> CommandedWeapon() const;
    /// The gun through whose sight the soldier looks, as its gunner or as the commander.
    Ref<VehicleWeaponBehaviour> ViewedWeapon() const;
    /// The weapon computer that the soldier may open as the co-pilot, or empty.
    Ref<AttackWeaponBehaviour> CopilotWeapon() const;
    /// The weapon computer at which the soldier works, or empty.
    Ref<AttackWeaponBehaviour> ActiveCopilotWeapon() const;
    /// Whether the world sounds as from inside a cabin.
    bool VehicleInteriorViewActive() const { return interiorView; }

    // ---- On the owner's copy

    /// Takes a seat that the vehicle has granted.
    void AcceptVehicleEnter(int seat, VehicleBehaviour& vehicle);
    void ChangeSeatButtonEvent(SeatButton button);
    /// False while the soldier looks through a sight.
    bool CanChangeView() const;
    void ChangeVehicleCameraRequested();
    /// Switches a commander's view to the sight of his gun, or back. For a co-pilot, opens or closes his weapon
    /// computer.
    void ComWeaponCamRequested();
    void OnVehicleExitRequest();
    /// Gives the seat up to another soldier, and returns to the previous seat or takes the next free one. The soldier
    /// gets out if there is none, or if he only wanted to drive and the vehicle is not in the air.
    void GiveUpSeat();
    /// Whether a passenger makes room for a player who joined the room before him. He does so twelve times in a ride,
    /// which is enough for a full room that gets in together. After that he does so once in 20 s, or a hostile player
    /// could drive him from seat to seat.
    bool MakesRoom();
    /// Gets out without a fade.
    void LeaveAtOnce();
    /// Tells the player why his soldier does not get in or out.
    void Refuse(std::string_view textKey) const;

    /// The weapons among which a gunner or co-pilot can choose; empty where there is no choice.
    std::span<const SpecialWeaponSet> WeaponChoice() const;
    /// The weapon that he chose, in this vehicle or the last.
    int CurrentSelectedWeaponIndex() const { return currentSelectedWeaponIndex; }
    void SelectWeapon(int index);

    Signal<int> VehicleEnterEvent;        ///< With the seat.
    Signal<int> OnPlayerChangeSeatEvent;  ///< Likewise.

    void OnStart() override;
    void OnUpdate() override;
    void OnDestroy() override;

private:
    Task<> FadeThroughBlack(std::function<void()> change);
    void OnInteraction(GameCore::InteractiveCollider& zone, int option);
    /// Returns a free seat of the present vehicle, or -1.
    int FreeSeatFor(SeatButton button) const;
    /// Tells the player that another soldier has the seat. Does nothing if it is his own, or if the vehicle has no such
    /// seat.
    void RefuseIfTaken(SeatButton button) const;
    bool HasDriven() const;
    /// Whether the soldier can get out now. If not, tells the player why.
    bool MayLeave() const;
    void Sit(VehicleBehaviour& vehicle, int seat);
    void StandUp();
    void MoveTo(int seat);
    /// Moves from one seat of the vehicle to another.
    void ChangeTo(int seat);
    /// Puts the hands on a wheel or a gun, or takes them off.
    void HoldControls(const VehicleIK* places);
    /// Lets the local player operate the gun `served` and look through the sight of `viewed`. Either may be empty.
    void UseWeapons(VehicleBehaviour& vehicle, const Ref<VehicleWeaponBehaviour>& served,
                    const Ref<VehicleWeaponBehaviour>& viewed);
    /// Tells enemies whether the soldier is in an armoured vehicle, at which they fire rockets.
    void ShowArmour();
    void OnDeath();
    /// Sets the owner's view, controls and sounds for his seat, or for being on foot.
    void ApplyView();
    void FollowStream();
    void PassThroughAtDoor();

    /// What is remembered until the soldier gets out.
    struct Ride {
        std::optional<int> seatBefore;
        RateLimit roomMade{1 / 20.0, 12, {}};
        bool wasUnseatedAloft = false;  ///< He had to give up the controls in the air.
    };

    Ref<VehicleBehaviour> currentVehicle;
    Ride ride;
    double startedAt = 0;  ///< game time, like the next two
    double seatedSince = 0;
    double onFootSince = 0;
    bool wasSeenElsewhere = false;
    bool isPassable = false;  ///< The local player's soldier can walk through this soldier.
    bool isChanging = false;
    bool holdsControls = false;
    bool hasFallen = false;  ///< The soldier has died in this seat.
    bool interiorView = false;
    bool commanderViewWeapon = false;  ///< The commander looks through a sight, or the co-pilot works at his computer.
    int currentSelectedWeaponIndex = 0;
};

}  // namespace Kestrum::Morvask2::Vehicle
