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

/// A soldier's place in a vehicle, beside its `PlayerBehaviour`. The owner's copy gets in and out, changes seats and
/// views; a mirror takes the seat that the soldier's stream names.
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

    /// Whose soldier it is.
    Online::PlayerRef Player() const;
    /// Empty on foot.
    Ref<VehicleBehaviour> CurrentVehicleBehaviour() const { return currentVehicle; }
    int CurrentSeatNumber() const;
    /// The game time at which it took its seat, the same for all who see it but for the way of its news to the relay.
    double SeatedSince() const { return seatedSince; }
    /// False for one who still sits where this player found it on coming.
    bool WasSeenGettingIn() const { return wasSeenElsewhere; }
    bool IsDriver() const { return currentVehicle && CurrentSeatNumber() == Driver; }
    /// That of the seat in which it sits.
    SeatButton OwnButton() const;
    /// The gun that it serves, or empty.
    Ref<VehicleWeaponBehaviour> CurrentVehicleWeapon() const;
    /// The gun through whose sight it may look as the commander, or empty.
    Ref<VehicleWeaponBehaviour> CommandedWeapon() const;
    /// The gun through whose sight it looks, as its gunner or as its commander.
    Ref<VehicleWeaponBehaviour> ViewedWeapon() const;
    /// The weapon computer that it may open as the co-pilot, or empty.
    Ref<AttackWeaponBehaviour> CopilotWeapon() const;
    /// The one at which it works, or empty.
    Ref<AttackWeaponBehaviour> ActiveCopilotWeapon() const;
    /// The world sounds as from inside a cabin.
    bool VehicleInteriorViewActive() const { return interiorView; }

    // ---- On the owner's copy

    /// Once the vehicle has granted the seat.
    void AcceptVehicleEnter(int seat, VehicleBehaviour& vehicle);
    void ChangeSeatButtonEvent(SeatButton button);
    /// Not while it looks through a sight.
    bool CanChangeView() const;
    void ChangeVehicleCameraRequested();
    /// The commander looks through the sight of his gun, or no longer. A co-pilot opens his computer, or closes it.
    void ComWeaponCamRequested();
    void OnVehicleExitRequest();
    /// The seat is somebody else's: back to the one that he came from, or on to the next. Only who wanted to drive gets
    /// out, unless it flies.
    void GiveWay();
    /// Whether a passenger makes room for those who came to the room before him: twelve times in a ride, as a full room
    /// needs it that gets in together, and then once in 20 s, or somebody could drive him from seat to seat.
    bool MakesRoom();
    /// Out, without a fade.
    void LeaveAtOnce();
    /// Tells its player why he does not get in or out.
    void Refuse(std::string_view textKey) const;

    /// What its gunner or co-pilot chooses from; empty where there is no choice.
    std::span<const SpecialWeaponSet> WeaponChoice() const;
    /// What he chose, in this vehicle or the last.
    int CurrentSelectedWeaponIndex() const { return currentSelectedWeaponIndex; }
    void SelectWeapon(int index);

    Signal<int> VehicleEnterEvent;        ///< With the seat.
    Signal<int> OnPlayerChangeSeatEvent;  ///< Likewise.

    void OnStart() override;
    void OnUpdate() override;
    void OnDestroy() override;

private:
    Task<> BehindBlack(std::function<void()> change);
    void OnInteraction(GameCore::InteractiveCollider& zone, int option);
    /// In the vehicle that it sits in, or -1.
    int FreeSeatFor(SeatButton button) const;
    /// Tells its player, unless it is his own seat or a key has asked for one that the vehicle lacks.
    void RefuseIfTaken(SeatButton button) const;
    bool HasDriven() const;
    /// Tells its player why, if he cannot get out now.
    bool MayLeave() const;
    void Sit(VehicleBehaviour& vehicle, int seat);
    void StandUp();
    void MoveTo(int seat);
    /// From one seat of the vehicle to another.
    void ChangeTo(int seat);
    /// Puts the hands on a wheel or a gun, or takes them off.
    void HoldControls(const VehicleIK* places);
    /// Lets the local player serve one of the vehicle's guns, and look through the sight of one. Empty for none.
    void UseWeapons(VehicleBehaviour& vehicle, const Ref<VehicleWeaponBehaviour>& served,
                    const Ref<VehicleWeaponBehaviour>& viewed);
    /// Tells enemies whether a rocket is worth their while.
    void ShowArmour();
    void OnDeath();
    /// The owner's view, controls and sounds, for the seat that it is in or for being on foot.
    void ApplyView();
    void FollowStream();
    void GiveWayAtTheDoor();

    /// What counts until it gets out.
    struct Ride {
        std::optional<int> seatBefore;
        RateLimit roomMade{1 / 20.0, 12, {}};
        bool wasUnseatedAloft = false;  ///< from the controls
    };

    Ref<VehicleBehaviour> currentVehicle;
    Ride ride;
    double startedAt = 0;  ///< game time, like the next two
    double seatedSince = 0;
    double onFootSince = 0;
    bool wasSeenElsewhere = false;
    bool isGivingWay = false;  ///< This game's soldier does not feel it.
    bool isChanging = false;
    bool holdsControls = false;
    bool hasFallen = false;  ///< It died in this seat.
    bool interiorView = false;
    bool commanderViewWeapon = false;  ///< Or the co-pilot works at his computer.
    int currentSelectedWeaponIndex = 0;
};

}  // namespace Kestrum::Morvask2::Vehicle
