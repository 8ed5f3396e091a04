/*
 * Stores each entity's pose relative to its parent and works out the world pose only when it is
 * read. Setters change the local values and call MarkStale, which spreads down the tree;
 * WorldMatrix then calls Refresh, which pulls fresh values from the parents. World setters convert
 * to local values first.
 */
#include "engine/scene/entity.h"

namespace Engine {

Entity& Entity::SetLocalPosition(Vec3 value) {
    if (value != localPosition) {
        localPosition = value;
        MarkStale();
    }
    return *this;
}

Entity& Entity::SetLocalRotation(Quat value) {
    if (value != localRotation) {
        // Rotations that are multiplied frame after frame drift off unit length, which would scale the entity.
        constexpr float AllowedDrift = 1e-5f;
        // A length of 1.00001 has a square about 2e-5 off 1 and is normalized, while smaller
        // rounding errors pass unchanged.
        localRotation = std::abs(glm::dot(value, value) - 1) > AllowedDrift ? glm::normalize(value) : value;
        MarkStale();
    }
    return *this;
}

Entity& Entity::SetLocalScale(Vec3 value) {
    if (value != localScale) {
        localScale = value;
        MarkStale();
    }
    return *this;
}

Entity& Entity::SetLocalPose(Vec3 position, Quat rotation) {
    return SetLocalPosition(position).SetLocalRotation(rotation);
}

// Multiplies axis by axis and ignores rotation. An entity that ignores its parent's pose ends the
// chain.
Vec3 Entity::WorldScale() const {
    return parent && !ignoresParentPose ? parent->WorldScale() * localScale : localScale;
}

Entity& Entity::SetIgnoresParentPose(bool value) {
    ignoresParentPose = value;
    MarkStale();
    return *this;
}

Entity& Entity::SetPosition(Vec3 value) {
    return SetLocalPosition(isTop || ignoresParentPose ? value : parent->InverseTransformPoint(value));
}

Entity& Entity::SetRotation(Quat value) {
    return SetLocalRotation(isTop || ignoresParentPose ? value : glm::conjugate(parent->Rotation()) * value);
}

Entity& Entity::SetPose(Vec3 position, Quat rotation) {
    return SetPosition(position).SetRotation(rotation);
}

Entity& Entity::LookAt(Vec3 point, Vec3 up) {
    const Vec3 direction = Normalized(point - Position());
    return direction == Vec3(0) ? *this : SetRotation(LookRotation(direction, up));
}

Vec3 Entity::InverseTransformPoint(Vec3 point) const {
    // Level by level, because the world matrix has no inverse when some scale is 0.
    const Vec3 inParent = isTop || ignoresParentPose || !parent ? point : parent->InverseTransformPoint(point);
    Vec3 local = glm::conjugate(localRotation) * (inParent - localPosition);
    for (int axis = 0; axis < 3; ++axis) {
        local[axis] = localScale[axis] == 0 ? 0 : local[axis] / localScale[axis];
    }
    return local;
}

void Entity::MarkStale() {
    // Stopping here is sound because a child that depends on this pose refreshes its parent before
    // itself, so below a stale entity it is stale too. It also means one notice per change until
    // the pose is read again.
    if (stale) {
        return;
    }
    stale = true;
    if (watched) {
        for (const auto& component : components) {
            if (component->watchesTransform && !component->destroyed) {
                component->OnTransformChanged();
            }
        }
    }
    for (const auto& child : children) {
        child->MarkStale();
    }
}

void Entity::Refresh() const {
    worldMatrix = Compose(localPosition, localRotation, localScale);
    worldRotation = localRotation;
    if (parent && !isTop && !ignoresParentPose) {
        // WorldMatrix() must come before the next line, since it also brings the parent's
        // worldRotation up to date. The rotation is kept apart because the matrix has scale mixed
        // in.
        worldMatrix = parent->WorldMatrix() * worldMatrix;
        worldRotation = parent->worldRotation * localRotation;
    }
    stale = false;
}

}  // namespace Engine
