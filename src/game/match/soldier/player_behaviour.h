#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/signal.h"
#include "game/match/combat/vulnerable.h"
#include "game/match/soldier/player_records.h"
#include "game/match/soldier/stamina.h"
#include "online/replication/network_view.h"
#include "rules/clan_records.h"
#include "rules/game_values.h"

namespace Engine {
class CharacterController;
struct RaycastHit;
}  // namespace Engine

namespace Kestrum::Morvask2::GameCore {
class InteractiveCollider;
}

namespace Kestrum::Morvask2::GameManagement {
class GameController;
class MatchController;
}  // namespace Kestrum::Morvask2::GameManagement

namespace Kestrum::Morvask2::Player {

class InteractiveButton;
class PlayerAnimation;
struct SoldierProfile;

/// The template that `Relay().CreateObject` makes a soldier from. In team deathmatch its creation data is the user
/// name.
inline constexpr const char* SoldierTemplatePath = "Relay/Player/RelayPlayer";
/// Where a deathmatch soldier waits while he is out of play.
inline constexpr Vec3 WaitingPosition{0, -20, 0};

/// Where a soldier sits, as it is streamed: the vehicle's view id, or -1 on foot, and the number of the seat.
struct Seating {
    int vehicle = -1;
    int seat = 0;
};

/// How much of a soldier's figure is shown.
enum class BodyView { Whole, Headless, Arms, None };

/// One player's soldier, on the root of its tree. The root stays where it was made; `playerObject` walks about.
///
/// Every client holds a copy. The owner's copy reads the controls, keeps health and ammunition, and decides when the
/// soldier dies. All others are mirrors: they follow the owner's stream and remote calls (`soldier_calls.h`).
///
/// Each aspect has a source file of its own, player_behaviour_<aspect>.cpp.
class PlayerBehaviour final : public Vulnerable, public Online::CreationListener {
public:
    static constexpr float MaxHP = 200;

    // ---- Set by content
    Ref<Entity> playerObject;  ///< "Character_Base"
    Ref<Entity> spineTarget;   ///< What enemies aim at.
    Ref<CharacterController> characterController;
    Ref<PlayerAnimation> playerAnimation;
    PlayerCompoments playerCompoments;
    PlayerBody playerBody;
    PlayerItems playerItems;
    PlayerIKParameters playerIK;
    PlayerWeaponSettings playerWeaponSettings;
    PlayerAudioParameters playerAudio;
    PlayerMultiplayerParameters onlinePlayer;
    PlayerCrouchParameters crouchSettings;
    std::vector<Ref<InteractiveButton>> interactiveButtons;
    bool startUnarmed = true;  ///< Always false in team deathmatch.
    bool alwaysUnarmed = false;

    // ---- Who it is
    std::string userId;
    std::string username;  ///< With the clan tag, once that is known.
    std::string clanId;
    std::optional<Clan::Icon> ClanIconData;
    GameValues::GameMode currentPlayerGameMode = GameValues::GameMode::Sandbox;
    std::uint8_t Team = 0;
    bool DataReciveComplate = false;  ///< The player's record has arrived, so the soldier is dressed and armed.
    float HelmetBallistic = 1;        ///< These three multiply the damage to the zones that they cover.
    float VestBallistic = 1;
    float SuitBallistic = 1;
    int currentGenericAnim = NoEmote;  ///< Set by the emote panel; on a mirror, by the stream.
    Seating seating;                   ///< Set by the seat; on a mirror, by the stream.
    Ref<Entity> playerHudReferance;    ///< The compass and the minimap follow its heading.
    Ref<Camera> currentActiveCamera;

    // ---- Requests, which the controls raise
    Signal<> CrouchRequestEvent;
    Signal<> AimActivateRequested;
    Signal<int> EquipRifleRequest;  ///< A slot, or NoWeapon to put the weapon away.
    Signal<> JumpRequest;
    Signal<> FireRequest;
    Signal<> ReloadRequested;

    /// Called with the zone and the option that the player chose.
    Signal<GameCore::InteractiveCollider&, int> InteractionRequested;

    // ---- What happens to the owner's copy, for its camera and its HUD
    Signal<> OnFootEvent;
    Signal<> PlayerChangedHP;
    Signal<> PlayerDeadEvent;
    Signal<> PlayerRespawnEvent;
    Signal<> PlayerAimActivated;
    Signal<> PlayerAimDeactivated;
    Signal<> PlayerCrouch;
    Signal<> PlayerStand;
    Signal<int> ChangeWeapon;
    Signal<> UnarmedMode;
    Signal<> RifleMode;
    Signal<> PlayerFire;
    Signal<> PlayerReloaded;
    Signal<> GenericAnimStartPlaying;
    Signal<> GenericAnimIsStopped;
    Signal<> AmmoLoadChanged;  ///< The ammunition has been issued or refilled.
    Signal<bool> TiredChanged;
    /// Called in every frame outside the operation area with the seconds that are left ("09"), and with "-" at the end.
    /// Called once with "" when the soldier is back inside.
    Signal<const std::string&> LeaveAreaTimerChanged;
    /// A shot has struck the soldier, harmful or not. The argument is the shooter's body.
    Signal<Entity&> ShotFrom;

    // ---- What happens to every copy, for name tags and map markers
    Signal<> Respawning;  ///< The soldier is about to respawn.
    Signal<> Perishing;   ///< The soldier is about to die, because he has left the area or fallen.
    Signal<> SetupCompleted;
    Signal<> UsernameChanged;

    // ---- State
    bool IsMine() const { return onlinePlayer.pw->IsMine(); }
    bool IsAlive() const { return alive; }
    bool InVehicle() const { return inVehicle; }
    /// Call this when the soldier gets into a vehicle or out. In a vehicle, his weapon is put away, and the slung
    /// weapons and the backpack are hidden.
    void SetInVehicle(bool state);
    /// False while a deathmatch soldier waits to be deployed. Known on the owner's copy only.
    bool IsInPlay() const { return isPlaying || currentPlayerGameMode != GameValues::GameMode::TDM; }
    /// Whether a deathmatch soldier waits below the map. This is known on every copy.
    bool IsAwaitingDeployment() const;
    /// Whether the player uses the movement controls.
    bool IsMoving() const;
    bool IsRunning() const { return running; }
    bool IsCrouching() const { return crouching; }
    bool IsTired() const { return stamina.tired; }
    bool IsAiming() const { return aiming; }
    bool IsReloading() const { return reloading; }
    bool IsSwapingWeapon() const;
    bool IsUnarmedMode() const { return currentWeaponIndex == NoWeapon; }
    int CurrentWeaponIndex() const { return currentWeaponIndex; }
    /// The reserve of ammunition, which both weapons share.
    int Ammo() const { return m_Ammo; }
    bool NeedsAmmo() const { return m_Ammo != m_MaxAmmoLoad; }
    float GetCurrentHP() const { return hp; }
    float GetMaxHP() const { return MaxHP; }
    float GetCurrentStamina() const { return stamina.value; }
    float GetMaxStamina() const { return Stamina::Full; }
    /// These three are empty until the soldier has been set up.
    Ref<Weapon::PlayerWeapon> CurrentWeaponBehaviour() const { return playerWeaponSettings.CurrentWeapon; }
    Ref<Weapon::PlayerWeapon> FirstWeaponBehavior() const { return playerWeaponSettings.FirstWeapon; }
    Ref<Weapon::PlayerWeapon> SecondWeaponBehavior() const { return playerWeaponSettings.SecondWeapon; }
    /// The soldier's name on a map. The local soldier's has " (you)" added.
    std::string MapName() const;

    // ---- Health
    Harm TakeBullet(const PlayerBullet& bullet, const Entity& zone) override;
    void TakeEnemyBullet(float damage, const Entity& zone, Entity& enemy) override;
    void UpdateBlastDamage(const Blast& blast, const Collider& zone, float& damage) const override;
    void TakeBlast(float damage, const Shooter& shooter) override;
    void AddDeltaHP(float deltaHP);
    /// Heals the soldier by 5 points, at most twice a second. It does nothing while the trigger is held, and the
    /// soldier can't fire for half a second afterwards.
    void HealRequest();
    /// Applies damage for which no player is credited. Only the owner's copy does so.
    void DecreaseHP(float damage);
    /// Kills the soldier without a killer, after he has left the area or fallen.
    void Perish();
    /// Whether the other soldier's shots can't hurt this one.
    bool IsSafeFrom(const PlayerBehaviour& other) const;
    /// Shows the local player whether his shot hit.
    void ShowHitMarker(Harm harm);
    /// Returns where a shot would strike an obstacle that is not under the crosshair; nothing if there is none. Call
    /// this only with a weapon in hand.
    std::optional<Vec3> ShotObstacle() const;

    // ---- Team deathmatch
    /// Puts the soldier into play or out of it, and switches the owner's camera and HUD.
    void SetPlayingState(bool state);
    void SetPosition(Vec3 position);
    void SetCharacterController(bool state);
    void SetTeam(std::uint8_t teamCode) { Team = teamCode; }
    /// Heals the soldier and parks him out of play, on every copy.
    void TDM_ResetPlayer();
    void FinishRound();

    /// Replaces the notice on the owner's screen. The message is markup.
    void SendPlayerNotification(std::string_view message, Kestrum::UI::PlayerNotificationType type);

    // ---- For the soldier's own components
    void OnClickNightVision();
    /// Ends the present emote. Walking, jumping, crouching and changing weapons do so, too.
    void StopEmote();
    /// Shakes the camera. The message "PlayerCameraShake" (float) to the soldier's root does the same.
    void PlayerCameraShake(float shakeForce);
    void ShowBody(BodyView view);
    void FinishedReloading();
    void OnInteractiveEnter(GameCore::InteractiveCollider& zone);
    void OnInteractiveExit();
    void OnClickInteractive(GameCore::InteractiveCollider& zone, int option);
    /// Gives a mirror the weapon that its owner holds.
    void UpdateWeaponState(int index);
    SolverWishes solverWishes;
    bool IsAimingOther = false;  ///< On a mirror: its owner aims.

    void OnCreate() override;
    void OnNetworkCreate(const Online::RelayArray& data, const Online::MessageInfo& info) override;
    void OnStart() override;
    void OnUpdate() override;

private:
    // Set-up
    void Subscribe();
    void SetupOnlinePlayer();
    Task<> SetupPlayer();
    void ApplyProfile(const SoldierProfile& profile);
    void SetPlayerVisuals();
    void SetPlayerBallisticValues();
    void SetupOwnSoldier();
    void SetupFpsBody();
    void SetPlayerAttachments();
    void SetupNightVision();
    Task<> SetupClanData();

    void SetNightVisionEffect();
    void OnInteractiveTimeOut();

    /// Whether the soldier is alive and on foot. Otherwise all requests to crouch, fire, reload and so on are ignored.
    bool IsFreeToAct() const { return alive && !inVehicle; }

    // Movement
    void PlayerControl();
    void UpdateStamina();
    void OnCharacterTired();
    void UpdateWalk();
    void UpdateRun();
    void InitializeCrouch();
    void StopMoving();
    void ShowLoad();
    void OnCrouchRequested();
    bool HasHeadroom() const;
    void Crouch();
    void Stand();
    void JumpRequested();

    // Solvers
    void UpdateIK();
    bool IsFreeToPose() const;
    bool AimIK_Active() const;
    bool LeftHandIK_Active() const;
    bool LookIK_Active() const;
    void UpdatePlayerIK();
    void UpdateLeftHandIK();
    void UpdatePlayerLookIK();
    void CheckIKCompomentsEnable();

    // Weapons
    void SetupWeapon();
    void SetupAmmoLoad();
    void ResetAmmoLoad();
    bool Carries(int slot) const;
    void RequestRifle(int slot);
    void Hold(int slot);
    void SetWeaponLeftHand();
    void OnAimActivateRequested();
    void ActivateAiming();
    void DeactivateAiming();
    void OnReloadRequest();
    void ReloadIfEmpty();
    void Reload();
    void ReloadRPC();
    void CancelReload();

    // Fire
    void FireRequested();
    void WeaponFire();
    void PlayerFireMethod();
    void PlayerEmptyWeaponFire();
    struct ShotPath;
    ShotPath FindShotPath() const;
    bool IsFoeAtHand(const std::optional<RaycastHit>& seen, float weaponHeight) const;
    bool IsFoe(Entity& zone) const;
    std::vector<Vec3> StancesBesideCover(float weaponHeight) const;
    void CastShot();
    void HideHitMarker();

    // Wounds and death
    struct Wound {
        float damage = 0;
        bool headshot = false;
    };

    Wound WoundFrom(float rawDamage, const Entity& zone) const;
    void ShowShooterDirection(const Online::PlayerRef& shooter);
    void BulletHit(float damage, Online::MessageInfo info);
    void SyncDamage(float damage, Online::PlayerRef killer, int weaponId, bool headShot, Online::MessageInfo info);
    void TakeExplosionDamage(float damage);
    void DecreaseHP(float damage, const Online::PlayerRef& killer, int weaponId, bool headShot);
    /// Whether the owner's copy reacts to a hit. A dead soldier's does not. Each reaction is a message, and if hostile
    /// players went on shooting, the relay would drop the owner's client for sending too much.
    bool CanBeHurt() const { return IsMine() && alive && IsInPlay(); }
    bool TakesFatalDamage(float damage);
    void RepeatDeath();
    void PlayerDead();
    void PlayerDeadBy(Online::PlayerRef killer, int weaponId, bool headShot);
    void Collapse();
    void PlayerDeadHideRifle();
    Task<> RespawnTimer();
    void ReSpawn(Vec3 respawnPosition);
    void RPC_ResetPlayer();

    // The operation's area
    void CalculateCurrentMapBounds();
    void CheckPlayerMapBounds();
    void UpdateLeaveOpAreaTimer();
    void LeaveOpAreaTimeEnd();

    Ref<GameManagement::GameController> gameController;
    Ref<GameManagement::MatchController> matchController;

    bool alive = true;
    bool wasHitByLocalPlayer = false;  ///< The local player has hit him in this life. Only known in a deathmatch.
    bool inVehicle = false;
    bool isPlaying = false;
    float hp = MaxHP;
    std::optional<Rect> operationArea;  ///< x and z
    std::optional<float> Countdown;     ///< s left, while outside

    Stamina stamina;
    float forward = 0;  ///< -1..1: the smoothed stick
    float strafe = 0;
    bool running = false;
    bool crouching = false;
    float characterControllerInitialHeight = 0;  ///< m
    Vec3 characterControllerInitialCenter;
    float weightV = 0;  ///< How fast the aim solver's weight is changing.

    int currentWeaponIndex = NoWeapon;
    bool weaponIsKnown = false;  ///< On a mirror: the soldier has his first weapon. Only later changes make a sound.
    int m_Ammo = 0;
    int m_MaxAmmoLoad = 0;
    bool aiming = false;
    bool reloading = false;
    bool reloadTimeAimActive = false;  ///< He aims again when the reload is over.
    double swapEnds = 0;               ///< game time
    double nextTimeToFire = 0;         ///< game time
    std::uint64_t triggerFrame = 0;    ///< The frame in which he last wanted to shoot.
    bool firesAfterRun = false;        ///< He has pulled the trigger while running, which ends the run.

    bool HaveNightVision = false;
    bool NightVisionIsActive = false;
    double shakeEnds = 0;  ///< game time
    Routine hitMarkerTimer;
};

}  // namespace Kestrum::Morvask2::Player
