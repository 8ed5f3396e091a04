/// What operators publish in the lobby's carousel, as it is stored under "News".
#pragma once

#include <string>

#include "engine/core/json.h"

namespace Kestrum::UI {

// The numbers of these enumerations are stored.

/// What a tap on a banner does. The first and the last do nothing.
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

/// Fails when a value is missing that every item of its kind has, or is of the wrong type.
Engine::Result<News> ReadNews(const std::string& id, const Engine::Json& stored);

}  // namespace Kestrum::UI
