#pragma once

#include <vector>

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2 {

namespace Options {
class SystemConfigMobile;
}

/// The sign-in scene's choice of language and region. It is on its own panel, so OnStart runs when the panel first
/// opens.
class ServerAndLanguageManager final : public Component {
public:
    Ref<Options::SystemConfigMobile> systemConfigMobile;
    // The highlights of the buttons, by language and by region.
    std::vector<Ref<Entity>> languageButtons;
    std::vector<Ref<Entity>> serverButtons;

    void OnStart() override;

    void OpenRegionAndLanguagePanel();
    /// Opens the panel, and waits until the player has closed it.
    Future<> Ask();
    void OnClickLanguageButton(int index);
    /// Chooses a region. It takes effect with the next connection to the relay.
    void OnClickRegionButton(int index);
    void OnClickContinue();

private:
    Promise<> closed;
};

}  // namespace Kestrum::Morvask2
