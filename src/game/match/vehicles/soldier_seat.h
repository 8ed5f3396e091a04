#pragma once

#include <vector>

#include "engine/core/signal.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
}

namespace Kestrum::Morvask2::Vehicle {

class VehicleBehaviour;

/// A soldier's place in a vehicle, beside its `PlayerBehaviour`. The owner's copy gets in and out, changes seats and
/// views; a mirror takes the seat that the soldier's stream names.
class SoldierSeat final : public Component {
public:
    enum : int { Driver = 0, Commander = 1 };

    Ref<Player::PlayerBehaviour> soldier;

    static SoldierSeat& Of(const Player::PlayerBehaviour& soldier);
    static std::vector<Ref<SoldierSeat>> AllIn(const VehicleBehaviour& vehicle);

    /// Empty on foot.
    Ref<VehicleBehaviour> CurrentVehicleBehaviour() const { return currentVehicle; }
    int CurrentSeatNumber() const { return currentSeatNumber; }
    bool InVehicle() const { return static_cast<bool>(currentVehicle); }

    /// On the owner's copy, once the vehicle has granted a seat.
    void AcceptVehicleEnter(int seat, VehicleBehaviour& vehicle);
    /// Out, without a fade: the vehicle is going, or the seat is somebody else's.
    void LeaveAtOnce();

private:
    Ref<VehicleBehaviour> currentVehicle;
    int currentSeatNumber = Driver;
};

}  // namespace Kestrum::Morvask2::Vehicle
