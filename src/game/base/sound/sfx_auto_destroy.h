#pragma once

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Audio {

/// Destroys its entity once the longest clip of the audio sources at and below it has had time to play.
class SFXAutoDestroy final : public Component {
public:
    void OnStart() override;
};

}  // namespace Kestrum::Morvask2::Audio
