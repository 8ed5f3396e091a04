/*
 * Plays one state at a time by writing the interpolated value of each running track to its target,
 * late in the frame and in real time. Play only notes a name; OnLateUpdate turns it into a fresh
 * copy of the stored state and advances that copy, which shrinks as tracks end and hooks fire.
 * Once it is empty, the following state is noted in the same way and begins on the next late
 * update. Beginning a state drops what the old one had left, without writing its end values.
 */
#include "engine/ui/animator.h"

#include <algorithm>

#include "engine/core/log.h"
#include "engine/scene/app.h"
#include "engine/ui/element.h"
#include "engine/ui/group.h"
#include "engine/ui/image.h"

namespace Engine::Ui {
namespace {

float Read(Entity& target, Property property) {
    switch (property) {
        case Property::Alpha: return target.GetOrAdd<Group>().Alpha();
        case Property::ShiftX: return ElementOf(target).Shift().x;
        case Property::ShiftY: return ElementOf(target).Shift().y;
        case Property::Scale: return target.LocalScale().x;
        case Property::Rotation: return target.LocalEulerAngles().z;
        case Property::Fill: return target.Get<Image>()->Fill();
        case Property::Active: return target.IsActiveSelf() ? 1 : 0;
        case Property::Input: return target.GetOrAdd<Group>().IsInteractable() ? 1 : 0;
    }
    return 0;
}

// Active and Input count anything above 0 as on: going from 0 to 1 they switch on at 0.01, and
// going from 1 to 0 they switch off only at 0. Fill expects an Image on the target, whereas Alpha
// and Input add a missing Group.
void Write(Entity& target, Property property, float value) {
    switch (property) {
        case Property::Alpha: target.GetOrAdd<Group>().SetAlpha(value); break;
        case Property::ShiftX: ElementOf(target).SetShift({value, ElementOf(target).Shift().y}); break;
        case Property::ShiftY: ElementOf(target).SetShift({ElementOf(target).Shift().x, value}); break;
        case Property::Scale: target.SetLocalScale({value, value, 1}); break;
        case Property::Rotation: target.SetLocalEulerAngles({0, 0, value}); break;
        case Property::Fill: target.Get<Image>()->SetFill(value); break;
        case Property::Active: target.SetActive(value > 0); break;
        case Property::Input:
            target.GetOrAdd<Group>().SetInteractable(value > 0);
            target.GetOrAdd<Group>().SetBlocksTouches(value > 0);
            break;
    }
}

}  // namespace

Animator& Animator::Add(AnimatorState state) {
    std::erase_if(states, [&](const AnimatorState& known) { return known.name == state.name; });
    for (Track& track : state.tracks) {
        if (!track.target) {
            track.target = GetEntity();
        }
    }
    // Advance looks only at the front hook, so the hooks must be in order of time.
    std::ranges::sort(state.hooks, {}, &Hook::time);
    states.push_back(std::move(state));
    return *this;
}

bool Animator::Has(std::string_view name) const {
    return std::ranges::find(states, name, &AnimatorState::name) != states.end();
}

void Animator::Play(std::string_view name) {
    if (Has(name)) {
        pending = name;
    } else {
        Log::Error("{} has no animator state \"{}\"", GetEntity().Path(), name);
    }
}

void Animator::OnEnable() {
    if (pending.empty() && !defaultState.empty()) {
        Play(defaultState);
    }
}

void Animator::OnLateUpdate() {
    if (!pending.empty()) {
        Begin();
    }
    if (playing) {
        Advance(Time::RealDelta());
    }
}

void Animator::Begin() {
    // The lookup finds a state because Play accepts only known names and Add replaces a state
    // without losing its name.
    current = *std::ranges::find(states, std::exchange(pending, {}), &AnimatorState::name);
    time = 0;
    playing = true;
}

void Animator::Advance(float seconds) {
    time += seconds;
    for (Track& track : current.tracks) {
        if (time < track.start || !track.target) {
            continue;
        }
        // Read once, when the track starts, so that the track's own writes do not move its
        // starting point.
        if (!track.from) {
            track.from = Read(*track.target, track.property);
        }
        // A track of 0 seconds takes the first branch as soon as it starts, so nothing is divided
        // by 0.
        const float share =
            time >= track.start + track.seconds ? 1 : Eased(track.ease, (time - track.start) / track.seconds);
        Write(*track.target, track.property, glm::mix(*track.from, track.to, share));
    }
    std::erase_if(current.tracks, [this](const Track& track) { return time >= track.start + track.seconds; });
    while (!current.hooks.empty() && time >= current.hooks.front().time) {
        const Hook hook = std::move(current.hooks.front());
        current.hooks.erase(current.hooks.begin());
        if (hook.call) {
            hook.call();
        }
    }
    playing = !current.tracks.empty() || !current.hooks.empty();
    // A hook that called Play has left a pending name, which wins over `next`.
    if (!playing && pending.empty() && !current.next.empty()) {
        Play(current.next);
    }
}

}  // namespace Engine::Ui
