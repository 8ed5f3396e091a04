#pragma once

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2 {

/// Runs the first scene: asks for the storage permission, starts the services that everything else needs, and opens the
/// sign-in scene.
class PreGameManager final : public Component {
public:
    static constexpr double TitleSeconds = 5;

    Ref<Ui::Group> permissionCanvas;
    Ref<Ui::Text> perInfoTitle;
    Ref<Ui::Text> perInfoText;
    Ref<Ui::Text> perButtonText;
    Ref<Ui::Button> perButton;

    void OnStart() override;

private:
    void ShowPermissionWindow();
    void RequestPermission();
    void CompleteStart();
    Task<> LeaveTitle();

    bool startingGame = false;
};

}  // namespace Kestrum::Morvask2
