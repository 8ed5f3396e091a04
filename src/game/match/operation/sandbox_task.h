#pragma once

#include "game/base/framework/engine.h"
#include "online/replication/network_view.h"

namespace Kestrum::Morvask2::GameManagement {

class SandboxTaskManager;
class TaskInformation;

/// Creation data: int server stamp, int task type, int task id.
inline constexpr const char* TaskTemplatePath = "Relay/Task/Task";
/// Creation data: int class (0 patrol, 1 guard, 2 action), int point, int skin, int weapon, bool anti-tank rocket.
inline constexpr const char* EnemyTemplatePath = "Relay/Enemy/Enemy_1";

namespace TaskCalls {
inline constexpr Online::RemoteCall<> TaskComplate{"TaskComplate", Online::Sender::Master};
}  // namespace TaskCalls

/// The networked object that stands for the running task; its entity is tagged "Task". It brings the task's props and
/// enemies, and the master completes it once no enemy is left.
class SandboxTask final : public Component, public Online::CreationListener {
public:
    Ref<Online::NetworkView> pw;

    /// Empty if the creation data names no location of this map.
    Ref<TaskInformation> Location() const { return taskInformation; }
    /// The server's time stamp of the task's creation.
    int StartTime() const { return startTime; }
    /// Returns the share of the task's enemies that are gone. At 1 this also starts the completion.
    float CalculateTaskProgression();
    /// Whether all of the task's enemies are gone.
    static bool IsWon();

    void OnCreate() override;
    void OnNetworkCreate(const Online::RelayArray& data, const Online::MessageInfo& info) override;

private:
    void TaskActive();
    void SetupTaskElement();
    void SpawnTaskObjects();
    void SpawnEnemies() const;
    void TaskCompleteRequest();
    void TaskComplate();

    Ref<SandboxTaskManager> sandboxTaskManager;
    Ref<TaskInformation> taskInformation;
    int startTime = 0;
    bool completed = false;
};

}  // namespace Kestrum::Morvask2::GameManagement
