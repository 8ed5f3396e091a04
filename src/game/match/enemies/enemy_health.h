#pragma once

#include "engine/core/color.h"
#include "engine/scene/template.h"
#include "game/base/framework/engine.h"

namespace Engine {
class Collider;
}

namespace Engine::Ui {
class Element;
class Image;
}  // namespace Engine::Ui

/// Health for figures that live on one client only, such as practice targets. No scene has one at present:
/// `PlayerBehaviour` and `EnemyBehaviour` keep the hit points of soldiers and enemies.
namespace Kestrum::Morvask2::EnemyAI {

/// Whatever `FarAttackAction` can hurt.
class HealthManager : public Component {
public:
    struct DamageInfo {
        Vec3 location;
        Vec3 direction;
        float damage = 0;
        Ref<Collider> bodyPart;
        Ref<Entity> origin;
    };

    virtual void TakeDamage(const DamageInfo& /*hit*/) {}

    bool dead = false;
};

/// A health bar that faces the camera, and fades away some time after it was shown. Its children are "HUD" and "Bar".
class HealthBillboardManager final : public Component {
public:
    void SetVisible();

    void OnCreate() override;
    void OnLateUpdate() override;

    float decayDuration = 2;  ///< s; the bar fades out in the second half

private:
    void SetOpacity(float opacity) const;

    Ref<Ui::Image> hud;
    Ref<Ui::Image> bar;
    float decayTimer = Infinity;  ///< s
};

/// Gives an animated figure health, a bar that shows it, and a death. Its weapon is the entity under its right hand
/// that has a child "muzzle".
class EnemyHealth final : public HealthManager {
public:
    void TakeDamage(const DamageInfo& hit) override;

    void OnCreate() override;

    float health = 100;
    bool headshot = false;  ///< Whether a hit on the head counts tenfold.
    Template healthHUD;
    Template bloodSample;

private:
    void Flinch(const DamageInfo& hit) const;
    void UpdateHealthBar() const;
    void Kill();
    void RemoveAllForces() const;

    float totalHealth = 0;
    float originalBarScale = 0;
    Ref<Ui::Element> healthBar;
    Ref<HealthBillboardManager> healthUI;
};

}  // namespace Kestrum::Morvask2::EnemyAI
