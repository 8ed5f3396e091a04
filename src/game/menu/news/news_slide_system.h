#pragma once

#include <string>
#include <vector>

#include "engine/scene/template.h"
#include "engine/ui/forward.h"
#include "engine/ui/picture.h"
#include "game/base/framework/engine.h"

namespace Kestrum::UI {

class NewsSlideSystem;
class SlideShowUI;

/// What a tap on a banner does. The first and the last do nothing.
enum class NewsType { Info, InGameLink, UrlLink, SocialMediaWindow };
enum class InGameLink { UpdateNotes };

/// Turkish players read the Turkish texts, and everyone else the English ones.
struct News {
    std::string title_tr;
    std::string title_en;
    std::string info_tr;
    std::string info_en;
    NewsType newsType = NewsType::Info;
    InGameLink inGameLink = InGameLink::UpdateNotes;
    std::string url;
    Ui::Picture embeddedTexture;
};

/// One banner.
class NewsEntry final : public Component {
public:
    Ref<Ui::Button> button;
    Ref<Ui::Text> title;
    Ref<Ui::Text> info;
    Ref<Ui::Image> banner;

    void Setup(const News& shown, NewsSlideSystem& owner);

private:
    void OnClick();

    News news;
    Ref<NewsSlideSystem> manager;
};

/// Fills the lobby's carousel, unless the remote switch "BannerSlide" is off.
class NewsSlideSystem final : public Component {
public:
    Ref<Ui::Group> m_main;
    Ref<SlideShowUI> m_slideShodUI;
    Template m_newsEntry;
    std::vector<News> EmbeddedBanners;

    /// Adds banners after those that there are, and shows the carousel from its start.
    void Append(const std::vector<News>& banners);

    void OnClickNews(const News& news);
    void OnStart() override;

private:
    void GetNews();
    void SetSlideShow(bool state);
    void OpenInGamePanel(InGameLink gameLink);
};

}  // namespace Kestrum::UI
