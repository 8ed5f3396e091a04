/*
 * Keeps a tree of entities under one unnamed root and decides when component hooks run. New or
 * activated components pass through Wake, which runs OnCreate and then OnEnable, or holds them
 * back while a Build is in progress. SetLive puts them on the unstarted list, and RunLoop starts
 * them before it calls the members of its loop. Destruction is put off: doomed entities and
 * components wait until DestroyDoomed has run their last hooks, and are then freed. Flags are set
 * before the hook they belong to, so a hook that calls back in here finds the new state.
 */
#include "engine/scene/world.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

#include "engine/core/guard.h"
#include "engine/scene/app.h"

namespace Engine {
namespace {

void RunHook(Component& component, void (Component::*hook)()) {
    Guarded([&] { (component.*hook)(); }, &typeid(component));
}

/// Visits descendants in tree order until `visit` answers true.
bool Search(const Entity& parent, Inactive inactive, const std::function<bool(Entity&)>& visit) {
    for (Entity& child : parent.Children()) {
        if ((child.IsActive() || inactive == Inactive::Include) && (visit(child) || Search(child, inactive, visit))) {
            return true;
        }
    }
    return false;
}

}  // namespace

World::World(App& app) : app(app), root(new Entity(*this, "")) {}

World::~World() = default;

Entity& World::CreateEntity(std::string name) {
    return root->AddChild(std::move(name));
}

void World::Build(const std::function<void()>& build) {
    // Builds may nest, as when a recipe instantiates another. Only the outermost one wakes the
    // components, so none of them wakes in a half-built tree.
    ++buildDepth;
    Guarded(build);
    if (--buildDepth > 0) {
        return;
    }
    // Emptied before Wake, since a hook may start a build of its own that fills the list again.
    std::vector<Ref<Component>> built = std::exchange(heldBack, {});
    SortInTreeOrder(built);
    Wake(std::move(built));
}

Ref<Entity> World::Find(std::string_view path, Inactive inactive) const {
    const std::size_t slash = path.find('/');
    Ref<Entity> found;
    const bool matched = Search(*root, inactive, [&](Entity& entity) {
        // Only the first part of the path may match at any depth. For "Door/Handle" each entity
        // named Door is tried until one has a Handle that counts, so a Door without one does not
        // end the search.
        if (entity.Name() != path.substr(0, slash)) {
            return false;
        }
        found = slash == std::string_view::npos ? entity : entity.Find(path.substr(slash + 1));
        return found && (found->IsActive() || inactive == Inactive::Include);
    });
    return matched ? found : nullptr;
}

std::vector<Ref<Entity>> World::FindAllTagged(std::string_view tag, Inactive inactive) const {
    std::vector<Ref<Entity>> found;
    Search(*root, inactive, [&](Entity& entity) {
        if (entity.Tag() == tag) {
            found.emplace_back(entity);
        }
        return false;
    });
    return found;
}

Ref<Entity> World::FindTagged(std::string_view tag, Inactive inactive) const {
    Ref<Entity> found;
    Search(*root, inactive, [&](Entity& entity) {
        if (entity.Tag() == tag) {
            found = entity;
        }
        return static_cast<bool>(found);
    });
    return found;
}

int World::SubscriptionsWithin(const Entity& entity) {
    int count = entity.SubscriptionCount();
    for (const auto& component : entity.components) {
        count += component->SubscriptionCount();
    }
    for (const auto& child : entity.children) {
        count += SubscriptionsWithin(*child);
    }
    return count;
}

// ---- Waking and sleeping

void World::UpdateActivity(Entity& entity) {
    std::vector<Ref<Component>> changed;
    CollectActivityChange(entity, changed);
    // Waking may have to wait for a build and may need OnCreate first. Going to sleep needs
    // neither, so it takes effect at once.
    if (entity.active) {
        Wake(std::move(changed));
        return;
    }
    for (const Ref<Component>& component : changed) {
        UpdateLiveness(*component);
    }
}

/// Sets the flags of the whole tree first, so that hooks see its final state.
void World::CollectActivityChange(Entity& entity, std::vector<Ref<Component>>& changed) {
    const bool active = entity.activeSelf && entity.parent->active;
    // If this entity stays as it was, so does everything below it. A child switched off by itself
    // therefore keeps its branch asleep when the parent wakes.
    if (active == entity.active) {
        return;
    }
    entity.active = active;
    for (const auto& component : entity.components) {
        changed.emplace_back(*component);
    }
    for (const auto& child : entity.children) {
        CollectActivityChange(*child, changed);
    }
}

void World::SortInTreeOrder(std::vector<Ref<Component>>& components) {
    // This walks only the branches that lead to the components, so a new row in a list does not cost a walk through the
    // scene.
    std::unordered_set<const Entity*> owners;
    for (const Ref<Component>& component : components) {
        for (const Entity* entity = component->entity; entity && owners.insert(entity).second;) {
            entity = entity->parent;
        }
    }
    std::unordered_map<const Component*, int> rank;
    const auto walk = [&](const auto& self, const Entity& entity) -> void {
        for (const auto& component : entity.components) {
            rank.emplace(component.get(), static_cast<int>(rank.size()));
        }
        for (const auto& child : entity.children) {
            if (owners.contains(child.get())) {
                self(self, *child);
            }
        }
    };
    walk(walk, *root);
    // `at` needs every component to be attached to an entity under this root; the walk has then
    // ranked it.
    std::ranges::sort(components, {}, [&](const Ref<Component>& component) { return rank.at(component.Get()); });
}

void World::Wake(std::vector<Ref<Component>> components) {
    if (buildDepth > 0) {
        std::ranges::move(components, std::back_inserter(heldBack));
        return;
    }
    // Two passes, so the batch's OnCreate hooks have run before its first OnEnable, which may then
    // use the other components.
    for (const Ref<Component>& component : components) {
        Create(*component);
    }
    for (const Ref<Component>& component : components) {
        UpdateLiveness(*component);
    }
}

void World::Create(Component& component) {
    // A component on an inactive entity is passed over and gets its OnCreate when the entity first
    // wakes.
    if (!component.created && !component.destroyed && component.entity->active) {
        component.created = true;
        RunHook(component, &Component::OnCreate);
    }
}

void World::UpdateLiveness(Component& component) {
    SetLive(component, component.created && !component.destroyed && component.enabled && component.entity->active);
}

void World::SetLive(Component& component, bool live) {
    // Keeps OnEnable and OnDisable strictly alternating, however often liveness is worked out.
    if (live == component.live) {
        return;
    }
    component.live = live;
    // Switching off and on before the start adds a second entry; RunStarts skips it by `started`.
    if (live && !component.started) {
        unstarted.emplace_back(component);
    }
    UpdateLoopMembership(component);
    RunHook(component, live ? &Component::OnEnable : &Component::OnDisable);
}

void World::UpdateLoopMembership(Component& component) {
    for (int loop = 0; loop < Component::LoopCount; ++loop) {
        LoopList& list = loops[loop];
        int& slot = component.loopSlots[loop];
        const bool belongs = component.usesLoop[loop] && component.live && component.started;
        if (belongs && slot < 0) {
            slot = static_cast<int>(list.members.size());
            list.members.push_back(&component);
        } else if (!belongs && slot >= 0) {
            // The slot is blanked, not erased, as RunLoop may be going through this list and the
            // other members' slot numbers must hold.
            list.members[std::exchange(slot, -1)] = nullptr;
            list.hasGaps = true;
        }
    }
}

// ---- The frame

void World::RunStarts() {
    // An OnStart hook may add to the list.
    for (std::size_t index = 0; index < unstarted.size(); ++index) {
        Component* component = unstarted[index].Get();
        // A component that has gone to sleep loses its entry here, but SetLive adds it again when
        // it wakes unstarted.
        if (component && component->live && !component->started && !component->entity->IsDoomed()) {
            component->started = true;
            UpdateLoopMembership(*component);
            RunHook(*component, &Component::OnStart);
        }
    }
    unstarted.clear();
}

void World::RunLoop(Component::Loop loop) {
    // Indexed by Component::Loop, so the order here must match that enum.
    constexpr std::array Hooks{&Component::OnFixedUpdate, &Component::OnUpdate, &Component::OnLateUpdate};

    RunStarts();
    LoopList& list = loops[loop];
    if (std::exchange(list.hasGaps, false)) {
        std::erase(list.members, nullptr);
        for (std::size_t slot = 0; slot < list.members.size(); ++slot) {
            // Closing gaps moves members: [a, null, c] becomes [a, c], so the slot of c drops from
            // 2 to 1.
            list.members[slot]->loopSlots[loop] = static_cast<int>(slot);
        }
    }
    // The loop ends at the present count. A component that a hook switches off and on again moves to the end of the
    // list, and must not run twice.
    const std::size_t count = list.members.size();
    for (std::size_t slot = 0; slot < count; ++slot) {
        if (Component* component = list.members[slot]) {
            RunHook(*component, Hooks[loop]);
        }
    }
}

// ---- Destruction

void World::DestroyDoomed() {
    // Hooks may doom more, or put something new under a doomed entity. Nothing is freed until they have all run, so
    // that they can still reach one another.
    while (true) {
        // Copied, because FreeDoomed still needs the original list. A round that finds nothing
        // undestroyed ends the loop.
        std::vector<Ref<Component>> dying = doomedComponents;
        std::erase_if(dying, [](const Ref<Component>& component) { return component->destroyed; });
        for (const Ref<Entity>& entity : doomedEntities) {
            CollectComponents(*entity, dying);
        }
        if (dying.empty()) {
            break;
        }
        RunDestroyHooks(dying);
    }
    FreeDoomed();
}

void World::CollectComponents(const Entity& entity, std::vector<Ref<Component>>& found) {
    for (const auto& component : entity.components) {
        if (!component->destroyed) {
            found.emplace_back(*component);
        }
    }
    for (const auto& child : entity.children) {
        CollectComponents(*child, found);
    }
}

void World::RunDestroyHooks(const std::vector<Ref<Component>>& components) {
    // A hook may rescue a child by moving it out of the doomed tree.
    const auto isDying = [](const Component& component) {
        return !component.destroyed && (component.doomed || component.entity->IsDoomed());
    };
    // The OnDisable hooks of the whole round come before its first OnDestroy.
    for (const Ref<Component>& component : components) {
        if (isDying(*component)) {
            SetLive(*component, false);
        }
    }
    for (const Ref<Component>& component : components) {
        if (!isDying(*component)) {
            // A rescued component may become live again here, with another OnEnable, if its new
            // place is active. A component listed twice also lands here the second time, and stays
            // off because it is destroyed.
            UpdateLiveness(*component);
            continue;
        }
        // Set before the hooks below, so that UpdateLiveness cannot switch the component on again.
        component->destroyed = true;
        SetLive(*component, false);
        if (component->created) {
            RunHook(*component, &Component::OnDestroy);
        }
    }
}

void World::FreeDoomed() {
    // Destructors run last, when every reference reads as empty; a component's before its entity's.
    std::vector<std::unique_ptr<Entity>> deadEntities;
    // Locals are destroyed in reverse order, so this must stay declared after deadEntities.
    std::vector<std::unique_ptr<Component>> deadComponents;
    for (const Ref<Component>& component : doomedComponents) {
        auto& siblings = component->entity->components;
        const auto slot = std::ranges::find(siblings, component.Get(), &std::unique_ptr<Component>::get);
        deadComponents.push_back(std::move(*slot));
        siblings.erase(slot);
        deadComponents.back()->EndLifetime();
    }
    doomedComponents.clear();

    for (const Ref<Entity>& entity : doomedEntities) {
        // Already empty if a doomed ancestor came earlier in the list: EndLifetimes ended the
        // whole branch, which is freed with that ancestor.
        if (entity) {
            deadEntities.push_back(entity->LeaveParent());
            EndLifetimes(*deadEntities.back());
        }
    }
    doomedEntities.clear();
}

void World::EndLifetimes(Entity& entity) {
    entity.EndLifetime();
    for (const auto& component : entity.components) {
        component->EndLifetime();
    }
    for (const auto& child : entity.children) {
        EndLifetimes(*child);
    }
}

void World::DestroyScene() {
    DestroyRoots([](const Entity& top) { return !top.IsKeptAcrossScenes(); });
}

void World::DestroyEverything() {
    // The scene goes first, since its hooks may call on the services that are kept.
    DestroyScene();
    DestroyRoots([](const Entity&) { return true; });
}

void World::DestroyRoots(bool (*matches)(const Entity&)) {
    // Hooks run by DestroyDoomed may create new roots, so this repeats until none matches. The
    // first pass runs even without a match and frees whatever was already doomed.
    do {
        for (Entity& top : Roots()) {
            if (matches(top)) {
                top.Destroy();
            }
        }
        DestroyDoomed();
    } while (std::ranges::any_of(Roots(), matches));
}

World& CurrentWorld() {
    // Looked up on each call, so the free functions below follow the App that is current at that
    // moment.
    return App::Current().GetWorld();
}

Entity& CreateEntity(std::string name) {
    return CurrentWorld().CreateEntity(std::move(name));
}

Ref<Entity> FindEntity(std::string_view path, Inactive inactive) {
    return CurrentWorld().Find(path, inactive);
}

Ref<Entity> FindTagged(std::string_view tag, Inactive inactive) {
    return CurrentWorld().FindTagged(tag, inactive);
}

std::vector<Ref<Entity>> FindAllTagged(std::string_view tag, Inactive inactive) {
    return CurrentWorld().FindAllTagged(tag, inactive);
}

}  // namespace Engine
