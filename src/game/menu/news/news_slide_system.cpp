#include "game/menu/news/news_slide_system.h"

#include "engine/ui/ui.h"
#include "game/base/localization/localization_system.h"
#include "game/menu/news/slide_show_ui.h"
#include "game/menu/settings/options_ui_manager.h"
#include "game/services/cloud/remote_config_manager.h"

namespace Kestrum::UI {

using namespace Morvask2;

void NewsEntry::Setup(const News& shown, NewsSlideSystem& owner) {
    news = shown;
    manager = owner;
    const bool isTurkish = LocalizationSystem::GetLanguage() == LocalizationSystem::Language::turkish;
    title->SetLiteral(isTurkish ? news.title_tr : news.title_en);
    info->SetLiteral(isTurkish ? news.info_tr : news.info_en);
    banner->SetPicture(news.embeddedTexture);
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
    }
}

void NewsSlideSystem::OnStart() {
    if (RemoteConfigManager::Instance()->bannerSlide) {
        GetNews();
    }
}

void NewsSlideSystem::GetNews() {
    Append(EmbeddedBanners);
}

void NewsSlideSystem::Append(const std::vector<News>& banners) {
    for (const News& news : banners) {
        Instantiate(m_newsEntry, {.parent = m_slideShodUI->content->GetEntity()}).Get<NewsEntry>()->Setup(news, *this);
    }
    SetSlideShow(true);
}

void NewsSlideSystem::SetSlideShow(bool state) {
    m_slideShodUI->SetEnabled(true);
    m_slideShodUI->RefreshValues();
    m_main->SetVisible(state);
}

}  // namespace Kestrum::UI
