/*
 * Lends out elements by type and takes them back for reuse. The constructor sorts the prefab
 * assets into pools. An element then moves between two lists of its pool: RetrieveElement takes an
 * inactive one or makes one, and ReturnElement puts it back under the holder, an entity that
 * outlives scenes.
 */
#include "game/base/framework/pools_manager.h"

#include "engine/core/guard.h"
#include "engine/scene/app.h"

namespace KestrumFramework::Pool {

PoolsManager::PoolsManager(App& app) {
    for (const std::string& path : app.GetAssets().Paths<ElementPrefab>()) {
        const ElementPrefab& element = *app.GetAssets().Find<ElementPrefab>(path);
        // An existing pool is left as it is and returned, so the templates of one type gather in
        // one pool.
        pools.try_emplace(element.type, element.type).first->second.AddElementPrefab(element.prefab);
    }
}

PoolsManager::Pool::Pool(const std::type_info& type) {
    const std::string name = TypeName(type);
    // Keeps what follows the last colon: "A::B" gives "pool.B". Without a colon, rfind gives npos,
    // and npos + 1 is 0, which keeps the whole name.
    holder = CreateEntity("pool." + name.substr(name.rfind(':') + 1));
    holder->KeepAcrossScenes();
}

Ref<PoolableElement> PoolsManager::Pool::RetrieveElement() {
    // The borrower of an element may have destroyed it instead of returning it.
    std::erase(activeElements, nullptr);
    std::erase(inactiveElements, nullptr);

    const Ref<PoolableElement> element = inactiveElements.empty() ? Instantiate() : GetFromInactiveElements();
    activeElements.push_back(element);
    element->Activate();
    element->Subscribe();
    element->OnRetrieved();
    return element;
}

Ref<PoolableElement> PoolsManager::Pool::Instantiate() {
    const Placement waiting{.parent = holder, .prepare = [](Entity& root) { root.SetActive(false); }};
    return Engine::Instantiate(Dice().Pick(elementPrefabs), waiting).Get<PoolableElement>();
}

Ref<PoolableElement> PoolsManager::Pool::GetFromInactiveElements() {
    const Ref<PoolableElement> element = Dice().Pick(inactiveElements);
    std::erase(inactiveElements, element);
    return element;
}

void PoolsManager::Pool::ReturnElement(PoolableElement& element) {
    // Nothing erased means that the element is not on loan from this pool. Stopping here keeps a
    // second return from listing it twice as inactive.
    if (std::erase(activeElements, Ref<PoolableElement>(element)) == 0) {
        return;
    }
    element.Unsubscribe();
    element.OnReturned();
    element.Deactivate();
    element.GetEntity().SetParent(holder, Keep::LocalPose);
    inactiveElements.emplace_back(element);
}

void PoolsManager::Pool::ReturnAllElements() {
    // Loops over a copy, because ReturnElement erases from activeElements.
    for (const Ref<PoolableElement>& element : std::vector(activeElements)) {
        if (element) {
            ReturnElement(*element);
        }
    }
}

void PoolsManager::Pool::DestroyElements() {
    for (auto* elements : {&activeElements, &inactiveElements}) {
        for (const Ref<PoolableElement>& element : std::exchange(*elements, {})) {
            if (element) {
                element->GetEntity().Destroy();
            }
        }
    }
}

}  // namespace KestrumFramework::Pool
