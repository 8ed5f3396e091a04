/// The parks where players get their vehicles, and the zones that repair them.
#pragma once

#include <functional>
#include <map>
#include <string>

#include "engine/physics/contacts.h"
#include "engine/scene/entity.h"
#include "game/base/framework/engine.h"
#include "rules/item_kinds.h"

namespace Kestrum::Morvask2::Vehicle {
struct VehicleOrder;
}

namespace Kestrum::Morvask2::GameManagement {

/// A parking space, with a trigger over it.
class ParkSlot final : public Component, public ContactListener {
public:
    /// Whether a vehicle stood in it in the last physics step, or has been promised the place.
    bool IsTaken() const { return occupied || reserve; }
    void Reserve() { reserve = true; }

    void OnFixedUpdate() override;
    void OnTriggerStay(Collider& other) override;

private:
    bool occupied = false;
    bool seen = false;
    bool reserve = false;
};

/// A group of parking spaces, which are its children.
class VehicleParkManager final : public Component {
public:
    bool IsFull() const;
    /// Whether the local player's vehicle stands here.
    bool HoldsOwnVehicle() const;
    /// On the master: puts that vehicle in the first free place. Does nothing if the player already has a vehicle.
    void SpawnVehicle(int id, Item::VehicleType type, const Vehicle::VehicleOrder& order);

private:
    Ref<Entity> GetEmptyParkSlot();
};

/// The map's parks, which are its children. A request over the network names a park by its index.
class VehicleSpawnManager final : public Component {
public:
    /// The least time between two orders of one player, in s. Each order uses up a part of what the relay lets the
    /// master send.
    static constexpr double AnswerInterval = 3;

    /// An order that comes too early waits. If the same player sends another meanwhile, that one replaces it.
    void SpawnVehicle(int spawnerIndex, int vehicleId, Item::VehicleType type, const Vehicle::VehicleOrder& order);

private:
    struct Customer {
        std::function<void()> order;
        Routine service;
    };
    static Task<> Serve(Customer& customer);

    std::map<std::string, Customer> customers;  ///< by user id
};

/// A zone that repairs the vehicles in it, and rearms helicopters as they enter.
class VehicleRepairCollider final : public Component, public ContactListener {
public:
    void OnTriggerEnter(Collider& other) override;
    void OnTriggerStay(Collider& other) override;
};

}  // namespace Kestrum::Morvask2::GameManagement
