/*
 * Turns news into banners of a carousel and follows the link behind a tapped one. The embedded
 * banners are added at the start and need no download, while published news is appended when the
 * gateway reports success. Both go through Append, which creates a NewsEntry per slide, and an
 * entry passes its tap back to the NewsSlideSystem that set it up.
 */
#include "game/menu/news/news_slide_system.h"

#include "engine/ui/ui.h"
#include "game/base/localization/localization_system.h"
#include "game/menu/news/slide_show_ui.h"
#include "game/menu/settings/options_ui_manager.h"
#include "game/menu/shell/main_manager.h"
#include "game/services/cloud/remote_config_manager.h"
#include "game/services/gateway/publishing_gateway.h"

namespace Kestrum::UI {

using namespace Morvask2;

void NewsEntry::Setup(const NewsSlide& shown, NewsSlideSystem& owner) {
    news = shown.news;
    manager = owner;
    const bool isTurkish = LocalizationSystem::GetLanguage() == LocalizationSystem::Language::turkish;
    title->SetLiteral(isTurkish ? news.title_tr : news.title_en);
    info->SetLiteral(isTurkish ? news.info_tr : news.info_en);
    banner->SetPicture(shown.picture);
    // News without a link gets neither the press effect nor a click handler.
    button->showsPress = news.newsType == NewsType::InGameLink || news.newsType == NewsType::UrlLink;
    if (button->showsPress) {
        button->onClick.Add(this, &NewsEntry::OnClick);
    }
}

void NewsEntry::OnClick() {
    manager->OnClickNews(news);
}

void NewsSlideSystem::OnClickNews(const News& news) {
    if (news.newsType == NewsType::UrlLink) {
        GetApp().GetDevice().OpenAddress(news.url);
    } else if (news.newsType == NewsType::InGameLink) {
        OpenInGamePanel(news.inGameLink);
    }
}

void NewsSlideSystem::OpenInGamePanel(InGameLink gameLink) {
    switch (gameLink) {
        case InGameLink::UpdateNotes: OptionsUIManager::Instance()->OpenDirectUpdateNotes(); break;
        // Both store links open the same panel.
        case InGameLink::Store_Featured:
        case InGameLink::Store_Market: GameManagement::MainManager::Instance()->OpenPanel(Panels::Store); break;
    }
}

void NewsSlideSystem::OnStart() {
    if (RemoteConfigManager::Instance()->bannerSlide) {
        Append(EmbeddedBanners);
        // Subscribed before the request, so that a status change during the request is not missed.
        PublishingGateway::Instance()->news.statusChanged.Add(this, &NewsSlideSystem::ListAllNews);
        PublishingGateway::Instance()->RequestGetNewsData();
    }
}

/// Adds the operators' news to the game's own banners. Does nothing if the download has failed.
void NewsSlideSystem::ListAllNews() {
    const Published<News>& published = PublishingGateway::Instance()->news;
    if (published.status != CloudDataStatus::Success) {
        return;
    }
    std::vector<NewsSlide> slides;
    for (const News& news : published.items) {
        const auto banner = published.banners.find(news.id);
        // Banners are looked up by the news id. Without one, pictureOf is called and must be set,
        // because calling an empty std::function throws.
        slides.push_back({news, banner == published.banners.end() ? pictureOf(news) : Ui::Picture::Of(banner->second)});
    }
    Append(slides);
}

void NewsSlideSystem::Append(const std::vector<NewsSlide>& banners) {
    for (const NewsSlide& banner : banners) {
        Instantiate(m_newsEntry, {.parent = m_slideShodUI->content->GetEntity()})
            .Get<NewsEntry>()
            ->Setup(banner, *this);
    }
    m_slideShodUI->SetEnabled(true);
    // Must follow the loop, because the carousel measures its row and makes its dots from the
    // cells present at this moment.
    m_slideShodUI->RefreshValues();
    m_main->SetVisible(true);
}

}  // namespace Kestrum::UI
