#pragma once

#include <functional>
#include <string_view>

#include "engine/ui/widgets/modal_window.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::GameManagement {

/// A window that several parts of the menu share. Each call opens it and removes the earlier actions of its buttons.
/// Titles are localisation keys. The text is shown literally, so it may come from a player.
class QuestionWindow final : public Ui::ModalWindow {
public:
    using Action = std::function<void()>;

    /// Asks a question. Cancelling closes the window; confirming leaves it open, for ShowProgress or Dismiss.
    void Ask(std::string_view titleKey, std::string_view text, Action confirmed, Action cancelled = {});
    /// Shows only a button that closes the window.
    void ShowFailure(std::string_view titleKey, std::string_view text, Action closed = {});
    /// Shows a progress icon instead of the buttons. Without arguments, the title and the text stay.
    void ShowProgress();
    void ShowProgress(std::string_view titleKey, std::string_view text);
    void Dismiss();

private:
    void SetWords(std::string_view titleKey, std::string_view text);
    void Offer(bool confirm, bool cancel);
    void OnCancel(Action cancelled);
};

}  // namespace Kestrum::Morvask2::GameManagement
