#pragma once

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Audio {

/// Destroys its entity after a delay: the length of the longest clip in the audio sources on the entity and its
/// children.
class SFXAutoDestroy final : public Component {
public:
    void OnStart() override;
};

}  // namespace Kestrum::Morvask2::Audio
