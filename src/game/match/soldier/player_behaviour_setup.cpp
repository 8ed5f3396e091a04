/*
 * Connects a soldier to input events and network calls, then turns his stored record into looks,
 * weapons, stamina and armour. SetupPlayer drives the sequence: the owner's copy applies its own
 * profile, while a mirror asks for the record of userId until it arrives, so SetupOnlinePlayer
 * must have set that id first. Both paths meet in ApplyProfile, which fills playerItems, and the
 * later steps read from there. Clan data comes last, because it changes only the displayed name
 * and the badge.
 */
#include "engine/core/waits.h"
#include "engine/scene/scene.h"
#include "game/base/framework/events.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/extension_methods.h"
#include "game/match/mode/match_controller.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/soldier/player_camera.h"
#include "game/match/soldier/soldier_calls.h"
#include "game/match/soldier/soldier_canvases.h"
#include "game/match/soldier/soldier_profile.h"
#include "game/services/character/player_visiual_manager.h"
#include "game/services/gateway/clan_gateway.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/record/user_data.h"
#include "online/relay/room.h"
#include "online/replication/relay_service.h"
#include "rules/catalogue.h"

namespace Kestrum::Morvask2::Player {

namespace {

constexpr double SetupDelay = 1.2;  ///< s
constexpr double RetryDelay = 1;    ///< s

// The id must be in the catalogue, since there is no fallback here. Weapons are looked up with
// FindById instead, whose result may be null.
const Item::SoldierItem& Gear(int id) {
    return Item::ItemManagement::Get().soldierItems.at(id);
}

/// kg
float CalculateCharacterWeight(const PlayerAllValue& values) {
    float weight = 0;
    // Only these four worn pieces count. Pieces of 1, 2, 6 and 3 kg with a single 4 kg weapon give
    // 16 kg.
    for (const int id : {values.helmet, values.suit, values.vest, values.bag}) {
        weight += Gear(id).weight;
    }
    for (const int id : {values.primaryWeapon, values.secondaryWeapon}) {
        // A slot whose id matches no weapon adds nothing, so a soldier without a second weapon
        // needs no special case.
        if (const Item::WeaponItem* weapon = Item::FindById(Item::ItemManagement::Get().weaponItems, id)) {
            weight += weapon->weight;
        }
    }
    return weight;
}

}  // namespace

void PlayerBehaviour::Subscribe() {
    CrouchRequestEvent.Add(this, &PlayerBehaviour::OnCrouchRequested);
    AimActivateRequested.Add(this, &PlayerBehaviour::OnAimActivateRequested);
    EquipRifleRequest.Add(this, &PlayerBehaviour::RequestRifle);
    JumpRequest.Add(this, &PlayerBehaviour::JumpRequested);
    FireRequest.Add(this, &PlayerBehaviour::FireRequested);
    ReloadRequested.Add(this, &PlayerBehaviour::OnReloadRequest);
    Receive("PlayerCameraShake", &PlayerBehaviour::PlayerCameraShake);
    Online::Relay().playerEntered.Add(this, &PlayerBehaviour::RepeatDeath);

    // The view must be assigned before this runs. A call made on one copy finds its handler on the
    // others by the name registered here, as when Reload calls ReloadRPC.
    Online::NetworkView& view = *onlinePlayer.pw;
    view.Register(SoldierCalls::PlayerFireMethod, this, &PlayerBehaviour::PlayerFireMethod);
    view.Register(SoldierCalls::PlayerEmptyWeaponFire, this, &PlayerBehaviour::PlayerEmptyWeaponFire);
    view.Register(SoldierCalls::ReloadRPC, this, &PlayerBehaviour::ReloadRPC);
    view.Register(SoldierCalls::PlayerDead, this, &PlayerBehaviour::PlayerDead);
    view.Register(SoldierCalls::PlayerDeadBy, this, &PlayerBehaviour::PlayerDeadBy);
    view.Register(SoldierCalls::ReSpawn, this, &PlayerBehaviour::ReSpawn);
    view.Register(SoldierCalls::RPC_ResetPlayer, this, &PlayerBehaviour::RPC_ResetPlayer);
    view.Register(SoldierCalls::BulletHit, this, &PlayerBehaviour::BulletHit);
    view.Register(SoldierCalls::SyncDamage, this, &PlayerBehaviour::SyncDamage);
    view.Register(SoldierCalls::TakeExplosionDamage, this, &PlayerBehaviour::TakeExplosionDamage);
}

void PlayerBehaviour::SetupOnlinePlayer() {
    // Without an owner on the network, the identity comes from the local user's data.
    if (const Online::PlayerRef owner = onlinePlayer.pw->Owner()) {
        userId = owner->userId;
        username = owner->nickname;
    } else {
        userId = UserData::Instance()->GetUserId();
        username = UserData::Instance()->GetUsername();
    }
    // Every copy of a soldier has a camera and canvases, but only the owner's may be active, or
    // mirrors would draw over his view.
    playerCompoments.playerCameraScript->GetEntity().SetActive(IsMine());
    playerCompoments.playerCanvasManager->GetEntity().SetActive(IsMine());
}

void PlayerBehaviour::OnNetworkCreate(const Online::RelayArray& data, const Online::MessageInfo&) {
    if (currentPlayerGameMode != GameValues::GameMode::TDM) {
        return;
    }
    if (IsMine()) {
        SetPlayingState(false);
        matchController->OnCreatePlayer(*this);
    }
    // If no name can be unpacked, the entity keeps the one it has.
    if (std::string name; Online::Unpack(data, name)) {
        GetEntity().SetName(std::move(name));
    }
}

Task<> PlayerBehaviour::SetupPlayer() {
    co_await Delay::Real(SetupDelay);
    if (IsMine()) {
        // The profile must be applied first, because SetupOwnSoldier reads the equipped items and
        // the weapons that it sets up.
        ApplyProfile(OwnProfile());
        SetupOwnSoldier();
    } else {
        std::optional<SoldierProfile> profile = co_await GetPlayerItemData(userId);
        // There is no limit to the attempts. Until one succeeds, the mirror has no equipment and
        // DataReciveComplate isn't set by this setup.
        while (!profile) {
            co_await Delay::Real(RetryDelay);
            profile = co_await GetPlayerItemData(userId);
        }
        ApplyProfile(*profile);
        // The soldier may have got into a vehicle before his record arrived.
        SetCharacterController(IsFreeToAct());
        Events::Get().OtherSoldierReady.Call();
    }
    // Listeners don't wait for the clan requests. The name can still change after this, which
    // UsernameChanged reports.
    SetupCompleted.Call();
    co_await SetupClanData();
}

void PlayerBehaviour::ApplyProfile(const SoldierProfile& profile) {
    const PlayerAllValue& values = profile.values;
    // The items are stored before anything else, because the steps below take their ids from
    // playerItems and not from the profile. SetupWeapon also needs twoWeapon.
    playerItems.allValues = values;
    playerItems.weapon1 = profile.weapon1;
    playerItems.weapon2 = profile.weapon2;
    playerItems.twoWeapon = values.secondaryWeapon != Item::NothingEquipped;
    clanId = profile.clanId;

    SetPlayerVisuals();
    SetupWeapon();
    stamina.ConfigStaminaValues(CalculateCharacterWeight(values));
    SetPlayerBallisticValues();
    // Set last, once the weapons exist. UpdateWeaponState copies it to weaponIsKnown, which lets a
    // mirror play equip sounds.
    DataReciveComplate = true;
}

void PlayerBehaviour::SetPlayerVisuals() {
    const PlayerAllValue& values = playerItems.allValues;
    PlayerVisiualManager& looks = *playerItems.visualManager;
    looks.SetCharacterProperties(values.characterFace);
    looks.SetFlag(values.flag);
    // The suit goes last here, unlike in the weight calculation. The ids are plain numbers, so a
    // swapped pair would still compile.
    looks.SetAllSoldierItem(values.helmet, values.vest, values.bag, values.extra, values.suit);
    ShowLoad();
}

void PlayerBehaviour::SetPlayerBallisticValues() {
    const PlayerAllValue& values = playerItems.allValues;
    // Each protection value belongs to one body part and replaces the previous one. The bag adds
    // weight but no protection.
    HelmetBallistic = Gear(values.helmet).ballisticProtection;
    VestBallistic = Gear(values.vest).ballisticProtection;
    SuitBallistic = Gear(values.suit).ballisticProtection;
}

void PlayerBehaviour::SetupOwnSoldier() {
    Events::Get().ChangeSensivityType.Call(GameValues::SensivitysType::Player_TPS_Free);
    SetupFpsBody();
    SetPlayerAttachments();
    // Needs the weapons from SetupWeapon, because the reserve depends on their magazine sizes.
    SetupAmmoLoad();

    SoldierCanvases& canvases = *playerCompoments.playerCanvasManager;
    canvases.SetupWeaponSelector(playerItems.allValues.primaryWeapon, playerItems.allValues.secondaryWeapon);
    // In this mode the interface and movement are switched on here. In TDM, OnNetworkCreate has
    // stopped play and handed the soldier to the match controller.
    if (currentPlayerGameMode == GameValues::GameMode::Sandbox) {
        canvases.SetAllUIVisibilty(true);
        // He may have died during the setup delay, and then he must not become movable.
        SetCharacterController(alive);
    }
}

void PlayerBehaviour::SetupFpsBody() {
    for (const PlayerFPSBody& arms : playerBody.allFpsBody) {
        // The arms are matched by suit id, so a suit without an entry leaves all of them hidden.
        arms.model->SetActive(arms.id == playerItems.allValues.suit);
    }
}

void PlayerBehaviour::SetPlayerAttachments() {
    // Night vision comes from the helmet alone, and the button follows it.
    HaveNightVision = Gear(playerItems.allValues.helmet).nightVision;
    SetupNightVision();
}

void PlayerBehaviour::SetupNightVision() {
    playerCompoments.playerCanvasManager->SetActiveNightVisionButton(HaveNightVision);
}

Task<> PlayerBehaviour::SetupClanData() {
    if (!clanId.empty()) {
        // The summary and the icon are fetched independently. If one is missing, the other is
        // still applied, and without a summary the name stays untagged.
        if (const auto summary = co_await DBManager::Instance()->clans->GetClanSummary(clanId)) {
            username = ExtensionMethods::ToTaggedName(summary->Tag, username);
        }
        ClanIconData = co_await DBManager::Instance()->clans->GetClanIcon(clanId);
        if (ClanIconData) {
            playerItems.visualManager->SetClanBadge(*ClanIconData);
            playerItems.visualManager->SetActiveClanbadge(true);
        }
    }
    // Called even without a clan, so that listeners always get one notice once the name is
    // settled.
    UsernameChanged.Call();
}

std::string PlayerBehaviour::MapName() const {
    // The owner sees his own name marked, such as "Fox (you)", with the word in his language.
    // Others see the plain name, including any clan tag.
    return IsMine() ? fmt::format("{} ({})", username, LocalizationSystem::GetLocalisedValue("you")) : username;
}

}  // namespace Kestrum::Morvask2::Player
