/*
 * Builds the store's tab of featured products. The page gives StoreManager a tile template, a
 * function that finds a product's picture, and the grid's content node, which together let the
 * manager fill the list. The list, the loading state, the failure and the offline notice share one
 * place in a stack, and only the loading state is visible at first. In a tile, the widgets are
 * bound to a FeaturedProductEntry on its root, which also receives the click.
 */
#include "content/screens/store/featured.h"

#include "content/photographs/banners.h"
#include "content/photographs/product_pictures.h"
#include "content/screens/showcase.h"
#include "game/menu/store/featured_product_entry.h"
#include "rules/banners.h"

namespace Content {

using namespace Kestrum::Morvask2::Store;

namespace {

constexpr int Columns = 4;
constexpr float TileHeight = 236;
// Of a tile's 236 units the picture takes 140 and leaves 96. The words need 26 + 2 + 22 = 50 and
// the price row 26, so 20 remain for the padding above and below. Change these heights together.
constexpr float PictureHeight = 140;

Ui::Picture BuiltInPicture(const StoreFeaturedProduct& product) {
    // A product whose bannerLocation names a known banner gets that banner. With any other value
    // the optional is empty, and the picture is made from the product itself.
    const std::optional<Banner> banner = BannerNamed(product.bannerLocation);
    return Ui::Picture::Of(banner ? BannerPicture(*banner) : ProductPicture(product));
}

/// The remaining time of an offer, on the corner of its picture.
Ui::Node TimeLeft(Ref<Ui::Text>& text) {
    return Row({.gap = 6, .padding = Ui::Edges(Theme::Gap, 0)}, Icon("timer", 18).Tint(Theme::Accent),
               Value().Strong().FontSize(Theme::SmallText).Bind(text))
        .Height(28)
        .Background(Theme::Ink.WithAlpha(0.8f))
        .Anchor(At::TopLeft, Vec2(Theme::Gap));
}

Template TileTemplate() {
    return NodeTemplate("Product", [](const Ui::Node& root) {
        const Ref<FeaturedProductEntry> tile = root.Add<FeaturedProductEntry>();
        // A standard sale has nothing extra to show. This node without size gives it an entity all
        // the same, so that the list of panels below has no gap.
        const Ui::Node standard = Stack().Size(0, 0);
        const Ui::Node time = TimeLeft(tile->limitedTimeText);
        const Ui::Node edition =
            Row({.gap = 6}, Value().Strong().FontSize(Theme::SmallText).Bind(tile->limitedEditionText),
                Label("editionSales").Caption())
                .Anchor(At::Right);
        // The places count: standard is at 0, the remaining time at 1 and the limited edition at
        // 2. A new panel should not shift them.
        tile->saleTypePanels = {standard.GetEntity(), time.GetEntity(), edition.GetEntity()};

        const Ui::Node words = Column({.gap = 2}, Value().Strong().Capitals().Height(26).Bind(tile->nameText),
                                      Value().Caption().Height(22).Bind(tile->infoText));
        // The price and the free label share the same place, while the edition's count stands at
        // the right edge, where it can show beside either of them.
        const Ui::Node price =
            Stack(IconLabel(PremiumCoinIcon).Tint(Theme::Accent).Bind(tile->pricePanel, tile->priceText),
                  Label("free").Strong().Tint(Theme::Positive).Bind(tile->freePanel), edition)
                .Height(26);
        // The tile's content and its loading state are bound separately, so that the entry can
        // switch between them while the tile itself keeps its place in the grid.
        root.Sound(SoundType::SubSelect)
            .OnClick(tile, &FeaturedProductEntry::OnClickProduct)
            .Background(Theme::Raised)
            .Border(Theme::Line)
            .Children(Column({.gap = 0},
                             Showcase().Children(PictureBox().Bind(tile->banner), standard, time).Height(PictureHeight),
                             Column({.gap = 0, .padding = Ui::Edges(Theme::WideGap, Theme::Gap)}, words, price).Grow())
                          .Bind(tile->productMain),
                      LoadingState().Hidden().Bind(tile->progressData));
    });
}

}  // namespace

Ui::Node FeaturedPage(const Ref<StoreManager>& manager) {
    StoreManager::GeneralContent& featured = manager->ui.Featured;
    // The template and the picture function are only stored here; no tile is made yet. Both have
    // to be set before the manager fills the list.
    manager->ui.featuredProduct = TileTemplate();
    manager->pictureOf = BuiltInPicture;
    const Ui::Node failure =
        FailedState("internetFaildInfo")
            .Children(
                Button("tryAgain").MinWidth(200).OnClick(manager, &StoreManager::OnClickGetFeaturedTryAgainButton));
    // The failure starts hidden, and its button asks the manager to try again. Since the four
    // states overlap, the manager has to hide one when it shows another.
    return Stack(ScrollGrid({.columns = Columns, .height = TileHeight, .gap = Theme::WideGap})
                     .BindContent(manager->ui.ItemContent)
                     .Hidden()
                     .Bind(featured.ListArea),
                 LoadingState().Bind(featured.LoadingInfo), failure.Hidden().Bind(featured.NetworkErrorPanel),
                 EmptyState("storeOfflineInfo", "store").Hidden().Bind(featured.InfoPanel));
}

}  // namespace Content
