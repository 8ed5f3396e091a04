/*
 * Builds the node tree of the team deathmatch canvas and binds its parts to the fields of one
 * TDM_UI, which then changes texts, pictures and visibility without knowing the layout.
 * DeathmatchScreen has to add that component before anything else, because the builders take
 * references into it. The score parts are shared: Standing appears on the deploy screen and in the
 * round result, and the small score reuses Score. Within a Stack, later children lie over earlier
 * ones, so the order of the arguments is also the order of the layers.
 */
#include "content/screens/deathmatch/deathmatch_screen.h"

#include "content/screens/kit/kit.h"
#include "game/match/deathmatch/tdm_ui.h"
#include "game/menu/settings/options_ui_manager.h"
#include "rules/game_values.h"

namespace Content {
namespace {

using Kestrum::Morvask2::UI::ScoreboardPlayerEntry;
using Kestrum::Morvask2::UI::TDM_UI;

// Ten above the order of the feed canvases in feed_screens.cpp, so the two never share a value.
constexpr int ScreenOrder = Theme::Order::Hud + 20;
// The rows made for each side. The places drawn behind them are counted by TDM_TEAM_SIZE instead,
// so a change of team size concerns both numbers.
constexpr int RowsPerTeam = 5;
// Measured from the top right corner: the margin, then two controls with a gap after each. The
// vertical part equals that of the options button, so the score starts at the same height.
constexpr Vec2 BesideCornerButtons{Theme::Margin + 2 * (Theme::ControlHeight + Theme::Gap), Theme::WideGap};
constexpr float RowHeight = 48;
constexpr float FigureWidth = 72;
// Shared by the plate, the button and the countdown, so that they coincide. The countdown is
// narrower by WideGap on both sides and sits WideGap further in, which puts its centre at Margin +
// 168, the same as the button's.
constexpr Vec2 DeploySize{336, 80};
constexpr Color Ours = Theme::Friend;
constexpr Color Theirs = Theme::Foe;

// Called three times for a side (small score, deploy screen, round result), each time with the
// same side.scores. C++ does not fix the order in which function arguments are evaluated, so don't
// rely on which of the three is bound first.
Ui::Node Score(TDM_UI::SideUI& side, Color color) {
    return Value("0").Tint(color).Centered().Bind(side.scores);
}

Ui::Node TeamIcon(TDM_UI::SideUI& side, Color color, float size) {
    return PictureBox().Size(size).Tint(color).Bind(side.icons);
}

Ui::Node Goal(TDM_UI& screen) {
    return Column({.gap = 0, .align = Align::Center}, Label("killGoal").Caption().Capitals(),
                  Value().Heading().Bind(screen.scoreGoals));
}

/// Both scores, large, with the goal between them.
Ui::Node Standing(TDM_UI& screen) {
    // The icons and scores have the same fixed widths on both sides, so the goal stays in the
    // middle when one score has more digits than the other.
    return Row({.gap = Theme::WideGap, .justify = Align::Center}, TeamIcon(screen.ourTeam, Ours, 48),
               Score(screen.ourTeam, Ours).Hero().Width(80), Goal(screen).MinWidth(64),
               Score(screen.opposingTeam, Theirs).Hero().Width(80), TeamIcon(screen.opposingTeam, Theirs, 48));
}

// Used for the column headings as well as the numbers. With the same width and the same row
// padding of 12, a heading stands exactly over its figures.
Ui::Node Figure(const Ui::Node& label) {
    return label.Width(FigureWidth).Centered();
}

// Makes one line of the board. The entry component is added first, because the bindings below need
// its fields, and is then pushed to side.rows. TeamBoard calls this from top to bottom, so the
// index in side.rows is the position on the board. The row starts hidden until it has a player to
// show.
Ui::Node PlayerRow(TDM_UI::SideUI& side) {
    const Ui::Node row = Row({.gap = 12, .padding = Ui::Edges(12, 0)}).Named("Player");
    const Ref<ScoreboardPlayerEntry> entry = row.Add<ScoreboardPlayerEntry>();
    side.rows.push_back(entry);
    return row.Height(RowHeight)
        .Background(Theme::Raised)
        .Children(PictureBox().Size(32, 24).Bind(entry->CountryFlag), PictureBox().Size(32).Bind(entry->Rank),
                  Value().Strong().Literal().Grow().Bind(entry->Username), Figure(Value().Heading()).Bind(entry->Kill),
                  Figure(Value().Heading().Muted()).Bind(entry->Death))
        .Hidden();
}

Ui::Node TeamBoard(TDM_UI::SideUI& side, Color color) {
    constexpr float RowGap = Theme::Gap / 2;
    // Two columns with equal row height and gap lie on top of each other, so that player row n
    // covers place n. A change to the height or gap of one column must be made to the other too.
    const Ui::Node rows = Column({.gap = RowGap});
    const Ui::Node places = Column({.gap = RowGap});
    for (int place = 0; place < Kestrum::Morvask2::GameValues::TDM_TEAM_SIZE; ++place) {
        places.Children(Stack().Height(RowHeight).Background(Theme::Ink.WithAlpha(0.45f)));
    }
    for (int row = 0; row < RowsPerTeam; ++row) {
        rows.Children(PlayerRow(side));
    }
    const Ui::Node heading = Row({.gap = 12, .padding = Ui::Edges(12, 0)}, TeamIcon(side, color, 32),
                                 Value().Heading().Grow().Bind(side.fullName), Figure(Label("boardKills").Caption()),
                                 Figure(Label("boardDeaths").Caption()));
    return Panel({.padding = Ui::Edges(Theme::WideGap)}, heading.Height(40), Block(color).Height(2),
                 Stack(places, rows))
        .Width(440);
}

// Layers from back to front: the map picture with the loading state, a shade, the title, the
// boards, then the buttons. The loading layer and the boards are bound to separate fields, so
// TDM_UI can swap one for the other while the rest of the screen stays.
Ui::Node DeployScreen(const Ref<TDM_UI>& screen, const Ui::Picture& map) {
    TDM_UI::DeployUI& deploy = screen->Deploy;
    const Ui::Node standing =
        Row({.gap = Theme::WideGap, .padding = Ui::Edges(Theme::Margin, Theme::Gap)},
            Value().Heading().Width(64).Centered().Bind(screen->ourTeam.shortName), Standing(*screen),
            Value().Heading().Width(64).Centered().Bind(screen->opposingTeam.shortName))
            .Background(Theme::Panel);
    const Ui::Node boards = Row({.gap = Theme::WideGap, .align = Align::Stretch}, TeamBoard(screen->ourTeam, Ours),
                                TeamBoard(screen->opposingTeam, Theirs));
    // Until the teams are known, the picture of the loading screen stays.
    return Stack(Stack(Photo(map).Radius(0), LoadingState()).Bind(deploy.ScoreboardLoading),
                 Block(Theme::Ink.WithAlpha(0.1f)).FadeTo(Theme::Shade),
                 Label("tdm").Title().Shadowed().Anchor(At::TopLeft, {Theme::Margin, Theme::Margin + Theme::Gap}),
                 // The kill feed is between the score and the boards.
                 Stack(standing.Anchor(At::TopRight, BesideCornerButtons), boards.Anchor(At::Center, {0, -94}))
                     .Faded()
                     .Bind(deploy.Scoreboard),
                 Button("changeTeam", "swap-horizontal")
                     .Anchor(At::BottomLeft, Vec2(Theme::Margin))
                     .OnClick(screen, &TDM_UI::OnClickChangeTeamButton)
                     .Bind(deploy.changeTeamButton),
                 // The countdown lies on the button but is not a child of it, so that it is not greyed out with the
                 // button.
                 Block(Theme::Muted)
                     .Radius(Theme::Radius)
                     .Size(DeploySize.x, DeploySize.y)
                     .Anchor(At::BottomRight, Vec2(Theme::Margin)),
                 Button(Raw())
                     .Named("Deploy")
                     .Primary()
                     .Size(DeploySize.x, DeploySize.y)
                     .Anchor(At::BottomRight, Vec2(Theme::Margin))
                     .Shortcut(Key::Enter)
                     .OnClick(screen, &TDM_UI::OnClickDeployButton)
                     .Bind(deploy.DeployButton),
                 Value()
                     .Title()
                     .Centered()
                     .Tint(Theme::Ink)
                     .Size(DeploySize.x - 2 * Theme::WideGap, DeploySize.y)
                     .Anchor(At::BottomRight, {Theme::Margin + Theme::WideGap, Theme::Margin})
                     .Bind(deploy.DeployButtonText))
        .Named("Deploy screen")
        .Blocking()
        .Bind(deploy.Main);
}

// Has the same anchor as the large standing on the deploy screen, which comes later among the
// canvas's children and so lies over it.
Ui::Node SmallScore(TDM_UI& screen) {
    return HudPlate({.padding = Ui::Edges(Theme::Gap, 0)})
        .Named("Small score")
        .Background(Theme::Shade)
        .Height(Theme::ControlHeight)
        .Anchor(At::TopRight, BesideCornerButtons)
        .Children(Score(screen.ourTeam, Ours).Title().Width(48), Icon("flag-checkered", 20).Tint(Theme::Muted),
                  Value().Strong().Bind(screen.scoreGoals), Score(screen.opposingTeam, Theirs).Title().Width(48))
        .Faded()
        .Bind(screen.ScoreMini);
}

// The card is passed by reference, so the bindings fill the KillCamUI inside TDM_UI. Rank and
// weapon keep their own widths, and the killer's name grows into what is left of the 560.
Ui::Node KillerCard(Kestrum::Morvask2::UI::KillCamUI& card) {
    const Ui::Node killer =
        Column({.gap = 0}, Label("killedBy").Caption().Capitals().Tint(Theirs),
               Row(PictureBox().Size(32, 24).Bind(card.CountryFlag),
                   Value().Strong().FontSize(Theme::TitleText).Literal().Grow().Bind(card.Username)));
    const Ui::Node rank = Column({.gap = 0, .align = Align::Center}, PictureBox().Size(48).Bind(card.RankImage),
                                 Value().Strong().Bind(card.Rank));
    const Ui::Node weapon = Column({.gap = 0}, PictureBox().Height(56).Bind(card.WeaponImage),
                                   Value().Caption().Centered().Bind(card.WeaponName));
    return Row({.gap = Theme::WideGap, .padding = Ui::Edges(Theme::Margin, 12)}, rank, killer.Grow(), weapon.Width(160))
        .Named("Killer")
        .Width(560)
        .Background(Theme::Panel)
        .Border(Theirs)
        .Anchor(At::Bottom, {0, 64})
        .Faded()
        .Bind(card.Main);
}

/// A band across the screen.
Ui::Node RoundResult(const Ref<TDM_UI>& screen) {
    constexpr float TitleSize = 96;
    // Floating and docked, so the two lines lie on the panel's edges and are not items in its
    // column.
    const auto edge = [](Side side) { return Block(Theme::Accent).Height(2).Floating().Dock(side); };
    // The manager is looked up at the click, not while the screen is built, so it need not exist
    // yet at that time.
    const auto askToLeave = [] { Kestrum::Morvask2::OptionsUIManager::Instance()->OnExitToLobbyOnClick(); };
    return Panel({.gap = Theme::WideGap}, edge(Side::Top), edge(Side::Bottom),
                 Value().Hero().FontSize(TitleSize).Centered().Bind(screen->resultTitle), Standing(*screen),
                 Row({.justify = Align::Center},
                     Button("leaveOperation", "exit-to-app").Named("Way out").Primary().OnClick(screen, askToLeave)))
        .Named("Result")
        .Background(Theme::Shade)
        .FadeTo(Theme::Panel)
        .Border(Colors::Clear, 0)
        .Radius(0)
        .Height(320)
        .Faded()
        .Bind(screen->result);
}

}  // namespace

Ui::Node DeathmatchScreen(const Ui::Picture& map) {
    const Ui::Node canvas = Screen("TDM_UI", ScreenOrder);
    const Ref<TDM_UI> screen = canvas.Add<TDM_UI>();
    // The options button is the last child and therefore lies over the deploy screen, which blocks
    // input to what is behind it. Moved further forward in the list, the button could no longer be
    // reached while that screen is open.
    return canvas.Children(SmallScore(*screen), KillerCard(screen->KillCamUI), DeployScreen(screen, map),
                           RoundResult(screen),
                           IconButton("settings")
                               .Named("Options")
                               .Anchor(At::TopRight, {Theme::Margin, Theme::WideGap})
                               .Shortcut(Key::Escape)
                               .OnClick(screen, &TDM_UI::OnClickOptionsButton)
                               .Bind(screen->optionsButton));
}

}  // namespace Content
