/*
 * Moves particles on the CPU and hands them to the render queue as sprites or meshes. `Begin`
 * starts a round and `Wake` hooks `Advance` to the Present phase, where each step first ages the
 * existing particles and then emits new ones, until nothing is alive and the hook is removed.
 * Particles are stored in the emitter's space if they follow it, otherwise in world space;
 * `Spawn`, `Move` and `Submit` must agree on this. `Submit` works on copies, so drawing does not
 * change the simulation.
 */
#include "engine/render/particles.h"

#include "engine/render/render_queue.h"
#include "engine/scene/app.h"

namespace Engine {
namespace {

/// Seeds for the App's particle systems. They do not come from the App's dice, so that effects do not change the course
/// of a game.
struct ParticleSeeds {
    Random random;
};

float Draw(Random& random, Spread spread) {
    const float value = random.Float(spread.min, spread.max);
    // An infinite limit is returned as it is, because arithmetic between infinite limits can give
    // NaN. An infinite lifetime makes `lifeRate` 0, so the particle does not age.
    return std::isinf(spread.min) ? spread.min : value;
}

/// Returns a random direction at most `degrees` from +z, evenly spread.
Vec3 WithinCone(Random& random, float degrees) {
    // Equal slices of a sphere's height have equal area, so an even cosine gives an even spread.
    // At 0 degrees the result is +z, at 180 it can be any direction.
    const float along = random.Float(std::cos(Radians(degrees)), 1);
    const float turn = random.Float(0, 2 * Pi);
    return {Vec2(std::cos(turn), std::sin(turn)) * std::sqrt(std::max(1 - along * along, 0.0f)), along};
}

/// Adds an additive sprite that reaches into the ground, `rise` m below its middle. It is cut off there, and fades to
/// black towards that edge.
void AddLightOnGround(RenderQueue& queue, SpriteQuad quad, Vec3 center, float half, float rise) {
    constexpr float Gain = 2.6f;  // brightens the top, because the fade darkens the middle, too
    const Quat& plane = queue.view.rotation;
    const Vec3 up = plane * Axis::Up * half;
    // With `half` 1 and `rise` 0.5, `cut` is 0.25: the middle moves up by 0.25 and the half height
    // becomes 0.75. So the top stays at 1 and the bottom ends at -0.5.
    const float cut = (1 - rise / half) / 2;  // of its height
    auto& [topLeft, topRight, bottomRight, bottomLeft] = quad.corners;
    topLeft.color = topRight.color = topLeft.color * Gain;
    bottomLeft.color = bottomRight.color = Vec4(0);
    // The lower texture coordinates move up by the same share, so the picture is cropped and not
    // squashed.
    bottomLeft.uv = Lerp(bottomLeft.uv, topLeft.uv, cut);
    bottomRight.uv = Lerp(bottomRight.uv, topRight.uv, cut);
    AddSprite(queue, quad, center + up * cut, plane * Axis::Right * half, up * (1 - cut));
}

}  // namespace

void ParticleSystem::Play() {
    for (const Ref<ParticleSystem>& system : GetEntity().GetAllInChildren<ParticleSystem>()) {
        system->Begin();
    }
}

void ParticleSystem::Stop() {
    for (const Ref<ParticleSystem>& system : GetEntity().GetAllInChildren<ParticleSystem>()) {
        // Particles already in the air live out their lives.
        system->playing = false;
    }
}

void ParticleSystem::SetEmitting(bool emits) {
    if (emits && !playing) {
        Play();
    } else if (!emits && playing) {
        Stop();
    }
}

void ParticleSystem::Begin() {
    // A loop that is already playing goes on undisturbed, whereas a single round starts afresh.
    if (!playing || !settings.loops) {
        playing = true;
        burstDue = true;
        // The delay is counted as negative time; emission starts at 0.
        roundTime = -settings.delay;
        // Otherwise an emitter that moved between two rounds would leave a trail from its old
        // place.
        lastPosition.reset();
    }
    Wake();
}

void ParticleSystem::Emit(int count) {
    for (int index = 0; index < count; ++index) {
        Spawn(GetEntity().Position());
    }
    // `Emit` also works while nothing is playing, and then the new particles need the hook to
    // move.
    Wake();
}

void ParticleSystem::Wake() {
    // The flag keeps `Advance` from being hooked twice, which would run time at double speed. It
    // stays unset while the system is not live, so that a later call can still hook it.
    if (IsLive() && !std::exchange(awake, true)) {
        GetApp().On(Phase::Present).Add(this, &ParticleSystem::Advance);
    }
}

void ParticleSystem::Sleep() {
    if (std::exchange(awake, false)) {
        GetApp().On(Phase::Present).Remove(this, &ParticleSystem::Advance);
    }
}

void ParticleSystem::OnEnable() {
    Visual::OnEnable();
    random = Random(GetApp().Shared<ParticleSeeds>().random.Bits());
    if (settings.playsOnEnable) {
        Begin();
        constexpr float Step = 0.25f;  // s
        // Whole steps are taken: a head start of 0.6 s runs three of them, 0.75 s in all.
        for (float seconds = 0; seconds < settings.headStart; seconds += Step) {
            Move(Step);
        }
    }
    Wake();
}

void ParticleSystem::OnDisable() {
    Visual::OnDisable();
    Sleep();
    playing = false;
    Clear();
}

/// New particles come last, so that each is drawn at least once, however short its life.
void ParticleSystem::Advance() {
    if (!IsAlive()) {
        Sleep();
        return;
    }
    Move(Time::Delta());
}

void ParticleSystem::Move(float seconds) {
    // World acceleration is turned into the space in which the particles are stored.
    const Vec3 push = (settings.followsEmitter ? GetEntity().InverseTransformDirection(settings.acceleration)
                                               : settings.acceleration) *
                      seconds;
    // The exponential makes the damping independent of the frame rate: two half steps slow a
    // particle as much as one whole step.
    const float damping = std::exp(-settings.drag * seconds);
    for (Particle& particle : particles) {
        particle.life += particle.lifeRate * seconds;
        particle.velocity = (particle.velocity + push) * damping;
        particle.position += particle.velocity * seconds;
        particle.rotation += particle.spin * seconds;
    }
    // Dead particles go before emission, which frees their places under `maxParticles`.
    std::erase_if(particles, [](const Particle& particle) { return particle.life >= 1; });
    if (playing) {
        AdvanceEmission(seconds);
    }
}

void ParticleSystem::AdvanceEmission(float seconds) {
    const Vec3 position = GetEntity().Position();
    // The position is noted during the delay, too, so that movement before the start is not paid
    // out as particles.
    const Vec3 from = std::exchange(lastPosition, position).value_or(position);
    const float before = std::exchange(roundTime, roundTime + seconds);
    if (roundTime < 0) {
        return;
    }
    if (std::exchange(burstDue, false)) {
        Emit(settings.burst);
    }
    // The part of this step that lies within the round. If a single round of 1 s goes from 0.9 to
    // 1.15, it emits for 0.1 s; a loop emits for the full 0.25 s, because its next round has
    // already begun.
    const float emitting =
        (settings.loops ? roundTime : std::min(roundTime, settings.duration)) - std::max(before, 0.0f);
    // Fractions are carried over: at 6 per second and steps of 0.25 s, 1.5 are owed, so one is
    // born now and two in the next step.
    owed += (settings.rate * emitting + settings.ratePerMetre * glm::distance(from, position)) * rateMultiplier;
    // The limit is applied before the cast, since a long jump of the emitter could owe more than
    // an int holds. What exceeds it is forgotten.
    const int count = static_cast<int>(Clamp(owed, 0, static_cast<float>(settings.maxParticles)));
    owed = glm::fract(owed);
    for (int index = 1; index <= count; ++index) {
        // Spreads the particles along the path of this step; four of them sit at 1/4, 1/2, 3/4 and
        // the end.
        Spawn(Lerp(from, position, static_cast<float>(index) / static_cast<float>(count)));
    }
    if (roundTime >= settings.duration) {
        playing = burstDue = settings.loops;
        // The overrun counts towards the next round, which has no delay. A duration of 0 would
        // make `fmod` return NaN.
        roundTime = settings.duration > 0 ? std::fmod(roundTime, settings.duration) : 0;
    }
}

void ParticleSystem::Spawn(Vec3 origin) {
    constexpr float ShortestLife = 1e-3f;  // s
    if (ParticleCount() >= settings.maxParticles) {
        return;
    }
    // A following particle starts around the origin, because `Submit` adds the emitter's pose.
    const Pose emitter = settings.followsEmitter ? Pose() : Pose{origin, GetEntity().Rotation()};
    const Vec3 inBox =
        Vec3{random.Float(-0.5f, 0.5f), random.Float(-0.5f, 0.5f), random.Float(-0.5f, 0.5f)} * settings.box;
    const Vec3 direction = WithinCone(random, settings.coneAngle);
    particles.push_back(
        {.position = emitter.position + emitter.rotation * (inBox + random.InsideSphere() * settings.radius),
         .velocity = emitter.rotation * direction * Draw(random, settings.speed),
         .foot = {origin.x, origin.y - settings.clearance, origin.z},
         .groundNormal = settings.groundHaze > 0 ? emitter.rotation * Axis::Forward : Axis::Up,
         .color = Lerp(settings.color, settings.otherColor.value_or(settings.color), random.Float()),
         .lifeRate = 1 / std::max(Draw(random, settings.lifetime), ShortestLife),
         .size = Draw(random, settings.size),
         .rotation = Draw(random, settings.rotation),
         .spin = Draw(random, settings.spin)});
    if (secondsToImpact) {
        Particle& born = particles.back();
        const float seconds = secondsToImpact(born.position, born.velocity);
        if (seconds <= 0) {
            particles.pop_back();
        } else {
            // Ends the life at the impact if that comes first: a life of 2 s with an impact after
            // 0.5 s raises the rate from 0.5 to 2.
            born.lifeRate = std::max(born.lifeRate, 1 / seconds);
        }
    }
}

bool ParticleSystem::IsLight() const {
    return settings.facing == ParticleFacing::Camera && settings.look.lighting == SpriteLighting::Additive;
}

void ParticleSystem::Submit(RenderQueue& queue) {
    if (particles.empty()) {
        return;
    }
    const Entity& entity = GetEntity();
    const Pose space = settings.followsEmitter ? Pose{entity.Position(), entity.Rotation()} : Pose();
    constexpr float LeastPixels = 3;  // A mesh that would be smaller, such as a far casing, is not drawn.
    const float meshSize = settings.mesh ? glm::length(settings.mesh->ComputeBounds().Size()) : 0;
    // How high a sprite's middle stays above the ground. Light and haze fade before they reach the ground. Other
    // sprites sink in, each to a different depth, because a fireball would otherwise end in a straight line.
    const auto shareAboveGround = [fades = IsLight() || settings.groundHaze > 0](float rotation) {
        // For a sprite 2 m high, the middle is kept at least 0.45 m up if it fades, otherwise
        // between 0.74 and 1.02 m depending on its rotation.
        return fades ? 0.45f : 0.88f + 0.14f * std::sin(Radians(rotation));
    };
    const Vec3 normal = Normalized(Axis::Up - queue.view.Forward());
    const Vec3 light = settings.groundHaze > 0 ? queue.DustLight(settings.color) : queue.SpriteLight(normal);
    // A copy, because the curves scale the size and color from birth; on the original they would
    // compound every frame.
    for (Particle shown : particles) {
        shown.position = space.position + space.rotation * shown.position;
        shown.velocity = space.rotation * shown.velocity;
        shown.size *= settings.sizeOverLife.Evaluate(shown.life);
        shown.color = shown.color * settings.colorOverLife.Evaluate(shown.life);
        if (settings.facing == ParticleFacing::Camera) {
            const float lowest = shareAboveGround(shown.rotation) * shown.size / 2;
            // Lifts a sprite that is too low, but does not pull down one that is higher.
            shown.position += shown.groundNormal * std::max(lowest - shown.Rise(shown.position), 0.0f);
        }
        // A generous bound: the full size and stretch, although a sprite reaches half as far from
        // its middle.
        const float radius =
            settings.mesh ? shown.size * meshSize : shown.size + glm::length(shown.velocity) * settings.stretch;
        const Reach reach = queue.Cull({shown.position - radius, shown.position + radius}, entity.Layer());
        const bool isSpeck = settings.mesh && radius < LeastPixels * queue.view.MetresPerPixel(reach.distance);
        if (!reach.seen || shown.size <= 0 || isSpeck) {
            continue;
        }
        if (settings.mesh) {
            // One angle drives two axes at different speeds, so that a mesh tumbles.
            const Mat4 matrix =
                Compose(shown.position, Euler(shown.rotation, 0.6f * shown.rotation, 0), Vec3(shown.size));
            const std::span<const MaterialRef> materials(&settings.material, settings.material ? 1 : 0);
            queue.AddMesh(reach, {settings.mesh, settings.mesh, settings.mesh, materials, matrix, shown.color});
        } else {
            // Streaks near local lights get their own light; the other sprites share one value per
            // system.
            const bool isLitDrop = reach.locallyLit && settings.facing == ParticleFacing::Velocity;
            SubmitSprite(queue, shown, isLitDrop ? queue.RaindropLight(normal, shown.position) : light);
        }
    }
}

void ParticleSystem::SubmitSprite(RenderQueue& queue, const Particle& shown, Vec3 light) const {
    const View& view = queue.view;
    const Vec3 toEye = view.position - shown.position;
    const float half = shown.size / 2;
    // A sprite fades away before the camera enters it. Otherwise it would fill the screen and then vanish at once.
    const float distance = glm::length(toEye);
    // A sprite of 2 m is gone at 0.6 m from the camera and has its full opacity at 1.6 m.
    float opacity = shown.color.a * InverseLerp(0.3f * shown.size, 0.8f * shown.size, distance);
    if (settings.closest > 0) {
        opacity *= InverseLerp(settings.closest, 3 * settings.closest, distance);
    }
    if (opacity <= 0) {
        return;
    }
    const SpriteQuad quad = settings.look.Quad(settings.look.Shown(shown.color.WithAlpha(opacity), light));
    if (settings.facing == ParticleFacing::Velocity) {
        // Limits the width on screen to `widest` pixels, so that a close streak stays thin.
        const float halfWidth = std::min(half, settings.widest / 2 * view.MetresPerPixel(distance));
        const Vec3 along = Normalized(shown.velocity);
        const float halfLength = half + glm::length(shown.velocity) * settings.stretch / 2;
        // The cross product is at right angles to both the flight and the line of sight, which
        // turns the streak's broad side to the eye.
        AddSprite(queue, quad, shown.position, Normalized(glm::cross(along, toEye)) * halfWidth, along * halfLength);
        return;
    }
    const float rise = shown.Rise(shown.position);
    // Light that stays clear of the ground is drawn below as an ordinary, turned sprite.
    if (IsLight() && rise < half) {
        AddLightOnGround(queue, quad, shown.position, half, rise);
        return;
    }
    const Quat plane = settings.facing == ParticleFacing::Flat ? Euler(90, 0, 0) : view.rotation;
    const Quat turned = plane * AngleAxis(shown.rotation, Axis::Forward);
    AddSprite(queue, quad, shown.position, turned * Axis::Right * half, turned * Axis::Up * half);
    if (settings.groundHaze > 0) {
        // Must directly follow `AddSprite`, because it changes the last sprite in the queue. A
        // corner 0.5 m up in haze of 2 m gets 0.25.
        for (SpriteVertex& corner : queue.sprites.back().corners) {
            corner.rise = shown.Rise(corner.position) / settings.groundHaze;
        }
    }
}

}  // namespace Engine
