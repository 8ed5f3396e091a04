/*
 * Plays one layer as a short stack of tracks, oldest first, in which newer states fade in over
 * older ones. `Advance` takes the transitions that are due, then sets the weights of the tracks,
 * then flattens each track's motion into weighted clips and moves its phase on. From these clips
 * come the root motion and the events. `Apply` changes no playback state: it mixes the clips that
 * the last `Advance` gathered, so it has to come after it.
 */
#include "engine/animation/layer_player.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "engine/core/log.h"

namespace Engine {
namespace {

/// A clip below this weight is left out of a blend.
constexpr float FaintestClip = 0.002f;

/// Gaits below this weight trigger no footsteps, because they hardly lift the feet.
constexpr float FaintestFootfall = 0.15f;

/// The most transitions that a layer may take in one step. It may need several, because some states only lead on to
/// others.
constexpr int MostTransitionsInStep = 4;

bool Holds(const Condition& condition, float value) {
    switch (condition.test) {
        case Condition::Test::Equals: return value == condition.value;
        case Condition::Test::Differs: return value != condition.value;
        case Condition::Test::Above: return value > condition.value;
        case Condition::Test::Below: return value < condition.value;
    }
    return false;
}

/// Two neighbouring entries of a list, and the weight of the second.
struct Between {
    std::size_t lower = 0;
    std::size_t upper = 0;
    float share = 0;
};

// Outside the thresholds, the nearest entry gets everything. With thresholds 0, 2 and 5, the value
// 3 gives entries 1 and 2 with a share of 1/3, and 7 gives entry 2 alone. The divisor cannot be 0,
// because the upper threshold is greater than the value and the lower one is not.
Between Locate(const std::vector<float>& thresholds, float value) {
    const std::size_t upper = std::ranges::upper_bound(thresholds, value) - thresholds.begin();
    if (upper == 0 || upper == thresholds.size()) {
        const std::size_t end = upper == 0 ? 0 : upper - 1;
        return {end, end, 0};
    }
    return {upper - 1, upper, (value - thresholds[upper - 1]) / (thresholds[upper] - thresholds[upper - 1])};
}

Between LocateDirection(std::size_t count, float x, float y) {
    // With x before y, the angle starts at +y and grows towards +x. Of four directions, (1, 0)
    // gives slot 1, and (-1, 0) gives -0.25, which wraps to 0.75 and so to slot 3.
    const float slot = glm::fract(std::atan2(x, y) / (2 * Pi)) * static_cast<float>(count);
    const auto lower = static_cast<std::size_t>(slot);
    // The remainder joins the last direction to the first. It also catches a tiny negative angle,
    // whose fraction can round up to 1.
    return {lower % count, (lower + 1) % count, glm::fract(slot)};
}

/// Whether playing from phase `from` to phase `to` passes an event. An event exactly at `from` counts, and one at `to`
/// does not.
bool Passes(const Clip& clip, const ClipEvent& event, double from, double to) {
    // For a loop, this is the first occurrence at or after `from`: an event at 0.25 comes next at
    // 2.25 if `from` is 1.5. A step longer than a whole cycle therefore reports it once.
    const double next = clip.Loops() ? event.phase + std::ceil(from - event.phase) : event.phase;
    return from <= next && next < to;
}

}  // namespace

LayerPlayer::LayerPlayer(const AnimatorGraph& graph, const AnimatorLayer& layer)
    : weight(layer.weight), graph(&graph), layer(&layer), bones(layer.mask) {
    if (bones.empty()) {
        bones.resize(graph.skeleton.bones.size());
        std::iota(bones.begin(), bones.end(), 0);
    }
    for (const Transition& transition : layer.transitions) {
        const std::optional<int> from = FindState(transition.from);
        const std::optional<int> to = FindState(transition.to);
        if (!to || (!from && transition.from != Transition::AnyState)) {
            Log::Error("The transition \"{} -> {}\" names a state that its layer lacks", transition.from,
                       transition.to);
            continue;
        }
        // Routes keep the order of the transitions, which decides between several that are due.
        // They point into the layer, so it must outlive the player and its transitions must not
        // move.
        routes.push_back({&transition, from, *to});
    }
}

std::optional<int> LayerPlayer::FindState(std::string_view name) const {
    const auto found = std::ranges::find(layer->states, name, &AnimatorState::name);
    if (found == layer->states.end()) {
        return std::nullopt;
    }
    return static_cast<int>(found - layer->states.begin());
}

void LayerPlayer::Start(int state, float seconds) {
    // This must come before the tracks change, because `State` reads the newest one.
    transitionSource = State().name;
    // Written this way, the test also catches NaN. Past it, `fadeSeconds` is positive and can be
    // divided by.
    if (!(seconds > 0)) {
        tracks[0] = {.state = state};
        trackCount = 1;
        return;
    }
    if (trackCount == MostTracks) {
        std::shift_left(tracks.begin(), tracks.end(), 1);
        // The oldest track must be fully faded in, as it takes all the weight that newer ones
        // leave. Having lost the track beneath it, the next one has to fill that role.
        tracks[0].faded = 1;
        --trackCount;
    }
    tracks[trackCount++] = {.state = state, .faded = 0, .fadeSeconds = seconds, .weight = 0};
}

// A route from a named state waits until no fade is running. After a transition that fades, only
// routes from `AnyState` can therefore follow in the same step. A new state starts at phase 0, so
// a positive `afterPhase` also holds it back, unless `keepsStep` has carried a phase over.
bool LayerPlayer::IsDue(const Route& route, std::span<const float> parameters) const {
    const bool leaves = route.from ? *route.from == Newest().state && !InTransition()
                                   : (route.to != Newest().state || route.transition->restarts) && !State().committed;
    return leaves && Progress() >= route.transition->afterPhase &&
           std::ranges::all_of(route.transition->when, [&](const Condition& condition) {
               return Holds(condition, parameters[condition.parameter]);
           });
}

bool LayerPlayer::TakeDueTransition(std::span<float> parameters) {
    const auto due = std::ranges::find_if(routes, [&](const Route& route) { return IsDue(route, parameters); });
    if (due == routes.end()) {
        return false;
    }
    const Transition& transition = *due->transition;
    // Without this, a trigger would stay set and could fire again on the next pass of the loop in
    // `Advance`.
    for (const Condition& condition : transition.when) {
        if (graph->parameters[condition.parameter].kind == ParameterKind::Trigger) {
            parameters[condition.parameter] = 0;
        }
    }
    // This has to be a copy, because `Start` may shift or overwrite the tracks.
    const Track left = Newest();
    Start(due->to, transition.seconds);
    // Replaces the state name that `Start` has noted, so that a route from `AnyState` is found
    // under that name by `InTransition`.
    transitionSource = transition.from;
    if (transition.keepsStep) {
        Track& entered = tracks[trackCount - 1];
        entered.phase = left.phase;
        entered.clock = left.clock;
        // If this were left false, `AdvanceTrack` would take the gait for a new one and set the
        // phase back to 0.
        entered.stepping = left.stepping;
    }
    return true;
}

LayerPlayer::RootRates LayerPlayer::Advance(const Step& step) {
    for (int taken = 0; taken < MostTransitionsInStep && TakeDueTransition(step.parameters); ++taken) {
    }
    // Weights come first, because `AdvanceTrack` scales the root motion by them.
    AdvanceFades(step.seconds);
    RootRates rates;
    for (Track& track : std::span(tracks).first(trackCount)) {
        AdvanceTrack(track, step, rates);
    }
    return rates;
}

// Goes from the newest track to the oldest, and each takes its share of what is left. If the two
// newest of three are half faded in, the weights are 0.5, 0.25 and, for the oldest, 0.25. The sum
// is 1, because the oldest track is always fully faded in.
void LayerPlayer::AdvanceFades(float seconds) {
    float unclaimed = 1;
    for (int index = trackCount - 1; index >= 0; --index) {
        Track& track = tracks[index];
        if (track.faded < 1) {
            track.faded = std::min(track.faded + seconds / track.fadeSeconds, 1.0f);
        }
        track.weight = unclaimed * glm::smoothstep(0.0f, 1.0f, track.faded);
        unclaimed -= track.weight;
        if (track.faded == 1) {
            // Whatever lies below a fully faded track is hidden, so it is dropped. The comparison
            // with 1 is exact because `std::min` yields precisely 1 at the end of a fade.
            std::shift_left(tracks.begin(), tracks.begin() + trackCount, index);
            trackCount -= index;
            return;
        }
    }
}

void LayerPlayer::AdvanceTrack(Track& track, const Step& step, RootRates& rates) {
    track.clipCount = 0;
    track.Gather(layer->states[track.state].motion, 1, step.inputs);

    // If any gait plays, only the gaits determine the length of the cycle, otherwise all clips do. Of these clips, the
    // one with the greatest weight provides the events.
    const bool stepping =
        std::ranges::any_of(track.Clips(), [](const WeightedClip& each) { return each.clip->inStep; });
    WeightedClip leader;
    float leadingWeight = 0;
    float weightedSeconds = 0;
    for (const WeightedClip& each : track.Clips()) {
        if (each.clip->inStep == stepping) {
            leadingWeight += each.weight;
            weightedSeconds += each.weight * each.clip->Seconds();
            leader = each.weight > leader.weight ? each : leader;
        }
    }
    // Gaits of 1.2 s and 0.8 s at equal weight share a cycle of 1 s. Without any clip the phase
    // simply counts seconds, so `afterPhase` still works for an empty state.
    track.seconds = leader.clip ? weightedSeconds / leadingWeight : 1;
    if (stepping && !track.stepping) {
        track.phase = 0;  // A walk starts with one foot under the body, as it was while standing: that is phase 0.
    }
    track.stepping = stepping;

    const double from = track.phase;
    track.phase += step.seconds / track.seconds;
    track.clock += step.seconds;

    for (const WeightedClip& each : track.Clips()) {
        // A clip that plays once stops moving the body when the phase has passed 1, even though
        // its last pose remains in the blend.
        if (each.clip->Loops() || from < 1) {
            // A gait of 1.2 s squeezed into a cycle of 1 s steps 1.2 times as fast, so the body
            // must too, or the feet would slide.
            const float pace = each.clip->inStep ? each.clip->Seconds() / track.seconds : 1;
            rates.velocity += each.clip->velocity * (each.weight * track.weight * pace);
            rates.turnRate += each.clip->turnRate * each.weight * track.weight * pace;
        }
    }

    // A loop that is fading out leaves the events to its successor. A clip that plays once goes on sending its own.
    if (leader.clip && leadingWeight >= FaintestFootfall && (&track == &Newest() || !leader.clip->Loops())) {
        for (const ClipEvent& event : leader.clip->events) {
            if (Passes(*leader.clip, event, from, track.phase)) {
                step.events.push_back(event.name);
            }
        }
    }
}

// Shares multiply on the way down: a stop with a share of 0.25 in a blend with 0.5 arrives as
// 0.125. A branch that is too faint is cut off whole, and its share is not handed to the others.
void LayerPlayer::Track::Gather(const Motion& motion, float share, std::span<const float> inputs) {
    if (share < FaintestClip) {
        return;
    }
    const auto gatherPair = [&](const Motion& list, const Between& pair, float pairShare) {
        Gather(list.children[pair.lower], pairShare * (1 - pair.share), inputs);
        Gather(list.children[pair.upper], pairShare * pair.share, inputs);
    };
    switch (motion.kind) {
        case Motion::Kind::Nothing: break;
        case Motion::Kind::Single:
            if (clipCount < MostClips) {
                clips[clipCount++] = {motion.clip.get(), share};
            }
            break;
        case Motion::Kind::Line: gatherPair(motion, Locate(motion.thresholds, inputs[motion.xInput]), share); break;
        case Motion::Kind::Rings: {
            const float x = inputs[motion.xInput];
            const float y = inputs[motion.yInput];
            const auto gatherRing = [&](std::size_t index, float ringShare) {
                const Motion& ring = motion.children[index];
                if (index == 0) {
                    Gather(ring, ringShare, inputs);
                } else {
                    gatherPair(ring, LocateDirection(ring.children.size(), x, y), ringShare);
                }
            };
            // With radii 0, 2 and 4, a length of 3 plays rings 1 and 2 by half each. Beyond the
            // outermost ring both indices are the same and the second share is 0, so it gathers
            // nothing.
            const Between rings = Locate(motion.thresholds, std::hypot(x, y));
            gatherRing(rings.lower, share * (1 - rings.share));
            gatherRing(rings.upper, share * rings.share);
            break;
        }
    }
}

void LayerPlayer::Apply(std::span<Pose> posture, std::span<Pose> scratch) const {
    if (weight <= 0) {
        return;
    }
    float total = 0;
    for (const Track& track : std::span(tracks).first(trackCount)) {
        for (const auto& [clip, clipWeight] : track.Clips()) {
            if (total == 0) {
                // The sums start from a zero quaternion, not from the identity, which would pull
                // the result towards no rotation.
                std::ranges::fill(scratch, Pose{Vec3(0), Quat(0, 0, 0, 0)});
            }
            // Gaits share the track's phase and so stay in step, while other clips run at their
            // own length. The fraction is taken as a double, before the cast can lose precision.
            const double phase = clip->inStep ? track.phase : track.clock / clip->Seconds();
            clip->Accumulate(static_cast<float>(clip->Loops() ? glm::fract(phase) : phase), clipWeight * track.weight,
                             bones, scratch);
            total += clipWeight * track.weight;
        }
    }
    if (total < FaintestClip) {
        return;
    }
    // Clips below FaintestClip are not in `total`. If only such clips are missing, it counts as 1, so that the layers
    // below do not show through.
    const float cover = weight * (total > 1 - MostClips * FaintestClip ? 1 : total);
    for (const int bone : bones) {
        // Positions become a weighted average through the division. For rotations, normalizing
        // does the same.
        const Pose own{scratch[bone].position / total, glm::normalize(scratch[bone].rotation)};
        if (layer->additive) {
            // Blending from the identity scales the offset: a `cover` of 0.5 adds half of it. The
            // rotation is applied on the right, so it turns about the bone's own axes.
            const Pose added = Blend({}, own, cover);
            posture[bone] = {posture[bone].position + added.position, posture[bone].rotation * added.rotation};
        } else {
            posture[bone] = cover >= 1 ? own : Blend(posture[bone], own, cover);
        }
    }
}

float LayerPlayer::StateWeight(std::string_view name) const {
    float found = 0;
    for (const Track& track : std::span(tracks).first(trackCount)) {
        // Adds up, because a state that was restarted can be on two tracks at once.
        found += layer->states[track.state].name == name ? track.weight : 0;
    }
    return found * weight;
}

bool LayerPlayer::InTransition(std::string_view name) const {
    constexpr std::string_view Arrow = " -> ";
    const std::size_t arrow = name.find(Arrow);
    // Only the newest transition matches. In "Idle -> Walk", "Idle" is compared with the noted
    // source and "Walk" with the state that is fading in.
    return InTransition() && arrow != std::string_view::npos && name.substr(0, arrow) == transitionSource &&
           name.substr(arrow + Arrow.size()) == State().name;
}

}  // namespace Engine
