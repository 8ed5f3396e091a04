#include "game/match/hud/name_tags.h"

#include "engine/core/easing.h"
#include "engine/physics/physics.h"
#include "engine/render/camera.h"
#include "engine/scene/app.h"
#include "engine/scene/world.h"
#include "engine/ui/system.h"
#include "engine/ui/ui.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/base/ui/extension_methods.h"
#include "game/match/hud/soldier_hud.h"
#include "game/match/soldier/interactive_button.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/services/gateway/clan_gateway.h"
#include "game/services/gateway/db_manager.h"

namespace Kestrum::Morvask2::UI {

using Player::PlayerBehaviour;

namespace {

constexpr float AboveHead = 0.5f;  ///< m
constexpr float FadeRate = 10.7f;  ///< 1/s at which the rest of a fade shrinks
constexpr float Unseen = 0.01f;    ///< The opacity at which a fading tag is no longer drawn.

/// The lowest height from that of `foot` up at which a tag of that size meets nothing that is taken.
float PlaceAbove(Vec2 foot, Vec2 size, const std::vector<Rect>& taken) {
    const auto isMet = [&](const Rect& other) {
        return other.min.x < foot.x + size.x / 2 && other.max.x > foot.x - size.x / 2 &&
               other.min.y < foot.y + size.y && other.max.y > foot.y;
    };
    for (auto met = std::ranges::find_if(taken, isMet); met != taken.end(); met = std::ranges::find_if(taken, isMet)) {
        foot.y = met->max.y;
    }
    return foot.y;
}

}  // namespace

void PlayerNameTag::SetupNameTag(PlayerBehaviour& viewer, PlayerBehaviour& tagged) {
    playerBehaviour = viewer;
    myPlayerBehaviour = tagged;
    const Online::PlayerRef owner = tagged.onlinePlayer.pw->Owner();
    const std::string username = owner ? owner->nickname : tagged.username;
    const int level = tagged.playerItems.allValues.level;
    nameText->SetLiteral(username);
    rankText->SetText(std::to_string(level));
    rankImage->SetPicture(DynamicIcons::Instance()->GetRankIcon(level));
    Start(ShowClanTag(username));
}

Task<> PlayerNameTag::ShowClanTag(std::string username) {
    if (const auto summary =
            co_await DBManager::Instance()->clans->GetClanSummaryWithUserID(myPlayerBehaviour->userId)) {
        nameText->SetLiteral(ExtensionMethods::ToTaggedName(summary->Tag, username));
    }
}

/// Whoever sits in the same vehicle is known, and in a gunship's cockpit the tag would cover the sight.
bool PlayerNameTag::nameTagIsVisible() const {
    const bool ridesAlong =
        playerBehaviour->InVehicle() && playerBehaviour->seating.vehicle == myPlayerBehaviour->seating.vehicle;
    return inUiArea && IsAviableDistance() && !ridesAlong;
}

bool PlayerNameTag::TDM_NameTagIsVisible() const {
    return inUiArea && !myPlayerBehaviour->IsParked() && !CoversSight();
}

bool PlayerNameTag::IsAviableDistance() const {
    const Vec3 eye = playerBehaviour->currentActiveCamera->GetEntity().Position();
    return glm::distance(eye, myPlayerBehaviour->playerObject->Position()) < GameValues::PLAYER_NAMETAG_DISTANCE;
}

void PlayerNameTag::Follow(std::vector<Rect>& taken) {
    if (!myPlayerBehaviour) {
        return;
    }
    const bool isDeathmatch = playerBehaviour->currentPlayerGameMode == GameValues::GameMode::TDM;
    // One whom the camera looks past is not shown, and his name would stand in the middle of the view.
    const bool isShown = myPlayerBehaviour->playerBody.Body->IsActive();
    const bool isVisible = isShown && (isDeathmatch ? TDM_NameTagIsVisible() : nameTagIsVisible());
    if (isDeathmatch) {
        ShowSide();
    }
    const float alpha = Lerp(canvasGruop->Alpha(), isVisible ? 1 : 0, ShareCovered(FadeRate, Time::Delta()));
    canvasGruop->SetAlpha(alpha < Unseen ? 0 : alpha);
    TagPosition(taken);
    if (canvasGruop->Alpha() > 0) {
        taken.push_back(Ui::ElementOf(GetEntity()).ScreenRect());
    }
}

/// A friend's name is light on dark and an opponent's dark on light, which those who see no red tell apart too.
void PlayerNameTag::ShowSide() const {
    const Color side = SideColorOf(*myPlayerBehaviour);
    const bool isOpponent = IsOpponent(*myPlayerBehaviour);
    plate->SetColor(isOpponent ? side : dark);
    nameText->SetColor(isOpponent ? dark.WithAlpha(1) : side);
    rankText->SetColor(nameText->GetColor());
}

bool PlayerNameTag::CoversSight() const {
    // Shares of the screen's height. One that has made way stays away a little longer, or a foe's breath would let it
    // flicker.
    constexpr float Clearance = 0.04f;
    constexpr float ClearanceToReturn = 0.06f;
    const Vec2 screen = Ui::System::Current().ScreenSize();
    const Rect tag = Ui::ElementOf(GetEntity()).ScreenRect();
    const Vec2 middle = screen / 2.0f;
    const float clearance = canvasGruop->Alpha() > 0.5f ? Clearance : ClearanceToReturn;
    return glm::distance(glm::clamp(middle, tag.min, tag.max), middle) < clearance * screen.y;
}

void PlayerNameTag::TagPosition(const std::vector<Rect>& taken) {
    const Vec3 head = myPlayerBehaviour->playerBody.headCollider->GetEntity().Position();
    const Vec3 point = playerBehaviour->currentActiveCamera->WorldToScreen(head + Axis::Up * AboveHead);
    const Vec2 screen = Ui::System::Current().ScreenSize();
    inUiArea = point.z > 0 && point.x > 0 && point.x < screen.x && point.y > 0 && point.y < screen.y;
    if (inUiArea) {
        const Vec2 size = Ui::ElementOf(GetEntity()).ScreenRect().Size();
        GetEntity().SetPosition({point.x, PlaceAbove({point.x, point.y}, size, taken), 0});
    }
}

void PlayersNameTags::OnStart() {
    // Those that were dressed before the local soldier came found no layer to ask.
    for (const Ref<PlayerBehaviour>& soldier : FindComponents<PlayerBehaviour>()) {
        if (soldier->DataReciveComplate) {
            AddNametag(*soldier);
        }
    }
}

void PlayersNameTags::OnLateUpdate() {
    std::vector<Rect> taken;
    const auto take = [&](Entity& control) {
        if (control.IsActive()) {
            taken.push_back(Ui::ElementOf(control).ScreenRect());
        }
    };
    for (const auto& prompt : myPlayerBehaviour->interactiveButtons) {
        take(prompt->GetEntity());
    }
    if (chatKey) {
        take(*chatKey);
    }
    for (const Entity& child : GetEntity().Children()) {
        child.Get<PlayerNameTag>()->Follow(taken);
    }
}

void PlayersNameTags::AddNametag(PlayerBehaviour& otherPlayer) {
    if (&otherPlayer != myPlayerBehaviour.Get() && !TagOf(otherPlayer)) {
        Entity& tag = Instantiate(playerNameTagPrefab, {.parent = GetEntity()});
        tag.Get<PlayerNameTag>()->SetupNameTag(*myPlayerBehaviour, otherPlayer);
    }
}

void PlayersNameTags::RemoveNametag(const PlayerBehaviour& otherPlayer) {
    if (const Ref<PlayerNameTag> tag = TagOf(otherPlayer)) {
        tag->GetEntity().Destroy();
    }
}

Ref<PlayerNameTag> PlayersNameTags::TagOf(const PlayerBehaviour& soldier) const {
    for (const Entity& child : GetEntity().Children()) {
        if (const Ref<PlayerNameTag> tag = child.Get<PlayerNameTag>(); tag->Tagged().Get() == &soldier) {
            return tag;
        }
    }
    return {};
}

}  // namespace Kestrum::Morvask2::UI
