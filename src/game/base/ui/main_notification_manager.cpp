/*
 * Opens the overlay's notices and prepares its window. Everything shares one canvas, so each
 * method that shows something switches the canvas on first. The window is filled in by its
 * callers, which is why ResetWindowNotification has to remove whatever the previous one left
 * behind.
 */
#include "game/base/ui/main_notification_manager.h"

#include "engine/ui/ui.h"
#include "game/base/localization/localization_system.h"

namespace Kestrum::UI {

void MainNotificationManager::OnCreate() {
    BecomeLastingInstance();
}

void MainNotificationManager::SendNotification(std::string_view msg, NotficationType type) {
    m_canvasRender.SetActive(true);
    if (type == NotficationType::Popup) {
        Popup->description->SetText(msg);
        Popup->Open();
    }
}

void MainNotificationManager::SendOperationNotification(std::string_view sender) {
    m_canvasRender.SetActive(true);
    OperationNotification->title->SetText(LocalizationSystem::GetLocalisedValue("newOpInviteTitle"));
    // The sentence contains the sender's name, so it is set as literal text and markup in a name
    // has no effect.
    OperationNotification->description->SetLiteral(LocalizationSystem::SentenceAbout(sender, "OpInviteInfo"));
    OperationNotification->Open();
}

void MainNotificationManager::PreShowWindowNotification() {
    m_canvasRender.SetActive(true);
    WindowNotification->GetEntity().SetActive(true);
}

void MainNotificationManager::ResetWindowNotification() {
    WindowNotification->title->SetText("");
    WindowNotification->description->SetText("");
    for (const Ref<Ui::Button>& button : {WindowNotification->confirmButton, WindowNotification->cancelButton}) {
        // Without this, a press would also run the action of whoever used the window before.
        button->onClick.Clear();
        button->GetEntity().SetActive(false);
    }
    WindowNotification->progressIcon->SetActive(false);
}

void MainNotificationManager::CloseWindowNotification() {
    WindowNotification->Close();
    WindowNotification->GetEntity().SetActive(false);
    CloseCanvasRequest();
}

void MainNotificationManager::CloseCanvasRequest() {
    m_canvasRender.SetActive(false);
}

}  // namespace Kestrum::UI
