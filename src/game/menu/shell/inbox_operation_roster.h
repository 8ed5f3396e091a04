/*
 * Declares a row that keeps its own copy of the room id and a reference to the menu, so that it
 * can answer after the invitation passed to Setup is gone.
 */
#pragma once

#include <string>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "game/services/record/other_players.h"

namespace Kestrum::Morvask2::GameManagement {

class MainManager;

/// The row of one invitation into a room.
class InboxOperationRoster final : public Component {
public:
    Ref<Ui::Text> Title;
    Ref<Ui::Text> Username;

    void Setup(const OperationInviteData& invitation, MainManager& menu);
    void Accept();
    void Reject();

private:
    std::string operationId;
    Ref<MainManager> mainManager;
};

}  // namespace Kestrum::Morvask2::GameManagement
