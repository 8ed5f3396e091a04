/*
 * Builds the contents of the lobby panel: a touch pad, a column of entries, a news carousel with
 * two bonus rows below it, and a notice for guests. The helpers make nodes and bind them to fields
 * of game components, which is how the game code reaches the widgets afterwards. BuildLobby joins
 * the results and needs a finished MenuShell, because it writes into its manager, entries, windows
 * and lobby.
 */
#include "content/screens/menu/lobby.h"

#include "content/photographs/banners.h"
#include "content/screens/flag_picker.h"
#include "game/base/localization/localization_system.h"
#include "game/menu/news/news_slide_system.h"
#include "game/menu/news/slide_show_ui.h"
#include "game/menu/widgets/bonus_manager_ui.h"
#include "game/services/input/touchpad.h"
#include "game/services/rooms/game_values.h"

namespace Content {

using namespace Kestrum::Morvask2;
using namespace Kestrum::UI;
using GameManagement::MainManager;

namespace {

// The width is also that of the news column, the guest notice and one step of the slide show, so
// these change together.
constexpr Vec2 BannerSize{336, 208};
// Taken from the banner's height, not added to it: 208 - 72 leaves 136 for the picture.
constexpr float CaptionHeight = 72;
// Kept free at the right of the title, because the dots of the carousel lie over that corner of
// the caption.
constexpr float DotsWidth = 44;

/// A banner has text fields only for Turkish and English. Both get the text in the player's language, and the menu is
/// built again when he changes the language.
NewsSlide EmbeddedBanner(Banner picture, std::string_view titleKey, std::string_view infoKey, NewsType type) {
    const std::string title = Kestrum::LocalizationSystem::GetLocalisedValue(titleKey);
    const std::string info = Kestrum::LocalizationSystem::GetLocalisedValue(infoKey);
    return {{.title_tr = title, .title_en = title, .info_tr = info, .info_en = info, .newsType = type},
            Ui::Picture::Of(BannerPicture(picture))};
}

std::vector<NewsSlide> EmbeddedBanners() {
    NewsSlide notes = EmbeddedBanner(Banner::Armoury, "releaseNotesTitle", "bannerNotesInfo", NewsType::InGameLink);
    // EmbeddedBanner sets only the texts and the type. A banner that is a link gets its target
    // afterwards, in the field that fits its type: inGameLink here, url for the community banner.
    notes.news.inGameLink = InGameLink::UpdateNotes;
    NewsSlide community = EmbeddedBanner(Banner::Campfire, "bannerCommunity", "bannerCommunityInfo", NewsType::UrlLink);
    community.news.url = GameValues::Links().DISCORD_LINK;
    return {notes, EmbeddedBanner(Banner::Enemy, "bannerEnemy", "bannerEnemyInfo", NewsType::Info), community};
}

/// The background of a banner whose picture is partly transparent: a glow on a map.
Ui::Node BannerGround() {
    // Half as large again as the banner, 504 by 312, so the glow runs past the edges of the
    // picture area and the clipping below cuts it off.
    const Ui::Node glow = Block(Theme::Friend.WithAlpha(0.4f)).Round().With<Ui::Image>([](Ui::Image& image) {
        image.softness = 0.75f * BannerSize.y;
    });
    return Stack(ChartBackdrop(), glow.Size(1.5f * BannerSize.x, 1.5f * BannerSize.y).Floating().Anchor(At::Center))
        .Clipped();
}

Template BannerTemplate() {
    return NodeTemplate("Banner", [](const Ui::Node& root) {
        // The component has to be there before the nodes are bound, since each Bind below writes
        // into one of its fields. The root itself becomes the entry's button.
        const Ref<NewsEntry> entry = root.Add<NewsEntry>();
        root.Size(BannerSize.x, BannerSize.y).Sound(SoundType::SubSelect).Bind(entry->button);
        root.Children(
            Column({.gap = 0},
                   BannerGround().Children(Photo().Radius(0).Bind(entry->banner)).Height(BannerSize.y - CaptionHeight),
                   Column({.gap = 2, .padding = Ui::Edges(Theme::WideGap, 0), .justify = Align::Center},
                          Value().Strong().Capitals().Margin({0, 0, DotsWidth, 0}).Bind(entry->title),
                          Value().Caption().Bind(entry->info))
                       .Height(CaptionHeight)));
    });
}

Template DotTemplate() {
    return NodeTemplate("Dot", [](const Ui::Node& root) {
        // Both dots have the same size and lie in the same place, so showing the highlighted one
        // does not move its neighbours.
        const Ref<SlideIndactor> dot = root.Add<SlideIndactor>();
        root.Size(Theme::Gap)
            .Children(Dot(Theme::Gap, Theme::Muted.WithAlpha(0.5f)).Bind(dot->plain),
                      Dot(Theme::Gap, Theme::Accent).Hidden().Bind(dot->highlighted));
    });
}

Ui::Node Carousel() {
    const Ui::Node view = Stack().Named("Carousel").Clipped(Theme::Radius);
    const Ref<SlideShowUI> slides = view.Add<SlideShowUI>();
    // The slide show is switched off before its fields are set, and it is still off when this
    // function returns.
    slides->SetEnabled(false);
    // Must equal the width of a banner, and the row below must have no gap: the third slide then
    // starts at 2 * 336 = 672.
    slides->cellWidth = BannerSize.x;
    slides->m_slideIndactor = DotTemplate();
    view.Bind(slides->canvasGroup)
        .Children(Row({.gap = 0}).Floating().Dock(Side::Left).Pivot(At::TopLeft).Bind(slides->content));

    // 72 - 28 puts the dots 44 above the lower edge, which is inside the caption and not on the
    // picture.
    const Ui::Node dots = Row({.gap = 6}).Anchor(At::BottomRight, {Theme::WideGap, CaptionHeight - 28});
    const Ui::Node card = Stack(view, dots.Bind(slides->m_indactorTransform), Ui::Node("Frame").Border(Theme::Line, 2))
                              .Named("News")
                              .Faded();
    // Sits on the card, outside the clipped view, and gets the slide show, the template for a
    // banner and the embedded banners from here.
    const Ref<NewsSlideSystem> news = card.Add<NewsSlideSystem>();
    news->m_slideShodUI = slides;
    news->m_newsEntry = BannerTemplate();
    news->EmbeddedBanners = EmbeddedBanners();
    // A location that BannerNamed does not know gives the Squad picture, so a news item is not
    // left without one.
    news->pictureOf = [](const News& item) {
        return Ui::Picture::Of(BannerPicture(BannerNamed(item.bannerLocation).value_or(Banner::Squad)));
    };
    return card.Bind(news->m_main).Background(Theme::Panel).Size(BannerSize.x, BannerSize.y);
}

// The last two parameters are outputs: Bind stores the row and its value in the caller's fields.
// The row starts hidden.
Ui::Node BonusRow(const Words& words, std::string icon, Color color, Ref<Entity>& panel, Ref<Ui::Text>& ratio) {
    return Row({.gap = Theme::WideGap, .padding = Ui::Edges(Theme::WideGap, 0)},
               Icon(std::move(icon), Theme::HeadingText).Tint(color), Label(words).Grow(),
               Value().Strong().Tint(color).Bind(ratio))
        .Height(Theme::ListControlHeight)
        .Background(Theme::Panel)
        .Border(Theme::Line)
        .Hidden()
        .Bind(panel);
}

Ui::Node NewsColumn() {
    const Ui::Node column = Column().Width(BannerSize.x).Anchor(At::TopRight, Vec2(Theme::Margin));
    // Added before the rows are made, because they are bound to the fields of this component.
    const auto bonus = column.Add<Network::BonusManagerUI>();
    return column.Children(
        Carousel(), BonusRow("coinBonus", "cash-multiple", Theme::Positive, bonus->TCBonusPanel, bonus->TCBonusRatio),
        BonusRow("experienceBonus", "star", Theme::Accent, bonus->XPBonusPanel, bonus->XPBonusRatio));
}

Ui::Node GuestNotice(const Ref<MainManager>& menu) {
    return Row({.gap = Theme::WideGap, .padding = Theme::WideGap}, Icon("alert").Tint(Theme::Accent),
               Column({.gap = 2}, Label("guestNotice").Strong().Capitals(), Paragraph("guestNoticeInfo").Caption())
                   .Grow())
        .Named("Guest notice")
        .Background(Theme::Panel)
        .Border(Theme::Line)
        .Width(BannerSize.x)
        .Anchor(At::BottomLeft, Vec2(Theme::Margin))
        .Hidden()
        .Bind(menu->ui.QuestNotification)
        .Sound(SoundType::MainSelect)
        .OnClick(menu, &MainManager::OnClickQuestNotification);
}

// Does more than return the button: it also puts the flag picker among the shell's windows. A
// second call would add a second picker and bind flagSelector again.
Ui::Node FlagButton(const MenuShell& shell) {
    shell.windows.Children(FlagPicker().Bind(shell.menu->ui.flagSelector));
    return MenuButton("menuFlag", "flag")
        .Children(Photo().Size(40, 28).Bind(shell.menu->ui.SoldierSceneFlag))
        .OnClick(shell.menu, &MainManager::OnClickChangeFlagButton);
}

}  // namespace

void BuildLobby(const MenuShell& shell) {
    const Ui::Node pad = Stack().Named("Turntable");
    // The touch input belongs to the entity of the main manager, while the pad that it reads is a
    // node of the lobby. The assignment replaces the whole list, so this pad is the only one in
    // it.
    shell.menu->GetEntity().Add<Kestrum::InputSystem::UITouchInput>().touchpads = {
        pad.Add<Kestrum::InputSystem::Touchpad>()};
    shell.entries.Children(MenuButton("profile", "account").OnClick(shell.menu, &MainManager::OpenPanel, "Profile"),
                           FlagButton(shell));
    // Later children lie over earlier ones. The pad comes first so that the buttons, the news and
    // the notice stay above it.
    shell.lobby.Children(pad, shell.entries, NewsColumn(), GuestNotice(shell.menu));
}

}  // namespace Content
