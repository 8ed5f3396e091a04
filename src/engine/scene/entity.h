#pragma once

#include <any>
#include <concepts>
#include <cstdint>
#include <iterator>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/math.h"
#include "engine/core/ref.h"
#include "engine/scene/component.h"

namespace Engine {

class World;

inline constexpr int LayerCount = 32;

/// A set of layers, one bit for each.
using LayerMask = std::uint32_t;
inline constexpr LayerMask AllLayers = ~LayerMask{0};

constexpr LayerMask MaskOf(std::convertible_to<int> auto... layers) {
    return (LayerMask{0} | ... | (LayerMask{1} << layers));
}

/// Whether a search also looks at inactive entities.
enum class Inactive { Skip, Include };
/// What stays the same when an entity gets a new parent.
enum class Keep { WorldPose, LocalPose };

namespace Detail {

// A pointer to a hook that no class overrides has the type of a method of Component. A component without its own hook
// stays out of that hook's loop.
using InheritedHook = void (Component::*)();

template <class T>
concept LacksFixedUpdate = std::same_as<decltype(&T::OnFixedUpdate), InheritedHook>;
template <class T>
concept LacksUpdate = std::same_as<decltype(&T::OnUpdate), InheritedHook>;
template <class T>
concept LacksLateUpdate = std::same_as<decltype(&T::OnLateUpdate), InheritedHook>;

}  // namespace Detail

/// A node of the scene: a name, a tag, a layer, a transform, ordered children and components.
/// Make one with CreateEntity, AddChild or Instantiate, and hold it by Ref<Entity>.
class Entity final : public Object {
public:
    class ChildRange;

    ~Entity() override;

    App& GetApp() const;
    const std::string& Name() const { return name; }
    Entity& SetName(std::string value);
    const std::string& Tag() const { return tag; }
    Entity& SetTag(std::string value);
    /// 0..31. A new child starts on its parent's layer.
    int Layer() const { return layer; }
    Entity& SetLayer(int value);
    Entity& SetLayerOfTree(int value);

    // ---- Life

    /// Returns the entity's own active flag.
    bool IsActiveSelf() const { return activeSelf; }
    /// Returns true if the active flags of the entity and of all its ancestors are set.
    bool IsActive() const { return active; }
    Entity& SetActive(bool value);
    /// Destroys the entity and its children at the end of the frame. Searches and its parent's children leave it out at
    /// once.
    void Destroy();
    void DestroyAfter(double seconds);
    void DestroyChildren();
    /// Whether the entity or an ancestor awaits destruction.
    bool IsDoomed() const;
    /// Lets the tree that holds this entity survive scene loads.
    void KeepAcrossScenes();
    bool IsKeptAcrossScenes() const;

    // ---- Tree

    Entity& AddChild(std::string childName);
    Ref<Entity> Parent() const { return ParentOrNull(); }
    /// Parent without the cost of a reference, for walking up the tree.
    Entity* ParentOrNull() const { return isTop ? nullptr : parent; }
    /// The top ancestor, or the entity itself.
    Entity& Root();
    /// Makes the entity the last child of its new parent, or a root if that is empty.
    void SetParent(const Ref<Entity>& newParent, Keep keep = Keep::WorldPose);
    /// True for the entity itself too.
    bool IsWithin(const Entity& ancestor) const;
    /// `for (Entity& child : Children())`. Children may be added or destroyed meanwhile, but not moved.
    ChildRange Children() const;
    int ChildCount() const { return static_cast<int>(children.size()) - doomedChildren; }
    /// Empty when out of range.
    Ref<Entity> Child(int index) const;
    int SiblingIndex() const;
    /// An index beyond the siblings makes it the last.
    void SetSiblingIndex(int index);
    /// A child by name, or a descendant by a path of names with "/" between them. Finds inactive ones too.
    Ref<Entity> Find(std::string_view path) const;
    /// The first descendant of that name at any depth. Finds inactive ones too.
    Ref<Entity> FindDescendant(std::string_view descendantName) const;
    /// The names from the root down, for log messages.
    std::string Path() const;

    // ---- Transform

    Vec3 LocalPosition() const { return localPosition; }
    Quat LocalRotation() const { return localRotation; }
    Vec3 LocalEulerAngles() const { return Engine::EulerAngles(localRotation); }
    Vec3 LocalScale() const { return localScale; }
    Entity& SetLocalPosition(Vec3 value);
    Entity& SetLocalRotation(Quat value);
    Entity& SetLocalEulerAngles(Vec3 degrees) { return SetLocalRotation(Euler(degrees)); }
    Entity& SetLocalScale(Vec3 value);
    Entity& SetLocalPose(Vec3 position, Quat rotation);
    /// While this is set, the entity's local pose is its world pose. It still counts as its parent's child in every
    /// other way.
    bool IgnoresParentPose() const { return ignoresParentPose; }
    Entity& SetIgnoresParentPose(bool value);

    const Mat4& WorldMatrix() const {
        if (stale) {
            Refresh();
        }
        return worldMatrix;
    }
    Vec3 Position() const { return Vec3(WorldMatrix()[3]); }
    Quat Rotation() const {
        WorldMatrix();
        return worldRotation;
    }
    Vec3 EulerAngles() const { return Engine::EulerAngles(Rotation()); }
    /// The product of the local scales from the root down.
    Vec3 WorldScale() const;
    Vec3 Right() const { return Rotation() * Axis::Right; }
    Vec3 Up() const { return Rotation() * Axis::Up; }
    Vec3 Forward() const { return Rotation() * Axis::Forward; }
    Entity& SetPosition(Vec3 value);
    Entity& SetRotation(Quat value);
    Entity& SetEulerAngles(Vec3 degrees) { return SetRotation(Euler(degrees)); }
    Entity& SetPose(Vec3 position, Quat rotation);
    /// Turns +z towards a point; changes nothing when the entity stands on it.
    Entity& LookAt(Vec3 point, Vec3 up = Axis::Up);

    Vec3 TransformPoint(Vec3 local) const { return Engine::TransformPoint(WorldMatrix(), local); }
    /// An axis with scale 0 gives 0.
    Vec3 InverseTransformPoint(Vec3 point) const;
    Vec3 TransformDirection(Vec3 local) const { return Rotation() * local; }
    Vec3 InverseTransformDirection(Vec3 direction) const { return glm::conjugate(Rotation()) * direction; }

    // ---- Components

    /// On an active entity OnCreate and OnEnable run before this returns, unless a scene or template is being built.
    template <std::derived_from<Component> T, class... Arguments>
    T& Add(Arguments&&... arguments) {
        T* component = new T(std::forward<Arguments>(arguments)...);
        Adopt(std::unique_ptr<Component>(component),
              {!Detail::LacksFixedUpdate<T>, !Detail::LacksUpdate<T>, !Detail::LacksLateUpdate<T>});
        return *component;
    }

    /// The first component that is a T, or empty.
    template <class T>
    Ref<T> Get() const {
        return static_cast<T*>(FirstOwn(&Is<T>));
    }
    template <class T>
    T& GetOrAdd() {
        const Ref<T> found = Get<T>();
        return found ? *found : Add<T>();
    }
    /// Looks at the entity itself, then upwards.
    template <class T>
    Ref<T> GetInParents() const {
        return static_cast<T*>(FirstAbove(&Is<T>));
    }
    /// Looks at the entity itself (active or not), then at its descendants in tree order.
    template <class T>
    Ref<T> GetInChildren(Inactive inactive = Inactive::Skip) const {
        return static_cast<T*>(FirstBelow(&Is<T>, inactive));
    }
    template <class T>
    std::vector<Ref<T>> GetAllInChildren(Inactive inactive = Inactive::Skip) const {
        std::vector<Ref<T>> all;
        for (Component* component : AllBelow(&Is<T>, inactive)) {
            all.emplace_back(static_cast<T*>(component));
        }
        return all;
    }
    /// Calls `visit(T&)` for each of the entity's components that is a T, which may be a plain interface.
    template <class T, class Visit>
    void ForEach(Visit&& visit) const {
        for (std::size_t index = 0; index < components.size(); ++index) {
            if (T* match = dynamic_cast<T*>(components[index].get()); match && !components[index]->destroyed) {
                visit(*match);
            }
        }
    }

    /// Calls the components of this entity that `Receive` the message, if there are any. An inactive entity gets no
    /// messages.
    void SendMessage(std::string_view message, const std::any& argument = {});
    /// Sends the message to this entity and each ancestor.
    void SendMessageUpwards(std::string_view message, const std::any& argument = {});

private:
    friend class Component;
    friend class World;

    using Matcher = bool (*)(const Component&);

    template <class T>
    static bool Is(const Component& component) {
        return dynamic_cast<const T*>(&component) != nullptr;
    }

    Entity(World& world, std::string name);

    void Adopt(std::unique_ptr<Component> component, std::array<bool, Component::LoopCount> usesLoop);
    Component* FirstOwn(Matcher matches) const;
    Component* FirstAbove(Matcher matches) const;
    Component* FirstBelow(Matcher matches, Inactive inactive) const;
    std::vector<Component*> AllBelow(Matcher matches, Inactive inactive) const;
    void CollectBelow(Matcher matches, Inactive inactive, std::vector<Component*>& found) const;
    std::unique_ptr<Entity> LeaveParent();
    void Notify(void (Component::*hook)());
    void NotifyTree(void (Component::*hook)());
    void MarkStale();
    void Refresh() const;

    World& world;
    Entity* parent = nullptr;  ///< The world's hidden root for a top entity.
    std::vector<std::unique_ptr<Entity>> children;
    std::vector<std::unique_ptr<Component>> components;
    Vec3 localPosition;
    Quat localRotation;
    Vec3 localScale{1};
    mutable Mat4 worldMatrix;
    mutable Quat worldRotation;
    mutable bool stale = true;  ///< The world matrix is out of date, here and in all descendants.
    bool isTop = false;         ///< Its parent is the hidden root.
    bool ignoresParentPose = false;
    bool activeSelf = true;
    bool active = true;
    bool doomed = false;
    bool kept = false;     ///< Survives scene loads. Counts on top entities only.
    bool watched = false;  ///< Some component has asked for OnTransformChanged.
    int doomedChildren = 0;
    int layer = 0;
    std::string name;
    std::string tag;
};

/// The children that are not doomed.
class Entity::ChildRange {
public:
    class Iterator {
    public:
        using value_type = Entity;
        using difference_type = std::ptrdiff_t;

        Iterator() = default;
        explicit Iterator(const Entity& parent) : parent(&parent) { SkipDoomed(); }

        Entity& operator*() const { return *parent->children[index]; }
        Iterator& operator++() {
            ++index;
            SkipDoomed();
            return *this;
        }
        void operator++(int) { ++*this; }
        bool operator==(std::default_sentinel_t) const { return index >= parent->children.size(); }

    private:
        void SkipDoomed() {
            while (index < parent->children.size() && parent->children[index]->doomed) {
                ++index;
            }
        }

        const Entity* parent = nullptr;
        std::size_t index = 0;
    };

    explicit ChildRange(const Entity& parent) : parent(&parent) {}

    Iterator begin() const { return Iterator(*parent); }
    std::default_sentinel_t end() const { return {}; }

private:
    const Entity* parent;
};

inline Entity::ChildRange Entity::Children() const {
    return ChildRange(*this);
}

}  // namespace Engine
