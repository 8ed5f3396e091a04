/*
 * Offers controls that are asked for anew each frame, on top of entities that persist. A call
 * takes the next control of its kind from a shared pool, updates it and reports what the player
 * did. Input arrives through callbacks that set the slot's flag, and a later call reads and clears
 * it. Once per frame the pool hides the controls that were not taken and starts counting again, so
 * a changed order of calls hands a control, and its pending touch, to another caller.
 */
#include "engine/ui/immediate.h"

#include "engine/scene/app.h"
#include "engine/ui/ui.h"

namespace Engine::Ui::Immediate {
namespace {

constexpr int FrontSortOrder = 30'000;
constexpr float TextSize = 15;
constexpr float CornerRadius = 4;
constexpr Color Face = Color::Hex(0x303840, 0.9f);
constexpr Color Mark = Color::Hex(0xC8D0D8);

/// Remembers that the player has touched a control, until code calls for that control again.
class Slot final : public Component {
public:
    bool touched = false;
};

/// Keeps the controls from frame to frame. Hands them out in the order of the calls, and hides those that a frame does
/// not use.
class Pool final : public Object {
public:
    enum Kind { Labels, Buttons, Sliders, KindCount };

    explicit Pool(App& app) { app.On(Phase::InverseKinematics).Add(this, &Pool::HideUnused); }

    Entity& Take(Kind kind, const Area& area, void (*build)(Entity&)) {
        // Made on first use and kept across scenes, so that the pooled controls outlive a scene
        // change.
        if (!canvas) {
            canvas = CreateEntity("Developer panels");
            canvas->KeepAcrossScenes();
            Canvas& settings = canvas->Add<Canvas>();
            // Without scaling, a canvas unit stays a pixel, which is what Area is measured in.
            settings.scaling = false;
            settings.sortOrder = FrontSortOrder;
        }
        Shelf& shelf = shelves[kind];
        if (shelf.used == shelf.controls.size()) {
            Entity& made = canvas->AddChild("Control");
            made.Add<Element>().EditFrame() = {.anchorMin = {0, 1}, .anchorMax = {0, 1}, .pivot = {0, 1}};
            // The slot must come before `build`, whose button and slider versions fetch it for
            // their callbacks.
            made.Add<Slot>();
            build(made);
            shelf.controls.emplace_back(made);
        }
        // Kinds are counted apart: the third button of a frame gets the third button entity,
        // however many labels came between.
        Entity& control = shelf.controls[shelf.used++]->SetActive(true);
        ElementOf(control).SetSize({area.width, area.height});
        // Area measures downwards from the top left corner, but y grows upwards here, hence the
        // sign.
        ElementOf(control).SetOffset({area.x, -area.y});
        return control;
    }

private:
    struct Shelf {
        std::vector<Ref<Entity>> controls;
        std::size_t used = 0;
    };

    void HideUnused() {
        for (Shelf& shelf : shelves) {
            // Resets the count and starts at its old value: with five controls and three used,
            // those at 2 and below stay and 3 and 4 are hidden.
            for (std::size_t index = std::exchange(shelf.used, 0); index < shelf.controls.size(); ++index) {
                shelf.controls[index]->SetActive(false);
            }
        }
    }

    Ref<Entity> canvas;
    std::array<Shelf, KindCount> shelves;
};

Image& AddPlate(Entity& entity, Color color) {
    Image& plate = entity.Add<Image>();
    plate.SetColor(color);
    plate.radius = CornerRadius;
    return plate;
}

void BuildLabel(Entity& entity) {
    entity.Add<Text>().EditStyle() = {
        .size = TextSize, .overflow = Overflow::Ellipsis, .shadow = true, .literal = true};
}

void BuildButton(Entity& entity) {
    AddPlate(entity, Face);
    BuildLabel(entity);
    entity.Get<Text>()->EditStyle().alignment.x = 0.5f;
    Slot* slot = entity.Get<Slot>().Get();
    entity.Add<Ui::Button>().onClick.Add(slot, [slot] { slot->touched = true; });
}

void BuildSlider(Entity& entity) {
    AddPlate(entity, Face);
    Ui::Slider& slider = entity.Add<Ui::Slider>();
    // The second plate is added after the face, so it is drawn over it and shows the slider's
    // value.
    slider.fill = AddPlate(entity, Mark);
    Slot* slot = entity.Get<Slot>().Get();
    slider.onValueChanged.Add(slot, [slot] { slot->touched = true; });
}

}  // namespace

void Label(const Area& area, std::string_view text) {
    Shared<Pool>().Take(Pool::Labels, area, BuildLabel).Get<Text>()->SetText(text);
}

bool Button(const Area& area, std::string_view text) {
    const Entity& control = Shared<Pool>().Take(Pool::Buttons, area, BuildButton);
    control.Get<Text>()->SetText(text);
    // Clearing the flag while reading it makes one click count once.
    return std::exchange(control.Get<Slot>()->touched, false);
}

float Slider(const Area& area, float value, float minimum, float maximum) {
    const Entity& control = Shared<Pool>().Take(Pool::Sliders, area, BuildSlider);
    Ui::Slider& slider = *control.Get<Ui::Slider>();
    // After a drag the slider's own value goes out untouched. Writing `value` first would undo the
    // drag before the caller had heard of it.
    if (std::exchange(control.Get<Slot>()->touched, false)) {
        return slider.Value();
    }
    slider.SetRange(minimum, maximum);
    // Silent, so that the caller's own value does not come back as a drag on the next call.
    slider.SetValue(value, Notice::Silent);
    return value;
}

}  // namespace Engine::Ui::Immediate
