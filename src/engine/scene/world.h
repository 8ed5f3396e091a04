#pragma once

#include <array>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/entity.h"

namespace Engine {

/// All entities of one App, and the life cycle of their components. Searches go in tree order and skip doomed entities.
class World {
public:
    explicit World(App& app);
    World(const World&) = delete;
    World& operator=(const World&) = delete;
    ~World();

    App& GetApp() const { return app; }
    Entity& CreateEntity(std::string name);
    Entity::ChildRange Roots() const { return root->Children(); }
    int EntityCount() const { return entityCount; }
    /// The number of handlers that the entities and their components own.
    int TotalSubscriptions() const { return SubscriptionsWithin(*root); }

    /// Runs `build`, but holds back the hooks of everything that it makes, and then wakes it all together.
    void Build(const std::function<void()>& build);
    /// Runs the pending OnStart hooks, which the frame otherwise does by itself. Not from inside a hook.
    void RunStarts();

    /// Finds an entity by name at any depth, or by a path of names with "/" between them that begins at any depth.
    Ref<Entity> Find(std::string_view path, Inactive inactive = Inactive::Skip) const;
    std::vector<Ref<Entity>> FindAllTagged(std::string_view tag, Inactive inactive = Inactive::Skip) const;
    Ref<Entity> FindTagged(std::string_view tag, Inactive inactive = Inactive::Skip) const;
    template <class T>
    Ref<T> FindComponent(Inactive inactive = Inactive::Skip) const {
        return root->GetInChildren<T>(inactive);
    }
    template <class T>
    std::vector<Ref<T>> FindComponents(Inactive inactive = Inactive::Skip) const {
        return root->GetAllInChildren<T>(inactive);
    }

private:
    friend class App;
    friend class Component;
    friend class Entity;
    friend class Scenes;

    /// The live components that use one per-frame hook. A component that leaves the list makes a gap, which the next
    /// run closes.
    struct LoopList {
        std::vector<Component*> members;
        bool hasGaps = false;
    };

    static int SubscriptionsWithin(const Entity& entity);

    void RunLoop(Component::Loop loop);
    void DestroyDoomed();
    void DestroyScene();
    void DestroyEverything();

    void UpdateActivity(Entity& entity);
    void CollectActivityChange(Entity& entity, std::vector<Ref<Component>>& changed);
    void SortInTreeOrder(std::vector<Ref<Component>>& components);
    void Wake(std::vector<Ref<Component>> components);
    void Create(Component& component);
    void UpdateLiveness(Component& component);
    void SetLive(Component& component, bool live);
    void UpdateLoopMembership(Component& component);

    void DestroyRoots(bool (*matches)(const Entity&));
    void CollectComponents(const Entity& entity, std::vector<Ref<Component>>& found);
    void RunDestroyHooks(const std::vector<Ref<Component>>& components);
    void FreeDoomed();
    void EndLifetimes(Entity& entity);

    App& app;
    int entityCount = -1;  ///< Without the hidden root.
    std::unique_ptr<Entity> root;
    std::array<LoopList, Component::LoopCount> loops;
    std::vector<Ref<Component>> unstarted;
    std::vector<Ref<Component>> heldBack;
    std::vector<Ref<Entity>> doomedEntities;
    std::vector<Ref<Component>> doomedComponents;
    int buildDepth = 0;
};

// These use the current App's world. They walk the whole tree: look once and keep the Ref.

World& CurrentWorld();
Entity& CreateEntity(std::string name);
Ref<Entity> FindEntity(std::string_view path, Inactive inactive = Inactive::Skip);
Ref<Entity> FindTagged(std::string_view tag, Inactive inactive = Inactive::Skip);
std::vector<Ref<Entity>> FindAllTagged(std::string_view tag, Inactive inactive = Inactive::Skip);

template <class T>
Ref<T> FindComponent(Inactive inactive = Inactive::Skip) {
    return CurrentWorld().FindComponent<T>(inactive);
}

template <class T>
std::vector<Ref<T>> FindComponents(Inactive inactive = Inactive::Skip) {
    return CurrentWorld().FindComponents<T>(inactive);
}

}  // namespace Engine
