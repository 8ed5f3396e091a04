// The page for founding a clan, and the window for designing its badge.

#include "content/pictures/badges.h"
#include "content/screens/clan_badge.h"
#include "content/screens/menu/clan.h"
#include "game/menu/clan/clan_create_page.h"
#include "game/menu/clan/clan_manager.h"
#include "game/menu/clan/squad_badge_editor.h"
#include "game/services/character/squad_badge_ui.h"
#include "rules/clan_limits.h"

namespace Content {

using namespace Kestrum::Morvask2;
using Clan::ClanCreatePage;
using Clan::SquadBadgeEditor;

namespace {

// The left column of the page: a live preview of badge, tag and name, in which the badge and the
// flag are also the buttons for changing them.
Ui::Node Appearance(const Ref<ClanCreatePage>& create) {
    constexpr float Width = 320;
    // This has to stay a reference: the Bind calls write into its fields, and with a copy the
    // page's own `ui` would remain empty. Form fills the other fields of the same structure.
    ClanCreatePage::CreateSquadUIElements& ui = create->ui;
    const Ui::Node badge = Stack(ClanBadge(184).Anchor(At::Center).Bind(ui.squadBadgeUI),
                                 Icon("pencil", Theme::HeadingText).Muted().Anchor(At::TopRight, Vec2(Theme::Gap)))
                               .Named("Badge")
                               .Background(Theme::Raised)
                               .Border(Theme::Line)
                               .Grow()
                               .Sound(SoundType::SubSelect)
                               .OnClick(create, &ClanCreatePage::OnClickEditSquadIcon);
    const Ui::Node name = Column(
        {.gap = 0},
        Value().Strong().FontSize(Theme::HeadingText).Centered().Literal().Tint(Theme::Accent).Bind(ui.tagPreview),
        Value().Strong().FontSize(Theme::HeadingText).Centered().Literal().Bind(ui.squadNamePreview));
    const Ui::Node flag = Button("clanRegion")
                              .Children(Photo().Size(48, 32).Bind(ui.countryFlag))
                              .OnClick(create, &ClanCreatePage::OnClickChangeFlagButton);
    return Column({.gap = Theme::WideGap}, badge, name.Height(64), flag).Width(Width);
}

// Makes one way to pay. The "0" is a placeholder, and `price` receives the text so that the real
// amount can be set later. The coinIndex goes to OnClickCreateSquad with the click, so it alone
// tells the handler which button was pressed.
Ui::Node PriceButton(const Ref<ClanCreatePage>& create, const char* icon, const char* name, int coinIndex,
                     Ref<Ui::Text>& price) {
    return Button(Raw("0"), icon)
        .Named(name)
        .Sound(SoundType::Positive)
        .Bind(price)
        .OnClick(create, &ClanCreatePage::OnClickCreateSquad, coinIndex);
}

// The fields for the clan's data, with room for a problem and the buttons for paying below.
// Changes to tag, name or description call UpdateCreateClanReview, while the choices of entry and
// minimum rank are just bound, to be read from their controls.
Ui::Node Form(const Ref<ClanCreatePage>& create) {
    constexpr int TypedName = 40;  // More than a name may have, because superfluous spaces are removed later.
    constexpr float TagWidth = 160;
    ClanCreatePage::CreateSquadUIElements& ui = create->ui;
    const Ui::Node names = Row({.gap = Theme::WideGap},
                               TextField("clanTag")
                                   .Limit(Clan::LongestTag)
                                   .Width(TagWidth)
                                   .Bind(ui.tagInputfield)
                                   .OnChange(create, &ClanCreatePage::UpdateCreateClanReview),
                               TextField("clanName")
                                   .Limit(TypedName)
                                   .Grow()
                                   .Bind(ui.squadNameInputfield)
                                   .OnChange(create, &ClanCreatePage::UpdateCreateClanReview));
    // Hidden until there is something to report. Icon and text sit together in infoPanel, so
    // showing or hiding that one field covers both.
    const Ui::Node problem = Row(Icon("alert").Tint(Theme::Negative), Value().Wrapped().Grow().Bind(ui.infoText))
                                 .Hidden()
                                 .Bind(ui.infoPanel);
    // The index does not follow the order on screen: the left button pays with coins and passes 1,
    // the right one pays with premium coins and passes 0. Moving the buttons must not change these
    // numbers.
    const Ui::Node prices =
        Row({.gap = Theme::WideGap}, Label("clanPrice").Muted().Grow(),
            PriceButton(create, SoftCoinIcon, "Pay with coins", 1, ui.vavuzizOdazPriceText).Width(192),
            PriceButton(create, PremiumCoinIcon, "Pay with premium coins", 0, ui.morvaskCoinPriceText).Width(192))
            .Bind(ui.moneyPanel);
    // The problem sits in a growing stack, which keeps its space while the message is hidden, so
    // the prices stay at the bottom. Prices and spinner share one row of fixed height, so nothing
    // shifts when one gives way to the other.
    return Column({.gap = Theme::WideGap}, names,
                  TextField("clanDescription")
                      .Lines(3)
                      .Limit(Clan::LongestDescription)
                      .Bind(ui.descriptionInputfield)
                      .OnChange(create, &ClanCreatePage::UpdateCreateClanReview),
                  SettingRow("clanEntry",
                             Segmented({"everyone", "invitation", "closedUpper"}).Bind(ui.applicationTypeSelection)),
                  SettingRow("clanMinimumRank",
                             NumberPicker(Clan::LowestMinimumLevel, Clan::HighestMinimumLevel, Clan::FoundingRank)
                                 .Bind(ui.minimumLevelSelector)),
                  Stack(problem).Grow(),
                  Stack(prices, Spinner().Anchor(At::Right).Bind(ui.loadingObject)).Height(Theme::ControlHeight))
        .Grow();
}

// ---- The badge

Template IconEntry() {
    // A picture to choose in the badge editor. It fills the same three fields of BadgeEntry as
    // ColorEntry does (button, preview and selection mark), so a field added to one template is
    // probably needed in the other.
    return NodeTemplate("Picture", [](const Ui::Node& root) {
        const Ref<Clan::BadgeEntry> entry = root.Add<Clan::BadgeEntry>();
        root.Background(Theme::Raised)
            .Border(Theme::Line)
            .Sound(SoundType::ChooseOption)
            .Bind(entry->button)
            .Children(PictureBox().Margin(Theme::Gap).Bind(entry->preview), Highlight().Bind(entry->selectIndactor));
    });
}

// Here the preview is a plain block instead of a picture. It starts white, which leaves a colour
// multiplied onto it unchanged.
Template ColorEntry() {
    return NodeTemplate("Colour", [](const Ui::Node& root) {
        const Ref<Clan::BadgeEntry> entry = root.Add<Clan::BadgeEntry>();
        root.Size(Theme::ListControlHeight)
            .Sound(SoundType::ChooseOption)
            .Bind(entry->button)
            .Children(Block(Colors::White).Radius(Theme::Radius).Border(Theme::Line).Margin(4).Bind(entry->preview),
                      Highlight().Bind(entry->selectIndactor));
    });
}

// One page of the editor, used for each of the three layers. The pictures scroll and the colours
// do not: 13 pictures at 6 to a row need 3 rows, and 20 colours at 8 to a row need 3 rows that
// must fit in the page at full height.
Ui::Node LayerPage(SquadBadgeEditor::BadgeContentsUI& icons, SquadBadgeEditor::BadgeContentsUI& colors) {
    return Column({.gap = Theme::WideGap},
                  ScrollGrid({.columns = 6, .height = 82}).Named("Pictures").BindContent(icons.list),
                  Grid({.columns = 8, .height = Theme::ListControlHeight}).Named("Colours").Bind(colors.list));
}

}  // namespace

// Links page and manager in both directions, before the two halves are built and bound to
// `create`.
Ui::Node ClanCreatePageLayout(Clan::ClanManager& clan) {
    const Ui::Node page = Row({.gap = Theme::Margin, .align = Align::Stretch});
    const Ref<ClanCreatePage> create = page.Add<ClanCreatePage>();
    create->clanManager = clan;
    clan.createPage = create;
    return page.Children(Appearance(create), Form(create));
}

// The editor is added to the manager's own entity, not to the window it controls; the window is
// reached through editor->main. Its templates and badge contents are set before the layout is
// built.
Ui::Node ClanBadgeWindow(Clan::ClanManager& clan) {
    const Ref<SquadBadgeEditor> editor = clan.GetEntity().Add<SquadBadgeEditor>();
    clan.squadBadgeEditor = editor;
    editor->squadBadgeContents = BadgeContents();
    editor->iconEntry = IconEntry();
    editor->colorEntry = ColorEntry();

    // Each tab pairs the pictures of a layer with the colours of that same layer. Both arguments
    // of LayerPage have one type, so the compiler would not notice if they were swapped or taken
    // from different layers.
    const Ui::Node layers =
        Tabs({{"Frame", "badgeFrame", LayerPage(editor->frames, editor->frameColors)},
              {"Amblem", "badgeEmblem", LayerPage(editor->amblems, editor->amblemColors)},
              {"Background", "badgeBackground", LayerPage(editor->backgrounds, editor->backgroundColors)}})
            .Bind(editor->tabs);
    // The left side is 280 of the window's 960 wide, so the layers get at most 680, less the
    // margin between them. The badge takes the height that the two buttons leave.
    const Ui::Node preview =
        Column({.gap = Theme::WideGap, .align = Align::Stretch},
               Stack(ClanBadge(232).Anchor(At::Center).Bind(editor->squadBadgeReview)).Grow(),
               Button("randomBadge", "dice-5").OnClick(editor, &SquadBadgeEditor::OnClickRandomButton),
               Button("confirm").Primary().OnClick(editor, &SquadBadgeEditor::OnClickConfirmButton))
            .Width(280);
    // The fixed height keeps the window the same size for each tab, whatever number of pictures it
    // holds.
    return PopupDialog("Badge window", editor->main, 960)
        .Children(DialogTitle("clanBadge").Children(CloseButton().OnClick(editor, &SquadBadgeEditor::CloseBadgeEditor)),
                  Row({.gap = Theme::Margin, .align = Align::Stretch}, preview, layers.Grow()).Height(480));
}

}  // namespace Content
