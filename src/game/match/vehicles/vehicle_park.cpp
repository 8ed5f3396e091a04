/*
 * Takes orders for vehicles, limits how often each player's are carried out, and has the master's
 * relay create the vehicle in a free slot. Slots learn from trigger contacts whether they are
 * taken. Repair zones pass their contacts on to the vehicle as requests.
 */
#include "game/match/vehicles/vehicle_park.h"

#include <algorithm>

#include "engine/core/waits.h"
#include "engine/physics/collider.h"
#include "engine/scene/scene.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/services/record/user_data.h"
#include "online/replication/relay_service.h"
#include "rules/vehicle_templates.h"

namespace Kestrum::Morvask2::GameManagement {

using Vehicle::VehicleBehaviour;

/// Contacts are reported after a physics step, so this handles those of the last step.
void ParkSlot::OnFixedUpdate() {
    // Clearing the flag here makes each step's contacts prove anew that a vehicle is still there.
    // The reservation ends once one has been seen.
    occupied = std::exchange(seen, false);
    reserve = reserve && !occupied;
}

void ParkSlot::OnTriggerStay(Collider& other) {
    if (other.GetEntity().Root().Tag() == Vehicle::VehicleTag) {
        seen = true;
    }
}

void VehicleParkManager::SpawnVehicle(int id, Item::VehicleType type, const Vehicle::VehicleOrder& order) {
    const std::string path = Rules::VehicleTemplates::PathOf(type, id);
    // Ownership is checked when the order is carried out, because the player may have got a
    // vehicle while it waited.
    if (path.empty() || VehicleBehaviour::OwnedBy(order.owner)) {
        return;
    }
    if (const Ref<Entity> slot = GetEmptyParkSlot()) {
        const auto stamp = static_cast<int>(Online::Relay().ServerMilliseconds());
        Online::Relay().CreateRoomObject(path, slot->Position(), slot->Rotation(),
                                         {order.owner, order.skinId, stamp, order.flagIndex, order.flagModel});
    }
}

bool VehicleParkManager::IsFull() const {
    // A child without a slot counts as taken, so a park without any slots is full.
    return std::ranges::all_of(GetEntity().Children(), [](Entity& place) {
        const Ref<ParkSlot> slot = place.Get<ParkSlot>();
        return !slot || slot->IsTaken();
    });
}

bool VehicleParkManager::HoldsOwnVehicle() const {
    const Ref<VehicleBehaviour> own = VehicleBehaviour::OwnedBy(UserData::Instance()->GetUserId());
    return own && std::ranges::any_of(GetEntity().Children(), [&](const Entity& place) {
               // The middle of the hull decides, so a vehicle that only reaches into a place
               // doesn't count.
               return place.Get<Collider>()->Placed().Contains(own->GetEntity().TransformPoint(own->hull.Center()));
           });
}

/// Reserves the place until the new vehicle stands in it.
Ref<Entity> VehicleParkManager::GetEmptyParkSlot() {
    for (Entity& place : GetEntity().Children()) {
        const Ref<ParkSlot> slot = place.Get<ParkSlot>();
        if (slot && !slot->IsTaken()) {
            // Contacts show the new vehicle only after a later physics step. Without this, a
            // second order before then would get the same place.
            slot->Reserve();
            return place;
        }
    }
    return nullptr;
}

void VehicleSpawnManager::SpawnVehicle(int spawnerIndex, int vehicleId, Item::VehicleType type,
                                       const Vehicle::VehicleOrder& order) {
    const Ref<Entity> place = GetEntity().Child(spawnerIndex);
    if (const auto park = place ? place->Get<VehicleParkManager>() : nullptr) {
        // The running service keeps this reference while it waits. It stays valid because a map
        // doesn't move its entries when others are added.
        Customer& customer = customers[order.owner];
        // Captures copies, as the order may run long after the caller's arguments are gone.
        customer.order = [=] { park->SpawnVehicle(vehicleId, type, order); };
        if (!customer.service.IsRunning()) {
            customer.service = Start(Serve(customer));
        }
    }
}

Task<> VehicleSpawnManager::Serve(Customer& customer) {
    // Emptying the order before the wait lets a newer one be noticed after it. With orders at 0, 1
    // and 2 s, the first is carried out, the second is replaced, and the third follows at about 3
    // s. The service ends when a wait brings no order.
    while (const auto answer = std::exchange(customer.order, nullptr)) {
        answer();
        co_await Delay(AnswerInterval);
    }
}

void VehicleRepairCollider::OnTriggerEnter(Collider& other) {
    if (const auto vehicle = other.GetEntity().Root().Get<VehicleBehaviour>()) {
        vehicle->RequestRefreshAmmo();
    }
}

void VehicleRepairCollider::OnTriggerStay(Collider& other) {
    if (const auto vehicle = other.GetEntity().Root().Get<VehicleBehaviour>()) {
        vehicle->RepairVehicleRequest();
    }
}

}  // namespace Kestrum::Morvask2::GameManagement
