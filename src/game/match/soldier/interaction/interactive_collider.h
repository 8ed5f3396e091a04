#pragma once

#include "engine/physics/contacts.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::GameCore {

class InteractiveDoor;

enum class Interactive { none, door, vehicle, vehicleSpawner, AmmoSupply, HelicopterSpawner, helicopter };

inline constexpr const char* InteractiveTag = "Interactive";

/// Tells what can be done in a trigger that is tagged "Interactive". A door opens by itself; the other kinds prompt.
class InteractiveCollider final : public Component, public ContactListener {
public:
    explicit InteractiveCollider(Interactive kind = Interactive::none) : _interactive(kind) {}

    Interactive _interactive;
    Ref<InteractiveDoor> door;
    Ref<Entity> vehSpawnManager;  ///< The park where vehicles that are called here appear.

    void OnTriggerStay(Collider& other) override;

private:
    Routine closing;
};

}  // namespace Kestrum::Morvask2::GameCore
