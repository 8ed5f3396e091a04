#pragma once

#include <memory>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "rules/clan_records.h"

namespace Kestrum::Morvask2::Clan {

struct SquadBadgeContents;

/// Draws a clan's badge, or a loading icon until SetAll is called. An index outside the lists draws the first entry.
class SquadBadgeUI final : public Component {
public:
    std::shared_ptr<const SquadBadgeContents> squadBadgeContents;
    Ref<Ui::Image> FrameBackground;
    Ref<Ui::Image> Background;  ///< Never tinted. The badge's background colour tints FrameBackground instead.
    Ref<Ui::Image> Frame;
    Ref<Ui::Image> Amblem;
    Ref<Entity> LoadingPanel;
    Ref<Entity> NativeIconPanel;

    void SetAll(const Native& badge);
    /// Draws `icon.Native`, even if the clan uses another badge.
    void SetAll(const Icon& icon) { SetAll(icon.Native); }
    void SetFrame(int index);
    void SetBackground(int index);
    /// Shows the loading icon again.
    void ResetData();
};

}  // namespace Kestrum::Morvask2::Clan
