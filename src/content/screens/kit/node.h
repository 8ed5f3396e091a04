#pragma once

#include <concepts>
#include <functional>
#include <string>
#include <type_traits>
#include <typeinfo>
#include <vector>

#include "content/pictures/theme.h"
#include "engine/input/key.h"
#include "engine/ui/ui.h"
#include "game/base/sound/sound_type.h"

namespace Content {

using Engine::Ui::Align;
using Kestrum::UI::Sound::SoundType;

/// Places on the parent's rectangle, as fractions with y up.
namespace At {
inline constexpr Vec2 TopLeft{0, 1};
inline constexpr Vec2 Top{0.5f, 1};
inline constexpr Vec2 TopRight{1, 1};
inline constexpr Vec2 Left{0, 0.5f};
inline constexpr Vec2 Center{0.5f, 0.5f};
inline constexpr Vec2 Right{1, 0.5f};
inline constexpr Vec2 BottomLeft{0, 0};
inline constexpr Vec2 Bottom{0.5f, 0};
inline constexpr Vec2 BottomRight{1, 0};
}  // namespace At

enum class Side { Left, Top, Right, Bottom };

}  // namespace Content

namespace Content::Ui {

using namespace Engine::Ui;

/// A handle for a part of a screen. The part is a real entity from the start, and each modifier acts at once and
/// returns the same node. Build screens inside the `build` of a scene or template. Otherwise components would start
/// before their fields are set.
class Node {
public:
    /// A new, empty element.
    explicit Node(std::string name);
    /// A node for an existing entity, such as a template's root.
    explicit Node(Entity& existing);

    Entity& GetEntity() const { return *entity; }

    // ---- Tree

    /// Appends nodes, and vectors of nodes. In a list they become rows, and in a window they are added to its card.
    template <class... Nodes>
    Node Children(const Nodes&... nodes) const {
        (Adopt(nodes), ...);
        return *this;
    }
    Node AttachTo(Entity& parent) const;
    Node Named(std::string name) const;
    /// Returns the part of a widget with this name, at any depth.
    Node Part(std::string_view name) const;
    /// Makes the node inactive. It takes no space, and its components do not run.
    Node Hidden() const;
    /// Makes the node invisible with a Group that lets touches through. It stays active.
    Node Faded() const;

    // ---- Behaviour

    template <std::derived_from<Component> T, class... Arguments>
    Ref<T> Add(Arguments&&... arguments) const {
        return entity->Add<T>(std::forward<Arguments>(arguments)...);
    }
    /// Returns the node's main component if it is a T, and otherwise the first T at or below the node. Adds a Group or
    /// a Canvas if there is none.
    template <class T>
    Ref<T> Get() const {
        if constexpr (std::is_same_v<T, Entity>) {
            return entity;
        } else if constexpr (std::is_same_v<T, Group> || std::is_same_v<T, Canvas>) {
            return entity->GetOrAdd<T>();
        } else {
            const Ref<T> found = main.As<T>() ? main.As<T>() : entity->GetInChildren<T>(Inactive::Include);
            if (!found) {
                ReportMissing(typeid(T).name());
            }
            return found;
        }
    }
    /// Sets each field to what Get returns for its type: `Button("join").Bind(row->joinButton, row->joinText)`. If a
    /// field is a vector of Refs, the component is appended to it.
    template <class... Fields>
    Node Bind(Fields&... fields) const {
        (BindOne(fields), ...);
        return *this;
    }
    template <class... Fields>
    Node BindPart(std::string_view name, Fields&... fields) const {
        Part(name).Bind(fields...);
        return *this;
    }
    /// Binds the entity under which a list's rows go.
    Node BindContent(Ref<Entity>& field) const;
    /// Calls `setup` with the node's T: `.With<Ui::Image>([](Ui::Image& image) { image.softness = 8; })`.
    template <class T, class Setup>
    Node With(Setup&& setup) const {
        setup(*Get<T>());
        return *this;
    }

    /// Makes any node clickable: `.OnClick(menu, &Menu::Open, "Store")` or `.OnClick(menu, [menu] { ... })`. If the
    /// method returns a Task, its owner runs it. Clearing the button's listeners does not remove this handler.
    template <class Owner, class Handler, class... Arguments>
    Node OnClick(const Ref<Owner>& owner, Handler handler, Arguments... arguments) const {
        return WireClick(*owner, [=] { Invoke(*owner, handler, arguments...); });
    }
    /// Handles a change of any control with a value. The handler takes nothing or the value: a bool, an int, a float or
    /// a string.
    template <class Owner, class Handler>
    Node OnChange(const Ref<Owner>& owner, Handler handler) const {
        return WireChange(*owner, Forwarding(owner, handler));
    }
    /// Handles Enter in a text field. The handler takes nothing or the text.
    template <class Owner, class Handler>
    Node OnSubmit(const Ref<Owner>& owner, Handler handler) const {
        return WireText(&TextInput::onSubmit, *owner, Forwarding(owner, handler));
    }
    /// Makes the node a button to which the behaviour adds listeners.
    Node Clickable() const;
    /// Replaces the button's usual sound. Use Silent if the behaviour plays its own.
    Node Sound(SoundType type) const;
    Node Silent() const;
    /// A key presses it too.
    Node Shortcut(Key key) const;
    Node Disabled() const;
    /// Touches stop here.
    Node Blocking() const;

    // ---- Size and place. In a Stack or a Screen a node fills its parent unless it is anchored or has a size.

    Node Width(float units) const;
    Node Height(float units) const;
    Node Size(float width, float height) const;
    Node Size(float side) const { return Size(side, side); }
    Node MinWidth(float units) const;
    Node MinHeight(float units) const;
    Node MaxWidth(float units) const;
    /// Takes a share of the free space in its row or column.
    Node Grow(float share = 1) const;
    /// Aligns the node across its row or column.
    Node Aligned(Align align) const;
    Node Margin(Edges edges) const;
    Node Padding(Edges edges) const;
    /// Pins the point `place` of the node to the same point of its parent, moved `inset` inwards:
    /// `.Anchor(At::TopRight, {24, 24})`. On an axis on which the point is centred, the inset is a plain offset with y
    /// up.
    Node Anchor(Vec2 place, Vec2 inset = {}) const;
    /// Stretches the node along one side of its parent.
    Node Dock(Side side) const;
    Node Pivot(Vec2 pivot) const;
    Node Offset(float x, float y) const;
    /// Takes the node out of its parent's layout and padding. The node then covers the parent, or is placed by its
    /// anchors.
    Node Floating() const;
    /// Degrees anticlockwise.
    Node Turned(float degrees) const;

    // ---- Surface

    /// A plate of one colour behind the node's text and children.
    Node Background(Color color) const;
    Node Border(Color color, float width = Theme::Border) const;
    Node Radius(float units) const;
    Node Round() const { return Radius(FullyRound); }
    /// Fades the plate's colour to `color`, downwards or, if `sideways`, to the right.
    Node FadeTo(Color color, bool sideways = false) const;
    /// Clips the children at the node's edge.
    Node Clipped(float radius = 0) const;
    /// Colours the main graphic: the text of a label, an icon, or the filled part of a bar.
    Node Tint(Color color) const;
    Node Alpha(float alpha) const;

    // ---- Text: of the node's first label

    Node Hero() const;     ///< 48, capitals
    Node Title() const;    ///< 32, capitals
    Node Heading() const;  ///< 24, capitals
    Node Strong() const;   ///< The titles' typeface at the current size, for names and numbers.
    Node Caption() const;  ///< 16, muted
    Node Muted() const;
    Node Capitals() const;
    Node FontSize(float units) const;
    /// Lets the text run over several lines, from the top.
    Node Wrapped() const;
    Node Centered() const;
    Node RightAligned() const;
    /// Adds a shadow, so that the text is readable on the 3D view.
    Node Shadowed() const;
    /// For texts from players. Tags are shown literally, and a text that is too long ends in an ellipsis.
    Node Literal() const;
    Node Overflowing(Overflow overflow) const;

    // ---- Kinds of button

    /// The accent colour. Use it once on a screen.
    Node Primary() const;
    Node Danger() const;
    /// No plate.
    Node Plain() const;
    /// Gives a control the height that it needs in a list row.
    Node Compact() const;

    // ---- Text fields

    Node Password() const;
    Node Limit(int characters) const;
    Node Lines(int count) const;

    // ---- Animators

    /// Adds the animations "Panel In" and "Panel Out". Until "Panel In" plays, the node is invisible and takes no
    /// input.
    Node PanelAnimator() const;
    /// Adds the animations "In" and "Out" of a popup. Until "In" plays, the node is invisible.
    Node PopupAnimator() const;
    /// Makes the node hidden at first. It fades in whenever it is activated.
    Node Appearing() const;
    /// Adds a state to the node's animator.
    Node State(Ui::AnimatorState state) const;

    // ---- For makers of widgets

    /// Sets the component that Get and Tint use first.
    Node WithMain(const Ref<Component>& component) const;
    /// Sets the node to which Children adds further children.
    Node WithSlot(const Node& holder) const;

private:
    using ValueHandler = std::function<void(float number, const std::string& text)>;

    template <class T>
    void BindOne(Ref<T>& field) const {
        field = Get<T>();
    }
    template <class T>
    void BindOne(std::vector<Ref<T>>& field) const {
        field.push_back(Get<T>());
    }

    template <class Owner, class Handler, class... Arguments>
    static void Invoke(Owner& owner, const Handler& handler, const Arguments&... arguments) {
        if constexpr (!std::is_member_function_pointer_v<Handler>) {
            handler(arguments...);
        } else if constexpr (requires { typename decltype((owner.*handler)(arguments...))::promise_type; }) {
            owner.Start((owner.*handler)(arguments...));
        } else {
            (owner.*handler)(arguments...);
        }
    }

    template <class Owner, class Handler, class... Values>
    static constexpr bool Takes =
        std::is_invocable_v<Handler, Owner&, Values...> || std::is_invocable_v<Handler, Values...>;

    template <class Owner, class Handler>
    static ValueHandler Forwarding(const Ref<Owner>& owner, Handler handler) {
        return [=]([[maybe_unused]] float number, [[maybe_unused]] const std::string& text) {
            if constexpr (Takes<Owner, Handler>) {
                Invoke(*owner, handler);
            } else if constexpr (Takes<Owner, Handler, const std::string&>) {
                Invoke(*owner, handler, text);
            } else {
                Invoke(*owner, handler, number);
            }
        };
    }

    void Adopt(const Node& child) const;
    void Adopt(const std::vector<Node>& children) const;
    Frame& EditFrame() const;
    TextStyle& EditStyle() const;
    Engine::Ui::Image& Plate() const;
    Node TintContents(Color color) const;
    Node WireClick(const Object& owner, std::function<void()> handler) const;
    Node WireChange(const Object& owner, ValueHandler handler) const;
    Node WireText(ControlEvent<const std::string&> TextInput::* event, const Object& owner, ValueHandler handler) const;
    void ReportMissing(std::string_view what) const;

    Ref<Entity> entity;
    Ref<Entity> slot;
    Ref<Component> main;
};

}  // namespace Content::Ui
