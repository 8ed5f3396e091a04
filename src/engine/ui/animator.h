#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/entity.h"
#include "engine/scene/tween.h"

namespace Engine::Ui {

enum class Property {
    Alpha,  ///< Of the target's Group, which is added if it has none.
    ShiftX,
    ShiftY,
    Scale,
    Rotation,  ///< degrees anticlockwise
    Fill,      ///< Of its Image.
    Active,    ///< 0 or 1.
    Input      ///< 0 or 1: whether its Group is interactable and blocks touches.
};

/// Moves one property to a value.
struct Track {
    Property property = Property::Alpha;
    std::optional<float> from;  ///< If empty, the present value, so that an interrupted state does not jump.
    float to = 1;
    float start = 0;    ///< time into the state (s)
    float seconds = 0;  ///< 0 sets it at once
    Ease ease = Ease::OutCubic;
    Ref<Entity> target;  ///< The animator's own entity if none is given.
};

/// A call into code at a moment of a state.
struct Hook {
    float time = 0;
    std::function<void()> call;
};

/// A state lasts until its last track and hook are over.
struct AnimatorState {
    std::string name;
    std::vector<Track> tracks;
    std::vector<Hook> hooks;
    std::string next;  ///< The state that follows; the state's own name makes a loop.
};

/// Plays named states on interface entities, in real time.
class Animator final : public Component {
public:
    /// Replaces a state of the same name.
    Animator& Add(AnimatorState state);
    bool Has(std::string_view name) const;

    /// Starts a state late in the frame, so the last call of a frame wins. While the entity is inactive, the state
    /// waits. An unknown name is a logged error.
    void Play(std::string_view name);
    /// The state last played, or about to be.
    const std::string& State() const { return pending.empty() ? current.name : pending; }
    bool IsPlaying() const { return playing || !pending.empty(); }

    /// Played when the animator is enabled, unless another state is waiting.
    std::string defaultState;

    void OnEnable() override;
    void OnLateUpdate() override;

private:
    void Begin();
    void Advance(float seconds);

    std::vector<AnimatorState> states;
    AnimatorState current;  ///< A copy, which loses its tracks and hooks as they finish.
    std::string pending;
    float time = 0;
    bool playing = false;
};

}  // namespace Engine::Ui
