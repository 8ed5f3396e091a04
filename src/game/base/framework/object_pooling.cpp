/*
 * Keeps named sets of ready-made copies and hands them out in rotation. OnCreate registers the
 * configured prefabs, RegisterObject fills a pool with inactive copies, and Instantiate moves the
 * next one into place and wakes it. Nothing is handed back: a copy is simply taken again when its
 * turn comes.
 */
#include "game/base/framework/object_pooling.h"

#include <algorithm>

#include "engine/core/log.h"
#include "engine/scene/app.h"

namespace Kestrum {

Ref<ObjectPoolingBase> ObjectPoolingBase::Instance() {
    struct Found {
        Ref<ObjectPoolingBase> pool;
    };
    Ref<ObjectPoolingBase>& pool = Shared<Found>().pool;
    // The reference is empty again once the component is destroyed, so a later scene's pool is
    // then searched for.
    if (!pool) {
        pool = FindComponent<ObjectPoolingBase>();
    }
    return pool;
}

void ObjectPooling::OnCreate() {
    for (const PreRegister& entry : pooledPrefabs) {
        RegisterObject(entry.Name, entry.Prefab, entry.Lenght);
    }
}

void ObjectPooling::RegisterObject(const std::string& poolName, const Template& prefab, int count) {
    if (!prefab) {
        Log::Warning("Can't pooled the prefab for: {} because the prefab has not been assigned.", poolName);
        return;
    }
    const auto [entry, isNew] = pools.try_emplace(poolName, PoolObject{.Prefab = prefab});
    if (!isNew) {
        Log::Error("There is already a pool named {}.", poolName);
        return;
    }
    // One copy is the minimum because Instantiate indexes the list and divides by its size.
    for (int made = 0; made < std::max(count, 1); ++made) {
        entry->second.PoolList.emplace_back(MakeIdleCopy(prefab));
    }
}

Ref<Entity> ObjectPooling::Instantiate(std::string_view poolName, Vec3 position, Quat rotation) {
    const auto entry = pools.find(poolName);
    if (entry == pools.end()) {
        Log::Error("Object {} has not been register for pooling.", poolName);
        return nullptr;
    }
    PoolObject& pool = entry->second;
    Ref<Entity>& slot = pool.PoolList[pool.CurrentPool];
    // With three copies the index runs 0, 1, 2, 0, so the fourth call takes the first copy again.
    pool.CurrentPool = (pool.CurrentPool + 1) % pool.PoolList.size();
    // A user may have destroyed the copy. The new one takes the same slot, which keeps the pool's
    // size and order.
    if (!slot || slot->IsDoomed()) {
        slot = MakeIdleCopy(pool.Prefab);
    }
    // The object may still be in use. It is deactivated first, because its sound and dust start only on activation.
    return slot->SetActive(false).SetPose(position, rotation).SetActive(true);
}

Entity& ObjectPooling::MakeIdleCopy(const Template& prefab) {
    return Engine::Instantiate(prefab, {.parent = GetEntity(), .prepare = [](Entity& copy) { copy.SetActive(false); }});
}

}  // namespace Kestrum
