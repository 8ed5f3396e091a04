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

/// What a blend reads: a parameter, which may be followed with a lag so that a switch becomes a movement.
struct BlendInput {
    /// In place of a parameter: how fast the entity is being turned to the right, in rad/s.
    static constexpr int OwnTurnRate = -1;

    int parameter = 0;
    float lag = 0;  ///< s
    /// With a second parameter the two are a stick, and the input tells whether it is pushed: 0 at rest, rising to 1
    /// at a slight deflection.
    std::optional<int> secondAxis;
};

/// What a state plays: nothing, a clip, or a blend of further motions. Copies share their clips.
struct Motion {
    enum class Kind { Nothing, Single, Line, Rings };
    struct Stop;
    struct Ring;

    Motion() = default;
    Motion(Clip clip);

    /// Blends the two stops nearest to an input. Stops ascend; beyond the ends, the last one plays alone.
    static Motion Blend1D(int input, std::vector<Stop> stops);

    /// Blends by the direction and the length of (x, y): `centre` at zero, then rings of growing radius.
    static Motion Blend2D(int xInput, int yInput, Motion centre, std::vector<Ring> rings);

    Kind kind = Kind::Nothing;
    std::shared_ptr<const Clip> clip;
    int xInput = 0;
    int yInput = 0;
    std::vector<float> thresholds;  ///< each stop's value, or 0 and each ring's radius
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
    float value = 1;  ///< so `{parameter}` alone asks for a bool that is on or a trigger that is set
};

struct Transition {
    /// As `from`: every state but the destination and the `committed` ones. Only these cut into a running transition.
    static constexpr const char* AnyState = "AnyState";

    std::string from;
    std::string to;
    std::vector<Condition> when;  ///< all must hold; taking the transition consumes the triggers among them
    float seconds = 0.2f;
    float afterPhase = 0;    ///< how far the state must have played
    bool keepsStep = false;  ///< the new state's gaits carry on in the old one's rhythm
    bool restarts = false;   ///< from any state, that includes the destination itself
};

struct AnimatorState {
    std::string name;
    Motion motion;           ///< with nothing, the layers below show through
    bool committed = false;  ///< only its own transitions end it
    float settle = 0;        ///< s in which the bones ease from where they were when the state is played at once
};

struct AnimatorLayer {
    std::string name;
    float weight = 1;
    std::vector<int> mask;                ///< the bones it moves; empty for all
    bool additive = false;                ///< its clips are `Clip::Additive` and add to the layers below
    std::vector<AnimatorState> states;    ///< the first is where it starts
    std::vector<Transition> transitions;  ///< the first that is due is taken
};

/// Everything an `Animator` plays: immutable once built, and shared by all figures of a kind.
/// Only the first layer has root motion.
struct AnimatorGraph {
    Skeleton skeleton;
    std::vector<AnimatorParameter> parameters;
    std::vector<BlendInput> inputs;
    std::vector<AnimatorLayer> layers;

    /// Returns the number by which conditions and inputs name the parameter.
    int AddParameter(std::string name, ParameterKind kind, float initial = 0);

    /// Returns the number by which blends name the input.
    int AddInput(int parameter, float lag = 0, std::optional<int> secondAxis = {});
};

struct NamedPlacement {
    std::string name;
    Pose pose;
};

/// A graph that holds its animator's own entity at one of several local poses, such as a camera's views.
std::shared_ptr<const AnimatorGraph> PlacementGraph(const std::vector<NamedPlacement>& states);

}  // namespace Engine
