#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "game/base/framework/singleton.h"
#include "game/match/operation/enemy_type.h"
#include "game/match/operation/task_draw.h"

namespace Online {
class NetworkView;
}

namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
}

namespace Kestrum::Morvask2 {
class TaskFullStateUI;
class TaskMiniStateUI;
class TaskNotificationUI;
class TaskSelectionPanelUI;
}  // namespace Kestrum::Morvask2

namespace Kestrum::Morvask2::GameManagement {

class SandboxTask;
class TaskInformation;

/// Runs an operation's endless cycle: a countdown, the master's choice between two tasks, the task, its completion.
///
/// Its entity is tagged "SandboxTaskManager" and has one child for each TaskType, whose children are the locations. The
/// state of the cycle is all in the room (the countdown's start and the task object), so any master can carry it on.
class SandboxTaskManager final : public Component {
public:
    /// The scene's instance, or empty.
    static Ref<SandboxTaskManager> Instance() { return SceneInstance<SandboxTaskManager>(); }

    float Countdown = 25;              ///< s
    std::vector<float> m_TaskChances;  ///< Relative weights, by TaskClass.
    bool developmentMode = false;      ///< Both candidates are the test task.
    int testTaskID = 0;                ///< The id of the test task, whose type is 0.

    /// Joins the room's cycle in its present phase, and shows it on the soldier's panels. `opTasksKey` has a "1" for
    /// each type that is played. This can be called again.
    void InitiliazeSandboxTaskManager(const std::string& opTasksKey, const Ref<Player::PlayerBehaviour>& soldier);

    // ---- For enemies. They are counted as the scene's roots that are tagged "Enemy".

    /// Called on every client whenever an enemy is removed. Does nothing while the match loads or ends.
    void RefreshTaskProgress();
    /// On the killer's client: claims the reward.
    static void PlayerKillEnemy(GameValues::SandboxEnemyDamageReason reason, int wepId, bool isHeadshot);
    /// Returns the running task's point with the index `enemyId` for this class of enemy, or empty.
    Ref<Entity> GetEnemyPoint(int enemyId, Enemy::EnemyType enemyClass) const;
    /// The point for which an enemy was made, or empty.
    Ref<Entity> PointOf(const Online::NetworkView& enemy) const;

    // ---- For the choice panel and the task object

    /// Creates the task that the master has chosen: the first of the two `candidates` for 0, and otherwise the second.
    void SelectTask(int taskIndex);
    void TaskTaken(SandboxTask& task);
    void TaskComplete(SandboxTask& task);
    /// Claims the reward for a player who leaves after the last enemy's death, because he will not hear of the
    /// completion.
    void ClaimWonTask() const;
    /// Whether an enemy has a point of its own in the running task, and soldiers can reach it.
    bool HasEnemy(const Online::NetworkView& enemy) const;
    /// On a new master: goes on with the cycle, in whatever state the last one left it.
    void CheckMasterClientSwitch();

    /// Returns empty if there is no such task.
    Ref<TaskInformation> GetTaskInformation(int taskTypeId, int taskId) const;
    Ref<SandboxTask> GetCurrentTask() const { return CurrentActiveTask; }

    void OnCreate() override;
    void OnUpdate() override;

private:
    bool TakePanels(Entity& soldier);
    bool ShowsCycle() const;
    std::vector<TaskCandidate> AllowedTasks() const;
    void CheckTaskState();
    void TaskTakenAfter();
    void ShowTask(TaskInformation& location);
    void ForgetLostTask();
    static void StartTaskRequest();
    bool HasCountdown() const;
    void InitializeTimer();
    void UpdateTaskTimer();
    void OnTimerEnds();
    void CallRandomTasks();
    static void CreateCurrentTask(const TaskCandidate& task);

    bool m_initialize = false;
    std::string m_OperationTaskKey;
    std::int32_t startTime = 0;  ///< The server stamp at which the countdown began.
    bool isTimerRunning = false;
    int m_lastPlayedTaskID = -1;
    std::optional<std::array<TaskCandidate, 2>> candidates;
    Ref<SandboxTask> CurrentActiveTask;
    Ref<TaskInformation> shownTask;  ///< The place of the task that the panels show.

    Ref<TaskMiniStateUI> m_taskMiniStateUI;
    Ref<TaskFullStateUI> m_taskFullStateUI;
    Ref<TaskNotificationUI> m_taskNotification;
    Ref<TaskSelectionPanelUI> m_taskSelectionPanel;
};

}  // namespace Kestrum::Morvask2::GameManagement
