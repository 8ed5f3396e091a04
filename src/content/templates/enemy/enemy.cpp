/*
 * Builds two templates: an enemy soldier and the health bar that floats over an entity. A template
 * is a name with a build function, which fills the root entity it is given. For the soldier, the
 * model comes first, then the rig made from its figure, then the components for behaviour,
 * thinking, animation and network, which are linked by references to one another. The weapons come
 * last, because they hang from the rig's hand and back holders and take their figures from the
 * setup data that the state controller holds.
 */
#include "content/templates/enemy/enemy.h"

#include "content/clips/rigs.h"
#include "content/effects/effects.h"
#include "content/models/soldier/soldier_model.h"
#include "content/models/weapons/weapon_model.h"
#include "content/pictures/theme.h"
#include "content/sounds/sounds.h"
#include "content/templates/ordnance.h"
#include "engine/navigation/navigation_agent.h"
#include "engine/physics/physics.h"
#include "engine/render/particles.h"
#include "engine/ui/canvas.h"
#include "engine/ui/element.h"
#include "engine/ui/image.h"
#include "game/base/framework/game_layers.h"
#include "game/match/enemies/enemy_animation.h"
#include "game/match/enemies/enemy_health.h"
#include "game/match/enemies/enemy_variable_view.h"
#include "game/match/enemies/enemy_weapon.h"
#include "game/match/enemies/state_controller.h"

namespace Content {
namespace {

using namespace Kestrum::Morvask2;

constexpr float BodyRadius = 0.3f;     ///< m
constexpr float PersonalSpace = 2.2f;  ///< m
constexpr float WeaponMass = 5;        ///< kg
constexpr float TracerScatter = 2.5f;  ///< degrees
/// The enemy's acceleration and deceleration (m/s²). If it were higher, the enemy would brake later and overshoot,
/// because its clips follow its speed with a lag.
constexpr float Braking = 4;

// Makes the settings for a shot that is heard from a place in the world. The fade with distance
// starts at `fullVolumeWithin`, so a larger value makes a sound carry further: the rifles' near
// sound gets 20 and the launcher's 35.
AudioSettings Report(AudioClipRef clip, float fullVolumeWithin) {
    return {.clip = std::move(clip),
            .group = AudioGroup::Exterior,
            .spatialBlend = 1,
            .minDistance = fullVolumeWithin,
            .maxDistance = 800};
}

/// Adds a weapon, which is hidden until the enemy draws it.
Enemy::EnemyWeapon& AddWeapon(Entity& hand, EnemyWeapon kind, const EnemyAI::WeaponStats& stats,
                              Ref<Entity>* rocket = nullptr) {
    // Both rifles get the name "Rifle", so code that must tell them apart has to go by their place
    // in `AllWeapon`, not by the entity's name.
    Entity& root = hand.AddChild(kind == EnemyWeapon::Launcher ? "Launcher" : "Rifle").SetActive(false);
    const EnemyWeaponModel model = BuildEnemyWeapon(root, kind);
    // The box fits the model's bounds. It starts disabled and the body below starts kinematic, so
    // a weapon in the hand follows the hand and neither falls nor pushes its carrier. To let the
    // weapon fall as a loose object, the collider and the body must be enabled and the kinematic
    // flag cleared.
    root.Add<Collider>(ColliderShape::Box(model.bounds.Size(), model.bounds.Center())).SetEnabled(false);

    RigidBody& body = root.Add<RigidBody>(WeaponMass);
    body.SetKinematic(true);
    body.SetEnabled(false);
    // A loose weapon is thin and can move far in one physics step. Continuous detection keeps it
    // from passing through a floor or wall between two steps.
    body.continuous = true;
    body.interpolate = true;

    Enemy::EnemyWeapon& weapon = root.Add<Enemy::EnemyWeapon>();
    weapon.weaponAbilities = stats;
    weapon.FirePoint = model.firePoint;
    weapon.LeftHandIK = model.leftHand;
    // The launcher passes `rocket` to learn which entity is the rocket in its model. The rifles
    // leave it null.
    if (rocket) {
        *rocket = model.rocket;
    }
    return weapon;
}

// `AddWeapon` has to run first, because it sets the `FirePoint` to which the flash is attached.
// The tracer is then attached to the flash.
Enemy::EnemyWeapon& AddRifle(Entity& hand, EnemyWeapon kind, Sounds::Gun voice, const EnemyAI::WeaponStats& stats) {
    Enemy::EnemyWeapon& rifle = AddWeapon(hand, kind, stats);
    // The flash is larger than a real one, because it must give an enemy away at 50 m.
    rifle.MuzzleFlash = AddMuzzleFlash(*rifle.FirePoint, 1.5f);
    AddTracer(*rifle.MuzzleFlash, TracerScatter);
    rifle.Fire3P = Report(Sounds::OfGun(voice).fire, 20);
    rifle.FireDistant = Report(Sounds::OfGun(voice).distant, 22);
    return rifle;
}

// Fills the enemy's weapon fields. `setup.rifles` must have at least two entries, and their order
// must stay in step with `AllWeapon`: index 0 is the militia rifle and index 1 the battle rifle.
void Arm(Enemy::EnemyBehaviour& enemy, const EnemyRig& rig, const EnemyAI::EnemySetupAllData& setup) {
    Entity& hand = *rig.handHolder;
    enemy.AllWeapon = {AddRifle(hand, EnemyWeapon::MilitiaRifle, Sounds::Gun::EnemyRifle, setup.rifles[0]),
                       AddRifle(hand, EnemyWeapon::BattleRifle, Sounds::Gun::EnemyCarbine, setup.rifles[1])};

    // Passing the address of `fakeRocket` makes `AddWeapon` store the rocket of the launcher in
    // the hand there.
    Enemy::EnemyWeapon& launcher = AddWeapon(hand, EnemyWeapon::Launcher, setup.launcher, &enemy.fakeRocket);
    launcher.MuzzleFlash = AddLaunchFlash(*launcher.FirePoint);
    launcher.flashSize = 0.75f;
    launcher.Fire3P = Report(Sounds::RocketLaunch(), 35);
    launcher.FireDistant = Report(Sounds::RocketLaunchDistant(), 44);
    enemy.AntiTankWeapon = launcher;
    enemy.rocketPrefab = EnemyRocketTemplate();

    // This second launcher is a bare model on the back, without an `EnemyWeapon`, collider or
    // body. It is a separate entity from the one in the hand, so the two are shown and hidden
    // independently.
    enemy.AntiTankHolsterWeapon = rig.backHolder->AddChild("Slung launcher").SetActive(false);
    BuildEnemyWeapon(*enemy.AntiTankHolsterWeapon, EnemyWeapon::Launcher);
}

void BuildEnemySoldier(Entity& root) {
    root.SetLayer(GameLayers::ENEMY).SetTag("Enemy");
    const EnemyModel model = BuildEnemy(root);
    const EnemyRig rig = RigEnemy(root, model.figure);
    AddHitZones(model.figure, ZoneNames::Enemy, GameLayers::ENEMY);

    // The behaviour is added before the animation, so that the animation follows it in the same frame.
    auto& enemy = root.Add<Enemy::EnemyBehaviour>();
    auto& mind = root.Add<EnemyAI::StateController>();
    auto& animation = root.Add<EnemyAI::EnemyAnimation>();
    root.Add<Network::EnemyVariableView>().enemy = enemy;

    // The setup data must be set before `Arm` dereferences it at the end of this function.
    mind.enemyAllData = EnemyAI::EnemySetupAllData::Get();
    mind.enemyBehaviour = enemy;
    mind.enemyAnimation = animation;
    mind.nav = root.Add<NavigationAgent>();
    // The agent has the same radius as the body capsule below, so that the paths it finds are wide
    // enough for the collider.
    mind.nav->radius = BodyRadius;
    mind.nav->personalSpace = PersonalSpace;
    mind.nav->acceleration = Braking;

    animation.controller = mind;
    animation.anim = rig.animator;
    animation.aimIk = rig.aim;
    animation.limbIk = rig.leftHand;

    enemy.view = root.Add<Online::NetworkView>();
    enemy.controller = mind;
    // The capsule's centre is at half the height, so it reaches from the ground at 0 up to
    // `HumanHeight`. It is on `ENEMY_BLOCK` while the hit zones are on `ENEMY`, so a query can
    // pick one without the other.
    enemy.bodyCollider = root.AddChild("Body")
                             .SetLayer(GameLayers::ENEMY_BLOCK)
                             .Add<Collider>(ColliderShape::Capsule(BodyRadius, HumanHeight, {0, HumanHeight / 2, 0}));
    enemy.bodyCollider->maxStoppedMass = StoppedByFigures;
    enemy.AllSkins = model.skins;
    enemy.dontDestroyObjects = model.skins;
    enemy.dontDestroyObjects.push_back(model.figure.root);
    enemy.m_AnimatorController = DeadBodyGraph();
    Arm(enemy, rig, *mind.enemyAllData);
}

// Adds one coloured strip to a bar. Anchor and pivot are both at the middle of the left edge, so a
// change of width moves only the right end: a strip cut from 80 to 40 still starts at the same
// place.
void AddStrip(Entity& canvas, std::string name, Vec2 size, Color color) {
    Entity& strip = canvas.AddChild(std::move(name));
    strip.Add<Ui::Element>().EditFrame() = {.anchorMin{0, 0.5f}, .anchorMax{0, 0.5f}, .pivot{0, 0.5f}, .size = size};
    strip.Add<Ui::Image>().SetColor(color);
}

}  // namespace

Template EnemyTemplate() {
    return {"Enemy_1", BuildEnemySoldier};
}

Template HealthBarTemplate() {
    return {"Health bar", [](Entity& root) {
                constexpr Vec2 Size{80, 8};  // cm
                // The scale turns one canvas unit into a centimetre, so the 80 by 8 bar is 0.8 m
                // wide and 0.08 m high. It floats 0.25 m above the head and starts inactive.
                root.SetLocalPosition({0, HumanHeight + 0.25f, 0}).SetLocalScale(Vec3(0.01f)).SetActive(false);
                root.Add<Ui::Element>().SetSize(Size);
                root.Add<Ui::Canvas>().space = Ui::Canvas::Space::World;
                // The backing has the same size as the bar and is added first, so that the bar
                // lies over it and the backing shows where the bar is shortened.
                AddStrip(root, "HUD", Size, Theme::Ink);
                AddStrip(root, "Bar", Size, Theme::Negative);
                root.Add<EnemyAI::HealthBillboardManager>();
            }};
}

}  // namespace Content
