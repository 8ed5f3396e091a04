/*
 * Carries the state of an Animator from the controlling copy to the others. WriteState sends the
 * parameters by index and then the layer weights, and ReadState must ask for the same types in the
 * same order, so both ends need the same parameters and layers. ReadState applies ints and bools
 * itself, but stores floats and weights as targets, which OnUpdate then approaches.
 */
#include "online/replication/animator_stream.h"

#include "engine/animation/animator.h"
#include "engine/scene/app.h"
#include "online/replication/glide.h"

namespace Online {

using Engine::Animator;
using Engine::ParameterKind;

void AnimatorStream::WriteState(StreamWriter& stream) {
    const Animator& animator = *GetEntity().Get<Animator>();
    // A copy that has just become the controller may still be gliding. OnUpdate would then pull
    // its values towards old targets.
    glideTimeLeft = 0;
    for (int index = 0; index < animator.ParameterCount(); ++index) {
        const float value = animator.ValueAt(index);
        switch (animator.ParameterAt(index).kind) {
            case ParameterKind::Float: stream.Write(Coarse(value)); break;
            case ParameterKind::Int: stream.Write(Engine::RoundToInt(value)); break;
            case ParameterKind::Bool: stream.Write(value != 0); break;
            case ParameterKind::Trigger: break;
        }
    }
    for (int layer = 0; layer < animator.LayerCount(); ++layer) {
        stream.Write(Coarse(animator.LayerWeight(layer)));
    }
}

void AnimatorStream::ReadState(StreamReader& stream, const MessageInfo&) {
    Animator& animator = *GetEntity().Get<Animator>();
    targetValues.resize(animator.ParameterCount());
    targetWeights.resize(animator.LayerCount());
    for (int index = 0; index < animator.ParameterCount(); ++index) {
        const ParameterKind kind = animator.ParameterAt(index).kind;
        // A trigger must pass all three branches without a Read, because nothing was written for
        // it and the next parameter's value would be taken instead.
        if (kind == ParameterKind::Float) {
            stream.Read(targetValues[index]);
        } else if (int number = 0; kind == ParameterKind::Int && stream.Read(number)) {
            animator.SetValueAt(index, static_cast<float>(number));
        } else if (bool flag = false; kind == ParameterKind::Bool && stream.Read(flag)) {
            animator.SetValueAt(index, flag ? 1 : 0);
        }
    }
    for (float& weight : targetWeights) {
        // If this fails, the weight keeps its previous target.
        stream.Read(weight);
    }
    glideTimeLeft = GlideTime;
}

void AnimatorStream::OnUpdate() {
    if (glideTimeLeft <= 0) {
        return;
    }
    const float share = TakeGlideShare(glideTimeLeft, Engine::Time::Delta());
    Animator& animator = *GetEntity().Get<Animator>();
    for (int index = 0; index < std::ssize(targetValues); ++index) {
        // The targets of the other kinds are never filled in, so gliding would pull ints and bools
        // towards 0.
        if (animator.ParameterAt(index).kind == ParameterKind::Float) {
            // Starts from the current value, so a state that arrives during a glide causes no
            // jump.
            animator.SetValueAt(index, Engine::Lerp(animator.ValueAt(index), targetValues[index], share));
        }
    }
    for (int layer = 0; layer < std::ssize(targetWeights); ++layer) {
        animator.SetLayerWeight(layer, Engine::Lerp(animator.LayerWeight(layer), targetWeights[layer], share));
    }
}

}  // namespace Online
