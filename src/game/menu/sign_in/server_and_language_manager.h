#pragma once

#include <vector>

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2 {

namespace Options {
class SystemConfigMobile;
}

/// The sign-in scene's choice of language and region. It sits on its own panel, so it starts when that first opens.
class ServerAndLanguageManager final : public Component {
public:
    Ref<Options::SystemConfigMobile> systemConfigMobile;
    // The mark of each button, by language and by region.
    std::vector<Ref<Entity>> languageButtons;
    std::vector<Ref<Entity>> serverButtons;

    void OnStart() override;

    void OpenRegionAndLanguagePanel();
    /// Opens it, and waits until the player has closed it.
    Future<> Ask();
    void OnClickLanguageButton(int index);
    /// It holds from the next connection to the relay.
    void OnClickRegionButton(int index);
    void OnClickContinue();

private:
    Promise<> closed;
};

}  // namespace Kestrum::Morvask2
