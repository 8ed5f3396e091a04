/*
 * Implements the parts of Node that build the tree, wire events and add animations. A Node is a
 * small value that refers to an entity, to the slot where children go and to an optional main
 * component. Modifiers change the entity itself, while WithMain and WithSlot change only the
 * returned handle. Click and change handlers all end up in the wiring functions, which find the
 * control on the entity and register the handler together with its owner.
 */
#include "content/screens/kit/node.h"

#include "engine/core/log.h"
#include "engine/scene/world.h"
#include "game/base/sound/ui_sound_button.h"
#include "game/base/ui/widgets/horizontal_selector.h"
#include "game/base/ui/widgets/selections.h"

namespace Content::Ui {

using Kestrum::UI::Sound::UISoundButton;

Node::Node(std::string name) : Node(CreateEntity(std::move(name))) {}

// Every new node passes through here, also one made from a name. The slot is the entity itself
// until WithSlot replaces it.
Node::Node(Entity& existing) : entity(existing), slot(existing) {
    ElementOf(existing);
}

void Node::Adopt(const Node& child) const {
    // Uses the slot and not the entity, so that children of a widget with an inner holder land in
    // that holder.
    child.AttachTo(*slot);
}

void Node::Adopt(const std::vector<Node>& children) const {
    for (const Node& child : children) {
        Adopt(child);
    }
}

Node Node::AttachTo(Entity& parent) const {
    entity->SetParent(parent, Keep::LocalPose);
    return *this;
}

Node Node::Named(std::string name) const {
    entity->SetName(std::move(name));
    return *this;
}

Node Node::Part(std::string_view name) const {
    const Ref<Entity> part = entity->FindDescendant(name);
    if (!part) {
        ReportMissing(name);
    }
    // A missing part is logged and the node itself returned, so the chain goes on, but its next
    // modifiers then act on the whole widget. A part that is found gets a fresh handle, without
    // the main component or slot that its maker may have set.
    return part ? Node(*part) : *this;
}

Node Node::Hidden() const {
    entity->SetActive(false);
    return *this;
}

Node Node::Faded() const {
    Get<Group>()->SetVisible(false);
    return *this;
}

Node Node::WithMain(const Ref<Component>& component) const {
    // The entity does not remember this. Only the returned copy and handles made from it know the
    // main component.
    Node node = *this;
    node.main = component;
    return node;
}

Node Node::WithSlot(const Node& holder) const {
    Node node = *this;
    node.slot = holder.slot;
    return node;
}

void Node::ReportMissing(std::string_view what) const {
    Log::Error("The node {} has no {}", entity->Path(), what);
}

Node Node::BindContent(Ref<Entity>& field) const {
    field = slot;
    return *this;
}

Node Node::Clickable() const {
    // Sound comes only with a Button that is added here. A node that already has one keeps its
    // state, so OnClick after Silent stays silent.
    if (!entity->Get<Button>()) {
        Add<Button>();
        Add<UISoundButton>();
    }
    return *this;
}

Node Node::Sound(SoundType type) const {
    Clickable();
    entity->GetOrAdd<UISoundButton>().type = type;
    return *this;
}

Node Node::Silent() const {
    // The Button has to exist even if no sound does, because otherwise a later Clickable would add
    // both.
    entity->GetOrAdd<Button>();
    if (const Ref<UISoundButton> sound = entity->Get<UISoundButton>()) {
        sound->SetEnabled(false);
    }
    return *this;
}

Node Node::Shortcut(Key key) const {
    Add<KeyShortcut>(key);
    return *this;
}

Node Node::Disabled() const {
    Get<Control>()->SetInteractable(false);
    return *this;
}

Node Node::Blocking() const {
    ElementOf(*entity).blocksTouches = true;
    return *this;
}

Node Node::WireClick(const Object& owner, std::function<void()> handler) const {
    Clickable();
    entity->Get<Button>()->onClick.wiring.Add(&owner, std::move(handler));
    return *this;
}

// Tries the kinds of control in turn and wires the first that matches. Each value reaches the
// handler as a float with an empty text: a switch that is on gives 1, and option key 2 gives 2.
// Whole numbers stay exact up to 16,777,216.
Node Node::WireChange(const Object& owner, ValueHandler handler) const {
    using namespace Kestrum::UI;
    const auto tell = [handler](auto value) { handler(static_cast<float>(value), {}); };
    if (const auto selection = entity->Get<TripleSelectionUI>()) {
        // The event carries no value, so the key is read when the event fires.
        selection->ChangeEvent.Add(&owner, [=] { tell(selection->selectionKey); });
    } else if (const auto flags = entity->Get<MultiSelectionUI>()) {
        // Several options can be chosen at once, which one number cannot express. The handler gets
        // 0 and has to read the choice from the component.
        flags->ChangeEvent.Add(&owner, [=] { tell(0); });
    } else if (const auto twoWay = entity->Get<SwitchUI>()) {
        twoWay->ChangeEvent.Add(&owner, [=] { tell(twoWay->isOn); });
    } else if (const auto selector = entity->Get<Selector>()) {
        selector->onValueChanged.wiring.Add(&owner, tell);
    } else if (const auto toggle = entity->Get<Toggle>()) {
        toggle->onValueChanged.wiring.Add(&owner, tell);
    } else if (const auto slider = entity->GetInChildren<Slider>(Inactive::Include)) {
        // The slider is the one control in this chain that is also looked for below the node, even
        // in inactive children.
        slider->onValueChanged.wiring.Add(&owner, tell);
    } else {
        WireText(&TextInput::onValueChanged, owner, handler);
    }
    return *this;
}

Node Node::WireText(ControlEvent<const std::string&> TextInput::* event, const Object& owner,
                    ValueHandler handler) const {
    ((*Get<TextInput>()).*event).wiring.Add(&owner, [handler](const std::string& text) { handler(0, text); });
    return *this;
}

Node Node::State(AnimatorState state) const {
    // All states of a node share one animator, so this can be called repeatedly.
    entity->GetOrAdd<Engine::Ui::Animator>().Add(std::move(state));
    return *this;
}

Node Node::PanelAnimator() const {
    constexpr float Rise = 16;
    constexpr float Seconds = Theme::FadeSeconds;
    // Fades the node first, so that it is invisible and lets touches through until "Panel In"
    // raises Input and Alpha to 1. "Panel Out" takes half as long and does not shift the panel.
    Faded();
    State({.name = "Panel In",
           .tracks = {{.property = Property::Input, .to = 1},
                      {.property = Property::Alpha, .to = 1, .seconds = Seconds},
                      {.property = Property::ShiftY, .from = -Rise, .to = 0, .seconds = Seconds}}});
    return State({.name = "Panel Out",
                  .tracks = {{.property = Property::Input, .to = 0},
                             {.property = Property::Alpha, .to = 0, .seconds = Seconds / 2}}});
}

Node Node::Appearing() const {
    // Must come before the next line, which relies on the Animator that State adds.
    State({.name = "Appear", .tracks = {{.from = 0, .to = 1, .seconds = Theme::FadeSeconds}}});
    entity->Get<Animator>()->defaultState = "Appear";
    return Hidden();
}

Node Node::PopupAnimator() const {
    constexpr float StartScale = 0.94f;
    constexpr float Seconds = Theme::FadeSeconds;
    Faded();
    // Only the main component's entity, such as a card, grows from 94% to full size, while the
    // whole node fades. WithMain therefore has to be called before this.
    State({.name = "In",
           .tracks = {{.property = Property::Input, .to = 1},
                      {.property = Property::Alpha, .to = 1, .seconds = Seconds},
                      {.property = Property::Scale,
                       .from = StartScale,
                       .to = 1,
                       .seconds = Seconds,
                       .target = main ? &main->GetEntity() : nullptr}}});
    return State({.name = "Out",
                  .tracks = {{.property = Property::Input, .to = 0},
                             {.property = Property::Alpha, .to = 0, .seconds = Seconds}}});
}

}  // namespace Content::Ui
