#pragma once

#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "engine/animation/graph.h"
#include "engine/core/signal.h"
#include "engine/scene/component.h"

namespace Engine {

class LayerPlayer;
class Solver;

/// Plays an `AnimatorGraph` on the bone entities below its entity, every frame, whether or not anything is drawn.
///
/// After OnUpdate it poses the bones, raises `moved`, and sends the clip events of this frame to its entity as messages
/// (see `Component::Receive`). After OnLateUpdate it runs its `Solver`s.
/// An unknown parameter, layer or state is a logged error.
class Animator final : public Component {
public:
    explicit Animator(std::shared_ptr<const AnimatorGraph> graph);
    ~Animator() override;

    /// Finds the bones again and starts over with the initial states and values. Call it after bones have changed
    /// parents.
    void Rebind();

    /// The entity of a bone, or empty.
    Ref<Entity> FindBone(std::string_view name) const;

    // ---- Parameters. Values that are not finite are ignored.

    void SetFloat(std::string_view name, float value);
    /// Moves the value towards `target` with a lag of `dampTime` seconds. Call it every frame.
    void SetFloat(std::string_view name, float target, float dampTime, float deltaTime);
    void SetInt(std::string_view name, int value) { SetFloat(name, static_cast<float>(value)); }
    void SetBool(std::string_view name, bool value) { SetFloat(name, value ? 1 : 0); }
    /// The trigger stays set until a transition consumes it.
    void SetTrigger(std::string_view name) { SetBool(name, true); }
    void ResetTrigger(std::string_view name) { SetBool(name, false); }
    float GetFloat(std::string_view name) const;
    int GetInt(std::string_view name) const { return RoundToInt(GetFloat(name)); }
    /// Also tells whether a trigger is set.
    bool GetBool(std::string_view name) const { return GetFloat(name) != 0; }

    /// Parameters by index, for sending them over the network.
    int ParameterCount() const { return static_cast<int>(values.size()); }
    const AnimatorParameter& ParameterAt(int index) const { return graph->parameters.at(index); }
    float ValueAt(int index) const { return values.at(index); }
    void SetValueAt(int index, float value);

    // ---- Layers and states. A state is named "State" or "Layer.State".

    int LayerCount() const { return static_cast<int>(graph->layers.size()); }
    float LayerWeight(int layer) const;
    /// Clamped to 0..1.
    void SetLayerWeight(int layer, float weight);

    /// Switches to the start of a state at once.
    void Play(std::string_view state) { CrossFadeSeconds(state, 0); }
    void CrossFadeSeconds(std::string_view state, float seconds);
    /// Fades over a fraction of the current state's length.
    void CrossFadeShare(std::string_view state, float share);

    /// Returns the present state or, during a transition, the next one.
    std::string_view CurrentState(int layer = 0) const;
    /// Returns the state's weight in its layer, multiplied by the layer's own weight, 0..1.
    float StateWeight(int layer, std::string_view state) const;
    bool InTransition(int layer) const;
    /// A transition is named "A -> B" or "AnyState -> B".
    bool InTransition(int layer, std::string_view transition) const;

    // ---- Root motion: how the clips would have moved the entity in this frame. The animator never applies it.

    Signal<> moved;
    /// How far the clips would have moved the entity in this frame, in world space (m).
    Vec3 DeltaPosition() const { return deltaPosition; }
    Vec3 Velocity() const { return velocity; }
    /// Degrees to the right.
    float DeltaYaw() const { return deltaYaw; }
    /// The entity's rotation, turned by `DeltaYaw`.
    Quat RootRotation() const;

    void OnEnable() override;

private:
    friend class Animators;
    friend class Solver;

    struct StateAddress {
        int layer = 0;
        int state = 0;
    };

    std::optional<int> FindParameter(std::string_view name) const;
    std::optional<StateAddress> FindState(std::string_view state) const;
    int CheckedLayer(int layer) const;
    void Reset();
    void BindBones();
    void BeginSettling(float seconds);

    void Advance(float seconds);
    void FollowInputs(float seconds);
    float MeasureTurnRate(float seconds) const;
    void PoseBones(float seconds);
    void Announce();
    void Solve();

    std::shared_ptr<const AnimatorGraph> graph;
    std::vector<float> values;
    std::vector<float> inputs;
    std::vector<LayerPlayer> layers;
    std::vector<Ref<Entity>> bones;
    std::vector<Ref<Solver>> solvers;
    std::vector<std::string_view> events;
    Posture posture;
    Posture scratch;
    Posture unsettled;
    float settleSeconds = 0;
    float settleLeft = 0;
    Vec3 lastForward;
    Vec3 deltaPosition;
    Vec3 velocity;
    float deltaYaw = 0;
    bool fresh = true;  ///< true until the first frame after creation or Rebind
    bool listed = false;
};

}  // namespace Engine
