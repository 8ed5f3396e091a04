/*
 * Builds sample sheets that show the interface kit's widgets with fixed example content, so their
 * look can be checked without live data. Gallery lists the sheets by name with the functions that
 * build them. Most sheets start from Backdrop and add widgets to it, while the window sheet lays
 * opened popups over the menu sheet. Helpers such as Landscape, RoomRow and Opened supply
 * pictures, repeated rows and popup states.
 */
#include "content/screens/gallery.h"

#include "content/screens/kit/kit.h"
#include "engine/render/texture.h"
#include "game/base/ui/game_colors.h"

namespace Content {
namespace {

using Kestrum::UI::StatsBarType;

// The name becomes that of the screen node. WindowSheet builds on MenuSheet, so its root is named
// "Menu" as well.
Ui::Node Backdrop(const std::string& name) {
    return Screen(name).Children(Block(Color::Hex(0x5F8FCB)).FadeTo(Color::Hex(0xB09468)));
}

// Paints a small picture of sky above a wavy ridge, so that the sheets need no image files. The
// ground colour is what tells one picture from another.
Ui::Picture Landscape(Color ground) {
    constexpr int Width = 128;
    constexpr int Height = 72;
    Image picture(Width, Height);
    for (int y = 0; y < Height; ++y) {
        for (int x = 0; x < Width; ++x) {
            const float depth = static_cast<float>(y) / Height;
            // The ridge swings between 0.33 and 0.57 of the height, and 128 columns / 14 make
            // about one and a half waves.
            const float ridge = 0.45f + 0.12f * std::sin(static_cast<float>(x) / 14);
            const Color sky = Lerp(Theme::Friend, Theme::Text, depth);
            // The weight equals y minus the ridge's row. At x = 0 the ridge is at row 32.4, so row
            // 32 gives -0.4 and row 33 gives 0.6, which softens the edge over about a row. Further
            // away the weight goes far outside 0 to 1, so this relies on Lerp limiting it. The
            // ground darkens downward, from a factor of 0.95 at depth 0.45 to about 0.41 in the
            // last row.
            picture.At(x, y) = Color32::From(Lerp(sky, ground.Shaded(1.4f - depth), (depth - ridge) * Height));
        }
    }
    // Without repeating, filtering at the border does not mix the sky of the top edge into the
    // ground at the bottom.
    return Ui::Picture::Of(Texture::FromImage("gallery landscape", std::move(picture), {.repeats = false}));
}

Ui::Node PlayerBar() {
    const Ui::Node rank =
        Column({.gap = 0, .align = Align::Center, .justify = Align::Center},
               Icon("chevron-double-up").Tint(Theme::Accent), Value("12").Strong().FontSize(Theme::SmallText));
    return TopBar().Children(rank.Size(Theme::ControlHeight).Background(Theme::Raised).Border(Theme::Accent),
                             Column(Value("[IW] Wolf").Heading(), Bar(0.64f)).Width(200), Spacer(),
                             Chip("cash-multiple", Theme::Positive, Raw("12,450")),
                             Chip("diamond", Theme::Accent, Raw("85")), Chip("ticket", Theme::Friend, Raw("3")),
                             IconButton("settings"));
}

Ui::Node MenuSheet() {
    const Ui::Node entries = Column(
        MenuButton(Raw("Equipment"), "shield"), MenuButton(Raw("Store"), "cart"), MenuButton(Raw("Clan"), "flag"),
        MenuButton(Raw("Friends"), "account-multiple").Children(Badge(Raw("2"))), MenuButton(Raw("Inbox"), "email"));
    const Ui::Node news =
        Panel({.gap = 0, .padding = 0}, Photo(Landscape(Color::Hex(0x56694A))).Height(112),
              Column({.gap = 2, .padding = Theme::WideGap}, Value("Release notes").Strong().Capitals(),
                     Value("See what is new in this version").Caption()));
    const Ui::Node play =
        Column(Button(Raw("Operation · Marusha"), "map"), Button(Raw("Play")).Primary().Hero().Height(96));
    // The entries and the news start 112 below the top, which leaves room for the player bar.
    return Backdrop("Menu").Children(
        PlayerBar(), entries.Anchor(At::TopLeft, {24, 112}), news.Width(336).Anchor(At::TopRight, {24, 112}),
        play.Width(336).Anchor(At::BottomRight, {24, 24}),
        ToastArea().Children(Toast().With<Ui::Text>([](Ui::Text& text) { text.SetText("hawk joined"); })));
}

Ui::Node HudSheet() {
    // The divisor is a float on purpose: 5 / 8.0f is 0.625, while 5 / 8 in integers would be 0 and
    // leave the bar empty.
    const Ui::Node task =
        Panel({.padding = Theme::WideGap},
              Row(Icon("crosshairs").Tint(Theme::Accent), Value("Clear the village").Strong().Capitals()),
              Row(Bar(5 / 8.0f).Grow(), Value("5 / 8").Strong().Caption()));
    // Returns the plate so that the caller can style it further, here with a border for one weapon
    // and a muted look for the other.
    const auto slot = [](std::string weapon, std::string rounds) {
        return HudPlate()
            .Children(Value(std::move(weapon)).Strong().Grow(), Value(std::move(rounds)).Strong())
            .Height(56)
            .Grow();
    };
    const Ui::Node status =
        Column(Row(slot("KR-4", "<color=orange>27 / 120").Border(Theme::Accent, 2), slot("VESPA", "30 / 120").Muted()),
               Bar(0.8f, Theme::Text).Height(12), Bar(0.55f, Theme::Friend));
    // Only the landscape is turned. The arrow and dot are its siblings in the stack and keep their
    // own direction, and the clipping rounds off the turned picture's corners.
    const Ui::Node map = Stack(Photo(Landscape(Color::Hex(0x6B6B45))).Size(240).Turned(30), Icon("navigation", 24),
                               Dot(12, Theme::Accent).Offset(36, 34))
                             .Clipped(Ui::FullyRound);
    // Offsets are measured from the anchored corner or edge. The map disc ends at 24 + 160 = 184,
    // so the task panel at 200 leaves a gap of 16.
    return Backdrop("Hud").Children(
        HudDisc("", 160).Padding(2).Children(map).Anchor(At::TopLeft, {24, 24}),
        task.Width(280).Anchor(At::TopLeft, {24, 200}),
        Row(HudPlate().Children(IconLabel("weather-sunny", Raw("07:42"))).Height(56),
            IconButton("settings").Background(Theme::Glass))
            .Anchor(At::TopRight, {24, 24}),
        Value("Enemy down  +25").Heading().Shadowed().Anchor(At::Top, {0, 120}), RingBar(64, 0.7f).Anchor(At::Center),
        HudDisc("", 192).Children(Dot(80, Theme::Text.WithAlpha(0.4f)).Offset(16, 28)).Anchor(At::BottomLeft, {72, 64}),
        SteeringWheel(144).Anchor(At::BottomLeft, {288, 160}), status.Width(352).Anchor(At::Bottom, {0, 24}),
        HudButton("bullseye", 120).Anchor(At::BottomRight, {128, 140}),
        HudButton("crosshairs-gps", 80).Anchor(At::BottomRight, {32, 272}),
        HudButton("chevron-double-up").Anchor(At::BottomRight, {24, 156}),
        HudButton("chevron-double-down").Anchor(At::BottomRight, {48, 24}),
        HudButton("reload").Anchor(At::BottomRight, {176, 24}));
}

// The ground is a hexadecimal colour, passed on to Landscape to give each room its own thumbnail.
Ui::Node RoomRow(std::string name, std::string detail, std::string players, std::uint32_t ground) {
    return ListRow({.gap = Theme::Margin, .padding = Ui::Edges(8, 8, 16, 8)})
        .Children(Photo(Landscape(Color::Hex(ground))).Size(128, 72),
                  NameAndDetail(Value(std::move(name)), Value(std::move(detail))), Icon("microphone", 24).Muted(),
                  IconLabel("account-multiple", Raw(std::move(players))).Width(112), Button(Raw("Join")));
}

Ui::Node ListSheet() {
    const Ui::Node rooms = ScrollList().Children(
        RoomRow("Night patrol", "Marusha · 481207 · hawk", "4 / 6", 0x8F7650).Border(Theme::Accent),
        RoomRow("Armour only", "Velen Fields · 730915 · kestrel", "7 / 8", 0x4F6644),
        RoomRow("New players welcome", "Saltmarsh · 209344 · otter", "2 / 12", 0x46565E),
        RoomRow("Long march", "Marusha · 655102 · lynx", "3 / 4", 0x8F7650));
    // Puts the loading, empty and failed states side by side with equal shares of the width, so
    // they can be compared at a glance.
    const Ui::Node states =
        Row({.align = Align::Stretch}, Panel(LoadingState(Raw("Looking for rooms")).Grow()).Grow(),
            Panel(EmptyState(Raw("Nobody is playing yet")).Grow()).Grow(),
            Panel(FailedState(Raw("No connection")).Children(Button(Raw("Try again")).Compact())).Grow());
    const Ui::Node title =
        TitleBar(BackButton(), Raw("Operations"))
            .Children(TextField(Raw("Room id"), "magnify"), Button(Raw("Create room")).Primary().Width(240));
    // The player bar is a sibling of the page and takes no space from it, so the page needs a top
    // margin of the bar's height.
    return Backdrop("List").Children(Page(title, rooms, states).Margin({0, Theme::TopBarHeight, 0, 0}), PlayerBar());
}

Ui::Node ControlSheet() {
    // The spacer takes up the free height and pushes the row of buttons to the bottom of the tab.
    const Ui::Node graphics = Column(
        {.gap = 0}, SettingRow(Raw("Quality"), Segmented({Raw("Low"), Raw("Mid"), Raw("High"), Raw("Ultra")}, 2)),
        SettingRow(Raw("Render scale"), Slider(0, 1, 0.7f, Readout::Share)),
        SettingRow(Raw("Show frame rate"), OnOff(true)), SettingRow(Raw("Name tags"), Switch(false)),
        SettingRow(Raw("Anti-aliasing"), Stepper({Raw("2x"), Raw("4x")}, 1)),
        SettingRow(Raw("Lowest rank"), NumberPicker(1, 100, 12)), Spacer(),
        Row({.gap = Theme::WideGap}, Button(Raw("Normal")).Grow(), Button(Raw("Primary")).Primary().Grow(),
            Button(Raw("Danger")).Danger().Grow(), Button(Raw("Disabled")).Disabled().Grow()));
    // Only the first tab has content; the empty columns are there so that the strip shows several
    // tabs.
    const Ui::Node tabs = Tabs({{"Graphics", Raw("Graphics"), graphics},
                                {"Basic", Raw("Basic"), Column()},
                                {"Audio", Raw("Audio"), Column()},
                                {"Controls", Raw("Controls"), Column()}});
    // The node acts as a handle, so setting the text through a const reference still changes the
    // field. Returning it lets the call sit inside the panel's list of children.
    const auto filled = [](const Ui::Node& field, const char* text) {
        field.Get<Ui::TextInput>()->SetText(text);
        return field;
    };
    // StatBar fills bar, so the values can be set only after it has been called.
    const auto stat = [](StatsBarType type, float value, float other) {
        Ref<Kestrum::UI::StatsBarUI> bar;
        const Ui::Node statBar = StatBar(Raw("Figure"), type, bar);
        bar->SetValue(value);
        bar->ToCompareValue(other);
        return statBar;
    };
    // The two figures cover both directions of comparison: damage 14 against a higher 22, and
    // range 700 against a lower 450.
    const Ui::Node form =
        Panel({.gap = Theme::WideGap}, filled(TextField(Raw("E-mail"), "email"), "wolf@example.org"),
              filled(TextField(Raw("Password"), "lock").Password(), "hunter22"),
              filled(TextField().Lines(3), "We play most evenings.\nBring a microphone and a sense of humour."),
              Row({.align = Align::Start}, RadioList({Raw("Open"), Raw("By request")}).Grow(),
                  CheckList({Raw("Assault"), Raw("Sabotage")}).Grow()),
              Checkbox(Raw("I accept the terms"), true), ColorPicker(Kestrum::Morvask2::GameColors::Swatches, 6),
              stat(StatsBarType::Damage, 14, 22), stat(StatsBarType::Range, 700, 450));
    // The tabs and the form share the free width 3 to 2.
    return Backdrop("Controls")
        .Children(Page(Row({.gap = Theme::Margin, .align = Align::Stretch}, tabs.Grow(3), form.Grow(2)).Grow()));
}

Ui::Node TextSheet() {
    const auto sample = [](std::string title, std::string body) {
        return Panel({.padding = Theme::WideGap}, Value(std::move(title)).Heading(), Value(std::move(body)).Wrapped());
    };
    // The samples cover Latin letters with many accents, Cyrillic, Arabic running right to left
    // around a number, and Thai and Chinese, which wrap without spaces between words. The last one
    // ends in invalid UTF-8: 0xFF never occurs in it, and 0xC3 opens a two-byte character that the
    // end of the string cuts off. Keep those bytes last, or the second case is lost.
    const Ui::Node scripts =
        Grid({.columns = 2},
             sample("Görev tamamlandı", "Tiếng Việt, français, română, polski: zażółć gęślą jaźń, ə, ğ, ș, ữ."),
             sample("Задача выполнена", "Остальные игроки останутся в комнате. Її ґанок, беларускае ў."),
             sample("اكتملت المهمة",
                    "سيبقى اللاعبون الآخرون في الغرفة 481207 حتى نهاية العملية، ويمكنك العودة إليهم في أي وقت."),
             sample("ภารกิจสำเร็จ", "ผู้เล่นคนอื่นจะยังอยู่ในห้องจนกว่าปฏิบัติการจะสิ้นสุดและคุณกลับมาได้ทุกเมื่อ"),
             sample("任务完成", "其他玩家将留在房间内，直到行动结束。你可以随时回来加入他们。"),
             sample("Markup",
                    "<b>Bold</b>, <color=#6CC24A>green</color>, <color=red>red</color>, <size=28>large</size>, "
                    "<size=70%>small</size><br>"
                    "and bad bytes: \xFF\xC3"));
    // The fixed widths of 200 force long labels to be fitted. The literal name must show its tags
    // as characters.
    const Ui::Node fitting = Row(
        {.gap = Theme::WideGap}, Button(Raw("Сбросить все настройки")).Width(200),
        Button(Raw("Abandonner cette opération en cours")).Width(200),
        Value("<b>A player's very long name</b>").Literal().Width(200),
        Value("1,200").Strong().Muted().With<Ui::Text>([](Ui::Text& text) { text.EditStyle().struckThrough = true; }),
        Badge(Raw("New"), Theme::Accent));
    return Backdrop("Text").Children(
        Page(SideTabs({{"Scripts", Raw("Scripts"), Column({.gap = Theme::WideGap}, scripts, fitting), "translate"},
                       {"Weapons", Raw("Weapons"), Column(), "target"},
                       {"Vehicles", Raw("Vehicles"), Column(), "truck"}})
                 .Grow()));
}

// Fills in a popup's texts and then opens it, so it never appears with empty ones. The node must
// carry a Popup whose title and description are already bound, since both are dereferenced.
Ui::Node Opened(const Ui::Node& node, std::string_view title, std::string_view description) {
    const Ref<Ui::Popup> popup = node.Get<Ui::Popup>();
    popup->title->SetText(title);
    popup->description->SetText(description);
    popup->Open();
    return node;
}

// Both popups are opened over a complete menu, which shows how they cover the content behind them.
Ui::Node WindowSheet() {
    return MenuSheet().Children(
        Opened(Window(Raw("Leave")), "Leave operation", "The other players stay in the room."),
        Opened(NotificationCard("email"), "New invitation", "hawk asks you to join an operation."));
}

}  // namespace

// The functions are stored and not called, so a sheet is built only when its entry is used. A new
// sheet has to be added here to be listed.
std::vector<GallerySheet> Gallery() {
    return {{"menu", MenuSheet},        {"hud", HudSheet},   {"list", ListSheet},
            {"controls", ControlSheet}, {"text", TextSheet}, {"window", WindowSheet}};
}

}  // namespace Content
