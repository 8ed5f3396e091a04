#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/template.h"
#include "game/base/framework/engine.h"

namespace Kestrum {

class ObjectPoolingBase : public Component {
public:
    /// Returns the scene's instance, or empty if there is none.
    static Ref<ObjectPoolingBase> Instance();

    /// Places and activates the pool's next object. Returns empty for an unknown name.
    virtual Ref<Entity> Instantiate(std::string_view poolName, Vec3 position, Quat rotation) = 0;
};

/// A scene's pools of reusable objects, such as bullet holes. A pool hands out its oldest object, even if it is in use.
class ObjectPooling final : public ObjectPoolingBase {
public:
    struct PreRegister {
        std::string Name;
        Template Prefab;
        int Lenght = 1;
    };

    std::vector<PreRegister> pooledPrefabs;

    void OnCreate() override;

    /// Adds a pool of `count` objects, at least one. Does nothing if the name is taken.
    void RegisterObject(const std::string& poolName, const Template& prefab, int count);
    Ref<Entity> Instantiate(std::string_view poolName, Vec3 position, Quat rotation) override;

private:
    struct PoolObject {
        Template Prefab;
        std::vector<Ref<Entity>> PoolList;
        std::size_t CurrentPool = 0;
    };

    Entity& MakeIdleCopy(const Template& prefab);

    std::map<std::string, PoolObject, std::less<>> pools;
};

}  // namespace Kestrum
