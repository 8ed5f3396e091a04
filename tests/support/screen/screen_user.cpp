/*
 * Finds what a player could see and touch in an App, and feeds touches, keys and wheel turns into
 * its Input. Look lists the shown elements from back to front; Reach picks a target from that list
 * by name and asks the hit test who would receive a touch there. The actions repeat this frame by
 * frame until the target is within reach, then feed their events and call Step so that these take
 * effect. Taps, holds and drags share one finger number, so each lifts it before the next begins.
 * A target that stays out of reach ends in an exception.
 */
#include "support/screen/screen_user.h"

#include <algorithm>
#include <stdexcept>

#include <fmt/ranges.h>
#include <gtest/gtest.h>

#include "engine/core/text.h"
#include "engine/input/input.h"
#include "engine/render/renderer.h"
#include "engine/ui/draw_list.h"
#include "engine/ui/system.h"
#include "engine/ui/ui.h"
#include "support/basics/folders.h"

namespace Testing {

using namespace Engine;

namespace {

// Tested against the pen's alpha and the text's own alpha separately, not against their product: a
// text of 0.5 under a pen of 0.5 still counts as seen.
constexpr float FaintestAlpha = 0.3f;
constexpr float CoveringAlpha = 0.85f;
constexpr int TappingFinger = 100;  ///< not one of the numbers that a test gives its own fingers

/// An element that a player can see.
struct Sight {
    // Not owned. Each look makes new sights, and none is kept across a Step, which may change the
    // tree.
    Entity* entity = nullptr;
    Rect area;  ///< pixels
    // Null if there is no text, or if it is empty, disabled, faint or covered.
    Ui::Text* text = nullptr;
};

// Only a full plate of plain colour counts as a cover. One that is hollow, partly filled or meant
// for a picture may let the text behind it show.
bool Covers(const Ui::Element& element, const Ui::Pen& pen) {
    const Ref<Ui::Image> plate = element.GetEntity().Get<Ui::Image>();
    if (!plate || !plate->IsEnabled() || plate->hollow || plate->Fill() < 1 || plate->needsPicture ||
        plate->GetPicture()) {
        return false;
    }
    // The fainter end of a fade decides. A plate of 0.9 under a pen of 0.9 gives 0.81, which is
    // below the limit and hides nothing.
    return std::min(plate->GetColor().a, plate->fadeTo.value_or(Colors::White).a) * pen.alpha >= CoveringAlpha;
}

/// All that a player can see, from the back to the front.
std::vector<Sight> Look(App& app) {
    const App::Scope scope(app);
    std::vector<Sight> sights;
    Ui::System::Of(app).VisitShown([&](Ui::Element& element, const Ui::Pen& pen) {
        // Cutting by the clip leaves the visible part of a half scrolled row, so the middle of the
        // area is a point that a finger can really touch.
        const Rect area = Ui::Intersection(pen.toPixels.Apply(element.LaidOutRect()), pen.clip.rect);
        if (Ui::IsEmpty(area) || pen.alpha < FaintestAlpha) {
            return;
        }
        // Relies on the visit going from back to front: only what is already listed can lie
        // behind. The element's own text is added afterwards, so its own plate does not hide it.
        if (Covers(element, pen)) {
            for (Sight& behind : sights) {
                // A text that sticks out, or that two plates cover only between them, stays
                // readable. A covered sight loses its text but stays in the list, where its
                // entity's name still finds it.
                if (behind.text && Ui::Intersection(behind.area, area) == behind.area) {
                    behind.text = nullptr;
                }
            }
        }
        Ui::Text* text = element.GetEntity().Get<Ui::Text>().Get();
        const bool reads = text && text->IsEnabled() && !text->GetText().empty() && text->GetColor().a >= FaintestAlpha;
        sights.push_back({&element.GetEntity(), area, reads ? text : nullptr});
    });
    return sights;
}

// Case matters for the entity's name but not for the text: "join" finds a label that shows "Join",
// but not an entity that is merely named "Join".
bool IsCalled(const Entity& entity, const Ui::Text* text, std::string_view name) {
    return entity.Name() == name || (text && ToLower(text->PlainString()) == ToLower(name));
}

/// How many steps up from `entity` the nearest common ancestor with any of `others` lies.
int StepsTo(const Entity& entity, const std::vector<Entity*>& others) {
    // For a button whose neighbour is a sibling, the parent holds both, which gives 1. For the
    // same button in another row of the list, only the list holds both, which gives 2.
    int steps = 0;
    for (const Entity* above = &entity; above; above = above->ParentOrNull(), ++steps) {
        if (std::ranges::any_of(others, [&](const Entity* other) { return other->IsWithin(*above); })) {
            break;
        }
    }
    return steps;
}

/// The entity that would receive a touch on the sight's middle; empty if it does not belong to the sight.
Ref<Entity> ReceiverOf(const Sight& sight, App& app) {
    Ui::System& interface = Ui::System::Of(app);
    if (interface.IsStrayTap(sight.area.Center())) {
        return nullptr;
    }
    const Ref<Entity> hit = interface.HitTest(sight.area.Center());
    // A drag handler is asked for only if no press handler is found, so the result may be
    // something that cannot be tapped. Callers that need a tap check for PressHandler again.
    Ref<Entity> receiver = Ui::NearestWith<Ui::PressHandler>(hit);
    if (!receiver) {
        receiver = Ui::NearestWith<Ui::DragHandler>(hit);
    }
    if (!receiver || !Ui::TakesInput(*receiver)) {
        return nullptr;
    }
    // A disabled control counts as out of reach, so the waiting actions go on until it is enabled.
    if (const Ref<Ui::Control> control = receiver->Get<Ui::Control>(); control && !control->IsInteractable()) {
        return nullptr;
    }
    // The receiver may be above the sight, as a button is above its label, or inside it, as a
    // button in a named group. Any other receiver means that something else would take the touch.
    return sight.entity->IsWithin(*receiver) || receiver->IsWithin(*sight.entity) ? receiver : nullptr;
}

}  // namespace

ScreenUser::Reached ScreenUser::Reach(std::string_view target, std::string_view near) {
    const App::Scope scope(GetApp());
    std::vector<Sight> sights = Look(GetApp());
    std::vector<Entity*> neighbours;
    for (const Sight& sight : sights) {
        if (!near.empty() && IsCalled(*sight.entity, sight.text, near)) {
            neighbours.push_back(sight.entity);
        }
    }
    // With no neighbours, StepsTo would count up to the root for every sight, and the one highest
    // in the tree would win.
    if (!near.empty() && neighbours.empty()) {
        return {};
    }
    std::erase_if(sights, [&](const Sight& sight) { return !IsCalled(*sight.entity, sight.text, target); });
    if (!near.empty() && !sights.empty()) {
        const auto steps = [&](const Sight& sight) { return StepsTo(*sight.entity, neighbours); };
        // Only the closest sight is kept, the first one on a tie. If it cannot be touched, no
        // farther one is tried in its place.
        sights = {*std::ranges::min_element(sights, {}, steps)};
    }
    // A target that can be pressed comes before one that merely scrolls, such as a title in a list.
    Reached reached;
    for (const Sight& sight : sights) {
        const Ref<Entity> receiver = ReceiverOf(sight, GetApp());
        if (receiver && Ui::Handles<Ui::PressHandler>(*receiver)) {
            return {receiver, sight.area.Center()};
        }
        if (receiver && !reached.receiver) {
            reached = {receiver, sight.area.Center()};
        }
    }
    return reached;
}

ScreenUser::Reached ScreenUser::WaitToReach(std::string_view target, std::string_view near) {
    const double deadline = GetApp().GetTime().realNow + patience;
    // Looks before it steps, so a target that is already there costs no frame. Step must advance
    // the App's time, or the wait would not end.
    for (; GetApp().GetTime().realNow <= deadline; Step()) {
        if (const Reached reached = Reach(target, near); reached.receiver) {
            // Hold, Drag, Slide and PointOf come through here too, so they also report overflowing
            // text.
            CheckOverflows();
            return reached;
        }
    }
    GiveUp("reach", target);
}

void ScreenUser::GiveUp(std::string_view action, std::string_view target) {
    throw std::runtime_error(
        fmt::format("Cannot {} \"{}\". The screen shows: {}", action, target, fmt::join(VisibleTexts(), " | ")));
}

void ScreenUser::StepFor(double seconds) {
    // Runs whole frames, so it may pass the end by part of one. Zero seconds run none.
    const double end = GetApp().GetTime().realNow + seconds;
    while (GetApp().GetTime().realNow < end) {
        Step();
    }
}

Vec2 ScreenUser::PointOf(std::string_view target, std::string_view near) {
    return WaitToReach(target, near).point;
}

bool ScreenUser::CanTap(std::string_view target, std::string_view near) {
    const Ref<Entity> receiver = Reach(target, near).receiver;
    return receiver && Ui::Handles<Ui::PressHandler>(*receiver);
}

std::vector<ScreenUser::Tappable> ScreenUser::Tappables() {
    const App::Scope scope(GetApp());
    std::vector<Tappable> tappables;
    // A button and its label lead to the same receiver. The sight farther back comes first and
    // gives the point.
    std::set<const Entity*> found;
    for (const Sight& sight : Look(GetApp())) {
        const Ref<Entity> receiver = ReceiverOf(sight, GetApp());
        if (receiver && Ui::Handles<Ui::PressHandler>(*receiver) && found.insert(receiver.Get()).second) {
            tappables.push_back({receiver->Path(), sight.area.Center()});
        }
    }
    return tappables;
}

void ScreenUser::Tap(std::string_view target, std::string_view near) {
    const double deadline = GetApp().GetTime().realNow + patience;
    // WaitToReach alone would accept a target that only scrolls. Once CanTap holds, PointOf finds
    // the target in the same frame, without another step.
    while (!CanTap(target, near)) {
        if (GetApp().GetTime().realNow > deadline) {
            GiveUp("tap", target);
        }
        Step();
    }
    TapAt(PointOf(target, near));
}

void ScreenUser::TapAt(Vec2 pixels) {
    FingerDown(TappingFinger, pixels);
    // Down and up get a frame each, so that the press is seen before its release.
    Step();
    FingerUp(TappingFinger);
    Step();
}

void ScreenUser::Hold(std::string_view target, double seconds) {
    FingerDown(TappingFinger, PointOf(target));
    StepFor(seconds);
    FingerUp(TappingFinger);
    Step();
}

void ScreenUser::Type(std::string_view text) {
    if (!GetApp().Shared<Input>().IsTyping()) {
        GiveUp("type, with no field in focus,", text);
    }
    GetApp().Shared<Input>().FeedText(text);
    Step();
}

void ScreenUser::Type(std::string_view field, std::string_view text) {
    Tap(field);
    // Selects the old content for the new text to replace. Typing nothing would replace nothing,
    // so an empty text needs Backspace.
    Press(Key::A, Key::LeftControl);
    if (text.empty()) {
        Press(Key::Backspace);
    }
    Type(text);
}

void ScreenUser::Drag(std::string_view target, Vec2 by, double seconds) {
    const Vec2 from = PointOf(target);
    DragAt(from, from + by, seconds);
}

void ScreenUser::DragAt(Vec2 from, Vec2 to, double seconds) {
    FingerDown(TappingFinger, from);
    Step();
    // A reference, because the loop needs the times of the frame that Step has just run.
    const FrameTime& time = GetApp().GetTime();
    const double start = time.realNow;
    for (float share = 0; share < 1; Step()) {
        // Adds the length of the coming frame, in which the move takes effect. A drag of 0.2 s at
        // 0.03 s a frame makes seven moves, with shares from 0.15 to 1.05; the last one ends the
        // loop.
        share = static_cast<float>((time.realNow + time.realDelta - start) / seconds);
        FingerMove(TappingFinger, Lerp(from, to, share));
    }
    FingerUp(TappingFinger);
    Step();
}

void ScreenUser::Slide(std::string_view target, float share, std::string_view near) {
    const Ref<Ui::Slider> slider = WaitToReach(target, near).receiver->Get<Ui::Slider>();
    if (!slider) {
        GiveUp("find a slider at", target);
    }
    // Reaching the target only shows that the slider can be touched. The drag itself starts from
    // the middle of the track, wherever the target's middle is.
    const Rect track = (slider->track ? *slider->track : Ui::ElementOf(slider->GetEntity())).ScreenRect();
    DragAt(track.Center(), Ui::PointAt(track, {share, 0.5f}));
}

void ScreenUser::ScrollTo(std::string_view target) {
    constexpr int MostTurns = 1000;
    Ref<Ui::Element> row;
    Ref<Ui::ScrollView> list;
    for (const Sight& sight : Look(GetApp())) {
        const Ref<Ui::ScrollView> view = sight.entity->Get<Ui::ScrollView>();
        if (!view) {
            continue;
        }
        // Searches the list's tree and not the sights, because a row that is clipped away is
        // missing from them. The list itself must be showing.
        for (const Ref<Ui::Element>& element : sight.entity->GetAllInChildren<Ui::Element>()) {
            if (!row && IsCalled(element->GetEntity(), element->GetEntity().Get<Ui::Text>().Get(), target)) {
                row = element;
                list = view;
            }
        }
    }
    for (int turn = 0; row && turn < MostTurns; ++turn) {
        const Rect window = list->GetElement().ScreenRect();
        const Rect place = row->ScreenRect();
        const int axis = list->horizontal ? 0 : 1;
        // One pixel of overhang at either end is allowed. A row longer than the list by more than
        // that never fits, and ends in GiveUp.
        if (place.min[axis] >= window.min[axis] - 1 && place.max[axis] <= window.max[axis] + 1) {
            return;
        }
        // As y points up, the rows to come lie below the window in a vertical list: a row from -40
        // to -10 in a window from 0 to 300 takes a notch of -1.
        const bool liesAhead = list->horizontal ? place.max.x > window.max.x : place.min.y < window.min.y;
        Wheel(window.Center(), liesAhead ? -1 : 1);
        Step();
    }
    GiveUp("scroll to", target);
}

void ScreenUser::FingerDown(int finger, Vec2 pixels) {
    fingers.push_back({finger, pixels});
    GetApp().Shared<Input>().FeedTouch(finger, TouchPhase::Began, pixels);
}

void ScreenUser::FingerMove(int finger, Vec2 pixels) {
    // Remembers the place for FingerUp, which is given none. A finger that is not down still feeds
    // its move.
    if (const auto down = std::ranges::find(fingers, finger, &Finger::id); down != fingers.end()) {
        down->position = pixels;
    }
    GetApp().Shared<Input>().FeedTouch(finger, TouchPhase::Moved, pixels);
}

void ScreenUser::FingerUp(int finger) {
    const auto down = std::ranges::find(fingers, finger, &Finger::id);
    if (down == fingers.end()) {
        return;
    }
    GetApp().Shared<Input>().FeedTouch(finger, TouchPhase::Ended, down->position);
    fingers.erase(down);
}

void ScreenUser::KeyDown(Key key) {
    GetApp().Shared<Input>().FeedKey(key, true);
}

void ScreenUser::KeyUp(Key key) {
    GetApp().Shared<Input>().FeedKey(key, false);
}

void ScreenUser::Wheel(Vec2 pixels, float notches) {
    // FeedWheel takes no position, so the mouse must be moved there first.
    GetApp().Shared<Input>().FeedMouseMove(pixels, {});
    GetApp().Shared<Input>().FeedWheel(notches);
}

void ScreenUser::Press(Key key, Key modifier) {
    // The modifier goes down first and comes up last, so that it is held for as long as the key.
    KeyDown(modifier);
    KeyDown(key);
    Step();
    KeyUp(key);
    KeyUp(modifier);
    Step();
}

std::vector<Ui::Text*> ScreenUser::VisibleLabels() {
    std::vector<Ui::Text*> labels;
    for (const Sight& sight : Look(GetApp())) {
        if (sight.text) {
            labels.push_back(sight.text);
        }
    }
    return labels;
}

std::vector<std::string> ScreenUser::VisibleTexts() {
    std::vector<std::string> texts;
    for (const Ui::Text* label : VisibleLabels()) {
        texts.push_back(label->PlainString());
    }
    return texts;
}

bool ScreenUser::Sees(std::string_view text) {
    // The words must stand in a single text; two labels are not joined. An empty string is seen as
    // soon as any text shows.
    const std::string wanted = ToLower(text);
    return std::ranges::any_of(
        VisibleTexts(), [&](const std::string& shown) { return ToLower(shown).find(wanted) != std::string::npos; });
}

std::vector<std::string> ScreenUser::Overflows() {
    std::vector<std::string> faults;
    for (const Sight& sight : Look(GetApp())) {
        if (sight.text && sight.text->Overflows()) {
            const Vec2 box = sight.text->GetElement().Size();
            faults.push_back(fmt::format("\"{}\" overflows {} ({:.0f}x{:.0f})", sight.text->PlainString(),
                                         sight.entity->Path(), box.x, box.y));
        }
    }
    return faults;
}

void ScreenUser::CheckOverflows() {
    for (const std::string& fault : Overflows()) {
        // The whole line is the key, with text, path and size, so a label that overflows with
        // another text or size is reported again.
        if (reportedOverflows.insert(fault).second) {
            ADD_FAILURE() << fault;
        }
    }
}

Image ScreenUser::Screenshot(std::string_view name) {
    const App::Scope scope(GetApp());
    Image picture = GetApp().Shared<Renderer>().Screenshot(display);
    EXPECT_TRUE(picture.SavePng(ScreenshotPath(name))) << name;
    CheckOverflows();
    return picture;
}

void ScreenUser::SetScreenSize(int width, int height) {
    display.Resize({width, height});
    GetApp().Shared<Renderer>().SetScreenSize({width, height});
}

}  // namespace Testing
