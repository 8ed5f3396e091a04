#pragma once

#include <memory>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "rules/clan_records.h"

namespace Kestrum::Morvask2::Clan {

struct SquadBadgeContents;

/// Draws a clan's badge. It shows its loading face until it is given one. An index outside the lists draws the first
/// entry.
class SquadBadgeUI final : public Component {
public:
    std::shared_ptr<const SquadBadgeContents> squadBadgeContents;
    Ref<Ui::Image> FrameBackground;
    Ref<Ui::Image> Background;  ///< Never tinted: the badge's background colour goes to the frame's fill.
    Ref<Ui::Image> Frame;
    Ref<Ui::Image> Amblem;
    Ref<Entity> LoadingPanel;
    Ref<Entity> NativeIconPanel;

    void SetAll(const Native& badge);
    /// Draws the composed part, whatever the icon's type.
    void SetAll(const Icon& icon) { SetAll(icon.Native); }
    void SetFrame(int index);
    void SetBackground(int index);
    /// Back to the loading face.
    void ResetData();
};

}  // namespace Kestrum::Morvask2::Clan
