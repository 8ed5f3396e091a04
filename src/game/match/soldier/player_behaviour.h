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
/// Where a deathmatch soldier waits while it is out of play.
inline constexpr Vec3 ParkingPosition{0, -20, 0};

/// Where a soldier sits, as it is streamed: the vehicle's view id, or -1 on foot, and the number of the seat.
struct Seating {
    int vehicle = -1;
    int seat = 0;
};

/// How much of their own figure a player sees.
enum class BodyView { Whole, Headless, Arms, None };

/// One player's soldier, on the root of its tree. The root stays where it was made; `playerObject` walks about.
///
/// Every client holds a copy. The owner's reads the controls, keeps health and ammunition and decides its death; the
/// others mirror it from its streams and its remote calls (`soldier_calls.h`).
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
    bool startUnarmed = true;  ///< Never in team deathmatch.
    bool alwaysUnarmed = false;

    // ---- Who it is
    std::string userId;
    std::string username;  ///< With the clan tag, once that is known.
    std::string clanId;
    std::optional<Clan::Icon> ClanIconData;
    GameValues::GameMode currentPlayerGameMode = GameValues::GameMode::Sandbox;
    std::uint8_t Team = 0;
    bool DataReciveComplate = false;  ///< It is dressed and armed.
    float HelmetBallistic = 1;        ///< Factors on the damage to the zones that each covers.
    float VestBallistic = 1;
    float SuitBallistic = 1;
    int currentGenericAnim = NoEmote;  ///< The emote panel's to set.
    Seating seating;                   ///< The seat's to set; on a mirror, the stream's.
    Ref<Entity> playerHudReferance;    ///< The compass and the minimap follow its heading.
    Ref<Camera> currentActiveCamera;

    // ---- Requests, which the controls raise
    Signal<> CrouchRequestEvent;
    Signal<> AimActivateRequested;
    Signal<int> EquipRifleRequest;  ///< A slot, or NoWeapon to sling the one in hand.
    Signal<> JumpRequest;
    Signal<> FireRequest;
    Signal<> ReloadRequested;

    /// With the option that was chosen in a zone.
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
    Signal<> AmmoLoadChanged;  ///< By set-up, death or a supply.
    Signal<bool> TiredChanged;
    /// In every frame outside the operation area, with "09" down to "-"; once with "" on the way back in.
    Signal<const std::string&> LeaveAreaTimerChanged;
    /// A shot has struck it, harmful or not. Whoever casts the ray raises this, with the shooter's body.
    Signal<Entity&> ShotFrom;

    // ---- What happens to every copy, for name tags and map markers
    Signal<> Rising;     ///< It is about to be placed anew, alive.
    Signal<> Perishing;  ///< It has left the area or fallen, and is about to die of it.
    Signal<> SetupCompleted;
    Signal<> UsernameChanged;

    // ---- State
    bool IsMine() const { return onlinePlayer.pw->IsMine(); }
    bool IsAlive() const { return alive; }
    bool InVehicle() const { return inVehicle; }
    /// Hides and puts away what a seat has no room for.
    void SetInVehicle(bool state);
    /// False while a deathmatch soldier waits to be deployed. Known on the owner's copy only.
    bool IsInPlay() const { return isPlaying || currentPlayerGameMode != GameValues::GameMode::TDM; }
    /// Whether a deathmatch soldier waits below the map. This is known on every copy.
    bool IsParked() const;
    /// Whether the controls push it anywhere.
    bool IsMoving() const;
    bool IsRunning() const { return running; }
    bool IsCrouching() const { return crouching; }
    bool IsTired() const { return stamina.tired; }
    bool IsAiming() const { return aiming; }
    bool IsReloading() const { return reloading; }
    bool IsSwapingWeapon() const;
    bool IsUnarmedMode() const { return currentWeaponIndex == NoWeapon; }
    int CurrentWeaponIndex() const { return currentWeaponIndex; }
    /// The reserve, which both weapons share.
    int Ammo() const { return m_Ammo; }
    bool NeedsAmmo() const { return m_Ammo != m_MaxAmmoLoad; }
    float GetCurrentHP() const { return hp; }
    float GetMaxHP() const { return MaxHP; }
    float GetCurrentStamina() const { return stamina.value; }
    float GetMaxStamina() const { return Stamina::Full; }
    /// These three are empty until it has been set up.
    Ref<Weapon::PlayerWeapon> CurrentWeaponBehaviour() const { return playerWeaponSettings.CurrentWeapon; }
    Ref<Weapon::PlayerWeapon> FirstWeaponBehavior() const { return playerWeaponSettings.FirstWeapon; }
    Ref<Weapon::PlayerWeapon> SecondWeaponBehavior() const { return playerWeaponSettings.SecondWeapon; }
    /// Its name on a map: the owner's own has " (you)" added.
    std::string MapName() const;

    // ---- Health
    Harm TakeBullet(const PlayerBullet& bullet, const Entity& zone) override;
    void TakeEnemyBullet(float damage, const Entity& zone, Entity& enemy) override;
    void WeighBlast(const Blast& blast, const Collider& zone, float& damage) const override;
    void TakeBlast(float damage, const Shooter& shooter) override;
    void AddDeltaHP(float deltaHP);
    /// 5 points, at most twice a second, for one who lacks any. It holds the next shot back for as long, and waits
    /// while the trigger is held.
    void HealRequest();
    /// On the owner's copy: damage without a killer.
    void DecreaseHP(float damage);
    /// The same for all that is left, as for a deserter or a fall.
    void Perish();
    /// Whether the other's shots can do it no harm.
    bool IsSafeFrom(const PlayerBehaviour& other) const;
    /// Tells the local player what the own shot did.
    void ShowHitMarker(Harm harm);
    /// Where a shot would strike now, if something beside the line of sight is in its way. It needs a weapon in hand.
    std::optional<Vec3> ShotObstacle() const;

    // ---- Team deathmatch
    /// Also switches the owner's camera and HUD.
    void SetPlayingState(bool state);
    void SetPosition(Vec3 position);
    void SetCharacterController(bool state);
    void SetTeam(std::uint8_t teamCode) { Team = teamCode; }
    /// Heals it and parks it out of play, on every copy.
    void TDM_ResetPlayer();
    void FinishRound();

    /// Replaces the notice on the owner's screen. The message is markup.
    void SendPlayerNotification(std::string_view message, Kestrum::UI::PlayerNotificationType type);

    // ---- For the soldier's own parts
    void OnClickNightVision();
    /// Whatever else a soldier is told to do ends his gesture.
    void StopGesture();
    /// Also answers the message "PlayerCameraShake" (float) to the root.
    void PlayerCameraShake(float shakeForce);
    void ShowBody(BodyView view);
    void FinishedReloading();
    void OnInteractiveEnter(GameCore::InteractiveCollider& zone);
    void OnInteractiveExit();
    void OnClickInteractive(GameCore::InteractiveCollider& zone, int option);
    /// On a mirror, what its owner holds.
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

    /// Whether it can do what a soldier on foot does. Every request for that asks here, and nowhere else.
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
    void TellOfShooter(const Online::PlayerRef& shooter);
    void BulletHit(float damage, Online::MessageInfo info);
    void SyncDamage(float damage, Online::PlayerRef killer, int weaponId, bool headShot, Online::MessageInfo info);
    void TakeExplosionDamage(float damage);
    void DecreaseHP(float damage, const Online::PlayerRef& killer, int weaponId, bool headShot);
    /// On the owner's copy. Nobody reports other hits: whoever has strangers shoot at the dead could have the relay
    /// drop them for that.
    bool CanBeHurt() const { return IsMine() && alive && IsInPlay(); }
    bool IsFelledBy(float damage);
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
    bool wasHitByLocalPlayer = false;  ///< In this life, in a team deathmatch.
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
    bool weaponIsKnown = false;  ///< On a mirror: it has been seen with what it held when it was found.
    int m_Ammo = 0;
    int m_MaxAmmoLoad = 0;
    bool aiming = false;
    bool reloading = false;
    bool reloadTimeAimActive = false;  ///< It aims again when the reload is over.
    double swapEnds = 0;               ///< game time
    double nextTimeToFire = 0;         ///< game time
    std::uint64_t triggerFrame = 0;    ///< When he last wanted to shoot.
    bool firesAfterRun = false;        ///< He has pulled the trigger at a run, which ends it.

    bool HaveNightVision = false;
    bool NightVisionIsActive = false;
    double shakeEnds = 0;  ///< game time
    Routine hitMarkerTimer;
};

}  // namespace Kestrum::Morvask2::Player
