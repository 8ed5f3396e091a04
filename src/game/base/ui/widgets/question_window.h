#pragma once

#include <functional>
#include <string_view>

#include "engine/ui/widgets/modal_window.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::GameManagement {

/// A window that several flows of the menu take turns at. Each call opens it and drops the actions that its buttons had
/// before. Titles are localisation keys; a text is shown as it stands, so it may be a player's own.
class QuestionWindow final : public Ui::ModalWindow {
public:
    using Action = std::function<void()>;

    /// Cancelling closes the window. Confirming leaves it open, for ShowProgress or Dismiss.
    void Ask(std::string_view titleKey, std::string_view text, Action confirmed, Action cancelled = {});
    /// Only the cancel button, which closes it.
    void ShowFailure(std::string_view titleKey, std::string_view text, Action closed = {});
    /// The progress icon in place of the buttons, under the words that it has or under new ones.
    void ShowProgress();
    void ShowProgress(std::string_view titleKey, std::string_view text);
    void Dismiss();

private:
    void SetWords(std::string_view titleKey, std::string_view text);
    void Offer(bool confirm, bool cancel);
    void OnCancel(Action cancelled);
};

}  // namespace Kestrum::Morvask2::GameManagement
