/*
 * Moves each client through the operation's cycle by reacting to the room. The master alone writes
 * the countdown's stamp and draws two candidates, and its choice creates the task object. The
 * stamp's change starts the timer on clients that have joined the cycle, and the task object
 * reports back through TaskTaken and TaskComplete, which leads to the next countdown.
 * InitiliazeSandboxTaskManager must find the soldier's panels first; until then a task is recorded
 * but not shown. OnUpdate advances the timer and notices a task object that vanished.
 */
#include "game/match/operation/sandbox_task_manager.h"

#include <fmt/format.h>

#include "engine/navigation/navigation.h"
#include "game/base/localization/localization_system.h"
#include "game/match/operation/sandbox_task.h"
#include "game/match/operation/task_information.h"
#include "game/match/operation/task_panels.h"
#include "game/match/soldier/game_controller.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/rooms/game_values.h"
#include "online/replication/relay_service.h"

namespace Kestrum::Morvask2::GameManagement {
namespace {

using Online::Relay;

constexpr int ChoiceSeconds = 10;

/// The server stamp at which the room's latest countdown began; 0 before the first.
std::int32_t NextTaskCounter() {
    const auto room = Relay().CurrentRoom();
    // Outside a room this is 0 too, so HasCountdown is false there.
    return room ? room->properties.GetOr<int>(GameValues::NEXT_TASK_COUNTER, 0) : 0;
}

// The task needs a location, which holds for those passed to TaskTaken, because SandboxTask looks
// it up before it reports itself.
void ClaimReward(const SandboxTask& task) {
    const TaskGeneral& won = task.Location()->taskGeneral;
    DBManager::Instance()->CompleteSandboxTask(task.StartTime(), won.type, won.taskClass);
}

}  // namespace

void SandboxTaskManager::OnCreate() {
    Relay().roomPropertiesChanged.Add(this, [this](const Online::RelayTable& changes) {
        // StartTaskRequest only writes the property; the timer starts here, when the change
        // arrives. A change that comes before the panels are known can be skipped, because
        // CheckTaskState reads the stamp later.
        if (m_initialize && changes.Contains(GameValues::NEXT_TASK_COUNTER)) {
            InitializeTimer();
        }
    });
}

void SandboxTaskManager::InitiliazeSandboxTaskManager(const std::string& opTasksKey,
                                                      const Ref<Player::PlayerBehaviour>& soldier) {
    if (!soldier || !TakePanels(soldier->GetEntity())) {
        return;
    }
    // The key and the flag must be set before CheckTaskState: AllowedTasks reads the key, and
    // InitializeTimer does nothing while the flag is false.
    m_OperationTaskKey = opTasksKey;
    m_initialize = true;
    CheckTaskState();
}

void SandboxTaskManager::CheckTaskState() {
    if (AllowedTasks().empty()) {
        return;
    }
    // The task is tested first because the stamp of the countdown before it stays in the room
    // while it runs.
    if (CurrentActiveTask) {
        TaskTakenAfter();
    } else if (HasCountdown()) {
        InitializeTimer();
    } else {
        StartTaskRequest();
    }
}

bool SandboxTaskManager::TakePanels(Entity& soldier) {
    m_taskMiniStateUI = soldier.GetInChildren<TaskMiniStateUI>();
    m_taskFullStateUI = soldier.GetInChildren<TaskFullStateUI>();
    m_taskNotification = soldier.GetInChildren<TaskNotificationUI>();
    m_taskSelectionPanel = soldier.GetInChildren<TaskSelectionPanelUI>();
    if (!m_taskMiniStateUI || !m_taskFullStateUI || !m_taskNotification || !m_taskSelectionPanel) {
        return false;
    }
    // This can run again for the same panel, and a second handler would call SelectTask twice for
    // one choice.
    m_taskSelectionPanel->selected.RemoveAll(this);
    m_taskSelectionPanel->selected.Add(this, &SandboxTaskManager::SelectTask);
    return true;
}

bool SandboxTaskManager::ShowsCycle() const {
    // The panels are destroyed with the soldier when the player leaves.
    return m_initialize && m_taskMiniStateUI && Relay().InRoom();
}

// ---- Locations

Ref<TaskInformation> SandboxTaskManager::GetTaskInformation(int taskTypeId, int taskId) const {
    const Ref<Entity> typeRoot = GetEntity().Child(taskTypeId);
    const Ref<Entity> location = typeRoot ? typeRoot->Child(taskId) : nullptr;
    return location ? location->Get<TaskInformation>() : nullptr;
}

Ref<Entity> SandboxTaskManager::GetEnemyPoint(int enemyId, Enemy::EnemyType enemyClass) const {
    if (!CurrentActiveTask) {
        return nullptr;
    }
    // Location() is not empty here, because only a task with a location gets to TaskTaken.
    const std::vector<Ref<Entity>>& points = CurrentActiveTask->Location()->EnemyPoints(enemyClass);
    return enemyId >= 0 && enemyId < std::ssize(points) ? points[enemyId] : nullptr;
}

Ref<Entity> SandboxTaskManager::PointOf(const Online::NetworkView& enemy) const {
    int enemyClass = 0;
    int point = 0;
    int skin = 0;
    int weapon = 0;
    bool launcher = false;
    // The order of the values must match what SandboxTask::SpawnEnemies sends. The class is
    // checked before the cast, and GetEnemyPoint checks the index.
    const bool isSound = Online::Unpack(enemy.CreationData(), enemyClass, point, skin, weapon, launcher) &&
                         enemyClass >= 0 && enemyClass < Enemy::EnemyTypeCount;
    return isSound ? GetEnemyPoint(point, static_cast<Enemy::EnemyType>(enemyClass)) : nullptr;
}

bool SandboxTaskManager::HasEnemy(const Online::NetworkView& enemy) const {
    const auto isInReach = [](const Entity& entity) {
        constexpr float Reach = 5;  // m to the nearest point where soldiers can walk
        return Navigation::NearestPoint(entity.Position(), Reach).has_value();
    };
    const Ref<Entity> point = PointOf(enemy);
    // Of several reachable enemies made for the same point, only the one with the lowest id
    // counts. With ids 12 and 15 on one point, 15 is refused, unless 12 stands out of reach.
    return point && isInReach(enemy.GetEntity()) &&
           std::ranges::none_of(CurrentWorld().Roots(), [&](const Entity& root) {
               const auto other = root.Tag() == "Enemy" ? root.Get<Online::NetworkView>() : nullptr;
               return other && other->Id() < enemy.Id() && PointOf(*other) == point && isInReach(root);
           });
}

std::vector<TaskCandidate> SandboxTaskManager::AllowedTasks() const {
    std::vector<TaskCandidate> tasks;
    for (int type = 0; type < std::ssize(m_OperationTaskKey); ++type) {
        // The position in the key is the type: "101" allows types 0 and 2.
        if (m_OperationTaskKey[type] != '1') {
            continue;
        }
        // The ids of a type end at the first child without a TaskInformation, so the locations
        // must be its first children, without a gap.
        for (int id = 0; const Ref<TaskInformation> location = GetTaskInformation(type, id); ++id) {
            tasks.push_back({type, id, location->taskGeneral.taskClass});
        }
    }
    return tasks;
}

// ---- The countdown

void SandboxTaskManager::StartTaskRequest() {
    if (Relay().IsMaster()) {
        Relay().SetRoomProperties({{GameValues::NEXT_TASK_COUNTER, Relay().ServerStamp()}});
    }
}

/// Whether the room has a countdown. One that starts too far in the future comes from a hostile master and is ignored.
bool SandboxTaskManager::HasCountdown() const {
    const std::int32_t start = NextTaskCounter();
    // Stamps are in milliseconds. With a Countdown of 25, a start 10 s ahead is accepted and one
    // 30 s ahead is not. A countdown that has run out still counts, as its difference is negative;
    // this tells a pending choice from a room without any countdown.
    return start != 0 && static_cast<float>(Online::StampDifference(start, Relay().ServerStamp())) < Countdown * 1000;
}

void SandboxTaskManager::InitializeTimer() {
    if (!ShowsCycle() || !HasCountdown()) {
        return;
    }
    startTime = NextTaskCounter();
    isTimerRunning = true;
    m_taskMiniStateUI->SetTitleText(LocalizationSystem::GetLocalisedValue("awaitTaskInfo"));
    m_taskMiniStateUI->Show();
    // Updating at once takes a player who joins after the countdown's end straight to OnTimerEnds.
    UpdateTaskTimer();
}

void SandboxTaskManager::OnUpdate() {
    if (!ShowsCycle()) {
        return;
    }
    // TaskComplete clears both references, so a shown place without a task means that the object
    // went away uncompleted.
    if (shownTask && !CurrentActiveTask) {
        ForgetLostTask();
    }
    if (isTimerRunning) {
        UpdateTaskTimer();
    }
}

void SandboxTaskManager::UpdateTaskTimer() {
    const float elapsed = static_cast<float>(Online::StampDifference(Relay().ServerStamp(), startTime)) / 1000;
    if (elapsed >= Countdown) {
        OnTimerEnds();
        return;
    }
    // Fractions are cut off: after 3.4 s of 25, 21.6 s remain and the panel shows 00:21.
    const auto remaining = static_cast<int>(Countdown - elapsed);
    m_taskMiniStateUI->SetTimerText(fmt::format("{:02}:{:02}", remaining / 60, remaining % 60));
}

void SandboxTaskManager::OnTimerEnds() {
    // A stopped timer without a task marks the phase of the choice, which CheckMasterClientSwitch
    // relies on.
    isTimerRunning = false;
    m_taskMiniStateUI->SetTitleText(LocalizationSystem::GetLocalisedValue("taskSelectInfo"));
    m_taskMiniStateUI->SetTimerText("");
    if (Relay().IsMaster()) {
        CallRandomTasks();
    }
}

// ---- The choice

void SandboxTaskManager::CallRandomTasks() {
    // A new draw while the panel is open would replace the candidates behind the choice that it
    // shows.
    if (CurrentActiveTask || m_taskSelectionPanel->IsOpen()) {
        return;
    }
    const TaskCandidate testTask{.id = testTaskID};
    candidates = developmentMode ? std::array{testTask, testTask}
                                 : PickTaskPair(AllowedTasks(), m_TaskChances, m_lastPlayedTaskID, Dice());
    if (!candidates) {
        return;
    }
    const auto& [first, second] = *candidates;
    // Both lookups are dereferenced. Drawn candidates exist because AllowedTasks found them; in
    // development mode, testTaskID must name an existing location of type 0.
    m_taskSelectionPanel->Show(*GetTaskInformation(first.type, first.id), *GetTaskInformation(second.type, second.id),
                               GameController::Instance()->LocalPlayerBehaviour()->playerObject->Position(),
                               ChoiceSeconds);
}

void SandboxTaskManager::SelectTask(int taskIndex) {
    if (candidates && !CurrentActiveTask) {
        const TaskCandidate chosen = (*candidates)[taskIndex == 0 ? 0 : 1];
        // Clearing the pair makes a repeated selection do nothing until the next draw.
        candidates.reset();
        CreateCurrentTask(chosen);
    }
}

void SandboxTaskManager::CreateCurrentTask(const TaskCandidate& task) {
    // The values must keep the order that SandboxTask::OnNetworkCreate unpacks. The position does
    // not matter, because the task moves itself to its location.
    Relay().CreateRoomObject(TaskTemplatePath, Vec3(0), Quat(), {Relay().ServerStamp(), task.type, task.id});
}

// ---- The task

void SandboxTaskManager::TaskTaken(SandboxTask& task) {
    // The task is recorded even while nothing can be shown, so that CheckTaskState finds it once
    // the panels are there.
    CurrentActiveTask = task;
    if (ShowsCycle()) {
        ShowTask(*task.Location());
        m_taskNotification->Show("taskReceived", task.Location()->taskGeneral);
    }
}

/// Shows the running task to a player who joins, without the notice.
void SandboxTaskManager::TaskTakenAfter() {
    ShowTask(*CurrentActiveTask->Location());
    // This must follow ShowTask, which resets the progress to 0.
    RefreshTaskProgress();
}

void SandboxTaskManager::ShowTask(TaskInformation& location) {
    shownTask = location;
    // Otherwise OnUpdate could still reach OnTimerEnds and replace the task's title.
    isTimerRunning = false;
    m_lastPlayedTaskID = location.mapId;
    m_taskMiniStateUI->SetTitleText(LocalizationSystem::GetLocalisedValue("taskReceived"));
    m_taskMiniStateUI->SetIcon(&location.taskGeneral);
    m_taskMiniStateUI->ShowMinimize();
    m_taskFullStateUI->SetPanelActive(&location.taskGeneral);
    m_taskFullStateUI->SetTaskProgress(0);
}

/// Handles a task that the master has removed without completing it.
void SandboxTaskManager::ForgetLostTask() {
    // Taking the place out of shownTask keeps OnUpdate from coming here again in the next frame.
    std::exchange(shownTask, nullptr)->SetActiveProps(false);
    m_taskFullStateUI->SetPanelActive(nullptr);
    // The stamp from before the lost task is still in the room, so once that countdown has run
    // out, this leads directly to a new choice.
    CheckTaskState();
}

void SandboxTaskManager::RefreshTaskProgress() {
    if (CurrentActiveTask && ShowsCycle()) {
        // This does more than display: with no enemy left, the calculation also schedules the
        // completion request.
        m_taskFullStateUI->SetTaskProgress(CurrentActiveTask->CalculateTaskProgression());
    }
}

void SandboxTaskManager::PlayerKillEnemy(GameValues::SandboxEnemyDamageReason reason, int wepId, bool isHeadshot) {
    DBManager::Instance()->KillSandboxEnemy(reason, wepId, isHeadshot);
}

void SandboxTaskManager::TaskComplete(SandboxTask& task) {
    // Both are cleared so that OnUpdate does not take the finished task for a lost one.
    CurrentActiveTask = nullptr;
    shownTask = nullptr;
    task.Location()->SetActiveProps(false);
    ClaimReward(task);
    if (ShowsCycle()) {
        m_taskFullStateUI->SetPanelActive(nullptr);
        m_taskNotification->Show("taskCompleted", task.Location()->taskGeneral);
    }
    // Every client that completes the task gets here, but only the master's request writes a
    // stamp.
    StartTaskRequest();
}

void SandboxTaskManager::ClaimWonTask() const {
    if (CurrentActiveTask && ShowsCycle() && CurrentActiveTask->IsWon()) {
        ClaimReward(*CurrentActiveTask);
    }
}

void SandboxTaskManager::CheckMasterClientSwitch() {
    if (!Relay().IsMaster() || !ShowsCycle() || AllowedTasks().empty()) {
        return;
    }
    if (CurrentActiveTask) {
        // The last master may have left during the delay before the completion; this schedules the
        // request again on the new one.
        RefreshTaskProgress();
    } else if (!HasCountdown()) {
        StartTaskRequest();
    } else if (!isTimerRunning) {
        // The countdown is over and no task exists, so the choice was still open. A timer that is
        // still running needs no help, as OnTimerEnds will find this client to be the master.
        CallRandomTasks();
    }
}

}  // namespace Kestrum::Morvask2::GameManagement
