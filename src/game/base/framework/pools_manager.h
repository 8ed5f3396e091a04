#pragma once

#include <concepts>
#include <map>
#include <typeindex>
#include <vector>

#include "engine/scene/template.h"
#include "game/base/framework/base.h"

namespace KestrumFramework::Pool {

/// A component whose entity is kept for reuse in the pool of its type.
class PoolableElement : public Core::Base {
public:
    virtual void Subscribe() {}
    virtual void Unsubscribe() {}
    virtual void OnRetrieved() {}
    virtual void OnReturned() {}
};

/// An asset: a template whose root has a PoolableElement of this `type`. If a type has several templates, the pool
/// picks one at random for each new element.
struct ElementPrefab {
    const std::type_info& type;
    Template prefab;
};

/// Pools by type, which grow as needed and last across scenes: `Shared<PoolsManager>()`. The game itself uses
/// `ObjectPooling` instead, and has no PoolableElement.
class PoolsManager {
public:
    class Pool {
    public:
        explicit Pool(const std::type_info& type);

        void AddElementPrefab(Template element) { elementPrefabs.push_back(std::move(element)); }
        Ref<PoolableElement> RetrieveElement();
        void ReturnElement(PoolableElement& element);
        void ReturnAllElements();
        void DestroyElements();

    private:
        Ref<PoolableElement> Instantiate();
        Ref<PoolableElement> GetFromInactiveElements();

        std::vector<Template> elementPrefabs;
        std::vector<Ref<PoolableElement>> activeElements;
        std::vector<Ref<PoolableElement>> inactiveElements;
        Ref<Entity> holder;
    };

    /// Makes a pool for each type among the App's ElementPrefab assets.
    explicit PoolsManager(App& app);

    /// Returns the pool of T, which must have an ElementPrefab.
    template <std::derived_from<PoolableElement> T>
    Pool& PoolOf() {
        return pools.at(typeid(T));
    }
    template <std::derived_from<PoolableElement> T>
    Ref<T> RetrieveElement() {
        return PoolOf<T>().RetrieveElement().template As<T>();
    }
    void ReturnElement(PoolableElement& element) { pools.at(typeid(element)).ReturnElement(element); }

private:
    std::map<std::type_index, Pool> pools;
};

}  // namespace KestrumFramework::Pool
