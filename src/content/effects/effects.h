#pragma once

#include "engine/scene/template.h"
#include "game/base/framework/engine.h"
#include "rules/item_kinds.h"

namespace Engine {
class Assets;
class ParticleSystem;
}  // namespace Engine

/// The particles of shots, explosions and vehicles. An effect points along its entity's +z.
namespace Content {

/// Registers `BulletDecals`, `ParticleVariable` and `ParticleAssetManager`.
void AddEffectTables(Assets& assets);

/// Adds the pools of bullet impacts that `BulletDecals` uses. Every match scene needs them.
void AddImpactPools(Entity& holder);

/// Adds flame, smoke and light to a new child of the muzzle. Call `Play` for each shot. `size` is 1 for a rifle.
ParticleSystem& AddMuzzleFlash(Entity& muzzle, float size = 1);
/// Adds a streak of light to a muzzle flash. It shows players under fire where the shots come from. Its direction is up
/// to `scatter` degrees off the barrel.
void AddTracer(ParticleSystem& muzzleFlash, float scatter);
/// Adds the flash of a rocket launcher, with the cloud behind its tube.
ParticleSystem& AddLaunchFlash(Entity& muzzle);
/// The blast of a main gun, and the dust that it raises from the ground. Both remove themselves.
Template CannonBlast();
Template CannonDust();
/// Adds the ejected cases of this cartridge. Call `Emit(1)` for each shot.
ParticleSystem& AddCasings(Entity& ejectionPort, Kestrum::Morvask2::Item::BulletType cartridge);

/// The next two add the flame behind a rocket, and the smoke that it leaves. Each returns its new entity.
Entity& AddRocketFlame(Entity& rocket);
Entity& AddRocketSmoke(Entity& rocket);

/// Flash, fireball, debris and lingering smoke, for a blast that hurts within `radius` metres. It removes itself.
Template BlastEffect(float radius);
/// The sound of an explosion, near and far. Removes itself.
Template BlastSound(float radius);
/// A spray of blood that removes itself.
Template BloodEffect();

}  // namespace Content
