/*
 * Builds the parts of a soldier's HUD that deal with tasks: a plate that can be unfolded, a pair
 * of cards to choose from, and a line of text. A builder first adds a component of the game to a
 * node, then sets its sizes, offsets and times, and binds to its fields the nodes it works on. The
 * layout is fixed here, while the components hold the references to the texts, pictures and
 * groups. The constants at the top are shared, because separate nodes must line up to look like
 * one plate.
 */
#include "content/screens/tasks/task_screens.h"

#include "content/screens/kit/key_cap.h"
#include "content/screens/kit/kit.h"
#include "game/match/operation/task_panels.h"

namespace Content {
namespace {

using namespace Kestrum::Morvask2;

// Both sizes have the same height, so unfolding changes only the width, from 70 to 280.
constexpr Vec2 ExpandedSize{280, 85};
constexpr Vec2 MinimizedSize{70, 85};
// Both task panels use this corner. If only one of them moved, the button would no longer cover
// the picture of the full panel.
constexpr Vec2 BelowMinimap{Theme::Margin, 200};
constexpr float TaskIconSize = 44;
constexpr Vec2 CardSize{220, 144};

// The plate is built at its minimized size. The component gets both sizes and the plate's
// transform. The words start at x = 70, just outside the narrow plate, and come into view as it
// widens.
Ui::Node SmallPanel() {
    const Ui::Node plate = Stack().Named("Task icon");
    const Ref<TaskMiniStateUI> panel = plate.Add<TaskMiniStateUI>();
    panel->m_fadeTime = Theme::FadeSeconds;
    panel->expandedSize = ExpandedSize;
    panel->minimizedSize = MinimizedSize;
    // The text keeps its width while the plate shrinks, and is cut off.
    const Ui::Node words =
        Column({.gap = 0, .justify = Align::Center}, Value().Strong().Capitals().Wrapped().Bind(panel->m_titleText),
               Value().Title().Tint(Theme::Accent).Bind(panel->m_timerText))
            .Size(ExpandedSize.x - MinimizedSize.x - Theme::Gap, ExpandedSize.y)
            .Anchor(At::Left, {MinimizedSize.x, 0});
    // Centred within the minimized width, (70 - 44) / 2 = 13 from the left edge. Anchoring to the
    // left instead of the centre keeps the icon in place while the plate widens.
    const Ui::Node icon = Icon("timer-sand", TaskIconSize).Anchor(At::Left, {(MinimizedSize.x - TaskIconSize) / 2, 0});
    return plate.Size(MinimizedSize.x, MinimizedSize.y)
        .Anchor(At::TopLeft, BelowMinimap)
        .Background(Theme::Shade)
        .Clipped(Theme::Radius)
        .Children(icon.Bind(panel->m_taskIcon), words)
        .OnClick(panel, &TaskMiniStateUI::OnClick)
        .Bind(panel->m_canvasGroup, panel->m_rectTransform);
}

/// The progress of a task. SmallPanel lies over its icon, so that both panels look like one plate with a button.
Ui::Node FullPanel() {
    // The row has no gap, so that the picture's column covers exactly the first 70 units, which is
    // the width of the minimized plate. The readings grow into the other 210.
    const Ui::Node plate = Row({.gap = 0}).Named("Task progress");
    const Ref<TaskFullStateUI> panel = plate.Add<TaskFullStateUI>();
    const Ui::Node readings = Column({.padding = Ui::Edges(12, Theme::Gap), .justify = Align::Center},
                                     Value().Strong().Capitals().Wrapped().Bind(panel->m_taskNameText),
                                     Bar().Background(Theme::Text.WithAlpha(0.25f)).Bind(panel->m_taskProgress));
    return plate.Size(ExpandedSize.x, ExpandedSize.y)
        .Anchor(At::TopLeft, BelowMinimap)
        .Background(Theme::Shade)
        .Children(
            Stack(PictureBox().Size(TaskIconSize).Anchor(At::Center).Bind(panel->m_taskImage)).Width(MinimizedSize.x),
            readings.Grow())
        .Faded()
        .Bind(panel->m_canvasGroup);
}

// Sets up one of the panel's two cards. An index of 0 means left, F1 and the first task. Any other
// value is treated as the second card, so the side, key, name and handler must be changed
// together.
Ui::Node Card(const Ref<TaskSelectionPanelUI>& panel, int index) {
    // A reference, because the offsets and the bound nodes must end up in the component's own
    // array.
    TaskSelectionPanelUI::Card& card = panel->cards[index];
    // The first card starts at {-96, 0} and the second at {96, 0}, so the two move towards each
    // other.
    const float side = index == 0 ? -1.f : 1.f;
    card.startOffset = {96 * side, 0};  // The card slides in from beside the current task.
    card.restOffset = {};
    // The icon lies on the picture, which leaves the words the card's whole width.
    const Ui::Node icon = Stack(PictureBox().Size(32).Anchor(At::Center).Bind(card.icon))
                              .Size(40)
                              .Background(Theme::Panel)
                              .Anchor(At::BottomLeft);
    // The name takes this height even if it fits on one line. Both captions are then equally high,
    // and the distances stand level.
    constexpr float RoomForTwoLines = 48;
    const Ui::Node name = Column({.justify = Align::Center}, Value().Strong().Capitals().Wrapped().Bind(card.name));
    const Ui::Node caption = Column({.gap = 4, .padding = Ui::Edges(12, 6)}, name.Height(RoomForTwoLines),
                                    IconLabel("map-marker").Caption().Bind(card.distance))
                                 .Background(Theme::Panel);
    // The border is a layer of its own and comes last, so it lies over the picture and the
    // caption.
    const Ui::Node plate = Stack(Column({.gap = 0}, Stack(Photo().Bind(card.background), icon).Grow(), caption),
                                 Stack().Border(Theme::Text.WithAlpha(0.7f), 2));
    return WithKey(plate, index == 0 ? Key::F1 : Key::F2)
        .Named(index == 0 ? "First task" : "Second task")
        .Size(CardSize.x, CardSize.y)
        .Anchor(index == 0 ? At::BottomLeft : At::BottomRight)
        .OnClick(panel, index == 0 ? &TaskSelectionPanelUI::SelectFirstTask : &TaskSelectionPanelUI::SelectSecondTask)
        .Bind(card.rect);
}

}  // namespace

// The order matters: the later child lies on top. The other way round, the full panel would cover
// the icon that is to be clicked.
Ui::Node TaskPanels() {
    return Stack(FullPanel(), SmallPanel()).Named("Tasks");
}

Ui::Node TaskChoice() {
    const Ui::Node holder = Stack().Named("Task choice");
    const Ref<TaskSelectionPanelUI> panel = holder.Add<TaskSelectionPanelUI>();
    panel->m_fadeTime = Theme::FadeSeconds;
    panel->m_windowSlideTime = 2 * Theme::FadeSeconds;  // Taps are ignored until the slide has ended.
    // The counter has a fixed width, so the plate does not change its size when the number of
    // digits does.
    const Ui::Node title =
        HudPlate({.gap = Theme::WideGap, .padding = Ui::Edges(Theme::WideGap, 0)})
            .Background(Theme::Panel)
            .Anchor(At::Top)
            .Children(Label("chooseTask").Heading(),
                      Value().Title().Tint(Theme::Accent).Width(40).Centered().Bind(panel->m_counterText));
    // Only reserves room above the cards. The holder is 48 + 144 = 192 high, with the title at its
    // top and the cards at its bottom corners.
    constexpr float TitleHeight = 48;
    return holder.Size(2 * CardSize.x + Theme::Gap, TitleHeight + CardSize.y)
        .Anchor(At::Top, {0, 96})
        .Children(title, Card(panel, 0), Card(panel, 1))
        .Faded()
        .Bind(panel->m_canvasGroup);
}

/// A single line below the compass, so that it hides no enemies. The task panels show the same text for longer.
Ui::Node TaskNotice() {
    constexpr Vec2 HiddenOffset{0, -450};
    constexpr Vec2 ShownOffset{0, -300};
    constexpr float FromTop = 96;
    constexpr float Height = 40;
    const Ui::Node plate = HudPlate({.padding = Ui::Edges(Theme::WideGap, 0)});
    const Ref<TaskNotificationUI> notice = plate.Add<TaskNotificationUI>();
    notice->m_fadeTime = 2 * Theme::FadeSeconds;
    notice->hiddenOffset = HiddenOffset;
    notice->shownOffset = ShownOffset;
    plate.Background(Theme::Shade)
        .Height(Height)
        .Anchor(At::Top)
        .Children(PictureBox().Size(32).Bind(notice->m_TaskImage),
                  Value().Capitals().FontSize(Theme::SmallText).Bind(notice->m_TitleText),
                  Value().Strong().Capitals().Bind(notice->m_TaskNameText))
        .Faded()
        .Bind(notice->m_canvasGroup, notice->m_rectTransform);
    // The component places the plate itself, so the correction is made on a node around it: 300 -
    // 96 = 204 upwards. The shown plate is then at -300 + 204 = -96, which is FromTop below the
    // edge, and the hidden one 150 lower.
    return Stack(plate).Named("Task notice").Offset(0, -ShownOffset.y - FromTop);
}

}  // namespace Content
