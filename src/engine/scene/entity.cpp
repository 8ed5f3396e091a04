/*
 * Keeps the tree of entities: each parent owns its children and components, and a hidden root
 * owned by the world holds the top entities. Destroying only marks an entity and queues it with
 * the world, so it keeps its slot in the parent's list while Children() steps over it. Changes to
 * the tree first update the links and flags, then run hooks through Notify, and leave activity to
 * the world. Searches walk down or up recursively and skip doomed components.
 */
#include "engine/scene/entity.h"

#include <algorithm>

#include "engine/core/guard.h"
#include "engine/core/log.h"
#include "engine/scene/app.h"

namespace Engine {
namespace {

Task<> DestroyLater(Entity& entity, double seconds) {
    co_await Delay(seconds);
    entity.Destroy();
}

}  // namespace

Entity::Entity(World& world, std::string name) : world(world), name(std::move(name)) {
    ++world.entityCount;
}

Entity::~Entity() {
    --world.entityCount;
}

App& Entity::GetApp() const {
    return world.GetApp();
}

Entity& Entity::SetName(std::string value) {
    name = std::move(value);
    return *this;
}

Entity& Entity::SetTag(std::string value) {
    tag = std::move(value);
    return *this;
}

Entity& Entity::SetLayer(int value) {
    if (value < 0 || value >= LayerCount) {
        Log::Error("{} cannot go to layer {}", Path(), value);
    } else if (value != layer) {
        layer = value;
        Notify(&Component::OnLayerChanged);
    }
    return *this;
}

// Children go first and the entity last, so its own OnLayerChanged finds the tree below already on
// the new layer. Doomed children keep their old one.
Entity& Entity::SetLayerOfTree(int value) {
    for (Entity& child : Children()) {
        child.SetLayerOfTree(value);
    }
    return SetLayer(value);
}

Entity& Entity::SetActive(bool value) {
    if (value != activeSelf) {
        activeSelf = value;
        parent->Notify(&Component::OnChildrenChanged);
        world.UpdateActivity(*this);
    }
    return *this;
}

void Entity::Destroy() {
    if (doomed) {
        return;
    }
    doomed = true;
    // The count must change together with the flag, since ChildCount subtracts it and Child relies
    // on it being 0 when no child is doomed.
    ++parent->doomedChildren;
    world.doomedEntities.emplace_back(this);
    parent->Notify(&Component::OnChildrenChanged);
}

void Entity::DestroyAfter(double seconds) {
    GetApp().GetScheduler().Start(*this, DestroyLater(*this, seconds));
}

void Entity::DestroyChildren() {
    for (Entity& child : Children()) {
        child.Destroy();
    }
}

// Destroy marks only the entity it is called on, so descendants learn of it by asking upwards.
bool Entity::IsDoomed() const {
    return doomed || (parent && parent->IsDoomed());
}

void Entity::KeepAcrossScenes() {
    Root().kept = true;
}

bool Entity::IsKeptAcrossScenes() const {
    return isTop ? kept : parent->IsKeptAcrossScenes();
}

Entity& Entity::AddChild(std::string childName) {
    Entity& child = *children.emplace_back(new Entity(world, std::move(childName)));
    child.parent = this;
    // Only the hidden root has no parent, so exactly its children are top entities.
    child.isTop = parent == nullptr;
    child.active = active;
    child.layer = layer;
    Notify(&Component::OnChildrenChanged);
    return child;
}

Entity& Entity::Root() {
    return isTop ? *this : parent->Root();
}

void Entity::SetParent(const Ref<Entity>& newParent, Keep keep) {
    Entity& target = newParent ? *newParent : *world.root;
    if (&target == parent || doomed) {
        return;
    }
    // A move below itself would cut the tree off from the root and make upward walks endless.
    if (target.IsWithin(*this)) {
        Log::Error("{} cannot become a child of {}", Path(), target.Path());
        return;
    }

    // All of this reads world values through the old parent, so it must come before the links
    // change.
    if (keep == Keep::WorldPose) {
        const Vec3 scale = WorldScale();
        const Vec3 parentScale = target.WorldScale();
        localPosition = target.InverseTransformPoint(Position());
        localRotation = glm::normalize(glm::conjugate(target.Rotation()) * Rotation());
        for (int axis = 0; axis < 3; ++axis) {
            // A world scale of 6 under a parent of scale 2 becomes a local 3. On an axis where the
            // parent has scale 0 no local value could restore it, so the old one stays.
            localScale[axis] = parentScale[axis] == 0 ? localScale[axis] : scale[axis] / parentScale[axis];
        }
    }

    Entity& oldParent = *parent;
    // Read while the old links still hold: an entity that leaves a kept tree to become a top
    // entity takes the mark with it.
    kept = IsKeptAcrossScenes();
    // LeaveParent looks in the current parent's list, so `parent` may change only afterwards.
    target.children.push_back(LeaveParent());
    parent = &target;
    isTop = target.parent == nullptr;
    MarkStale();

    oldParent.Notify(&Component::OnChildrenChanged);
    target.Notify(&Component::OnChildrenChanged);
    NotifyTree(&Component::OnParentChanged);
    world.UpdateActivity(*this);
}

// Hands ownership to the caller, who must put the entity into a list again or it is destroyed. The
// `parent` pointer stays as it was, which SetSiblingIndex uses, and no hook runs. A doomed entity
// takes its share of doomedChildren along.
std::unique_ptr<Entity> Entity::LeaveParent() {
    const auto slot = std::ranges::find(parent->children, this, &std::unique_ptr<Entity>::get);
    std::unique_ptr<Entity> self = std::move(*slot);
    parent->children.erase(slot);
    parent->doomedChildren -= doomed ? 1 : 0;
    return self;
}

bool Entity::IsWithin(const Entity& ancestor) const {
    return this == &ancestor || (parent && parent->IsWithin(ancestor));
}

Ref<Entity> Entity::Child(int index) const {
    if (index < 0 || index >= ChildCount()) {
        return {};
    }
    // Slots and indices agree only while no child is doomed. With A, a doomed B and C, index 1
    // must give C, so the range steps over B.
    return doomedChildren == 0 ? *children[index] : *std::ranges::next(Children().begin(), index);
}

// Counts the siblings before this one that are not doomed, to match the indices that Child takes.
int Entity::SiblingIndex() const {
    int index = 0;
    for (const auto& sibling : parent->children) {
        if (sibling.get() == this) {
            break;
        }
        index += sibling->doomed ? 0 : 1;
    }
    return index;
}

void Entity::SetSiblingIndex(int index) {
    if (doomed) {
        return;
    }
    // The entity is taken out first, so the index counts among the others. Moving A to 1 in A, B,
    // C leaves B, C, finds C as successor and gives B, A, C. Past the end there is no successor,
    // the search reaches the end of the list and the entity goes last.
    std::unique_ptr<Entity> self = LeaveParent();
    const Entity* successor = parent->Child(std::max(index, 0)).Get();
    parent->children.insert(std::ranges::find(parent->children, successor, &std::unique_ptr<Entity>::get),
                            std::move(self));
    parent->Notify(&Component::OnChildrenChanged);
}

Ref<Entity> Entity::Find(std::string_view path) const {
    const std::size_t slash = path.find('/');
    for (Entity& child : Children()) {
        if (child.name != path.substr(0, slash)) {
            continue;
        }
        // A match on the first name is not final: with two children called "Arm", the path
        // "Arm/Hand" goes on to the second when the first has no "Hand".
        if (Ref<Entity> found = slash == std::string_view::npos ? child : child.Find(path.substr(slash + 1))) {
            return found;
        }
    }
    return {};
}

// Depth first: everything below a child is searched before its next sibling, so a deep match can
// win over a shallower one.
Ref<Entity> Entity::FindDescendant(std::string_view descendantName) const {
    for (Entity& child : Children()) {
        if (Ref<Entity> found = child.name == descendantName ? child : child.FindDescendant(descendantName)) {
            return found;
        }
    }
    return {};
}

std::string Entity::Path() const {
    return isTop || !parent ? name : parent->Path() + "/" + name;
}

void Entity::Adopt(std::unique_ptr<Component> component, std::array<bool, Component::LoopCount> usesLoop) {
    // The links must be in place before Wake, whose hooks may use the entity. On an inactive
    // entity the component is only stored.
    component->entity = this;
    component->usesLoop = usesLoop;
    Component& adopted = *components.emplace_back(std::move(component));
    if (active) {
        world.Wake({adopted});
    }
}

Component* Entity::FirstOwn(Matcher matches) const {
    for (const auto& component : components) {
        if (!component->doomed && matches(*component)) {
            return component.get();
        }
    }
    return nullptr;
}

Component* Entity::FirstAbove(Matcher matches) const {
    Component* found = FirstOwn(matches);
    return found || !parent ? found : parent->FirstAbove(matches);
}

Component* Entity::FirstBelow(Matcher matches, Inactive inactive) const {
    if (Component* own = FirstOwn(matches)) {
        return own;
    }
    for (const Entity& child : Children()) {
        // A child that is switched off hides its whole subtree. The entity where the search starts
        // is not tested.
        if (!child.activeSelf && inactive == Inactive::Skip) {
            continue;
        }
        if (Component* found = child.FirstBelow(matches, inactive)) {
            return found;
        }
    }
    return nullptr;
}

std::vector<Component*> Entity::AllBelow(Matcher matches, Inactive inactive) const {
    std::vector<Component*> found;
    CollectBelow(matches, inactive, found);
    return found;
}

void Entity::CollectBelow(Matcher matches, Inactive inactive, std::vector<Component*>& found) const {
    for (const auto& component : components) {
        if (!component->doomed && matches(*component)) {
            found.push_back(component.get());
        }
    }
    for (const Entity& child : Children()) {
        if (child.activeSelf || inactive == Inactive::Include) {
            child.CollectBelow(matches, inactive, found);
        }
    }
}

void Entity::SendMessage(std::string_view message, const std::any& argument) {
    // By index, as a receiver may add components.
    for (std::size_t index = 0; active && index < components.size(); ++index) {
        Component& component = *components[index];
        // Only the first receiver of that name in a component is called.
        const auto receiver = std::ranges::find(component.receivers, message, &Component::Receiver::name);
        if (receiver != component.receivers.end() && !component.destroyed) {
            Guarded([&] { receiver->handler(argument); }, &typeid(component));
        }
    }
}

void Entity::SendMessageUpwards(std::string_view message, const std::any& argument) {
    // Stops after the top entity, as ParentOrNull hides the root. The parent is read after the
    // handlers, so one that moves the entity changes the route.
    for (Entity* entity = this; entity; entity = entity->ParentOrNull()) {
        entity->SendMessage(message, argument);
    }
}

// Goes by index because a hook may add components. Those that are doomed but not yet destroyed are
// still told.
void Entity::Notify(void (Component::*hook)()) {
    for (std::size_t index = 0; index < components.size(); ++index) {
        if (Component& component = *components[index]; component.created && !component.destroyed) {
            (component.*hook)();
        }
    }
}

void Entity::NotifyTree(void (Component::*hook)()) {
    Notify(hook);
    for (Entity& child : Children()) {
        child.NotifyTree(hook);
    }
}

}  // namespace Engine
