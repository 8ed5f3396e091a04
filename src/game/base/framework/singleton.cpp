/*
 * Looks up or makes the one instance behind a slot. FindOrCreate tries the remembered instance,
 * then the components already in the scene, and last a new entity that is kept across scenes. It
 * knows the type just through the two callbacks, which test for it and add it.
 */
#include "game/base/framework/singleton.h"

#include <cstdlib>
#include <memory>

#include <cxxabi.h>

#include "engine/core/log.h"
#include "engine/core/text.h"

namespace Kestrum {
namespace {

/// "Kestrum.Morvask2.UserData"
std::string FullName(const std::type_info& type) {
    // __cxa_demangle allocates with malloc, hence std::free. It returns null on failure, and the
    // raw type name is used then.
    const std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr),
                                                           &std::free);
    return ReplaceAll(name ? name.get() : type.name(), "::", ".");
}

}  // namespace

Component* InstanceSlot::FindOrCreate(const std::type_info& type, bool (*isOne)(const Component&),
                                      Component& (*addTo)(Entity&)) {
    if (instance) {
        return instance.Get();
    }
    // An empty instance with wasFilled set was there once and has been destroyed, so it is not
    // made anew.
    if (wasFilled || App::Current().IsQuitting()) {
        Log::Warning(
            "[Singleton] Instance '{}' already destroyed on application quit. Won't create again - returning null.",
            FullName(type));
        return nullptr;
    }
    wasFilled = true;

    std::vector<Ref<Component>> placed = FindComponents<Component>();
    std::erase_if(placed, [&](const Ref<Component>& component) { return !isOne(*component); });
    if (placed.size() > 1) {
        Log::Error(
            "[Singleton] Something went really wrong - there should never be more than 1 singleton! Reopening the "
            "scene might fix it.");
    } else if (placed.size() == 1) {
        Log::Info("[Singleton] Using instance already created: {}", placed.front()->GetEntity().Name());
    }
    // If several were found, the first is used in spite of the error above.
    if (!placed.empty()) {
        instance = placed.front();
        return instance.Get();
    }

    // The entity is activated last, because that runs the component's hooks, which may already ask for the instance.
    Entity& entity = CreateEntity("(singleton) " + FullName(type)).SetActive(false);
    entity.KeepAcrossScenes();
    instance = addTo(entity);
    entity.SetActive(true);
    return instance.Get();
}

}  // namespace Kestrum
