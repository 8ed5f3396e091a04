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
    Alpha,  ///< Of the target's Group, which is added if need be.
    ShiftX,
    ShiftY,
    Scale,
    Rotation,  ///< degrees anticlockwise
    Fill,      ///< Of its Image.
    Active,    ///< 0 or 1, like the next.
    Input      ///< Whether its Group is interactable and blocks touches.
};

/// One property's way to a value.
struct Track {
    Property property = Property::Alpha;
    std::optional<float> from;  ///< Without one it starts from where it is, so an interrupted state does not jump.
    float to = 1;
    float start = 0;    ///< s into the state
    float seconds = 0;  ///< 0 sets it at once
    Ease ease = Ease::OutCubic;
    Ref<Entity> target;  ///< The animator's own entity if none is given.
};

/// A call into code at a moment of a state.
struct Hook {
    float time = 0;
    std::function<void()> call;
};

/// It lasts until its last track and hook are through.
struct AnimatorState {
    std::string name;
    std::vector<Track> tracks;
    std::vector<Hook> hooks;
    std::string next;  ///< Played when it ends; its own name makes a loop.
};

/// Plays named states on interface entities, in real time.
class Animator final : public Component {
public:
    /// Replaces a state of the same name.
    Animator& Add(AnimatorState state);
    bool Has(std::string_view name) const;

    /// Takes effect late in the frame, so the last call of a frame wins, and waits while the entity is inactive. An
    /// unknown name is a logged error.
    void Play(std::string_view name);
    /// The state last played, or about to be.
    const std::string& State() const { return pending.empty() ? current.name : pending; }
    bool IsPlaying() const { return playing || !pending.empty(); }

    /// Played whenever the animator is enabled with nothing else asked of it.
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
