/*
 * Subtracts hits from a figure's health and answers them with blood, a flinch or a death. A hit
 * that leaves health above zero rescales the bar and shows it, and the bar then fades by its own
 * timer. The fatal hit strips the entity of its other components and releases its rigid bodies.
 * Later hits still spill blood and push the body.
 */
#include "game/match/enemies/enemy_health.h"

#include "engine/animation/animator.h"
#include "engine/physics/physics.h"
#include "engine/render/camera.h"
#include "engine/scene/scene.h"
#include "engine/ui/element.h"
#include "engine/ui/image.h"
#include "game/match/enemies/state_controller.h"

namespace Kestrum::Morvask2::EnemyAI {
namespace {

constexpr float HeadshotFactor = 10;
constexpr float HitPush = 100;  ///< N s

}  // namespace

void HealthBillboardManager::OnCreate() {
    hud = GetEntity().Find("HUD")->Get<Ui::Image>();
    bar = GetEntity().Find("Bar")->Get<Ui::Image>();
}

void HealthBillboardManager::SetVisible() {
    GetEntity().SetActive(true);
    decayTimer = 0;
    SetOpacity(1);
}

void HealthBillboardManager::OnLateUpdate() {
    if (const Ref<Camera> camera = Camera::Active()) {
        GetEntity().SetRotation(camera->GetEntity().Rotation());
    }
    decayTimer += Time::Delta();
    // With a `decayDuration` of 2 s, opacity is 1 at 1 s, 0.5 at 1.5 s and 0 at 2 s, when the
    // entity is switched off. The timer starts at infinity, so a bar that was never shown switches
    // itself off in its first late update.
    SetOpacity(InverseLerp(decayDuration, decayDuration / 2, decayTimer));
    GetEntity().SetActive(decayTimer < decayDuration);
}

void HealthBillboardManager::SetOpacity(float opacity) const {
    for (const Ref<Ui::Image>& image : {hud, bar}) {
        image->SetColor(image->GetColor().WithAlpha(opacity));
    }
}

void EnemyHealth::OnCreate() {
    Entity& hud = Instantiate(healthHUD, {.parent = GetEntity()});
    healthUI = hud.Get<HealthBillboardManager>();
    healthBar = hud.Find("Bar")->Get<Ui::Element>();
    originalBarScale = healthBar->GetFrame().size.x;
    // The health at creation counts as a full bar, so `health` must be set before this runs.
    totalHealth = health;
}

void EnemyHealth::TakeDamage(const DamageInfo& hit) {
    float damage = hit.damage;
    // `dead` is tested first because Kill removes the Animator that the bone lookup needs.
    if (!dead && headshot && hit.bodyPart &&
        hit.bodyPart->GetEntity().IsWithin(*GetEntity().Get<Animator>()->FindBone("Head"))) {
        damage *= HeadshotFactor;
        if (const Ref<Entity> game = FindTagged("GameController")) {
            game->SendMessage("HeadShotCallback");
        }
    }
    Instantiate(bloodSample, hit.location, LookRotation(-hit.direction));
    health -= damage;

    if (!dead && health > 0) {
        Flinch(hit);
    } else if (!dead) {
        Kill();
    }
    // The push must follow Kill, which makes the bodies movable and zeroes their velocities.
    if (const Ref<RigidBody> body = hit.bodyPart ? hit.bodyPart->Body() : nullptr) {
        body->AddForce(Normalized(hit.direction) * HitPush, ForceMode::Impulse);
    }
}

void EnemyHealth::Flinch(const DamageInfo& hit) const {
    GetEntity().Get<Animator>()->SetTrigger("Hit");
    healthUI->SetVisible();
    UpdateHealthBar();

    const Ref<StateController> controller = GetEntity().Get<StateController>();
    if (controller && hit.origin) {
        controller->variables.feelAlert = true;
        controller->personalTarget = hit.origin->Position();
    }
}

void EnemyHealth::UpdateHealthBar() const {
    // At 25 of 100 health the bar has a quarter of its original width.
    healthBar->SetWidth(originalBarScale * health / totalHealth);
}

void EnemyHealth::Kill() {
    dead = true;
    if (const Ref<Entity> muzzle = GetEntity().Get<Animator>()->FindBone("RightHand")->FindDescendant("muzzle")) {
        muzzle->Parent()->Destroy();
    }
    healthUI->GetEntity().Destroy();

    // This component stays, so that the corpse can go on receiving hits.
    GetEntity().ForEach<Component>([this](Component& other) {
        if (&other != this) {
            other.Remove();
        }
    });
    RemoveAllForces();
}

void EnemyHealth::RemoveAllForces() const {
    for (const Ref<RigidBody>& body : GetEntity().GetAllInChildren<RigidBody>()) {
        body->SetKinematic(false);
        body->SetVelocity({});
    }
}

}  // namespace Kestrum::Morvask2::EnemyAI
