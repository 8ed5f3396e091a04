/// Components for development builds and the developer scene. The game itself uses none of them.
#pragma once

#include "engine/ui/forward.h"
#include "game/base/framework/singleton.h"

namespace Engine {
class MeshRenderer;
}

namespace Kestrum::Developer {

/// A banner with the version, which stays across scenes.
class DevlopmentCanvas final : public LastingInstance<DevlopmentCanvas> {
public:
    Ref<Ui::Text> mainTitle;

    void OnCreate() override;
    void OnStart() override;
};

/// Shows a random flag each time Space is released.
class RenderScene final : public Component {
public:
    Ref<MeshRenderer> flagRenderer;

    void OnUpdate() override;
};

}  // namespace Kestrum::Developer
