/*
 * Gives a component one-line access to its entity's position, rotation, scale and colour, and to
 * tweens of them. The setters for one axis read the whole value, replace one element with With and
 * write the whole value back. Angles are a view: the getters derive them from a quaternion and the
 * setters turn them into one. Moves and scalings along one axis pass the axis on, while turns
 * about one axis work out a full orientation when they are called. Sequence joins such tweens into
 * one, and OnDisable kills the sequences that are left.
 */
#pragma once

#include <functional>
#include <string_view>
#include <vector>

#include "engine/scene/component.h"
#include "engine/scene/tween.h"
#include "game/base/framework/engine.h"

namespace KestrumFramework::Core {

/// A component with shortcuts to its own entity's transform and graphic, and with tween sequences that end when it is
/// disabled.
///
/// The world and the local position of an interface element are the same: its anchored position. The functions for its
/// z alone throw. Angles are in degrees and durations in seconds. An operation on one axis keeps the other two.
///
/// Only `PoolableElement` needs this class. Other components derive from `Component`, and use `Entity` and
/// engine/scene/tween.h.
class Base : public Component {
public:
    // PoolsManager calls Activate before an element's Subscribe and OnRetrieved, and Deactivate
    // after its Unsubscribe and OnReturned, so those hooks run between the two.
    void Activate();
    void Deactivate();
    void Unparent();
    void SetSiblingIndex(int index);

    // ---- Position

    Vec3 GetPosition() const;
    // Positions go through PositionAxis, and rotation and scale do not, because an interface
    // element has no z that can be used alone.
    float GetPositionX() const { return GetPosition()[PositionAxis(0)]; }
    float GetPositionY() const { return GetPosition()[PositionAxis(1)]; }
    float GetPositionZ() const { return GetPosition()[PositionAxis(2)]; }
    void SetPosition(Vec3 position);
    // Changes one element of the present position: from (2, 5, 7), SetPositionX(1) writes (1, 5,
    // 7).
    void SetPositionX(float x) { SetPosition(With(GetPosition(), PositionAxis(0), x)); }
    void SetPositionY(float y) { SetPosition(With(GetPosition(), PositionAxis(1), y)); }
    void SetPositionZ(float z) { SetPosition(With(GetPosition(), PositionAxis(2), z)); }
    Tween Move(Vec3 to, float duration);
    // Hands over just the axis and its target. Unlike in RotateX, the other two values are not
    // read and fixed here.
    Tween MoveX(float x, float duration) { return MoveAlong(Space::World, 0, x, duration); }
    Tween MoveY(float y, float duration) { return MoveAlong(Space::World, 1, y, duration); }
    Tween MoveZ(float z, float duration) { return MoveAlong(Space::World, 2, z, duration); }

    Vec3 GetLocalPosition() const;
    float GetLocalPositionX() const { return GetLocalPosition()[PositionAxis(0)]; }
    float GetLocalPositionY() const { return GetLocalPosition()[PositionAxis(1)]; }
    float GetLocalPositionZ() const { return GetLocalPosition()[PositionAxis(2)]; }
    void SetLocalPosition(Vec3 position);
    // Local values are relative to the parent: under an unturned, unscaled parent at x = 10, a
    // local x of 2 is a world x of 12.
    void SetLocalPositionX(float x) { SetLocalPosition(With(GetLocalPosition(), PositionAxis(0), x)); }
    void SetLocalPositionY(float y) { SetLocalPosition(With(GetLocalPosition(), PositionAxis(1), y)); }
    void SetLocalPositionZ(float z) { SetLocalPosition(With(GetLocalPosition(), PositionAxis(2), z)); }
    Tween MoveLocal(Vec3 to, float duration);
    Tween MoveLocalX(float x, float duration) { return MoveAlong(Space::Local, 0, x, duration); }
    Tween MoveLocalY(float y, float duration) { return MoveAlong(Space::Local, 1, y, duration); }
    Tween MoveLocalZ(float z, float duration) { return MoveAlong(Space::Local, 2, z, duration); }

    // ---- Rotation

    Quat GetRotation() const;
    // Worked out from the quaternion on each call, so the result need not be the angles that were
    // set: 370 and 10 degrees are the same orientation, and full turns are not kept.
    Vec3 GetEulerRotation() const { return EulerAngles(GetRotation()); }
    float GetRotationX() const { return GetEulerRotation().x; }
    float GetRotationY() const { return GetEulerRotation().y; }
    float GetRotationZ() const { return GetEulerRotation().z; }
    void SetRotation(Quat rotation);
    void SetRotation(Vec3 angles) { SetRotation(Euler(angles)); }
    void SetRotationX(float x) { SetRotation(With(GetEulerRotation(), 0, x)); }
    void SetRotationY(float y) { SetRotation(With(GetEulerRotation(), 1, y)); }
    void SetRotationZ(float z) { SetRotation(With(GetEulerRotation(), 2, z)); }
    Tween Rotate(Quat to, float duration);
    Tween Rotate(Vec3 angles, float duration) { return Rotate(Euler(angles), duration); }
    // The target is fixed when the tween is made, not when its turn comes in a Sequence. Made
    // together at (0, 0, 0), RotateX(40, 1) and RotateY(20, 1) aim at (40, 0, 0) and (0, 20, 0),
    // so the second turns x back. To end at (40, 20, 0), pass both angles to Rotate.
    Tween RotateX(float x, float duration) { return Rotate(With(GetEulerRotation(), 0, x), duration); }
    Tween RotateY(float y, float duration) { return Rotate(With(GetEulerRotation(), 1, y), duration); }
    Tween RotateZ(float z, float duration) { return Rotate(With(GetEulerRotation(), 2, z), duration); }

    Quat GetLocalRotation() const;
    Vec3 GetLocalEulerRotation() const { return EulerAngles(GetLocalRotation()); }
    float GetLocalRotationX() const { return GetLocalEulerRotation().x; }
    float GetLocalRotationY() const { return GetLocalEulerRotation().y; }
    float GetLocalRotationZ() const { return GetLocalEulerRotation().z; }
    void SetLocalRotation(Quat rotation);
    void SetLocalRotation(Vec3 angles) { SetLocalRotation(Euler(angles)); }
    void SetLocalRotationX(float x) { SetLocalRotation(With(GetLocalEulerRotation(), 0, x)); }
    void SetLocalRotationY(float y) { SetLocalRotation(With(GetLocalEulerRotation(), 1, y)); }
    void SetLocalRotationZ(float z) { SetLocalRotation(With(GetLocalEulerRotation(), 2, z)); }
    Tween RotateLocal(Quat to, float duration);
    Tween RotateLocal(Vec3 angles, float duration) { return RotateLocal(Euler(angles), duration); }
    Tween RotateLocalX(float x, float duration) { return RotateLocal(With(GetLocalEulerRotation(), 0, x), duration); }
    Tween RotateLocalY(float y, float duration) { return RotateLocal(With(GetLocalEulerRotation(), 1, y), duration); }
    Tween RotateLocalZ(float z, float duration) { return RotateLocal(With(GetLocalEulerRotation(), 2, z), duration); }

    // ---- Local scale

    Vec3 GetScale() const;
    float GetScaleX() const { return GetScale().x; }
    float GetScaleY() const { return GetScale().y; }
    float GetScaleZ() const { return GetScale().z; }
    void SetScale(Vec3 scale);
    void SetScale(float scale) { SetScale(Vec3(scale)); }
    void SetScale(float x, float y, float z) { SetScale(Vec3(x, y, z)); }
    void SetScaleX(float x) { SetScale(With(GetScale(), 0, x)); }
    void SetScaleY(float y) { SetScale(With(GetScale(), 1, y)); }
    void SetScaleZ(float z) { SetScale(With(GetScale(), 2, z)); }
    Tween Scale(Vec3 to, float duration);
    Tween Scale(float to, float duration) { return Scale(Vec3(to), duration); }
    Tween ScaleX(float x, float duration) { return ScaleAlong(0, x, duration); }
    Tween ScaleY(float y, float duration) { return ScaleAlong(1, y, duration); }
    Tween ScaleZ(float z, float duration) { return ScaleAlong(2, z, duration); }

    // ---- The entity's graphic. Without one, colours read as all zero and nothing changes.

    Engine::Color GetColor() const;
    void SetColor(Engine::Color color);
    // A result of 0 can mean a fully transparent graphic or none at all.
    float GetFade() const { return GetColor().a; }
    void SetFade(float alpha) { SetColor(GetColor().WithAlpha(alpha)); }
    Tween Color(Engine::Color to, float duration);
    Tween Fade(float alpha, float duration);

    // ---- Time

    Routine DelayAction(float delay, std::function<void()> action, bool timeIndependent = false);
    /// Steps for Sequence.
    Tween Delay(float duration) { return TweenInterval(*this, duration); }
    // Its place in the list decides when the callback runs: in Sequence({Fade(0, 0.5f), Delay(1),
    // OnFinish(f)}), f runs after 1.5 seconds.
    Tween OnFinish(std::function<void()> callback) { return TweenCall(*this, std::move(callback)); }

    /// Plays the tweens one after another. Give the result an id to control it with the functions below.
    Tween Sequence(const std::vector<Tween>& tweens);
    void PauseSequence(std::string_view id);
    void PauseSequences();
    void ResumeSequence(std::string_view id);
    void ResumeSequences();
    void KillSequence(std::string_view id, bool complete = false);
    void KillSequences(bool complete = false);
    bool ContainsSequence(std::string_view id) const;
    bool IsAnySequenceRunning() const;

    // A derived class that overrides this must call it too, or its sequences outlive the
    // disabling.
    void OnDisable() override { KillSequences(); }

private:
    enum class Space { World, Local };

    static Vec3 With(Vec3 vector, int axis, float value);

    int PositionAxis(int axis) const;
    Tween MoveAlong(Space space, int axis, float to, float duration);
    Tween ScaleAlong(int axis, float to, float duration);
    // Returns a list, so one id can address several sequences.
    std::vector<Tween> SequencesWithId(std::string_view id) const;

    // Kept so that OnDisable can end sequences whose returned Tween the caller has dropped.
    std::vector<Tween> sequences;
};

}  // namespace KestrumFramework::Core
