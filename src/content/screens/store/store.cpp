/*
 * Builds the store: a page with the tabs for featured products and room cards, the product panel,
 * the advert and the lobby button that opens the page. BuildStore first makes the managers and
 * links them to each other, since the widgets bind to their fields and send clicks to their
 * methods. The tab contents come next, then the buttons that switch between them. The product
 * panel and the advert follow last, because they rely on managers set up before.
 */
#include "content/screens/store/store.h"

#include <fmt/format.h>

#include "content/photographs/banners.h"
#include "content/screens/store/advert.h"
#include "content/screens/store/featured.h"
#include "game/menu/store/premium_purchase.h"
#include "game/menu/store/rewarded_ad_button.h"
#include "game/menu/store/store_manager.h"

namespace Content {
namespace {

using Kestrum::Ad::RewardedAdButton;
using Kestrum::Morvask2::GameManagement::MainManager;
using Kestrum::Morvask2::Store::PremiumPurchase;
using Kestrum::Morvask2::Store::StoreManager;
using Manager = Ref<StoreManager>;

// The cards are made in advance, and the manager fills in their amounts and prices. A change here
// changes which indices OnClickCardsProduct can receive.
constexpr int PackEntries = 3;
constexpr float AdvertWidth = 400;
constexpr float TabWidth = 208;

Ui::Node Pack(const Manager& manager, int index) {
    // The new entry's place in cardsEntries equals `index`, as the list starts empty and Packs
    // counts up from 0. A click on the third card thus passes 2, the place of its own entry. Do
    // not keep the reference beyond this call, since adding the next entry may move this one.
    StoreManager::CardEntryUI& entry = manager->ui.cardsEntries.emplace_back();
    return Column({.gap = Theme::WideGap, .padding = Theme::Margin, .align = Align::Center, .justify = Align::Center},
                  Icon(RoomCardIcon, 96).Tint(Theme::Friend), Label("roomCard").Muted().Centered(),
                  Value().Hero().Centered().Bind(entry.valueText),
                  Chip(PremiumCoinIcon, Theme::Accent).Bind(entry.priceText))
        .Named(fmt::format("Pack {}", index))
        .Background(Theme::Raised)
        .Border(Theme::Line)
        .Grow()
        .Sound(SoundType::Positive)
        .OnClick(manager, &StoreManager::OnClickCardsProduct, index)
        .Bind(entry.entry);
}

Ui::Node Packs(const Manager& manager) {
    StoreManager::GeneralContent& cards = manager->ui.Cards;
    const Ui::Node list = Row({.gap = Theme::WideGap, .align = Align::Stretch});
    for (int index = 0; index < PackEntries; ++index) {
        list.Children(Pack(manager, index));
    }
    const Ui::Node failure =
        FailedState("internetFaildInfo")
            .Children(Button("tryAgain").MinWidth(200).OnClick(manager, &StoreManager::OnClickCardNetworkError));
    // Loading is the one state visible at first. The list and the failure wait hidden in the same
    // place until the manager has an answer.
    return Stack(list.Hidden().Bind(cards.ListArea), LoadingState().Bind(cards.LoadingInfo),
                 failure.Hidden().Bind(cards.NetworkErrorPanel));
}

Ui::Node AdvertArea(const Ref<RewardedAdButton>& button) {
    // Bound twice: m_button for the button itself and mainButtonObject for the object that is
    // shown or hidden.
    const Ui::Node watch = Button("watchAdvert", "play-circle")
                               .Primary()
                               .Bind(button->m_button, button->mainButtonObject)
                               .OnClick(button, &RewardedAdButton::OnClickWatchAdButton);
    // Takes the place of the watch button after a failed load. It asks for a new advert directly,
    // whereas the watch button goes through OnClickWatchAdButton.
    const Ui::Node again = Button("tryAgain", "refresh")
                               .Named("Ask for an advert again")
                               .Hidden()
                               .Bind(button->loadErrButtonObject)
                               .OnClick(button, &RewardedAdButton::RequestRewardedAd);
    return Panel({.gap = Theme::WideGap, .padding = Theme::Margin},
                 Photo(Ui::Picture::Of(BannerPicture(Banner::Squad))).Grow(), Label("freeRoomCard").Heading(),
                 Paragraph("freeRoomCardInfo"),
                 Value().Strong().FontSize(Theme::HeadingText).Centered().Height(32).Bind(button->m_InfoText), watch,
                 again)
        .Width(AdvertWidth);
}

/// Warns guests that they lose their purchases if they lose their device.
Ui::Node GuestNotice(const Ref<MainManager>& menu) {
    constexpr float NoticeWidth = 368;
    // Belongs to MainManager although it stands in the store's title bar: the menu's own field
    // controls whether it shows, and the click goes to the menu too. It starts hidden, so players
    // who are not guests need no extra step.
    return Row({.gap = Theme::WideGap, .padding = Ui::Edges(Theme::WideGap, 4)}, Icon("alert").Tint(Theme::Accent),
               Column({.gap = 0}, Label("guestNotice").Strong().Capitals().FontSize(Theme::SmallText),
                      Label("guestNoticeInfo").Caption())
                   .Grow())
        .Named("Store guest notice")
        .Size(NoticeWidth, Theme::ControlHeight)
        .Background(Theme::Panel)
        .Border(Theme::Line)
        .Hidden()
        .Bind(menu->ui.QuestStoreNotification)
        .Sound(SoundType::MainSelect)
        .OnClick(menu, &MainManager::OnClickQuestNotification);
}

}  // namespace

void BuildStore(const MenuShell& shell) {
    const Manager manager = shell.AddManager<StoreManager>("Store Manager");
    manager->mainManager = shell.menu;
    // Has to be set before BuildProductPanel, which copies this reference into the review.
    manager->purchase = shell.AddManager<PremiumPurchase>("Store Manager");
    manager->purchase->mainManager = shell.menu;
    const Ref<RewardedAdButton> adButton = shell.AddManager<RewardedAdButton>("Store Manager");
    manager->ui.roomCardAdButton = adButton;

    const Ui::Node offers =
        Row({.gap = Theme::WideGap, .align = Align::Stretch}, Packs(manager).Grow(), AdvertArea(adButton));
    // The offline notice lies over the whole row of offers, not just the packs, so the manager can
    // replace the packs and the advert area together.
    const Ui::Node cards = Stack(offers.Bind(manager->ui.cardOffers),
                                 EmptyState("storeOfflineInfo", "store").Hidden().Bind(manager->ui.Cards.InfoPanel));
    const Ui::Node featured = FeaturedPage(manager);
    const Ui::Node page = Page();
    // TabButton takes the tab manager and the content that its tab shows, so the manager and both
    // contents must exist before the buttons.
    manager->tabManager = page.Add<Kestrum::UI::TabManager>();
    const Ui::Node featuredTab = TabButton(manager->tabManager, {"Featured", "featured", featured});
    const Ui::Node tabs = Row({.gap = 0}, featuredTab.Width(TabWidth).Bind(manager->ui.FeaturedTabButton),
                              TabButton(manager->tabManager, {"Cards", "roomCard", cards}).Width(TabWidth));
    const Ui::Node title =
        TitleBar(BackButton().OnClick(manager, &StoreManager::OnClickBackButton), "store")
            .Children(GuestNotice(shell.menu), tabs,
                      IconButton("help-circle").OnClick(shell.menu, &MainManager::OpenStoreHelpPanel));
    // Both contents share the space under the title bar, which lets the tab manager swap them
    // without moving anything else.
    shell.AddPanel(page.Children(title, Stack(featured, cards).Grow()),
                   {.panelName = Kestrum::Morvask2::Panels::Store});
    BuildProductPanel(shell, manager);
    shell.entries.Children(
        MenuButton("store", "store")
            .OnClick(shell.menu, &MainManager::OpenPanel, std::string(Kestrum::Morvask2::Panels::Store)));

    // Connects the button to the advert. BuildAdvert also adds the advert's screen to the windows,
    // and as the cover below is added later, it lies above that screen.
    adButton->advert = BuildAdvert(shell);
    // Blocks input with a loading sign while the button keeps blockPanel shown. It starts hidden,
    // or it would cover the menu from the beginning.
    shell.windows.Children(
        Block(Theme::Shade).Named("Reward").Blocking().Children(LoadingState()).Hidden().Bind(adButton->blockPanel));
}

}  // namespace Content
