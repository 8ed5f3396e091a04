/*
 * Fills the row of an invitation and passes the player's answer to the menu by room id, so the row
 * itself never changes the list.
 */
#include "game/menu/shell/inbox_operation_roster.h"

#include "engine/ui/text.h"
#include "game/base/localization/localization_system.h"
#include "game/menu/shell/main_manager.h"

namespace Kestrum::Morvask2::GameManagement {

// Must run before Accept or Reject, because both need the id and the menu stored here.
void InboxOperationRoster::Setup(const OperationInviteData& invitation, MainManager& menu) {
    operationId = invitation.opId;
    mainManager = menu;
    Title->SetLiteral(LocalizationSystem::GetLocalisedValue("OpInviteTitle") + " (" + operationId + ")");
    Username->SetLiteral(invitation.sender);
}

void InboxOperationRoster::Accept() {
    mainManager->AcceptOperationInvite(operationId);
}

void InboxOperationRoster::Reject() {
    mainManager->RejectOperationInvite(operationId);
}

}  // namespace Kestrum::Morvask2::GameManagement
