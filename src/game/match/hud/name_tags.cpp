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

constexpr float AboveHead = 0.5f;        ///< m
constexpr float FadeRate = 10.7f;        ///< 1/s, see ShareCovered
constexpr float MarginToReturn = 0.02f;  ///< extra room needed for a hidden tag to reappear (share of screen height)
constexpr float Unseen = 0.01f;          ///< The opacity at which a fading tag is no longer drawn.

bool Meet(const Rect& one, const Rect& other) {
    return one.min.x < other.max.x && one.max.x > other.min.x && one.min.y < other.max.y && one.max.y > other.min.y;
}

/// Returns the lowest height, not below `foot`, at which a tag of that size covers none of the prompts.
float PlaceAbove(Vec2 foot, Vec2 size, const std::vector<Rect>& prompts) {
    const auto isMet = [&](const Rect& prompt) {
        const Vec2 corner = foot - Vec2(size.x / 2, 0);
        return Meet({corner, corner + size}, prompt);
    };
    for (auto met = std::ranges::find_if(prompts, isMet); met != prompts.end();
         met = std::ranges::find_if(prompts, isMet)) {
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

/// Soldiers in the viewer's own vehicle get no tag. He knows them, and in a gunship's cockpit a tag would cover the
/// sight.
bool PlayerNameTag::nameTagIsVisible() const {
    const bool ridesAlong =
        playerBehaviour->InVehicle() && playerBehaviour->seating.vehicle == myPlayerBehaviour->seating.vehicle;
    constexpr float Clearance = 0.08f;
    const bool isInTheWay = !playerBehaviour->IsUnarmedMode() && CoversSight(Clearance);
    return inUiArea && IsAviableDistance() && !ridesAlong && !isInTheWay;
}

/// A friend's name may cover the sight, because for players who can't see red, only the name tells friend from foe.
bool PlayerNameTag::TDM_NameTagIsVisible() const {
    constexpr float Clearance = 0.04f;
    const bool isInTheWay = IsOpponent(*myPlayerBehaviour) && CoversSight(Clearance);
    return inUiArea && !myPlayerBehaviour->IsAwaitingDeployment() && !isInTheWay;
}

float PlayerNameTag::Distance() const {
    const Vec3 eye = playerBehaviour->currentActiveCamera->GetEntity().Position();
    return myPlayerBehaviour ? glm::distance(eye, myPlayerBehaviour->playerObject->Position()) : Infinity;
}

bool PlayerNameTag::IsAviableDistance() const {
    return Distance() < GameValues::PLAYER_NAMETAG_DISTANCE;
}

float PlayerNameTag::Remoteness() const {
    constexpr float Lead = 0.8f;
    return Distance() * (canvasGruop->Alpha() > 0.5f ? Lead : 1);
}

void PlayerNameTag::Follow(const std::vector<Rect>& prompts, std::vector<Rect>& taken) {
    if (!myPlayerBehaviour) {
        return;
    }
    TagPosition(prompts);
    const bool isDeathmatch = playerBehaviour->currentPlayerGameMode == GameValues::GameMode::TDM;
    // Soldiers who block the camera's view are hidden. Their names must be hidden too, or they would float in the
    // middle of the view.
    const bool isShown = myPlayerBehaviour->playerBody.Body->IsActive();
    const Rect place = Ui::ElementOf(GetEntity()).ScreenRect();
    // A hidden tag needs more room to return, or it would flicker with every little movement.
    const Vec2 margin(canvasGruop->Alpha() > 0.5f ? 0 : MarginToReturn * Ui::System::Current().ScreenSize().y);
    const Rect wanted{place.min - margin, place.max + margin};
    const bool isFree = std::ranges::none_of(taken, [&](const Rect& other) { return Meet(wanted, other); });
    const bool isVisible = isShown && isFree && (isDeathmatch ? TDM_NameTagIsVisible() : nameTagIsVisible());
    if (isDeathmatch) {
        ShowSide();
    }
    const float alpha = Lerp(canvasGruop->Alpha(), isVisible ? 1 : 0, ShareCovered(FadeRate, Time::Delta()));
    canvasGruop->SetAlpha(alpha < Unseen ? 0 : alpha);
    if (isVisible) {
        taken.push_back(place);
    }
}

/// A friend's name is light on dark and an opponent's is dark on light, so that players who can't see red tell them
/// apart.
void PlayerNameTag::ShowSide() const {
    const Color side = SideColorOf(*myPlayerBehaviour);
    const bool isOpponent = IsOpponent(*myPlayerBehaviour);
    plate->SetColor(isOpponent ? side : dark);
    nameText->SetColor(isOpponent ? dark.WithAlpha(1) : side);
    rankText->SetColor(nameText->GetColor());
}

bool PlayerNameTag::CoversSight(float clearance) const {
    const Vec2 screen = Ui::System::Current().ScreenSize();
    const Rect tag = Ui::ElementOf(GetEntity()).ScreenRect();
    const Vec2 middle = screen / 2.0f;
    clearance += canvasGruop->Alpha() > 0.5f ? 0 : MarginToReturn;
    return glm::distance(glm::clamp(middle, tag.min, tag.max), middle) < clearance * screen.y;
}

void PlayerNameTag::TagPosition(const std::vector<Rect>& prompts) {
    const Vec3 head = myPlayerBehaviour->playerBody.headCollider->GetEntity().Position();
    const Vec3 point = playerBehaviour->currentActiveCamera->WorldToScreen(head + Axis::Up * AboveHead);
    const Vec2 screen = Ui::System::Current().ScreenSize();
    inUiArea = point.z > 0 && point.x > 0 && point.x < screen.x && point.y > 0 && point.y < screen.y;
    if (inUiArea) {
        const Vec2 size = Ui::ElementOf(GetEntity()).ScreenRect().Size();
        GetEntity().SetPosition({point.x, PlaceAbove({point.x, point.y}, size, prompts), 0});
    }
}

/// The update comes after the cameras have moved, or the names would lag behind the soldiers in each turn.
void PlayersNameTags::OnEnable() {
    GetApp().On(Phase::InverseKinematics).Add(this, &PlayersNameTags::Update);
}

void PlayersNameTags::OnDisable() {
    GetApp().On(Phase::InverseKinematics).Remove(this, &PlayersNameTags::Update);
}

void PlayersNameTags::OnStart() {
    // Soldiers who were set up before the local one have no tags yet.
    for (const Ref<PlayerBehaviour>& soldier : FindComponents<PlayerBehaviour>()) {
        if (soldier->DataReciveComplate) {
            AddNametag(*soldier);
        }
    }
}

void PlayersNameTags::Update() {
    const auto add = [](std::vector<Rect>& places, Entity& control) {
        const Ref<Ui::Group> group = control.Get<Ui::Group>();
        if (control.IsActive() && (!group || group->Alpha() > 0)) {
            places.push_back(Ui::ElementOf(control).ScreenRect());
        }
    };
    std::vector<Rect> prompts;
    for (const auto& prompt : myPlayerBehaviour->interactiveButtons) {
        add(prompts, prompt->GetEntity());
    }
    std::vector<Rect> taken;
    for (const Ref<Entity>& plate : plates) {
        add(taken, *plate);
    }
    if (const std::optional<Rect> head = OwnHead()) {
        taken.push_back(*head);
    }
    std::vector<std::pair<float, Ref<PlayerNameTag>>> tags;
    for (const Entity& child : GetEntity().Children()) {
        const Ref<PlayerNameTag> tag = child.Get<PlayerNameTag>();
        tags.emplace_back(tag->Remoteness(), tag);
    }
    std::ranges::sort(tags, {}, [](const auto& tag) { return tag.first; });
    for (const auto& [remoteness, tag] : tags) {
        tag->Follow(prompts, taken);
    }
}

std::optional<Rect> PlayersNameTags::OwnHead() const {
    constexpr float HalfWidth = 0.2f;  // m
    if (!myPlayerBehaviour->playerBody.MainHead->IsActive() || myPlayerBehaviour->InVehicle()) {
        return {};
    }
    const Camera& camera = *myPlayerBehaviour->currentActiveCamera;
    const Vec3 head = myPlayerBehaviour->playerBody.headCollider->GetEntity().Position();
    const Vec3 bottom = camera.WorldToScreen(head);
    const Vec3 top = camera.WorldToScreen(head + Axis::Up * AboveHead);
    if (bottom.z <= 0 || top.z <= 0) {
        return {};
    }
    const float aside = (top.y - bottom.y) * HalfWidth / AboveHead;
    return Rect{{bottom.x - aside, bottom.y}, {bottom.x + aside, top.y}};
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
