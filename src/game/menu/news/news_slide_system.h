#pragma once

#include <functional>
#include <vector>

#include "engine/scene/template.h"
#include "engine/ui/forward.h"
#include "engine/ui/picture.h"
#include "game/base/framework/engine.h"
#include "rules/news.h"

namespace Kestrum::UI {

class NewsSlideSystem;
class SlideShowUI;

struct NewsSlide {
    News news;
    Ui::Picture picture;
};

/// One banner.
class NewsEntry final : public Component {
public:
    Ref<Ui::Button> button;
    Ref<Ui::Text> title;
    Ref<Ui::Text> info;
    Ref<Ui::Image> banner;

    void Setup(const NewsSlide& shown, NewsSlideSystem& owner);

private:
    void OnClick();

    News news;
    Ref<NewsSlideSystem> manager;
};

/// Fills the lobby's carousel with the game's own banners and then with the operators' news, unless the remote switch
/// "BannerSlide" is off.
class NewsSlideSystem final : public Component {
public:
    Ref<Ui::Group> m_main;
    Ref<SlideShowUI> m_slideShodUI;
    Template m_newsEntry;
    std::vector<NewsSlide> EmbeddedBanners;
    /// Returns the picture that the game draws for news without a downloaded one.
    std::function<Ui::Picture(const News&)> pictureOf;

    void OnClickNews(const News& news);
    void OnStart() override;

private:
    void ListAllNews();
    /// Adds banners at the end, and starts the carousel again.
    void Append(const std::vector<NewsSlide>& banners);
    void OpenInGamePanel(InGameLink gameLink);
};

}  // namespace Kestrum::UI
