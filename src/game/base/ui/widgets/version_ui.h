#pragma once

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::UI {

/// Shows the game's version in the Text on its entity.
class VersionUI final : public Component {
public:
    void OnStart() override;
};

}  // namespace Kestrum::UI
