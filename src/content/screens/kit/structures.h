/// The larger parts of a screen: bars, tabs, lists, windows and notices.
#pragma once

#include "content/screens/kit/controls.h"
#include "game/base/ui/widgets/tab_manager.h"

namespace Content {

/// A row along the top edge, on ink.
Ui::Node TopBar();
/// The first row of a page: a back button, the title (its Ui::Text), then any further children at the right.
Ui::Node TitleBar(const Ui::Node& back, const Words& title);

struct Tab {
    std::string name;  ///< For OpenPanel. The page's entity gets it too, and the button is "<name> Tab".
    Words words;
    Ui::Node page;
    std::string icon;          ///< Beside the words, or in their place.
    Ui::Picture picture = {};  ///< A wide one, in place of both.
};

/// A panel with a bar of tabs above its pages: TabManager. It needs a height, or Grow. Its parts are "Tab bar" and
/// "Pages".
Ui::Node Tabs(const std::vector<Tab>& tabs);
/// The same without a plate, and with the buttons in a column at the left.
Ui::Node SideTabs(const std::vector<Tab>& tabs);
/// For a bar laid out by hand: enters the tab in `manager`, gives its page a PanelAnimator, and answers its button.
Ui::Node TabButton(const Ref<Kestrum::UI::TabManager>& manager, const Tab& tab, Side mark = Side::Bottom);

/// Scrolling containers: Ui::ScrollView. They grow in a row or column. BindContent gives the parent for rows.
Ui::Node ScrollList(const Arrangement& arrangement = {});
Ui::Node ScrollRow(const Arrangement& arrangement = {});
Ui::Node ScrollGrid(const Cells& cells);

/// A row on a plate, at least 72 high: the plate is its Ui::Image.
Ui::Node ListRow(const Arrangement& arrangement = {.gap = Theme::WideGap});
/// A name above a muted detail, growing in its row.
Ui::Node NameAndDetail(const Ui::Node& name, const Ui::Node& detail);

/// What stands in a list's place, centred over it in a Stack. Further children, such as a retry button, go below.
Ui::Node LoadingState(const Words& words = Raw());
Ui::Node EmptyState(const Words& words, std::string icon = "inbox");
Ui::Node FailedState(const Words& words);

inline constexpr float DialogWidth = 520;

/// A card in the middle of a shade that blocks the screen; children go in the card, which is its part "Card". It shows
/// until it is Hidden, Faded or given an animator.
Ui::Node Dialog(float width = DialogWidth);
/// A closed one that its behaviour opens and closes through `field`.
Ui::Node PopupDialog(std::string name, Ref<Ui::Popup>& field, float width = DialogWidth);
/// The first row of a dialog: the title (its Ui::Text), then its children at the right, a CloseButton last.
Ui::Node DialogTitle(const Words& title);

/// Fills in a window's fields and builds its look. See Window.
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

/// One toast: Ui::Text, Ui::Animator, and as Ui::Image the stripe whose colour tells its kind. It comes in when it is
/// made, calls `onShow`, and after a while plays "Player_NotificationEntry_Out", which ends with `onFinish`.
/// Its part "Icon" may be given a sign for the kind.
Ui::Node Toast(std::function<void()> onShow = {}, std::function<void()> onFinish = {});
/// The parent of the toasts, below the top edge.
Ui::Node ToastArea();

}  // namespace Content
