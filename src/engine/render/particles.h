#pragma once

#include <functional>
#include <optional>

#include "engine/core/curve.h"
#include "engine/core/random.h"
#include "engine/mesh/mesh_data.h"
#include "engine/render/sprites.h"
#include "engine/render/visual.h"

namespace Engine {

/// A value that each particle draws for itself: `{2}` or `{1, 3}`.
struct Spread {
    constexpr Spread(float value = 0) : min(value), max(value) {}
    constexpr Spread(float min, float max) : min(min), max(max) {}

    float min;
    float max;
};

enum class ParticleFacing {
    Camera,
    Velocity,  ///< Drawn out along its way: sparks, rain, tracers.
    Flat       ///< Lying level: shock waves, ripples.
};

/// One layer of an effect. The emitter points along its entity's +z, and ignores its scale.
struct ParticleSettings {
    // When they are born.
    bool playsOnEnable = true;
    bool loops = true;
    float duration = 1;      ///< s of one round
    float delay = 0;         ///< s from Play to the first round
    int burst = 0;           ///< At the start of each round.
    float rate = 0;          ///< per second
    float ratePerMetre = 0;  ///< Of the emitter's way.
    int maxParticles = 200;
    float headStart = 0;  ///< s; whoever comes to it finds a column of smoke that has risen for so long already

    // Where, and how they start.
    float radius = 0;     ///< m, a ball around the emitter
    Vec3 box{0};          ///< m, a box around the emitter, along its axes
    float coneAngle = 0;  ///< degrees to any side of +z; 180 is all round
    Spread lifetime{1};   ///< s; may be infinite
    Spread speed{0};      ///< m/s
    Spread size{1};       ///< m across
    Spread rotation{0, 360};
    Spread spin{0};  ///< degrees per second
    Color color;
    std::optional<Color> otherColor;  ///< Each particle then takes some mix of the two.

    // How they go on. Life runs from 0 to 1.
    bool followsEmitter = false;  ///< Moves with its entity, like a muzzle flash.
    Vec3 acceleration{0};         ///< m/s² in the world: gravity, lift, wind
    float drag = 0;               ///< per second
    Curve sizeOverLife{{0, 1}};
    Gradient colorOverLife;

    // How they are drawn.
    SpriteLook look;
    ParticleFacing facing = ParticleFacing::Camera;
    /// m from the emitter down to the ground. A sprite that faces the camera rises with its size, and if it is light it
    /// fades toward the ground, which would cut it off in a straight line.
    float clearance = Infinity;
    /// m above that ground in which a sprite fades into it, however the ground slopes: dust, which lies on it. Its
    /// emitter then points away from the ground.
    float groundHaze = 0;
    float closest = 0;        ///< m from the eye at which it has faded away; it begins to at three times that
    float stretch = 0.03f;    ///< s of travel that are added to the length of a particle that faces its velocity
    float widest = Infinity;  ///< pixels that such a particle is drawn across, or near ones would be broad bars
    MeshRef mesh;             ///< Tumbles in place of the sprite, scaled by the size: casings, debris.
    MaterialRef material;     ///< Of the mesh.
};

/// Emits, moves and draws particles. Those alive vanish when it is disabled. Large sprites near the camera are the
/// dearest thing that a frame can hold: prefer a few dense puffs to many thin ones.
class ParticleSystem final : public Visual {
public:
    explicit ParticleSystem(ParticleSettings settings = {}) : settings(std::move(settings)) {}

    /// Play and Stop also reach the systems on all descendants. Play starts over, unless a loop is already running.
    void Play();
    /// Ends the emission; the living particles go on.
    void Stop();
    /// Plays or stops it, where that changes something: cheap enough for each frame.
    void SetEmitting(bool emits);
    void Emit(int count);
    void Clear() { particles.clear(); }

    bool IsEmitting() const { return playing; }
    /// Emitting, or with particles still alive.
    bool IsAlive() const { return playing || !particles.empty(); }
    int ParticleCount() const { return static_cast<int>(particles.size()); }

    void OnEnable() override;
    void OnDisable() override;
    void Submit(RenderQueue& queue) override;

    ParticleSettings settings;  ///< May be changed at any time.
    float rateMultiplier = 1;
    /// s that a new particle can go on from where it is, for what falls onto things. One that cannot is not born.
    std::function<float(Vec3 place, Vec3 velocity)> wayLeft;

private:
    struct Particle {
        Vec3 position;
        Vec3 velocity;
        Vec3 foot;  ///< On the ground below its birthplace.
        Vec3 groundNormal;
        Color color;
        float life = 0;      ///< 0..1
        float lifeRate = 1;  ///< per second
        float size = 1;
        float rotation = 0;
        float spin = 0;

        /// m above the ground.
        float Rise(Vec3 place) const { return glm::dot(place - foot, groundNormal); }
    };

    void Begin();
    /// Only a system that is awake advances. It sleeps once nothing is alive, as most of a match's do.
    void Wake();
    void Sleep();
    void Advance();
    void Move(float seconds);
    void AdvanceEmission(float seconds);
    void Spawn(Vec3 origin);
    bool IsLight() const;
    void SubmitSprite(RenderQueue& queue, const Particle& shown, Vec3 light) const;

    std::vector<Particle> particles;
    Random random;
    bool awake = false;
    bool playing = false;
    bool burstDue = false;
    float roundTime = 0;  ///< s; negative during the delay
    float owed = 0;       ///< The part of a particle that the rates have earned so far.
    std::optional<Vec3> lastPosition;
};

}  // namespace Engine
