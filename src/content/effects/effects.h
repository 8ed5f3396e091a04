#pragma once

#include "engine/scene/template.h"
#include "game/base/framework/engine.h"
#include "rules/item_kinds.h"

namespace Engine {
class Assets;
class ParticleSystem;
}  // namespace Engine

/// What shots, blasts and machines throw into the air. An effect points along its entity's +z.
namespace Content {

/// Registers `BulletDecals`, `ParticleVariable` and `ParticleAssetManager`.
void AddEffectTables(Assets& assets);

/// Gives an entity the pool that `BulletDecals` draws on. Every match scene needs one.
void AddImpactPools(Entity& holder);

/// Flame, smoke and light on a new child of the muzzle. Call `Play` for each shot. `size` is 1 for a rifle.
ParticleSystem& AddMuzzleFlash(Entity& muzzle, float size = 1);
/// Adds a streak to a muzzle flash, which shows those who are shot at where the fire comes from. It strays
/// from the barrel by up to `scatter` degrees.
void AddTracer(ParticleSystem& muzzleFlash, float scatter);
/// The flash of a rocket launcher, with its cloud behind the tube.
ParticleSystem& AddLaunchFlash(Entity& muzzle);
/// What a main gun throws out of its barrel, and off the ground below it. Each removes itself.
Template CannonBlast();
Template CannonDust();
/// The empty cases of that cartridge. Call `Emit(1)` for each shot.
ParticleSystem& AddCasings(Entity& ejectionPort, Kestrum::Morvask2::Item::BulletType cartridge);

/// The flame behind a rocket, and the smoke that it leaves. Each is a new child, which is answered.
Entity& AddRocketFlame(Entity& rocket);
Entity& AddRocketSmoke(Entity& rocket);

/// Flash, fireball, debris and lingering smoke, for a blast that hurts within `radius` metres. It removes itself.
Template BlastEffect(float radius);
/// The bang, for near and for far. It removes itself.
Template BlastSound(float radius);
/// A spray of blood that removes itself.
Template BloodEffect();

}  // namespace Content
