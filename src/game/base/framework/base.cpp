/*
 * Gives components one way to place, colour and animate their entity, whether it is an interface
 * element or an object in the scene. The position methods check for an element on each call and
 * use its offset in place of the transform. Tweens read and write through the same getters and
 * setters, so they follow that choice. Sequences are also kept in a list, through which they can
 * be paused, resumed or killed later, by id or all together.
 */
#include "game/base/framework/base.h"

#include <algorithm>
#include <stdexcept>

#include "engine/ui/element.h"
#include "engine/ui/graphic.h"

namespace KestrumFramework::Core {

void Base::Activate() {
    GetEntity().SetActive(true);
}

void Base::Deactivate() {
    GetEntity().SetActive(false);
}

void Base::Unparent() {
    GetEntity().SetParent({});
}

void Base::SetSiblingIndex(int index) {
    GetEntity().SetSiblingIndex(index);
}

Vec3 Base::With(Vec3 vector, int axis, float value) {
    vector[axis] = value;
    return vector;
}

// An offset has only x and y, so a tween along z would have no effect on an element; it throws
// instead.
int Base::PositionAxis(int axis) const {
    if (axis == 2 && GetEntity().Get<Ui::Element>()) {
        throw std::logic_error("an interface element has no depth");
    }
    return axis;
}

// For an interface element the world position and the local one are the same offset.
Vec3 Base::GetPosition() const {
    return GetEntity().Get<Ui::Element>() ? GetLocalPosition() : GetEntity().Position();
}

Vec3 Base::GetLocalPosition() const {
    const Ref<Ui::Element> element = GetEntity().Get<Ui::Element>();
    return element ? Vec3(element->Offset(), 0) : GetEntity().LocalPosition();
}

void Base::SetPosition(Vec3 position) {
    if (GetEntity().Get<Ui::Element>()) {
        SetLocalPosition(position);
    } else {
        GetEntity().SetPosition(position);
    }
}

void Base::SetLocalPosition(Vec3 position) {
    if (const Ref<Ui::Element> element = GetEntity().Get<Ui::Element>()) {
        element->SetOffset(Vec2(position));
    } else {
        GetEntity().SetLocalPosition(position);
    }
}

Tween Base::Move(Vec3 to, float duration) {
    return TweenTo(*this, [this] { return GetPosition(); }, [this](Vec3 value) { SetPosition(value); }, to, duration);
}

Tween Base::MoveLocal(Vec3 to, float duration) {
    return TweenTo(
        *this, [this] { return GetLocalPosition(); }, [this](Vec3 value) { SetLocalPosition(value); }, to, duration);
}

Tween Base::MoveAlong(Space space, int axis, float to, float duration) {
    const auto get = std::bind_front(space == Space::World ? &Base::GetPosition : &Base::GetLocalPosition, this);
    const auto set = std::bind_front(space == Space::World ? &Base::SetPosition : &Base::SetLocalPosition, this);
    // Checked before the tween exists, so a wrong axis throws at the call and not in a later
    // frame.
    const int along = PositionAxis(axis);
    // Each step reads the whole position again and replaces one coordinate: at (3, 5, 0), a value
    // of 4 along x gives (4, 5, 0). Tweens along x and y can therefore run side by side.
    return TweenTo(
        *this, [=] { return get()[along]; }, [=](float value) { set(With(get(), along, value)); }, to, duration);
}

Quat Base::GetRotation() const {
    return GetEntity().Rotation();
}

Quat Base::GetLocalRotation() const {
    return GetEntity().LocalRotation();
}

void Base::SetRotation(Quat rotation) {
    GetEntity().SetRotation(rotation);
}

void Base::SetLocalRotation(Quat rotation) {
    GetEntity().SetLocalRotation(rotation);
}

Tween Base::Rotate(Quat to, float duration) {
    return TweenRotation(GetEntity(), to, duration);
}

Tween Base::RotateLocal(Quat to, float duration) {
    return TweenLocalRotation(GetEntity(), to, duration);
}

Vec3 Base::GetScale() const {
    return GetEntity().LocalScale();
}

void Base::SetScale(Vec3 scale) {
    GetEntity().SetLocalScale(scale);
}

Tween Base::Scale(Vec3 to, float duration) {
    return TweenScale(GetEntity(), to, duration);
}

Tween Base::ScaleAlong(int axis, float to, float duration) {
    // Reads the current scale at each step, so changes made to the other axes meanwhile are kept.
    const auto set = [this, axis](float value) { SetScale(With(GetScale(), axis, value)); };
    return TweenTo(*this, [this, axis] { return GetScale()[axis]; }, set, to, duration);
}

Color Base::GetColor() const {
    const Ref<Ui::Graphic> graphic = GetEntity().Get<Ui::Graphic>();
    // Without a graphic the answer is a clear colour, which a caller cannot tell from a graphic
    // that is really clear.
    return graphic ? graphic->GetColor() : Colors::Clear;
}

void Base::SetColor(Engine::Color color) {
    if (const Ref<Ui::Graphic> graphic = GetEntity().Get<Ui::Graphic>()) {
        graphic->SetColor(color);
    }
}

Tween Base::Color(Engine::Color to, float duration) {
    // With nothing to colour, the caller gets an empty tween, and none runs.
    if (!GetEntity().Get<Ui::Graphic>()) {
        return {};
    }
    return TweenTo(
        *this, [this] { return GetColor(); }, [this](Engine::Color value) { SetColor(value); }, to, duration);
}

Tween Base::Fade(float alpha, float duration) {
    if (!GetEntity().Get<Ui::Graphic>()) {
        return {};
    }
    return TweenTo(*this, [this] { return GetFade(); }, [this](float value) { SetFade(value); }, alpha, duration);
}

Routine Base::DelayAction(float delay, std::function<void()> action, bool timeIndependent) {
    return Start([=]() -> Task<> {
        // A timeIndependent delay counts real seconds, whatever the game's clock does.
        co_await (timeIndependent ? Engine::Delay::Real(delay) : Engine::Delay(delay));
        action();
    });
}

Tween Base::Sequence(const std::vector<Tween>& tweens) {
    // Ended sequences are cleared out only when a new one is added. Until then the list may hold
    // dead ones, so the queries below test IsActive and not just whether it is empty.
    std::erase_if(sequences, std::not_fn(&Tween::IsActive));
    return sequences.emplace_back(TweenSequence(*this, tweens));
}

std::vector<Tween> Base::SequencesWithId(std::string_view id) const {
    // The matches are copied out, so killing one may run code that changes the list without
    // upsetting the caller's loop.
    std::vector<Tween> found;
    std::ranges::copy_if(sequences, std::back_inserter(found),
                         [id](const Tween& tween) { return tween.IsActive() && tween.HasId(id); });
    return found;
}

void Base::PauseSequence(std::string_view id) {
    std::ranges::for_each(SequencesWithId(id), &Tween::Pause);
}

void Base::PauseSequences() {
    std::ranges::for_each(sequences, &Tween::Pause);
}

void Base::ResumeSequence(std::string_view id) {
    std::ranges::for_each(SequencesWithId(id), &Tween::Resume);
}

void Base::ResumeSequences() {
    std::ranges::for_each(sequences, &Tween::Resume);
}

void Base::KillSequence(std::string_view id, bool complete) {
    for (const Tween& sequence : SequencesWithId(id)) {
        // The handle stays in the list, but no longer matches its id once it is inactive.
        sequence.Kill(complete ? Ending::Complete : Ending::Stop);
    }
}

void Base::KillSequences(bool complete) {
    // The list is emptied before the first kill. A sequence that is started in response goes into
    // the fresh list and survives, while the old ones end from the newest to the oldest.
    for (std::vector<Tween> ending = std::exchange(sequences, {}); !ending.empty(); ending.pop_back()) {
        ending.back().Kill(complete ? Ending::Complete : Ending::Stop);
    }
}

bool Base::ContainsSequence(std::string_view id) const {
    return !SequencesWithId(id).empty();
}

bool Base::IsAnySequenceRunning() const {
    return std::ranges::any_of(sequences, &Tween::IsActive);
}

}  // namespace KestrumFramework::Core
