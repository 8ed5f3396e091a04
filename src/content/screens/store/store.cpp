#include "content/screens/store/store.h"

#include <fmt/format.h>

#include "content/photographs/banners.h"
#include "content/screens/store/advert.h"
#include "game/menu/store/rewarded_ad_button.h"
#include "game/menu/store/store_manager.h"

namespace Content {
namespace {

using Kestrum::Ad::RewardedAdButton;
using Kestrum::Morvask2::GameManagement::MainManager;
using Kestrum::Morvask2::Store::StoreManager;
using Manager = Ref<StoreManager>;

constexpr int PackEntries = 3;
constexpr float AdvertWidth = 400;

Ui::Node Pack(const Manager& manager, int index) {
    StoreManager::CardEntryUI& entry = manager->ui.cardsEntries.emplace_back();
    return Column({.gap = Theme::WideGap, .padding = Theme::Margin, .align = Align::Center, .justify = Align::Center},
                  Icon(RoomCardIcon, 96).Tint(Theme::Friend), Value().Hero().Centered().Bind(entry.valueText),
                  Label("roomCard").Muted().Centered(), Chip(PremiumCoinIcon, Theme::Accent).Bind(entry.priceText))
        .Named(fmt::format("Pack {}", index))
        .Background(Theme::Raised)
        .Border(Theme::Line)
        .Grow()
        .Sound(SoundType::SubSelect)
        .OnClick(manager, &StoreManager::OnClickCardsProduct, index)
        .Bind(entry.entry);
}

Ui::Node Packs(const Manager& manager) {
    StoreManager::CardsUI& cards = manager->ui.Cards;
    const Ui::Node list = Row({.gap = Theme::WideGap, .align = Align::Stretch});
    for (int index = 0; index < PackEntries; ++index) {
        list.Children(Pack(manager, index));
    }
    const Ui::Node failure =
        FailedState("internetFaildInfo")
            .Children(Button("tryAgain").MinWidth(200).OnClick(manager, &StoreManager::OnClickCardNetworkError));
    return Stack(list.Hidden().Bind(cards.ListArea), LoadingState().Bind(cards.LoadingInfo),
                 failure.Hidden().Bind(cards.NetworkErrorPanel));
}

Ui::Node AdvertArea(const Ref<RewardedAdButton>& button) {
    const Ui::Node watch = Button("watchAdvert", "play-circle")
                               .Primary()
                               .Bind(button->m_button, button->mainButtonObject)
                               .OnClick(button, &RewardedAdButton::OnClickWatchAdButton);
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

}  // namespace

void BuildStore(const MenuShell& shell) {
    const Manager manager = shell.AddManager<StoreManager>("Store Manager");
    manager->mainManager = shell.menu;
    const Ref<RewardedAdButton> adButton = shell.AddManager<RewardedAdButton>("Store Manager");
    manager->ui.roomCardAdButton = adButton;

    StoreManager::CardsUI& cards = manager->ui.Cards;
    const Ui::Node title =
        TitleBar(BackButton().OnClick(manager, &StoreManager::OnClickBackButton), "store")
            .Children(IconButton("help-circle").OnClick(shell.menu, &MainManager::OpenStoreHelpPanel));
    const Ui::Node offers =
        Row({.gap = Theme::WideGap, .align = Align::Stretch}, Packs(manager).Grow(), AdvertArea(adButton));
    shell.AddPanel(Page(title, Stack(offers.Bind(cards.main),
                                     EmptyState("storeOfflineInfo", "store").Hidden().Bind(cards.InfoPanel))
                                   .Grow()),
                   {.panelName = Kestrum::Morvask2::Panels::Store});
    shell.entries.Children(MenuButton("store", "store").OnClick(shell.menu, &MainManager::GoToRoomCardTab));

    adButton->advert = BuildAdvert(shell);
    shell.windows.Children(
        Block(Theme::Shade).Named("Reward").Blocking().Children(LoadingState()).Hidden().Bind(adButton->blockPanel));
}

}  // namespace Content
