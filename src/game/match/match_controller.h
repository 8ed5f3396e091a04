#pragma once

#include "game/framework/singleton.h"
#include "game/match/match_host.h"

namespace Kestrum::Morvask2::GameManagement {

/// What the controllers of both modes do alike: announce the scene, leave it, and hand over when the link is lost.
/// `MatchController::Instance()->LeaveGame()` leaves a match of either mode.
class MatchController : public MatchHost {
public:
    /// Empty outside a match.
    static Ref<MatchController> Instance() { return SceneInstance<MatchController>(); }

    /// Leaves the room for the main menu.
    void LeaveGame() override;
    /// From LeaveGame on: the room's objects now vanish on purpose.
    bool IsLeaving() const { return leaving; }

    void OnCreate() override;
    void OnDisable() override;

private:
    void LoadingMainMenuScene();

    bool leaving = false;
};

}  // namespace Kestrum::Morvask2::GameManagement
