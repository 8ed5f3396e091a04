#include "game/match/hud/soldier_hud.h"

#include "game/framework/scene_instance.h"
#include "game/match/hud/name_tags.h"
#include "game/match/hud/navigation/hud_navigation_element.h"
#include "game/player/player_behaviour.h"

namespace Kestrum::Morvask2::UI {

bool IsParked(const Player::PlayerBehaviour& soldier) {
    constexpr float ParkingRadius = 5;  ///< m
    return soldier.currentPlayerGameMode == GameValues::GameMode::TDM &&
           glm::distance(soldier.playerObject->Position(), Player::ParkingPosition) < ParkingRadius;
}

void SoldierHud::OnCreate() {
    navigationElement->isMine = playerBehaviour->IsMine();
    playerBehaviour->SetupCompleted.Add(this, &SoldierHud::OnSetupCompleted);
    playerBehaviour->UsernameChanged.Add(this, [this] { navigationElement->SetUsername(playerBehaviour->MapName()); });
    if (playerBehaviour->IsMine()) {
        Instantiate(hudTemplate, {.parent = hudParent});
    }
}

void SoldierHud::OnUpdate() {
    navigationElement->IsActive = !IsParked(*playerBehaviour);
}

void SoldierHud::OnDestroy() {
    if (const Ref<PlayersNameTags> nameTags = SceneInstance<PlayersNameTags>()) {
        nameTags->RemoveNametag(*playerBehaviour);
    }
}

void SoldierHud::OnSetupCompleted() {
    navigationElement->SetUsername(playerBehaviour->MapName());
    if (const Ref<PlayersNameTags> nameTags = SceneInstance<PlayersNameTags>()) {
        nameTags->AddNametag(*playerBehaviour);
    }
}

}  // namespace Kestrum::Morvask2::UI
