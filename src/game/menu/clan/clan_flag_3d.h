#pragma once

#include <memory>
#include <vector>

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"
#include "rules/clan_records.h"

namespace Engine {
class MeshRenderer;
}

namespace Kestrum::Morvask2::Clan {

struct SquadBadgeContents;

/// The flag behind the clan's pages, which bears the player's clan's badge.
class ClanFlag3D final : public Component {
public:
    std::shared_ptr<const SquadBadgeContents> squadBadgeContents;
    Ref<MeshRenderer> flagRenderer;
    std::vector<Ref<Entity>> models;

    /// Only a composed badge can be drawn; a clan's own picture leaves the cloth as it was.
    void SetFlag(const Icon& icon);
    void Hide();
};

}  // namespace Kestrum::Morvask2::Clan
