#pragma once

#include "engine/scene/app.h"
#include "game/framework/engine.h"

namespace Kestrum {

/// The base of a component that a scene builds and that then lasts across scenes. Unlike a Singleton it is never made
/// on demand.
template <class T>
class LastingInstance : public Component {
public:
    /// Empty until one has been created, and again once that one is destroyed.
    static Ref<T> Instance() { return Shared<Slot>().instance; }

protected:
    /// For OnCreate. The first one becomes the instance; a later one destroys its entity and answers false.
    bool BecomeLastingInstance() {
        if (Instance()) {
            GetEntity().Destroy();
            return false;
        }
        Shared<Slot>().instance = static_cast<T*>(this);
        GetEntity().KeepAcrossScenes();
        return true;
    }

private:
    struct Slot {
        Ref<T> instance;
    };
};

}  // namespace Kestrum
