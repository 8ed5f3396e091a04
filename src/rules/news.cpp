/*
 * Turns one stored entry into a News, where the type decides which link must be present; the first
 * value that does not fit ends the reading with an error.
 */
#include "rules/news.h"

#include "rules/json_reader.h"

namespace Kestrum::UI {

Engine::Result<News> ReadNews(const std::string& id, const Engine::Json& stored) {
    return Rules::ReadJson([&] {
        const Rules::JsonReader from(stored, id);
        // The empty text only gives Or a type to read into, since Required has already refused an
        // absent value.
        const auto text = [&](const char* key) { return from[key].Required().Or(std::string()); };
        News news{.id = id,
                  .title_tr = text("titleTR"),
                  .title_en = text("titleEN"),
                  .info_tr = text("infoTR"),
                  .info_en = text("infoEN"),
                  .newsType = static_cast<NewsType>(from["newsType"].ParseInteger()),
                  .bannerLocation = text("bannerLocation")};
        if (news.newsType == NewsType::InGameLink) {
            news.inGameLink = static_cast<InGameLink>(from["gameLink"].ParseInteger());
        } else if (news.newsType == NewsType::UrlLink) {
            news.url = text("url");
        }
        return news;
    });
}

}  // namespace Kestrum::UI
