/*
 * Builds the clickable line in which the newest chat message scrolls past. A ChatScrollingText on
 * the clipped middle part moves the text and handles the click, while the row around it adds the
 * icon, the frame and, for the clan, the number of members present.
 */
#include "content/screens/social/chat_ticker.h"

#include "content/screens/kit/kit.h"
#include "game/menu/chat/chat_clan_header.h"
#include "game/menu/chat/chat_scrolling_text.h"

namespace Content {

namespace {

/// Fades the text at one end of the line, so that no letter is cut off.
Ui::Node FadingEnd(Side side) {
    constexpr float Width = 28;
    constexpr Color Hidden = Theme::Panel.WithAlpha(1);
    constexpr Color Seen = Theme::Panel.WithAlpha(0);
    // The names refer to the text beneath: Hidden is the opaque panel color, Seen the transparent
    // one. The left end runs from Hidden to Seen, the right end the other way round.
    const bool isLeft = side == Side::Left;
    return Block(isLeft ? Hidden : Seen).FadeTo(isLeft ? Seen : Hidden, true).Dock(side).Width(Width);
}

}  // namespace

Ui::Node ChatTicker(Kestrum::ChatRequestFrom request) {
    using Kestrum::Comms::ChatScrollingText;
    const Ui::Node view = Stack().Clipped();
    const Ref<ChatScrollingText> ticker = view.Add<ChatScrollingText>();
    ticker->request = request;
    ticker->ScrollSpeed = 60;
    // Anchored at the right with its pivot at the left, the text begins just outside the view,
    // where Clipped hides it until it scrolls in. The fading ends come second, so they lie over
    // it.
    view.Children(
        Value().Literal().Overflowing(Ui::Overflow::Spill).Anchor(At::Right).Pivot(At::Left).Bind(ticker->scrollText),
        Stack(FadingEnd(Side::Left), FadingEnd(Side::Right)).Bind(ticker->ends));
    const Ui::Node row = Row({.gap = Theme::WideGap, .padding = Ui::Edges(Theme::WideGap, 0)}, Icon("forum").Muted(),
                             view.Grow().Aligned(Align::Stretch));
    if (request == Kestrum::ChatRequestFrom::Clan) {
        const Ui::Node present = IconLabel("account-multiple");
        present.Bind(present.Add<Kestrum::Comms::ChatMemberCounter>()->count);
        row.Children(present);
    }
    return row.Named("Chat ticker")
        .Height(Theme::ControlHeight)
        .Background(Theme::Panel)
        .Border(Theme::Line)
        .Sound(SoundType::MainSelect)
        .OnClick(ticker, &ChatScrollingText::OnClick);
}

}  // namespace Content
