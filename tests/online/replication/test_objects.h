#pragma once

#include <fmt/format.h>

#include "engine/scene/template.h"
#include "support/relay/relay_world.h"

namespace Testing {

/// Two calls may share a name: their arguments tell them apart.
namespace Calls {
inline constexpr Online::RemoteCall<float, Online::PlayerRef> Hit{"Hit", Online::Sender::Anyone};
inline constexpr Online::RemoteCall<std::uint8_t, bool> HitEnemy{"Hit", Online::Sender::Anyone};
inline constexpr Online::RemoteCall<> Die{"Die", Online::Sender::Controller};
inline constexpr Online::RemoteCall<> Complete{"Complete", Online::Sender::Master};
inline constexpr Online::RemoteCall<> Explode{"Explode", Online::Sender::Anyone, true};
}  // namespace Calls

/// A networked component that writes what happens to it into its player's diary.
class Probe final : public Engine::Component, public Online::Streamed, public Online::CreationListener {
public:
    RelayPeer* peer = nullptr;
    Engine::Ref<Online::NetworkView> view;
    int armour = 0;
    std::vector<int> armourHeard;
    bool hasStarted = false;
    bool wasMineAtCreation = false;
    Online::RelayArray data;

    void OnCreate() override;
    void OnStart() override { hasStarted = true; }
    void OnDestroy() override;
    void OnNetworkCreate(const Online::RelayArray& creationData, const Online::MessageInfo& info) override;
    void WriteState(Online::StreamWriter& stream) override { stream.Write(armour); }
    void ReadState(Online::StreamReader& stream, const Online::MessageInfo& info) override;

private:
    void Hit(float damage, Online::PlayerRef attacker, const Online::MessageInfo& info);
    void HitEnemy(std::uint8_t reason, bool headshot);
    void Die();
    void Complete();
    void Explode();
};

/// Gives an App the scenes "menu", "game_scene_0" and "game_scene_1", and the templates "Soldier", "Tank" (a hull and a
/// turret, each with a view) and "Task", whose creation on the master creates a soldier.
void Furnish(RelayPeer& peer);

Probe& ProbeOf(RelayPeer& peer, Online::ViewId id);
Online::ViewId Create(RelayPeer& peer, std::string_view path);
Online::ViewId CreateForRoom(RelayPeer& peer, std::string_view path);

class WithObjects : public OverBothWires {
protected:
    WithObjects() { world.furnish = Furnish; }

    /// Lets all messages arrive, and empties the diaries.
    void SettleQuietly();
};

}  // namespace Testing
