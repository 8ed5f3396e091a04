#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/animation/clip.h"

namespace Engine {

enum class ParameterKind { Float, Int, Bool, Trigger };

/// A value that game code sets and a graph reads. Every kind is kept as a float: a bool or a trigger is 0 or 1.
struct AnimatorParameter {
    std::string name;
    ParameterKind kind = ParameterKind::Float;
    float initial = 0;
};

/// An input of blends. It is a parameter, or follows one with a lag, so that a sudden change does not make the figure
/// jump.
struct BlendInput {
    /// If `parameter` has this value, the input follows the entity's turn rate to the right (rad/s).
    static constexpr int OwnTurnRate = -1;

    int parameter = 0;
    float lag = 0;  ///< s
    /// If set, `parameter` and `secondAxis` are the two axes of a stick. The input is then 0 while the stick is at
    /// rest, and rises to 1 at a slight deflection.
    std::optional<int> secondAxis;
};

/// What a state plays: nothing, a clip, or a blend of further motions. Copies share their clips.
struct Motion {
    enum class Kind { Nothing, Single, Line, Rings };
    struct Stop;
    struct Ring;

    Motion() = default;
    Motion(Clip clip);

    /// Blends between stops in ascending order. A stop is a motion that plays alone at one value of the input. Beyond
    /// the first and the last value, the nearest stop plays alone.
    static Motion Blend1D(int input, std::vector<Stop> stops);

    /// Blends by the direction and the length of (x, y): `centre` at zero, then rings of growing radius.
    static Motion Blend2D(int xInput, int yInput, Motion centre, std::vector<Ring> rings);

    Kind kind = Kind::Nothing;
    std::shared_ptr<const Clip> clip;
    int xInput = 0;
    int yInput = 0;
    std::vector<float> thresholds;  ///< for a Line, the values of the stops; for Rings, 0 and then each radius
    std::vector<Motion> children;   ///< the stops, or the centre and each ring (whose children are its directions)
};

struct Motion::Stop {
    float at = 0;
    Motion motion;
};

struct Motion::Ring {
    float radius = 1;
    std::vector<Motion> directions;  ///< evenly spaced, starting at +y and going towards +x
};

struct Condition {
    enum class Test { Equals, Differs, Above, Below };

    int parameter = 0;
    Test test = Test::Equals;
    float value = 1;  ///< by default, tests for a bool that is true or a trigger that is set
};

struct Transition {
    /// As `from`, this stands for every state but the destination and the `committed` ones. Only such a transition can
    /// interrupt another one.
    static constexpr const char* AnyState = "AnyState";

    std::string from;
    std::string to;
    std::vector<Condition> when;  ///< all must hold; taking the transition consumes the triggers among them
    float seconds = 0.2f;
    float afterPhase = 0;    ///< the phase that the old state must have reached
    bool keepsStep = false;  ///< the new state's gaits continue at the phase of the old ones
    bool restarts = false;   ///< a transition from any state may also restart its destination
};

struct AnimatorState {
    std::string name;
    Motion motion;           ///< if it is empty, the layers below show through
    bool committed = false;  ///< no transition from `AnyState` ends it
    float settle = 0;        ///< time in which the bones ease into the state after `Play` (s)
};

struct AnimatorLayer {
    std::string name;
    float weight = 1;
    std::vector<int> mask;                ///< the bones that the layer moves; empty for all
    bool additive = false;                ///< the layer's clips are `Clip::Additive` and add to the layers below
    std::vector<AnimatorState> states;    ///< the layer starts in the first
    std::vector<Transition> transitions;  ///< the first whose conditions are met is used
};

/// Everything an `Animator` plays: immutable once built, and shared by all figures of a kind.
/// Only the first layer has root motion.
struct AnimatorGraph {
    Skeleton skeleton;
    std::vector<AnimatorParameter> parameters;
    std::vector<BlendInput> inputs;
    std::vector<AnimatorLayer> layers;

    /// Returns the index of the parameter, for conditions and inputs.
    int AddParameter(std::string name, ParameterKind kind, float initial = 0);

    /// Returns the index of the input, for blends.
    int AddInput(int parameter, float lag = 0, std::optional<int> secondAxis = {});
};

struct NamedPlacement {
    std::string name;
    Pose pose;
};

/// Returns a graph with one state for each placement, which holds the animator's own entity there. A camera can change
/// between views this way.
std::shared_ptr<const AnimatorGraph> PlacementGraph(const std::vector<NamedPlacement>& states);

}  // namespace Engine
