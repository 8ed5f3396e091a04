/*
 * Runs skeletal animation in three phases of the App's frame. In the first, each live animator
 * smooths its blend inputs, steps its layers, stacks their output into one posture and writes that
 * to the bone entities. The second announces the root motion and clip events that the first left
 * in the animator, and the third runs the solvers on the posed bones, so the phases depend on this
 * order. Postures, `bones` and the skeleton share one bone index.
 */
#include "engine/animation/animator.h"

#include <algorithm>
#include <cmath>

#include "engine/animation/layer_player.h"
#include "engine/animation/solvers.h"
#include "engine/core/log.h"
#include "engine/scene/app.h"

namespace Engine {
namespace {

// Capacity reserved in advance, not a limit: a busier frame makes the vector grow.
constexpr int EventsInFrame = 8;
constexpr float SlightDeflection = 0.1f;

/// A smoothed value that is this close to its target snaps to it, so that a figure comes fully to rest.
constexpr float NearEnough = 1e-3f;

// Exponential approach that does not depend on the frame rate: two steps of 0.05 s leave the same
// distance as one of 0.1 s. Going from 0 to 1 with a lag of 0.1 s, the value is about 0.63 after
// 0.1 s.
float Follow(float value, float target, float lag, float seconds) {
    if (lag <= 0) {
        return target;
    }
    const float left = (value - target) * std::exp(-seconds / lag);
    return std::abs(left) < NearEnough ? target : target + left;
}

}  // namespace

/// Runs the live animators of one App.
class Animators final : public Object {
public:
    explicit Animators(App& app) {
        app.On(Phase::Animation).Add(this, [this] {
            // Has to come first, because it sets `advanced`, the count that all three phases
            // visit. An animator enabled later in the frame is therefore not announced or solved
            // before it has advanced.
            DropIdle();
            ForEachLive([seconds = Time::Delta()](Animator& animator) { animator.Advance(seconds); });
        });
        app.On(Phase::RootMotion).Add(this, [this] { ForEachLive(&Animator::Announce); });
        app.On(Phase::InverseKinematics).Add(this, [this] { ForEachLive(&Animator::Solve); });
    }

    void Add(Animator& animator) {
        // An animator that is disabled and enabled again before the next DropIdle is still in the
        // list; the flag keeps it from being entered twice.
        if (!std::exchange(animator.listed, true)) {
            members.emplace_back(animator);
        }
    }

private:
    void DropIdle() {
        std::erase_if(members, [](const Ref<Animator>& member) {
            if (member && !member->IsLive()) {
                // Lets OnEnable enter the animator again later.
                member->listed = false;
            }
            return !member || !member->listed;
        });
        advanced = members.size();
    }

    /// Visits the live animators. One that is added during the visit joins in the next frame.
    template <class Visit>
    void ForEachLive(Visit visit) {
        // Goes by index and reads the entry afresh each time, because a visit may enable another
        // animator and make `members` reallocate.
        for (std::size_t index = 0; index < advanced; ++index) {
            if (Animator* animator = members[index].Get(); animator && animator->IsLive()) {
                std::invoke(visit, *animator);
            }
        }
    }

    std::vector<Ref<Animator>> members;
    std::size_t advanced = 0;
};

Animator::Animator(std::shared_ptr<const AnimatorGraph> graph) : graph(std::move(graph)) {
    events.reserve(EventsInFrame);
    // Gives all three postures one pose per bone; later code writes them by index and never
    // resizes them.
    posture = scratch = unsettled = this->graph->skeleton.RestPosture();
    Reset();
}

// Defined here because destroying the layers needs the full LayerPlayer, which the header only
// declares.
Animator::~Animator() = default;

// Binds the bones anew but keeps parameter values and layer states, since Reset is left to the
// constructor and Rebind.
void Animator::OnEnable() {
    BindBones();
    GetApp().Shared<Animators>().Add(*this);
}

void Animator::Reset() {
    values.clear();
    for (const AnimatorParameter& parameter : graph->parameters) {
        values.push_back(parameter.initial);
    }
    inputs.assign(graph->inputs.size(), 0);
    layers.clear();
    for (const AnimatorLayer& layer : graph->layers) {
        layers.emplace_back(*graph, layer);
    }
    settleLeft = 0;
    // Makes the next FollowInputs jump to its targets instead of easing up from 0, and keeps
    // MeasureTurnRate from using an outdated `lastForward`.
    fresh = true;
}

void Animator::Rebind() {
    Reset();
    BindBones();
}

// Relies on parents standing before their children in the skeleton, since a child is looked up
// from its parent's entry. If that entry is empty, the child's is too, so a gap spreads down the
// whole limb.
void Animator::BindBones() {
    bones.clear();
    for (const Skeleton::Bone& bone : graph->skeleton.bones) {
        if (bone.name.empty()) {
            bones.emplace_back(GetEntity());
        } else if (bone.parent == Skeleton::NoBone) {
            bones.push_back(GetEntity().FindDescendant(bone.name));
        } else {
            bones.push_back(bones[bone.parent] ? bones[bone.parent]->Find(bone.name) : nullptr);
        }
    }
}

Ref<Entity> Animator::FindBone(std::string_view name) const {
    const std::vector<Skeleton::Bone>& all = graph->skeleton.bones;
    // An unknown name yields the size of the list, which is also past the end of `bones`, and so
    // falls through to the search by name.
    const std::size_t index = std::ranges::find(all, name, &Skeleton::Bone::name) - all.begin();
    // `bones` is filled when the animator is first enabled, but other components may ask for a bone before that.
    return index < bones.size() ? bones[index] : GetEntity().FindDescendant(name);
}

// ---- Parameters

std::optional<int> Animator::FindParameter(std::string_view name) const {
    const auto found = std::ranges::find(graph->parameters, name, &AnimatorParameter::name);
    if (found == graph->parameters.end()) {
        Log::Error("The animator of {} has no parameter \"{}\"", GetEntity().Path(), name);
        return std::nullopt;
    }
    return static_cast<int>(found - graph->parameters.begin());
}

void Animator::SetValueAt(int index, float value) {
    // A NaN would stick: Follow starts from the old value, so no damped target could ever bring it
    // back.
    if (std::isfinite(value)) {
        values.at(index) = value;
    }
}

void Animator::SetFloat(std::string_view name, float value) {
    SetFloat(name, value, 0, 0);
}

void Animator::SetFloat(std::string_view name, float target, float dampTime, float deltaTime) {
    if (const std::optional<int> index = FindParameter(name)) {
        SetValueAt(*index, Follow(values[*index], target, dampTime, deltaTime));
    }
}

float Animator::GetFloat(std::string_view name) const {
    const std::optional<int> index = FindParameter(name);
    return index ? values[*index] : 0;
}

// ---- Layers and states

int Animator::CheckedLayer(int layer) const {
    if (layer < 0 || layer >= LayerCount()) {
        Log::Error("The animator of {} has no layer {}", GetEntity().Path(), layer);
        // Readers get an answer from layer 0 after the error. SetLayerWeight compares the result
        // with its argument instead, so that a wrong number changes no layer.
        return 0;
    }
    return layer;
}

float Animator::LayerWeight(int layer) const {
    return layers[CheckedLayer(layer)].weight;
}

void Animator::SetLayerWeight(int layer, float weight) {
    if (CheckedLayer(layer) == layer && std::isfinite(weight)) {
        layers[layer].weight = Clamp01(weight);
    }
}

// The first layer that has the state wins. With layers "Base" and "Arms", "Arms.Wave" is looked up
// whole in "Base" and as "Wave" in "Arms".
std::optional<Animator::StateAddress> Animator::FindState(std::string_view state) const {
    for (int layer = 0; layer < LayerCount(); ++layer) {
        const std::string& layerName = graph->layers[layer].name;
        // The dot must follow directly, or a layer "Arm" would claim "Arms.Wave".
        const bool qualified = state.starts_with(layerName) && state.substr(layerName.size()).starts_with('.');
        if (const auto found = layers[layer].FindState(qualified ? state.substr(layerName.size() + 1) : state)) {
            return StateAddress{layer, *found};
        }
    }
    return std::nullopt;
}

void Animator::CrossFadeSeconds(std::string_view state, float seconds) {
    const std::optional<StateAddress> address = FindState(state);
    if (!address) {
        Log::Error("The animator of {} has no state \"{}\"", GetEntity().Path(), state);
        return;
    }
    LayerPlayer& layer = layers[address->layer];
    layer.Start(address->state, seconds);
    // Without a transition the figure would jump into the new state, so layer 0 blends from the
    // present bone poses over the state's `settle` time.
    if (address->layer == 0 && !layer.InTransition()) {
        BeginSettling(layer.State().settle);
    }
}

void Animator::CrossFadeShare(std::string_view state, float share) {
    const std::optional<StateAddress> address = FindState(state);
    // An unknown state is still passed on, so that CrossFadeSeconds logs the error. A share of
    // 0.25 of a 2 s state fades over 0.5 s.
    CrossFadeSeconds(state, address ? share * layers[address->layer].StateSeconds() : 0);
}

void Animator::BeginSettling(float seconds) {
    settleSeconds = settleLeft = seconds;
    for (std::size_t bone = 0; bone < bones.size(); ++bone) {
        if (const Entity* entity = bones[bone].Get()) {
            // Read from the entity and not from `posture`, so that changes made to the bone since
            // PoseBones are included.
            unsettled[bone] = {entity->LocalPosition(), entity->LocalRotation()};
        }
    }
}

std::string_view Animator::CurrentState(int layer) const {
    return layers[CheckedLayer(layer)].State().name;
}

float Animator::StateWeight(int layer, std::string_view state) const {
    return layers[CheckedLayer(layer)].StateWeight(state);
}

bool Animator::InTransition(int layer) const {
    return layers[CheckedLayer(layer)].InTransition();
}

bool Animator::InTransition(int layer, std::string_view transition) const {
    return layers[CheckedLayer(layer)].InTransition(transition);
}

// ---- The frame

Quat Animator::RootRotation() const {
    return glm::normalize(GetEntity().Rotation() * AngleAxis(deltaYaw, Axis::Up));
}

void Animator::Advance(float seconds) {
    FollowInputs(seconds);
    // Announce leaves the list filled, so last frame's events would be sent again without this.
    events.clear();
    const LayerPlayer::Step step{seconds, values, inputs, events};
    // Root motion comes from the first layer alone, so a graph needs at least one layer; the rates
    // of the others are dropped.
    const LayerPlayer::RootRates root = layers.front().Advance(step);
    for (LayerPlayer& layer : std::span(layers).subspan(1)) {
        layer.Advance(step);
    }
    deltaYaw = Degrees(root.turnRate * seconds);
    // Half the turn gives the mean heading of the frame: during a turn of 10 degrees the figure
    // moves along 5.
    velocity = GetEntity().Rotation() * (AngleAxis(deltaYaw / 2, Axis::Up) * root.velocity);
    deltaPosition = velocity * seconds;
    PoseBones(seconds);
    lastForward = GetEntity().Forward();
    fresh = false;
}

void Animator::FollowInputs(float seconds) {
    for (std::size_t index = 0; index < inputs.size(); ++index) {
        const BlendInput& input = graph->inputs[index];
        // `OwnTurnRate` is a marker and not an index into `values`, so it is tested before the
        // lookup.
        float target = input.parameter == BlendInput::OwnTurnRate ? MeasureTurnRate(seconds) : values[input.parameter];
        if (input.secondAxis) {
            // Two axes become one measure of how far they are deflected, whatever the direction:
            // 0.03 and 0.04 have length 0.05 and give 0.5, and from 0.1 upwards the input is 1.
            target = Clamp01(std::hypot(target, values[*input.secondAxis]) / SlightDeflection);
        }
        inputs[index] = Follow(inputs[index], target, fresh ? 0 : input.lag, seconds);
    }
}

float Animator::MeasureTurnRate(float seconds) const {
    constexpr float Fastest = 10;  // greatest turn rate (rad/s), because a teleport would look like a fast turn
    // The old forward direction seen from the present rotation. After a turn towards +x it has a
    // negative x, hence the minus sign below. A turn of 0.1 rad in 0.02 s gives 5 rad/s.
    const Vec3 before = GetEntity().InverseTransformDirection(lastForward);
    return fresh || seconds <= 0 ? 0 : Clamp(std::atan2(-before.x, before.z) / seconds, -Fastest, Fastest);
}

void Animator::PoseBones(float seconds) {
    const Skeleton& skeleton = graph->skeleton;
    // Bones that no layer moves stay at rest, and nothing of the last frame leaks into this one.
    std::ranges::transform(skeleton.bones, posture.begin(), &Skeleton::Bone::rest);
    for (const LayerPlayer& layer : layers) {
        layer.Apply(posture, scratch);
    }
    settleLeft = std::max(settleLeft - seconds, 0.0f);
    if (settleLeft > 0) {
        // Share of the old posture, falling from 1 to 0: with 0.05 s left of 0.2 s it is about
        // 0.16.
        const float remainder = SmoothStep(0, settleSeconds, settleLeft);
        for (std::size_t bone = 0; bone < posture.size(); ++bone) {
            posture[bone] = Blend(posture[bone], unsettled[bone], remainder);
        }
    }
    // Follows all blending, which would otherwise alter its result.
    skeleton.PinLimbs(posture);
    for (std::size_t bone = 0; bone < bones.size(); ++bone) {
        if (Entity* entity = bones[bone].Get()) {
            entity->SetLocalPose(posture[bone].position, posture[bone].rotation);
        }
    }
}

void Animator::Announce() {
    // Listeners that apply root motion run before the clip events, so event handlers find the
    // entity already moved.
    moved.Call();
    for (const std::string_view event : events) {
        GetEntity().SendMessage(event);
    }
}

void Animator::Solve() {
    for (const Ref<Solver>& solver : solvers) {
        if (solver && solver->IsLive()) {
            solver->Solve();
        }
    }
}

}  // namespace Engine
