/// What operators publish in the lobby's carousel, as it is stored under "News".
#pragma once

#include <string>

#include "engine/core/json.h"

namespace Kestrum::UI {

// The numbers of these enumerations are stored.

/// What a tap on a banner does. `Info` and `SocialMediaWindow` do nothing.
enum class NewsType { Info, InGameLink, UrlLink, SocialMediaWindow };
enum class InGameLink { UpdateNotes, Store_Featured, Store_Market };

/// Turkish players read the Turkish texts, and everyone else the English ones.
struct News {
    std::string id;
    std::string title_tr;
    std::string title_en;
    std::string info_tr;
    std::string info_en;
    NewsType newsType = NewsType::Info;
    InGameLink inGameLink = InGameLink::UpdateNotes;
    std::string url;
    std::string bannerLocation;
};

/// Fails if a value is of the wrong type, or if one that news of this type need is missing.
Engine::Result<News> ReadNews(const std::string& id, const Engine::Json& stored);

}  // namespace Kestrum::UI
