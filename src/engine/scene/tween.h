/// Values that move by themselves:
///
///     TweenValue(*this, 0.f, 1.f, 0.2f, [this](float alpha) { group->SetAlpha(alpha); }).SetEase(Ease::OutQuad);
///     co_await TweenLocalPosition(*door, open, 0.5f);
///
/// A tween starts on the next tween phase and ends quietly with its target.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/core/color.h"
#include "engine/core/math.h"
#include "engine/core/ref.h"
#include "engine/core/waits.h"

namespace Engine {

class App;
class Entity;

enum class Ease {
    Linear,
    InSine,
    OutSine,
    InOutSine,
    InQuad,
    OutQuad,
    InOutQuad,
    InCubic,
    OutCubic,
    InOutCubic,
    OutExpo,
    InBack,
    OutBack
};

/// Maps 0..1 to 0..1; the Back eases overshoot on the way.
float Eased(Ease ease, float share);

/// Whether a killed tween stays where it is, or jumps to its end and reports completion.
enum class Ending { Stop, Complete };

namespace Detail {
struct TweenState;
}

/// A handle. Every call is harmless on an empty handle or a tween that has ended.
class Tween {
public:
    static constexpr int Forever = -1;

    Tween() = default;
    explicit Tween(std::weak_ptr<Detail::TweenState> state) : state(std::move(state)) {}

    Tween SetEase(Ease ease) const;
    Tween SetDelay(float seconds) const;
    Tween SetId(std::string id) const;
    /// Plays `count` times in all; with `backAndForth` every other time backwards. Not for sequences.
    Tween SetLoops(int count, bool backAndForth = false) const;
    /// Replaces an earlier handler.
    Tween OnComplete(std::function<void()> handler) const;

    bool IsActive() const;
    bool HasId(std::string_view id) const;
    void Pause() const;
    void Resume() const;
    void Kill(Ending ending = Ending::Stop) const;

    /// Waits until the tween has completed or was killed.
    Until operator co_await() const;

private:
    friend class Tweens;

    template <class Value>
    Tween Set(Value Detail::TweenState::* field, Value value) const;

    std::weak_ptr<Detail::TweenState> state;
};

/// All tweens of one App: `Shared<Tweens>()`.
class Tweens final : public Object {
public:
    explicit Tweens(App& app);
    ~Tweens() override;

    /// The general form of a tween. `begin` runs after the delay and may be empty; `apply` gets the eased progress,
    /// which ends at exactly 1.
    Tween Add(const Object& target, float seconds, std::function<void()> begin, std::function<void(float)> apply);
    /// Plays the steps one after another. They must not have started, and belong to the sequence from now on.
    Tween AddSequence(const Object& target, const std::vector<Tween>& steps);

    void KillOf(const Object& target, Ending ending = Ending::Stop);
    void PauseAll();
    void ResumeAll();
    std::size_t Size() const { return running.size(); }

private:
    void Run();

    App& app;
    std::vector<std::shared_ptr<Detail::TweenState>> running;
};

/// Tweens::Add on the current App.
Tween TweenShare(const Object& target, float seconds, std::function<void()> begin, std::function<void(float)> apply);

/// Blends without clamping, so that an ease can overshoot.
template <class T>
T Blend(const T& from, const T& to, float share) {
    if constexpr (std::is_same_v<T, Color> || std::is_same_v<T, Quat>) {
        return Lerp(from, to, share);
    } else {
        return share == 1 ? to : static_cast<T>(from + (to - from) * share);
    }
}

/// Moves a number, vector, rotation or colour from one value to another.
template <class T, class Set>
Tween TweenValue(const Object& target, T from, std::type_identity_t<T> to, float seconds, Set set) {
    return TweenShare(target, seconds, {}, [=](float share) { set(Blend(from, to, share)); });
}

/// Like TweenValue, from the value that `get` returns when the tween begins.
template <class Get, class Set, class T = std::remove_cvref_t<std::invoke_result_t<Get>>>
Tween TweenTo(const Object& target, Get get, Set set, std::type_identity_t<T> to, float seconds) {
    const auto from = std::make_shared<T>();
    return TweenShare(target, seconds, [=] { *from = get(); }, [=](float share) { set(Blend(*from, to, share)); });
}

Tween TweenLocalPosition(Entity& entity, Vec3 to, float seconds);
Tween TweenScale(Entity& entity, Vec3 to, float seconds);
/// Rotations take the shortest way.
Tween TweenRotation(Entity& entity, Quat to, float seconds);
Tween TweenLocalRotation(Entity& entity, Quat to, float seconds);
/// Shakes the local rotation by up to `strength` degrees, `vibrato` times a second, fading out, and puts it back.
/// `randomness` (degrees) is how far each swing may stray from being opposite to the last.
Tween TweenShakeRotation(Entity& entity, float seconds, float strength, int vibrato = 10, float randomness = 90);

/// Steps for a sequence: one that only waits, and one that only calls.
Tween TweenInterval(const Object& target, float seconds);
Tween TweenCall(const Object& target, std::function<void()> action);
Tween TweenSequence(const Object& target, const std::vector<Tween>& steps);

void KillTweens(const Object& target, Ending ending = Ending::Stop);

}  // namespace Engine
