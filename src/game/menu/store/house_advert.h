#pragma once

#include <vector>

#include "engine/core/signal.h"
#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Ad {

/// The game's own advert, which shows pictures of its equipment on the whole screen. The player gets the reward only at
/// its end.
class HouseAdvert final : public Component {
public:
    static constexpr int LengthSeconds = 15;

    Ref<Entity> screen;
    std::vector<Ref<Entity>> slides;  ///< Each is shown for the same time.
    Ref<Ui::Text> countdownText;

    Signal<> rewarded;
    Signal<> closedEarly;

    void Show();
    void OnClickClose();

private:
    Task<> Play();
    void ShowSlide(std::size_t shown);

    Routine playing;
};

}  // namespace Kestrum::Ad
