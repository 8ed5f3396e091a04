/*
 * Streams an entity's local pose and moves receiving copies towards it. ReadState stores the
 * target and starts the glide, and OnUpdate covers a share of the remaining way while time is
 * left. Both test the same flags in the same order as WriteState, so the two ends need equal
 * settings.
 */
#include "online/replication/transform_stream.h"

#include <utility>

#include "engine/scene/app.h"
#include "online/replication/glide.h"

namespace Online {

void TransformStream::WriteState(StreamWriter& stream) {
    // Otherwise a glide left over from received states would pull the entity away from the pose
    // written here.
    glideTimeLeft = 0;
    if (sendsPosition) {
        stream.Write(GetEntity().LocalPosition());
    }
    if (sendsRotation) {
        stream.Write(GetEntity().LocalRotation());
    }
}

void TransformStream::ReadState(StreamReader& stream, const MessageInfo&) {
    // A part that isn't sent keeps its current value, and a failed read leaves the old target and
    // glide untouched.
    Engine::Pose pose{GetEntity().LocalPosition(), GetEntity().LocalRotation()};
    if ((sendsPosition && !stream.Read(pose.position)) || (sendsRotation && !stream.Read(pose.rotation))) {
        return;
    }
    target = pose;
    glideTimeLeft = GlideTime;
    const bool isFirst = !std::exchange(hasPose, true);
    if (IsEnabled() && (isFirst || glm::distance(GetEntity().LocalPosition(), target.position) > snapDistance)) {
        Approach(1);
    }
}

void TransformStream::OnUpdate() {
    if (glideTimeLeft > 0) {
        Approach(TakeGlideShare(glideTimeLeft, Engine::Time::Delta()));
    }
}

void TransformStream::Approach(float share) {
    Engine::Entity& entity = GetEntity();
    if (sendsPosition) {
        entity.SetLocalPosition(Engine::Lerp(entity.LocalPosition(), target.position, share));
    }
    if (sendsRotation) {
        entity.SetLocalRotation(Engine::Slerp(entity.LocalRotation(), target.rotation, share));
    }
}

}  // namespace Online
