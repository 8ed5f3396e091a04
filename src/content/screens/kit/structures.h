/// The larger parts of a screen: bars, tabs, lists, windows and notices.
#pragma once

#include "content/screens/kit/controls.h"
#include "game/base/ui/widgets/tab_manager.h"

namespace Content {

/// A dark row along the top edge.
Ui::Node TopBar();
/// The first row of a page: a back button, the title (its Ui::Text), then any further children at the right.
Ui::Node TitleBar(const Ui::Node& back, const Words& title);

struct Tab {
    std::string name;  ///< For OpenPanel. The page's entity gets it too, and the button is "<name> Tab".
    Words words;
    Ui::Node page;
    std::string icon;          ///< Shown beside the words, or instead of them.
    Ui::Picture picture = {};  ///< A wide picture instead of the icon and the words.
};

/// A panel with a bar of tabs above its pages. Binds to TabManager. It needs a Height, or Grow. Its parts are "Tab bar"
/// and "Pages".
Ui::Node Tabs(const std::vector<Tab>& tabs);
/// Like Tabs, but without a plate, and with the buttons in a column at the left.
Ui::Node SideTabs(const std::vector<Tab>& tabs);
/// For a tab bar that you arrange yourself. Adds the tab to `manager` and a PanelAnimator to its page, and returns its
/// button.
Ui::Node TabButton(const Ref<Kestrum::UI::TabManager>& manager, const Tab& tab, Side mark = Side::Bottom);

/// Lists that can be scrolled. They bind to Ui::ScrollView, and grow in a row or column. BindContent binds the parent
/// for the rows.
Ui::Node ScrollList(const Arrangement& arrangement = {});
Ui::Node ScrollRow(const Arrangement& arrangement = {});
Ui::Node ScrollGrid(const Cells& cells);

/// A row on a plate, at least 72 high. Its Ui::Image is the plate.
Ui::Node ListRow(const Arrangement& arrangement = {.gap = Theme::WideGap});
/// A name above a muted detail, growing in its row.
Ui::Node NameAndDetail(const Ui::Node& name, const Ui::Node& detail);

/// The next three cover an empty list, in a Stack with it. Further children, such as a retry button, go below the text.
Ui::Node LoadingState(const Words& words = Raw());
Ui::Node EmptyState(const Words& words, std::string icon = "inbox");
Ui::Node FailedState(const Words& words);

inline constexpr float DialogWidth = 520;

/// A card in the middle of a dark cover that blocks the screen. Children are added to the card, which is the part
/// "Card". The dialog is visible unless it is Hidden, Faded or has an animator.
Ui::Node Dialog(float width = DialogWidth);
/// A dialog that is closed at first. The behaviour opens and closes it through `field`.
Ui::Node PopupDialog(std::string name, Ref<Ui::Popup>& field, float width = DialogWidth);
/// The first row of a dialog. Its Ui::Text is the title. Children go at the right, with a CloseButton last.
Ui::Node DialogTitle(const Words& title);

/// Builds the content of a window and sets the fields of its behaviour. See Window.
Ui::Node DressWindow(const Ui::Node& dialog, Ui::ModalWindow& window, const Words& confirm, const Words& cancel);

/// A closed Ui::ModalWindow, or a class derived from it. Children go between its description and its buttons, which are
/// the parts "Confirm" and "Cancel". Cancel closes it; what confirming does is up to the behaviour.
template <std::derived_from<Ui::ModalWindow> T = Ui::ModalWindow>
Ui::Node Window(const Words& confirm = "confirm", const Words& cancel = "cancel") {
    const Ui::Node dialog = Dialog();
    return DressWindow(dialog, *dialog.Add<T>(), confirm, cancel);
}

/// A closed Ui::Notification at the top of the screen.
Ui::Node NotificationCard(std::string icon = "information");

/// A short message. Binds to Ui::Text and Ui::Animator. Its Ui::Image is a stripe in the colour for the kind of
/// message, and its part "Icon" can show a sign for the kind. The toast appears when it is created and calls `onShow`.
/// After a while it plays "Player_NotificationEntry_Out", and then calls `onFinish`.
Ui::Node Toast(std::function<void()> onShow = {}, std::function<void()> onFinish = {});
/// The parent of the toasts, below the top edge.
Ui::Node ToastArea();

}  // namespace Content
