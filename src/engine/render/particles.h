#pragma once

#include <functional>
#include <optional>

#include "engine/core/curve.h"
#include "engine/core/random.h"
#include "engine/mesh/mesh_data.h"
#include "engine/render/sprites.h"
#include "engine/render/visual.h"

namespace Engine {

/// A value that is random for each particle, within a range: `{2}` or `{1, 3}`.
struct Spread {
    constexpr Spread(float value = 0) : min(value), max(value) {}
    constexpr Spread(float min, float max) : min(min), max(max) {}

    float min;
    float max;
};

enum class ParticleFacing {
    Camera,
    Velocity,  ///< Stretched along its path: sparks, rain, tracers.
    Flat       ///< Lying level: shock waves, ripples.
};

/// One layer of an effect. The emitter points along its entity's +z, and ignores its scale.
struct ParticleSettings {
    // When particles are born.
    bool playsOnEnable = true;
    bool loops = true;
    float duration = 1;      ///< length of one round (s)
    float delay = 0;         ///< from Play to the first round (s)
    int burst = 0;           ///< Particles at the start of each round.
    float rate = 0;          ///< per second
    float ratePerMetre = 0;  ///< Particles for each metre that the emitter moves.
    int maxParticles = 200;
    float headStart = 0;  ///< how long the effect seems to have run at its start (s), as when smoke has already risen

    // Where and how particles start.
    float radius = 0;     ///< radius of a ball in which particles start (m)
    Vec3 box{0};          ///< size of a box in which particles start, along the emitter's axes (m)
    float coneAngle = 0;  ///< widest angle from +z (degrees); 180 is all round
    Spread lifetime{1};   ///< s; may be infinite
    Spread speed{0};      ///< m/s
    Spread size{1};       ///< m across
    Spread rotation{0, 360};
    Spread spin{0};  ///< degrees per second
    Color color;
    std::optional<Color> otherColor;  ///< Each particle then takes some mix of both colours.

    // How particles move and change. Their life runs from 0 to 1.
    bool followsEmitter = false;  ///< The particles move with the emitter, as in a muzzle flash.
    Vec3 acceleration{0};         ///< in the world (m/s²): gravity, lift, wind
    float drag = 0;               ///< per second
    Curve sizeOverLife{{0, 1}};
    Gradient colorOverLife;

    // How particles are drawn.
    SpriteLook look;
    ParticleFacing facing = ParticleFacing::Camera;
    /// The emitter's height above the ground (m). A sprite that faces the camera rises as it grows, because the ground
    /// would cut it off in a straight line. An additive one rises less, and fades toward the ground.
    float clearance = Infinity;
    /// For dust, which lies on the ground: the height (m) over which a sprite fades into the ground, on any slope. The
    /// emitter must then point away from the ground.
    float groundHaze = 0;
    float closest = 0;        ///< particles nearer to the eye than this vanish (m); they fade from three times that
    float stretch = 0.03f;    ///< makes a Velocity particle longer, by the distance that it covers in this time (s)
    float widest = Infinity;  ///< greatest width of a stretched particle (pixels); near ones would be broad bars
    MeshRef mesh;             ///< Drawn in place of the sprite, tumbling and scaled by the size: casings, debris.
    MaterialRef material;     ///< Of the mesh.
};

/// Emits, moves and draws particles. They vanish when the system is disabled. Large sprites near the camera cost more
/// than anything else in a frame: prefer a few dense puffs to many thin ones.
class ParticleSystem final : public Visual {
public:
    explicit ParticleSystem(ParticleSettings settings = {}) : settings(std::move(settings)) {}

    /// Play and Stop also reach the systems on all descendants. Play starts over, unless a loop is already running.
    void Play();
    /// Ends the emission; the living particles go on.
    void Stop();
    /// Plays or stops the system if that changes anything. Cheap enough for each frame.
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
    /// For things that fall: returns the seconds until a new particle hits something. At 0 the particle is not made.
    std::function<float(Vec3 place, Vec3 velocity)> secondsToImpact;

private:
    struct Particle {
        Vec3 position;
        Vec3 velocity;
        Vec3 foot;  ///< A point on the ground below the particle's birthplace.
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
    /// Only a system that is awake advances. It sleeps once nothing is alive, like most systems of a match.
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
    float owed = 0;       ///< The part of the next particle that is already due.
    std::optional<Vec3> lastPosition;
};

}  // namespace Engine
