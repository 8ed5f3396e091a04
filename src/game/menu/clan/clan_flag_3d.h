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

/// The flag behind the clan's pages, with the badge of the player's clan.
class ClanFlag3D final : public Component {
public:
    std::shared_ptr<const SquadBadgeContents> squadBadgeContents;
    Ref<MeshRenderer> flagRenderer;
    std::vector<Ref<Entity>> models;

    /// Draws the badge if it is composed of parts (`Icon::Native`). For any other badge, the flag stays as it was.
    void SetFlag(const Icon& icon);
    void Hide();
};

}  // namespace Kestrum::Morvask2::Clan
