/*
 * Uses one modal window in turn for a question, a failure and a wait. Each use sets the words,
 * lets Offer reset the buttons, and only then adds listeners, because Offer clears them. The
 * window may already be open, so one use can follow another without closing it.
 */
#include "game/base/ui/widgets/question_window.h"

#include "engine/ui/system.h"
#include "engine/ui/text.h"
#include "engine/ui/widgets/button.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/stray_taps.h"

namespace Kestrum::Morvask2::GameManagement {

void QuestionWindow::Ask(std::string_view titleKey, std::string_view text, Action confirmed, Action cancelled) {
    SetWords(titleKey, text);
    Offer(true, true);
    // Confirming does not dismiss the window here. The action has to do that, or go on to
    // ShowProgress or ShowFailure.
    confirmButton->onClick.Add(this, std::move(confirmed));
    OnCancel(std::move(cancelled));
}

void QuestionWindow::ShowFailure(std::string_view titleKey, std::string_view text, Action closed) {
    SetWords(titleKey, text);
    Offer(false, true);
    OnCancel(std::move(closed));
}

// Keeps the present words and takes both buttons away, so the code that waits must end this state.
void QuestionWindow::ShowProgress() {
    Offer(false, false);
}

void QuestionWindow::ShowProgress(std::string_view titleKey, std::string_view text) {
    SetWords(titleKey, text);
    ShowProgress();
}

void QuestionWindow::Dismiss() {
    confirmButton->onClick.Clear();
    cancelButton->onClick.Clear();
    Close();
}

void QuestionWindow::SetWords(std::string_view titleKey, std::string_view text) {
    title->SetText(LocalizationSystem::GetLocalisedValue(titleKey));
    description->SetLiteral(text);
    // An empty text hides the description, and the next text that is not empty brings it back.
    description->GetEntity().SetActive(!text.empty());
}

void QuestionWindow::Offer(bool confirm, bool cancel) {
    confirmButton->onClick.Clear();
    cancelButton->onClick.Clear();
    confirmButton->GetEntity().SetActive(confirm);
    cancelButton->GetEntity().SetActive(cancel);
    // Without a question there is nothing to cancel, so the button then says "OK".
    const Ref<Ui::Text> cancelLabel = cancelButton->GetEntity().GetInChildren<Ui::Text>(Inactive::Include);
    cancelLabel->SetText(LocalizationSystem::GetLocalisedValue(confirm ? "cancel" : "authOk"));
    progressIcon->SetActive(!confirm && !cancel);
    // A tap that was meant for something else must not hit a new button, which may confirm a payment.
    if ((confirm || cancel) && (IsOpen() || !Ui::System::Current().WasClicked())) {
        Kestrum::UI::KeepFromStrayTaps((confirm ? confirmButton : cancelButton)->GetEntity());
    }
    // Opening comes last, because the check for stray taps needs to know whether the window was
    // already open.
    if (!IsOpen()) {
        Open();
    }
}

void QuestionWindow::OnCancel(Action cancelled) {
    cancelButton->onClick.Add(this, [this, cancelled = std::move(cancelled)] {
        // Dismissing first lets the action show this window again. In the other order, the window
        // would close on the new content.
        Dismiss();
        if (cancelled) {
            cancelled();
        }
    });
}

}  // namespace Kestrum::Morvask2::GameManagement
