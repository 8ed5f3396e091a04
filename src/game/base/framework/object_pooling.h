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
    /// The scene's pool; empty if it has none.
    static Ref<ObjectPoolingBase> Instance();

    /// The pool's next object, placed and active. Empty for an unknown name.
    virtual Ref<Entity> Instantiate(std::string_view poolName, Vec3 position, Quat rotation) = 0;
};

/// A scene's rings of reusable objects, such as bullet holes. A ring hands out its oldest object, in use or not.
class ObjectPooling final : public ObjectPoolingBase {
public:
    struct PreRegister {
        std::string Name;
        Template Prefab;
        int Lenght = 1;
    };

    std::vector<PreRegister> pooledPrefabs;

    void OnCreate() override;

    /// A ring holds at least one object. The first ring of a name stays.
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
