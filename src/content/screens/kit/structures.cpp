/*
 * Assembles the larger parts of a screen from rows, columns and stacks, and connects them to
 * behaviours such as TabManager, ScrollView, Popup and Animator. Both kinds of tabs go through
 * AddTabs and TabButton, and the three scrolling lists share Scrolling. Where a part wraps its
 * content, the returned node has its slot set to the inner part, so children added later land
 * there and not in the frame. Tabs and animator states are found by name, so the strings have to
 * agree wherever they are used.
 */
#include "content/screens/kit/structures.h"

#include "content/screens/kit/displays.h"

namespace Content {

using Kestrum::UI::TabManager;
using Ui::Property;

namespace {

constexpr float StripeWidth = 4;
// Notices lie on the menu's top bar, between the player's name and the balances, where no page has anything.
constexpr Vec2 NoticeSize{400, 64};  ///< A notice grows with its text.
// Passed to Anchor with At::Top: x keeps its sign there, so -132 moves the notice left of the
// middle, while y is an inset down from the top edge.
constexpr Vec2 NoticePlace{-132, Theme::Gap};
// Shared by the buttons and by the bar of Tabs, so that both have the same height.
constexpr float TabHeight = 64;

// A picture replaces everything else and gets narrower padding. Otherwise the icon and the words
// are each added only if they are set, so a tab with an icon alone has no empty label beside it.
Ui::Node TabCaption(const Tab& tab, Color color, Align justify) {
    Ui::Node row = Row({.gap = Theme::WideGap, .padding = Ui::Edges(Theme::WideGap, 0), .justify = justify});
    if (tab.picture) {
        return row.Padding(Ui::Edges(4, 0)).Children(PictureBox(tab.picture).Tint(color).Height(32).Grow());
    }
    if (!tab.icon.empty()) {
        row.Children(Icon(tab.icon, Theme::HeadingText).Tint(color));
    }
    if (tab.words.text.empty()) {
        return row;
    }
    const Ui::Node label = Label(tab.words).Strong().Capitals().Tint(color).Aligned(Align::Stretch);
    return row.Children(justify == Align::Center ? label.Centered() : label);
}

// Puts one TabManager on the root and registers the tabs in the order given. Buttons in a bar with
// marks at the bottom grow to share its width; in a side column they do not. The pages take the
// space that the bar leaves.
Ui::Node AddTabs(const Ui::Node& root, const Ui::Node& bar, const Ui::Node& pages, const std::vector<Tab>& tabs,
                 Side mark) {
    const Ref<TabManager> manager = root.Add<TabManager>();
    for (const Tab& tab : tabs) {
        const Ui::Node button = TabButton(manager, tab, mark);
        bar.Children(mark == Side::Bottom ? button.Grow() : button);
        pages.Children(tab.page);
    }
    return root.Named("Tabs").Children(bar.Named("Tab bar"), pages.Named("Pages").Grow());
}

Ui::Node Scrolling(const Ui::Node& content, bool horizontal) {
    const Ui::Node window = Ui::Node("List").Clipped().Grow();
    const Ref<Ui::ScrollView> view = window.Add<Ui::ScrollView>();
    view->horizontal = horizontal;
    view->SetColor(Theme::Muted.WithAlpha(0.5f));
    // The content floats, so the window does not limit its length, and it is docked to the edge
    // where scrolling starts. Dock sets the pivot on one axis only; Pivot then settles both.
    content.Named("Content")
        .Floating()
        .Dock(horizontal ? Side::Left : Side::Top)
        .Pivot(At::TopLeft)
        .Bind(view->content);
    // The scroll bar is beside the rows. In a column it is outside the list's own area, so that the rows line up with
    // what is above them.
    if (!horizontal) {
        window.Margin({0, 0, -Theme::Gap, 0});
    }
    // The right margin takes back what the window gained: -Gap and +Gap cancel out, so the rows
    // keep their width and the bar gets the strip between. In a row the strip is below the content
    // instead.
    window.Children(content.Margin(horizontal ? Ui::Edges(0, 0, 0, Theme::Gap) : Ui::Edges(0, 0, Theme::Gap, 0)));
    return window.WithSlot(content);
}

// The common layout of the loading, empty and failed states. The width limit makes a long message
// wrap instead of running across a wide list.
Ui::Node ListState(std::string name, const Ui::Node& sign, const Words& words) {
    constexpr float WidestText = 480;
    const Ui::Node text = Paragraph(words).Centered().MaxWidth(WidestText);
    return Column({.gap = Theme::WideGap, .align = Align::Center, .justify = Align::Center}, sign, text)
        .Named(std::move(name));
}

// Floats, so it takes no room from its siblings. Only the thickness is set here: the width for a
// left or right stripe, the height for a top or bottom one.
Ui::Node Stripe(Color color, Side side) {
    const Ui::Node stripe = Block(color).Named("Stripe").Floating().Dock(side);
    return side == Side::Left || side == Side::Right ? stripe.Width(StripeWidth) : stripe.Height(StripeWidth);
}

}  // namespace

// Uses the ink colour with the alpha of a panel. Radius(0) removes the rounded corners that a new
// plate starts with.
Ui::Node TopBar() {
    return Row({.gap = Theme::WideGap, .padding = Ui::Edges(Theme::Margin, 0)})
        .Named("Top bar")
        .Dock(Side::Top)
        .Height(Theme::TopBarHeight)
        .Background(Theme::Ink.WithAlpha(Theme::Panel.a))
        .Radius(0)
        .Blocking();
}

// The title grows, which pushes children that are added later to the right end.
Ui::Node TitleBar(const Ui::Node& back, const Words& title) {
    return Row({.gap = Theme::WideGap}, back, Label(title).Title().Grow())
        .Named("Title bar")
        .Height(Theme::ControlHeight);
}

// Stacks two captions, a muted one and a lit one with the stripe, and fades between them instead
// of recolouring one. The lit caption starts at alpha 0, so the tab looks unselected until the
// manager plays its state.
Ui::Node TabButton(const Ref<TabManager>& manager, const Tab& tab, Side mark) {
    const Align justify = mark == Side::Bottom ? Align::Center : Align::Start;
    const Ui::Node idle = TabCaption(tab, Theme::Muted, justify);
    const Ui::Node lit = TabCaption(tab, Theme::Text, justify).Children(Stripe(Theme::Accent, mark)).Alpha(0);
    const Ui::Node button = Stack(idle, lit).Named(tab.name + " Tab").Height(TabHeight);
    // Tabs in a side column get plates of their own. Those in a bottom-marked bar have none and
    // show what is behind them.
    if (mark != Side::Bottom) {
        button.Background(Theme::Panel).Border(Theme::Line);
        lit.Background(Lerp(Theme::Raised, Theme::Accent, 0.2f)).FadeTo(Theme::Raised, true).Border(Theme::Line);
    }
    // The two captions always end at opposite alphas: 1 gives lit 1 and idle 0, and 0 gives lit 0
    // and idle 1. The states are named by TabManager's constants because the manager plays them.
    const auto lighting = [&](std::string_view name, float alpha) {
        const Ui::Track fade{.to = alpha, .seconds = Theme::FadeSeconds, .target = lit.GetEntity()};
        const Ui::Track opposite{.to = 1 - alpha, .seconds = Theme::FadeSeconds, .target = idle.GetEntity()};
        return Ui::AnimatorState{.name = std::string(name), .tracks = {fade, opposite}};
    };
    button.State(lighting(TabManager::buttonPressed, 1)).State(lighting(TabManager::buttonFadeNormal, 0));
    // The page is registered under the same name that the click passes to OpenPanel, so the two
    // must stay equal.
    manager->panels.push_back({tab.name, tab.page.Named(tab.name).PanelAnimator().GetEntity(), button.GetEntity()});
    return button.Sound(SoundType::Tab).OnClick(manager, &TabManager::OpenPanel, tab.name);
}

// The panel has no padding, so the bar reaches its edges; the pages bring their own. The line
// floats, so it takes no share of the width from the buttons.
Ui::Node Tabs(const std::vector<Tab>& tabs) {
    const Ui::Node bar =
        Row({.gap = 0}, Block(Theme::Line).Height(Theme::Border).Floating().Dock(Side::Bottom)).Height(TabHeight);
    const Ui::Node pages = Stack().Padding({Theme::Margin, Theme::WideGap});
    return AddTabs(Panel({.gap = 0, .padding = 0}), bar, pages, tabs, Side::Bottom);
}

Ui::Node SideTabs(const std::vector<Tab>& tabs) {
    constexpr float BarWidth = 248;
    return AddTabs(Row({.gap = Theme::WideGap, .align = Align::Stretch}), Column().Width(BarWidth), Stack(), tabs,
                   Side::Left);
}

Ui::Node ScrollList(const Arrangement& arrangement) {
    return Scrolling(Column(arrangement), false);
}

Ui::Node ScrollRow(const Arrangement& arrangement) {
    return Scrolling(Row(arrangement), true);
}

Ui::Node ScrollGrid(const Cells& cells) {
    return Scrolling(Grid(cells), false);
}

// A padding given in the arrangement wins over the default of WideGap by Gap. The height is a
// minimum, so taller content stretches the row.
Ui::Node ListRow(const Arrangement& arrangement) {
    constexpr float Lowest = 72;
    return Row(arrangement)
        .Padding(arrangement.padding.value_or(Ui::Edges(Theme::WideGap, Theme::Gap)))
        .Background(Theme::Panel)
        .Border(Theme::Line)
        .MinHeight(Lowest);
}

// Restyles the nodes it is given, so both need a text, and a font size or tint set on them earlier
// may be overwritten.
Ui::Node NameAndDetail(const Ui::Node& name, const Ui::Node& detail) {
    return Column({.gap = 2}, name.Strong().FontSize(Theme::HeadingText), detail.Caption()).Grow();
}

Ui::Node LoadingState(const Words& words) {
    return ListState("Loading", Spinner(), words);
}

Ui::Node EmptyState(const Words& words, std::string icon) {
    return ListState("Empty", Icon(std::move(icon), Theme::ControlHeight).Tint(Theme::Muted.WithAlpha(0.6f)), words);
}

Ui::Node FailedState(const Words& words) {
    return ListState("Failed", Icon("alert", Theme::ControlHeight).Tint(Theme::Negative), words);
}

// Returns the cover, so hiding or animating the dialog affects the whole screen layer. Children
// and Padding go to the card through the slot, and WithMain makes the card's plate the dialog's
// image. Background still paints the cover, because it works on the node's own entity.
Ui::Node Dialog(float width) {
    const Ui::Node card = Panel({.gap = Theme::WideGap}, Stripe(Theme::Accent, Side::Top)).Named("Card");
    card.Background(Theme::Raised).FadeTo(Theme::Panel.WithAlpha(1)).Anchor(At::Center).Width(width);
    return Block(Theme::Shade)
        .Named("Dialog")
        .Floating()
        .Blocking()
        .Children(card)
        .WithSlot(card)
        .WithMain(card.Get<Ui::Image>());
}

// Overwrites `field` with the popup, which sits on the cover. The new name also goes to the cover,
// and the card is still found as "Card".
Ui::Node PopupDialog(std::string name, Ref<Ui::Popup>& field, float width) {
    const Ui::Node dialog = Dialog(width).Named(std::move(name));
    field = dialog.Add<Ui::Popup>();
    return dialog.PopupAnimator();
}

Ui::Node DialogTitle(const Words& title) {
    return Row({.gap = Theme::WideGap}, Label(title).Title().Grow());
}

// Fills the card from top to bottom and only then moves the slot to the empty "Extras" column.
// Callers must therefore add children to the returned node: those added to `dialog` would go below
// the buttons. Confirm gets no click handler here, while Cancel and Escape close the window.
Ui::Node DressWindow(const Ui::Node& dialog, Ui::ModalWindow& window, const Words& confirm, const Words& cancel) {
    const Ref<Ui::ModalWindow> owner = window;
    const Ui::Node extras = Column().Named("Extras");
    dialog.Children(
        Value().Title().Bind(window.title), Paragraph(Raw()).Bind(window.description), extras,
        Row({.gap = Theme::WideGap, .justify = Align::Center},
            Button(cancel)
                .Named("Cancel")
                .Grow()
                .Sound(SoundType::Negative)
                .Shortcut(Key::Escape)
                .Bind(window.cancelButton)
                .OnClick(owner, &Ui::ModalWindow::Close),
            Button(confirm).Named("Confirm").Primary().Grow().Sound(SoundType::MainSelect).Bind(window.confirmButton),
            Spinner().Named("Progress").Hidden().Bind(window.progressIcon))
            .Height(Theme::ControlHeight));
    return dialog.Named("Window").PopupAnimator().WithSlot(extras);
}

Ui::Node NotificationCard(std::string icon) {
    const Ui::Node card =
        Row({.gap = Theme::WideGap, .padding = Ui::Edges(Theme::Margin, Theme::Gap)}).Named("Notification");
    // Added before the children, because the title and description are bound to its fields.
    const Ref<Ui::Notification> notification = card.Add<Ui::Notification>();
    card.Children(Stripe(Theme::Accent, Side::Left), Icon(std::move(icon)).Tint(Theme::Accent),
                  Column({.gap = 2}, Value().Strong().Capitals().Bind(notification->title),
                         Value().Wrapped().Bind(notification->description))
                      .Grow());
    return card.Background(Theme::Raised)
        .Border(Theme::Line)
        .Width(NoticeSize.x)
        .MinHeight(NoticeSize.y)
        .Anchor(At::Top, NoticePlace)
        .PopupAnimator();
}

// Runs by itself in two states. "Show" fades the toast in while it moves up by Lift, calls onShow
// at 0 seconds and stays until 3 seconds. The exit state then fades it out while it rises, and
// calls onFinish after FadeSeconds.
Ui::Node Toast(std::function<void()> onShow, std::function<void()> onFinish) {
    constexpr float ShownSeconds = 3;
    constexpr float Lift = Theme::Gap;
    constexpr float Rise = 56;  ///< How far a toast rises when it leaves, to make room for the next one.
    constexpr float Fade = Theme::FadeSeconds;
    const std::string exit = "Player_NotificationEntry_Out";
    const Ui::Node stripe = Stripe(Theme::Friend, Side::Left);
    const Ui::Node toast = Row({.gap = Theme::WideGap, .padding = Ui::Edges(Theme::Margin, Theme::Gap)}, stripe,
                               Icon("information", Theme::HeadingText).Muted(), Value().Wrapped().Grow());
    toast.Named("Toast").Background(Theme::Raised).Border(Theme::Line).Dock(Side::Top).MinHeight(NoticeSize.y).Alpha(0);
    // The tracks end after FadeSeconds; the empty hook at ShownSeconds is what keeps the state
    // going until `next` takes over.
    toast.State({.name = "Show",
                 .tracks = {{.property = Property::Alpha, .to = 1, .seconds = Fade},
                            {.property = Property::ShiftY, .from = -Lift, .to = 0, .seconds = Fade}},
                 .hooks = {{0, std::move(onShow)}, {ShownSeconds, nullptr}},
                 .next = exit});
    toast.State({.name = exit,
                 .tracks = {{.property = Property::Alpha, .to = 0, .seconds = Fade},
                            {.property = Property::ShiftY, .to = Rise, .seconds = Fade}},
                 .hooks = {{Fade, std::move(onFinish)}}});
    // Has to follow the State calls, as nothing before them gives the toast an animator.
    toast.Get<Ui::Animator>()->defaultState = "Show";
    return toast.WithMain(stripe.Get<Ui::Image>());
}

// Has the same place and width as NotificationCard, so toasts and notices appear in the same spot.
Ui::Node ToastArea() {
    constexpr float Height = 240;
    return Ui::Node("Toasts").Size(NoticeSize.x, Height).Anchor(At::Top, NoticePlace);
}

}  // namespace Content
