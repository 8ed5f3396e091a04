#pragma once

#include <vector>

#include "engine/scene/template.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "game/match/feed/kill_feed.h"

namespace Kestrum::Morvask2::UI {

/// One row of the kill feed. It stays ten seconds and fades.
class KillFeedUIBinding final : public Component {
public:
    Ref<Ui::Image> KillerFlag;
    Ref<Ui::Image> KilledFlag;
    Ref<Ui::Text> KillerText;  ///< Also carries a message.
    Ref<Ui::Text> KilledText;
    Ref<Ui::Image> WeaponIconImg;
    Ref<Ui::Image> KillTypeImage;  ///< Marks a headshot.
    Ref<Ui::Group> Alpha;

    void Init(const Structures::KillFeed& feed);
};

/// The list of the kill feed, newest on top. When it is full, a new row takes the oldest one's place.
class KillFeedUI final : public Component {
public:
    int numberOfPooledPrefabs = 6;
    Ref<Entity> KillfeedPanel;
    Template KillfeedPrefab;  ///< Its root has a KillFeedUIBinding.

    void SetKillFeed(const Structures::KillFeed& feed);

private:
    std::vector<Ref<KillFeedUIBinding>> pool;
    std::size_t currentPooled = 0;
};

}  // namespace Kestrum::Morvask2::UI
