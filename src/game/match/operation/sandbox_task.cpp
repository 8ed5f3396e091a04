#include "game/match/operation/sandbox_task.h"

#include <algorithm>

#include "game/match/operation/sandbox_task_manager.h"
#include "game/match/operation/task_information.h"
#include "online/replication/relay_service.h"

namespace Kestrum::Morvask2::GameManagement {
namespace {

using Enemy::EnemyType;
using Online::Relay;

constexpr double CompletionDelaySeconds = 2;

/// per cent
float AntiTankChanceValue(TaskClass taskClass) {
    switch (taskClass) {
        case TaskClass::Bronze: return 50;
        case TaskClass::Silver: return 75;
        case TaskClass::Gold: return 80;
    }
    return 100;
}

bool GenerateAntiTankResult(float truePercentage) {
    return Dice().Float(0, 100) <= truePercentage;
}

int PickSkin(const TaskGeneral& task, EnemyType enemyClass) {
    if (task.enemyType == 0 || enemyClass == EnemyType::Action) {
        return Dice().Int(0, GameValues::ENEMY_MAX_SKIN);
    }
    return GameValues::ENEMY_MAX_SKIN + Dice().Int(0, GameValues::ENEMY_SOLDIER_MAX_SKIN);
}

/// Counts the enemies, without those that are being removed.
int GetActiveEnemiesCount() {
    int count = 0;
    for (const Entity& root : CurrentWorld().Roots()) {
        count += root.Tag() == "Enemy" ? 1 : 0;
    }
    return count;
}

}  // namespace

void SandboxTask::OnCreate() {
    // If a master loses his connection between reporting the completion and removing the task, the next master removes
    // it. Otherwise its marker would stay.
    Relay().masterSwitched.Add(this, [this] {
        if (completed && Relay().IsMaster()) {
            pw->DestroyObject();
        }
    });
    pw->Register(TaskCalls::TaskComplate, this, &SandboxTask::TaskComplate);
}

void SandboxTask::OnNetworkCreate(const Online::RelayArray& data, const Online::MessageInfo& info) {
    int taskType = 0;
    int taskId = 0;
    sandboxTaskManager = SandboxTaskManager::Instance();
    // A task pays rewards, so only one that belongs to the room counts: nobody but the master can create that.
    if (!sandboxTaskManager || pw->Owner() || !Online::Unpack(data, startTime, taskType, taskId)) {
        return;
    }
    taskInformation = sandboxTaskManager->GetTaskInformation(taskType, taskId);
    if (!taskInformation) {
        return;
    }
    TaskActive();
    SetupTaskElement();
    SpawnTaskObjects();
    // Only the client that created the task creates its enemies. A new master that is still loading must not create
    // them again, because they are in the room already.
    if (info.sender && info.sender->isLocal) {
        SpawnEnemies();
    }
}

void SandboxTask::TaskActive() {
    sandboxTaskManager->TaskTaken(*this);
}

/// Moves the task to its location, and with it its marker on the maps.
void SandboxTask::SetupTaskElement() {
    GetEntity().SetPosition(taskInformation->fullmapReferance->Position());
}

void SandboxTask::SpawnTaskObjects() {
    taskInformation->SetActiveProps(true);
}

void SandboxTask::SpawnEnemies() const {
    const TaskGeneral& task = taskInformation->taskGeneral;
    for (const EnemyType enemyClass : {EnemyType::Patrol, EnemyType::Guard, EnemyType::Action}) {
        int pointIndex = 0;
        for (const Ref<Entity>& point : taskInformation->EnemyPoints(enemyClass)) {
            const int skin = PickSkin(task, enemyClass);
            const int weapon = Dice().Int(0, GameValues::ENEMY_GENERAL_WEAPON);
            const bool antiTank =
                enemyClass == EnemyType::Guard && GenerateAntiTankResult(AntiTankChanceValue(task.taskClass));
            Relay().CreateRoomObject(EnemyTemplatePath, point->Position(), point->LocalRotation(),
                                     {static_cast<int>(enemyClass), pointIndex++, skin, weapon, antiTank});
        }
    }
}

float SandboxTask::CalculateTaskProgression() {
    const int alive = GetActiveEnemiesCount();
    if (alive == 0) {
        After(CompletionDelaySeconds, [this] { TaskCompleteRequest(); });
        return 1;
    }
    return 1 - static_cast<float>(alive) / static_cast<float>(std::max(taskInformation->TotalEnemies(), alive));
}

bool SandboxTask::IsWon() {
    return GetActiveEnemiesCount() == 0;
}

void SandboxTask::TaskCompleteRequest() {
    if (Relay().IsMaster() && IsWon()) {
        pw->Call(TaskCalls::TaskComplate, Online::Target::All);
    }
}

void SandboxTask::TaskComplate() {
    if (!taskInformation) {
        return;
    }
    if (Relay().IsMaster()) {
        pw->DestroyObject();
    }
    if (!std::exchange(completed, true)) {
        sandboxTaskManager->TaskComplete(*this);
    }
}

}  // namespace Kestrum::Morvask2::GameManagement
