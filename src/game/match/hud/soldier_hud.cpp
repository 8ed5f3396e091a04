/*
 * Ties a soldier to his map marker and name tag, and gives the local one his HUD. Creation
 * subscribes to the soldier's events; the name tag waits for the end of his setup, and destruction
 * removes it. In a team deathmatch the marker's visibility and the side colours are worked out
 * anew every frame, so a change of team shows without an event of its own.
 */
#include "game/match/hud/soldier_hud.h"

#include "engine/ui/text.h"
#include "game/base/framework/singleton.h"
#include "game/base/ui/game_colors.h"
#include "game/match/hud/name_tags.h"
#include "game/match/hud/navigation/hud_navigation_element.h"
#include "game/match/mode/relay_extensions.h"
#include "game/match/soldier/player_behaviour.h"

namespace Kestrum::Morvask2::UI {

bool IsOpponent(const Player::PlayerBehaviour& soldier) {
    // The answer depends on who is watching, since it compares the soldier with the local team and
    // not with a fixed side.
    return soldier.Team != Network::RelayExtensions::GetLocalTeamCode();
}

Color SideColorOf(const Player::PlayerBehaviour& soldier) {
    return GameColors::Instance()->GetTeamColor(IsOpponent(soldier) ? GameColors::OtherSide : GameColors::OwnSide);
}

void SoldierHud::OnCreate() {
    navigationElement->isMine = playerBehaviour->IsMine();
    playerBehaviour->SetupCompleted.Add(this, &SoldierHud::OnSetupCompleted);
    playerBehaviour->UsernameChanged.Add(this, &SoldierHud::SetFullmapElement);
    if (playerBehaviour->IsMine()) {
        Instantiate(hudTemplate, {.parent = hudParent});
    }
}

void SoldierHud::OnUpdate() {
    if (playerBehaviour->currentPlayerGameMode == GameValues::GameMode::TDM) {
        navigationElement->IsActive = !playerBehaviour->IsAwaitingDeployment();
        ShowSide();
    }
}

void SoldierHud::ShowSide() const {
    enemySleeves->SetActive(IsOpponent(*playerBehaviour));
    // The icons may not exist yet. Colouring is then skipped, and the next frame tries again.
    if (navigationElement->CompassBar && navigationElement->Minimap) {
        const Color color = SideColorOf(*playerBehaviour);
        navigationElement->CompassBar->ChangeIconColor(color);
        navigationElement->Minimap->ChangeIconColor(color);
        navigationElement->Fullmap->ChangeIconColor(color);
        navigationElement->Fullmap->usernameText->SetColor(color);
    }
}

void SoldierHud::OnDestroy() {
    // The name tags may already have left the scene when a soldier is destroyed, so their absence
    // is accepted.
    if (const Ref<PlayersNameTags> nameTags = SceneInstance<PlayersNameTags>()) {
        nameTags->RemoveNametag(*playerBehaviour);
    }
}

void SoldierHud::SetFullmapElement() {
    navigationElement->SetUsername(playerBehaviour->MapName());
}

void SoldierHud::OnSetupCompleted() {
    SetFullmapElement();
    if (const Ref<PlayersNameTags> nameTags = SceneInstance<PlayersNameTags>()) {
        nameTags->AddNametag(*playerBehaviour);
    }
}

}  // namespace Kestrum::Morvask2::UI
