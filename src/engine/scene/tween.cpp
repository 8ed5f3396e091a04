/*
 * Plays values over time, once per tween phase. Tweens owns the states and advances them in Run,
 * while a Tween handle holds a weak pointer and does not keep its state alive. A state uses up its
 * delay, runs `begin` once, then feeds eased progress to `apply`, or passes the time through its
 * steps if it is a sequence. Handlers may add or kill tweens meanwhile, so activity is tested
 * again after they run, and states leave `running` only at the end of Run.
 */
#include "engine/scene/tween.h"

#include <algorithm>
#include <cmath>

#include "engine/core/guard.h"
#include "engine/scene/app.h"

namespace Engine {

/// A single tween, or a sequence when it has steps.
struct Detail::TweenState {
    bool IsActive() const { return !ended && !target.HasEnded(); }

    /// Plays for some seconds, and returns how many of them were left when it ended.
    float Advance(float seconds) {
        // The part of the frame after the delay still plays: with 0.1 s of delay left and a 0.25 s
        // frame, 0.15 s reach the value.
        const float waited = std::min(delay, seconds);
        delay -= waited;
        if (delay > 0) {
            return 0;
        }
        Begin();
        const float left = apply ? AdvanceValue(seconds - waited) : AdvanceSteps(seconds - waited);
        // A negative result means still running. The second test matters because `begin`, `apply`
        // or a step's handler may have killed this tween, and then onComplete must not run.
        if (left >= 0 && IsActive()) {
            Complete();
        }
        return std::max(left, 0.f);
    }

    void Complete() {
        // Set first, so that a handler which kills this tween again does not complete it twice.
        // Begin still has to run for a tween cut short during its delay, because TweenTo reads its
        // start value there.
        ended = true;
        Begin();
        if (apply) {
            // The exact end value skips the ease. Two loops back and forth end at 0, three at 1;
            // Forever, being -1, ends at 1.
            apply(backAndForth && loops % 2 == 0 ? 0 : 1);
        }
        for (const auto& step : steps) {
            if (step->IsActive()) {
                step->Complete();
            }
        }
        if (onComplete) {
            onComplete();
        }
    }

    Lifetime target;
    std::function<void()> begin;
    std::function<void(float)> apply;
    std::function<void()> onComplete;
    std::vector<std::shared_ptr<TweenState>> steps;
    std::string id;
    float duration = 0;
    float delay = 0;
    double elapsed = 0;
    int loops = 1;
    Ease ease = Ease::Linear;
    bool backAndForth = false;
    bool paused = false;
    bool ended = false;
    bool inSequence = false;

private:
    static constexpr float StillRunning = -1;

    void Begin() {
        if (begin) {
            std::exchange(begin, nullptr)();
        }
    }

    float AdvanceValue(float seconds) {
        elapsed += seconds;
        // Leftover time goes to the next step: 0.5 s played twice with 1.25 s elapsed leaves 0.25
        // s. A duration of 0 ends here at once, even with Forever, which keeps the code below from
        // dividing by zero.
        if (duration <= 0 || (loops != Tween::Forever && elapsed >= double{duration} * loops)) {
            return static_cast<float>(std::max(elapsed - double{duration} * loops, 0.0));
        }
        // With a duration of 2 and 2.5 s elapsed, round is 1 and share 0.25; going back and forth,
        // the odd round is played as 0.75.
        const double round = std::floor(elapsed / duration);
        const auto share = static_cast<float>(elapsed / duration - round);
        apply(Eased(ease, backAndForth && std::fmod(round, 2) != 0 ? 1 - share : share));
        return StillRunning;
    }

    float AdvanceSteps(float seconds) {
        for (const auto& step : steps) {
            if (step->IsActive()) {
                // Steps of 0.1 s and 0.3 s in a 0.25 s frame: the first returns 0.15, which the
                // second plays, so no time is lost between them.
                seconds = step->Advance(seconds);
            }
            // Stops at a step that is still playing, or when a handler has killed the sequence
            // itself.
            if (step->IsActive() || !IsActive()) {
                return StillRunning;
            }
        }
        return seconds;
    }
};

using Detail::TweenState;

namespace {

float EaseIn(Ease family, float share) {
    constexpr float Overshoot = 1.70158f;
    switch (family) {
        case Ease::InSine: return 1 - std::cos(share * Pi / 2);
        case Ease::InQuad: return share * share;
        case Ease::InCubic: return share * share * share;
        case Ease::InBack: return share * share * ((Overshoot + 1) * share - Overshoot);
        default: return share;
    }
}

float EaseOut(Ease family, float share) {
    return 1 - EaseIn(family, 1 - share);
}

float EaseInOut(Ease family, float share) {
    // Each half runs at double speed and half height, so they meet at 0.5: InQuad gives 0.125 at
    // 0.25 and 0.875 at 0.75.
    return share < 0.5f ? EaseIn(family, share * 2) / 2 : 0.5f + EaseOut(family, share * 2 - 1) / 2;
}

void End(TweenState& tween, Ending ending) {
    if (ending == Ending::Complete && tween.IsActive()) {
        tween.Complete();
    }
    tween.ended = true;
}

template <class Value>
Tween TweenProperty(Entity& entity, Value (Entity::*get)() const, Entity& (Entity::*set)(Value), Value to,
                    float seconds) {
    return TweenTo(entity, std::bind_front(get, &entity), std::bind_front(set, &entity), to, seconds);
}

}  // namespace

float Eased(Ease ease, float share) {
    switch (ease) {
        case Ease::OutSine: return EaseOut(Ease::InSine, share);
        case Ease::OutQuad: return EaseOut(Ease::InQuad, share);
        case Ease::OutCubic: return EaseOut(Ease::InCubic, share);
        case Ease::OutBack: return EaseOut(Ease::InBack, share);
        // The formula reaches only about 0.999 at 1, hence the separate case.
        case Ease::OutExpo: return share >= 1 ? 1 : 1 - std::exp2(-10 * share);
        case Ease::InOutSine: return EaseInOut(Ease::InSine, share);
        case Ease::InOutQuad: return EaseInOut(Ease::InQuad, share);
        case Ease::InOutCubic: return EaseInOut(Ease::InCubic, share);
        default: return EaseIn(ease, share);
    }
}

template <class Value>
Tween Tween::Set(Value TweenState::* field, Value value) const {
    if (const auto tween = state.lock()) {
        (*tween).*field = std::move(value);
    }
    return *this;
}

Tween Tween::SetEase(Ease ease) const {
    return Set(&TweenState::ease, ease);
}

Tween Tween::SetDelay(float seconds) const {
    return Set(&TweenState::delay, seconds);
}

Tween Tween::SetId(std::string id) const {
    return Set(&TweenState::id, std::move(id));
}

Tween Tween::SetLoops(int count, bool backAndForth) const {
    return Set(&TweenState::loops, count).Set(&TweenState::backAndForth, backAndForth);
}

Tween Tween::OnComplete(std::function<void()> handler) const {
    return Set(&TweenState::onComplete, std::move(handler));
}

bool Tween::IsActive() const {
    const auto tween = state.lock();
    return tween && tween->IsActive();
}

bool Tween::HasId(std::string_view id) const {
    const auto tween = state.lock();
    return tween && tween->id == id;
}

void Tween::Pause() const {
    Set(&TweenState::paused, true);
}

void Tween::Resume() const {
    Set(&TweenState::paused, false);
}

void Tween::Kill(Ending ending) const {
    if (const auto tween = state.lock()) {
        End(*tween, ending);
    }
}

Until Tween::operator co_await() const {
    return Until([tween = *this] { return !tween.IsActive(); });
}

Tweens::Tweens(App& app) : app(app) {
    app.On(Phase::Tweens).Add(this, &Tweens::Run);
}

Tweens::~Tweens() = default;

Tween Tweens::Add(const Object& target, float seconds, std::function<void()> begin, std::function<void(float)> apply) {
    const auto tween = std::make_shared<TweenState>();
    tween->target = Lifetime(target);
    tween->duration = std::max(seconds, 0.f);
    tween->begin = std::move(begin);
    tween->apply = std::move(apply);
    running.push_back(tween);
    return Tween(tween);
}

Tween Tweens::AddSequence(const Object& target, const std::vector<Tween>& steps) {
    // Empty `begin` and `apply` mark this as a sequence: Advance then goes through the steps. Add
    // has put it at the back of `running`, where the loop finds it.
    const Tween sequence = Add(target, 0, {}, {});
    for (const Tween& step : steps) {
        if (const auto tween = step.state.lock()) {
            // Run drops flagged states from `running`, so from then on the sequence holds and
            // plays them.
            tween->inSequence = true;
            running.back()->steps.push_back(tween);
        }
    }
    return sequence;
}

void Tweens::KillOf(const Object& target, Ending ending) {
    const Lifetime lifetime(target);
    // Tweens that a handler starts meanwhile are added beyond `count`, and so stay alive.
    const std::size_t count = running.size();
    for (std::size_t index = 0; index < count; ++index) {
        // Looked up by index, since a handler may append and move the vector's storage; the states
        // themselves stay where they are.
        if (TweenState& tween = *running[index]; !tween.inSequence && tween.target == lifetime) {
            End(tween, ending);
        }
    }
}

void Tweens::PauseAll() {
    for (const auto& tween : running) {
        tween->paused = true;
    }
}

void Tweens::ResumeAll() {
    for (const auto& tween : running) {
        tween->paused = false;
    }
}

void Tweens::Run() {
    const float seconds = app.GetTime().delta;
    const std::size_t count = running.size();
    for (std::size_t index = 0; index < count; ++index) {
        TweenState& tween = *running[index];
        if (!tween.IsActive() || tween.paused || tween.inSequence) {
            continue;
        }
        try {
            tween.Advance(seconds);
        } catch (const std::exception& fault) {
            // A throwing tween is ended, so it does not throw again each frame, and the others go
            // on.
            ReportFault(fault, &typeid(Tween));
            tween.ended = true;
        }
    }
    std::erase_if(running, [](const auto& tween) { return !tween->IsActive() || tween->inSequence; });
}

Tween TweenShare(const Object& target, float seconds, std::function<void()> begin, std::function<void(float)> apply) {
    return Shared<Tweens>().Add(target, seconds, std::move(begin), std::move(apply));
}

Tween TweenLocalPosition(Entity& entity, Vec3 to, float seconds) {
    return TweenProperty(entity, &Entity::LocalPosition, &Entity::SetLocalPosition, to, seconds);
}

Tween TweenScale(Entity& entity, Vec3 to, float seconds) {
    return TweenProperty(entity, &Entity::LocalScale, &Entity::SetLocalScale, to, seconds);
}

Tween TweenRotation(Entity& entity, Quat to, float seconds) {
    return TweenProperty(entity, &Entity::Rotation, &Entity::SetRotation, to, seconds);
}

Tween TweenLocalRotation(Entity& entity, Quat to, float seconds) {
    return TweenProperty(entity, &Entity::LocalRotation, &Entity::SetLocalRotation, to, seconds);
}

Tween TweenShakeRotation(Entity& entity, float seconds, float strength, int vibrato, float randomness) {
    // 0.5 s at 10 a second gives 5. At least 2 are needed for the loop below to fill one entry
    // between the two resting ends.
    const int swingCount = std::max(static_cast<int>(seconds * static_cast<float>(vibrato)), 2);
    std::vector<Vec3> swings(swingCount + 1);
    float heading = Dice().Float(0, 360);
    for (int swing = 1; swing < swingCount; ++swing) {
        heading += 180 + Dice().Float(-randomness, randomness);
        // With a swingCount of 5 the four filled entries fade by 1, 0.8, 0.6 and 0.4. The first
        // and last keep their default, which lets the shake start and finish at rest.
        const float fade = 1 - static_cast<float>(swing - 1) / static_cast<float>(swingCount);
        swings[swing] = Euler(0, Dice().Float(-randomness, randomness), heading) * Axis::Right * (strength * fade);
    }

    // If other code has turned the entity meanwhile, its new rotation becomes the rest pose, so a shake never fights
    // that code.
    struct Memory {
        Quat rest;
        std::optional<Quat> written;
    };
    return TweenShare(entity, seconds, {}, [&entity, swings, swingCount, memory = Memory()](float share) mutable {
        if (memory.written != entity.LocalRotation()) {
            memory.rest = entity.LocalRotation();
        }
        const float position = share * static_cast<float>(swingCount);
        // At share 1 the position equals swingCount; the clamp keeps `swing + 1` on the last
        // entry, reached with a blend of 1.
        const int swing = std::clamp(static_cast<int>(position), 0, swingCount - 1);
        const float blend = SmoothStep(0, 1, position - static_cast<float>(swing));
        entity.SetLocalRotation(memory.rest * Euler(Lerp(swings[swing], swings[swing + 1], blend)));
        memory.written = entity.LocalRotation();
    });
}

Tween TweenInterval(const Object& target, float seconds) {
    // The empty function is needed: without an `apply`, Advance would take this for a sequence
    // with no steps and end it at once.
    return TweenShare(target, seconds, {}, [](float) {});
}

Tween TweenCall(const Object& target, std::function<void()> action) {
    // The action is the completion handler, so another OnComplete on this handle would replace it.
    // Taking no time itself, the call passes the whole rest of the frame on to the next step.
    return TweenInterval(target, 0).OnComplete(std::move(action));
}

Tween TweenSequence(const Object& target, const std::vector<Tween>& steps) {
    return Shared<Tweens>().AddSequence(target, steps);
}

void KillTweens(const Object& target, Ending ending) {
    Shared<Tweens>().KillOf(target, ending);
}

}  // namespace Engine
